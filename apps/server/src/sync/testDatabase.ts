import {
  type SyncPushAnswer,
  type SyncPushRequest,
  type SyncRecord,
  type SyncTableName,
  syncPushAnswerSchema,
} from '@corvane/shared/sync'
import type { Caller } from '../accounts/caller'
import type { Database } from '../database/database'
import { migrate } from '../database/migrate'
import { openDatabase } from '../database/openDatabase'
import { makeTemporaryPlace } from '../database/temporaryPlace'
import { findRows } from './rows/storedRows'
import { pushChanges } from './testPush'

export interface TestDatabase {
  readonly database: Database
  /** Ends the server and starts it again; `database` is another one then. */
  restart(): Promise<void>
  /** Gives the answer as it arrives at the device. */
  push(caller: Caller, request: SyncPushRequest): Promise<SyncPushAnswer>
  /** What the server holds of the caller's tenant, in the order in which it was written. */
  readTable(caller: Caller, table: SyncTableName): Promise<readonly SyncRecord[]>
  close(): Promise<void>
}

/** An empty server database. Tests keep out of each other's way by tenants of their own. */
export async function openTestDatabase(): Promise<TestDatabase> {
  const place = await makeTemporaryPlace()
  let database = await openDatabase(place)
  await migrate(database)
  return {
    get database() {
      return database
    },
    restart: async () => {
      await database.close()
      database = await openDatabase(place)
    },
    push: async (caller, request) => {
      const answer = await pushChanges(database, caller, request)
      return syncPushAnswerSchema.parse(JSON.parse(JSON.stringify(answer)))
    },
    readTable: async ({ tenantId }, table) => {
      const rows = await findRows(database, table, tenantId, 'tenant_id', [tenantId])
      return [...rows].sort((a, b) => Number(a.lastModified) - Number(b.lastModified))
    },
    close: async () => {
      await database.close()
      await place.remove()
    },
  }
}
