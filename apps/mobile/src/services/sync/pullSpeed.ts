/** What a new device waits for: its first synchronisation, with a shop that has traded for years. */

import type { Database } from '@nozbe/watermelondb'
import { findMissingIndexes } from '../../database/heldIndexes'
import { migrations } from '../../database/migrations'
import { MOBILE_MODEL_CLASSES } from '../../database/models'
import { openDatabase } from '../../database/openDatabase'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import { schema } from '../../database/schema'
import type { OpenSqlite } from '../../platform/sqlite/connection'
import { createSyncApiClient } from './apiClient'
import { SyncManager } from './syncManager'

/**
 * Names the database to open and the session whose token goes with the requests. A name that is
 * already in use on the device would bring its old rows along, and the pull would not be a first
 * one.
 */
export interface NewDevice {
  readonly databaseName: string
  readonly sessionToken: string
}

export interface HalfPulledDevice extends NewDevice {
  readonly wantedRows: number
}

export interface PullSpeed {
  readonly seconds: number
  readonly rows: number
  /** The longest time without a sign of progress, in seconds. */
  readonly silence: number
  readonly requests: number
  readonly missingIndexes: number
  /** Of a second synchronisation, with nothing to bring or to send. */
  readonly idle: { readonly requests: number; readonly writtenRows: number }
}

/**
 * Measures in a fixed order: the first pull, then the index check, then an idle synchronisation on
 * the same database. The end is taken before the check, so neither the check nor the second run
 * adds to the seconds.
 */
export async function measureFirstPull(
  openSqlite: OpenSqlite,
  device: NewDevice,
): Promise<PullSpeed> {
  const { database, synchronize } = await openDevice(openSqlite, device)
  const start = performance.now()
  // Begins with a point at zero rows, so that the wait for the first stored rows counts as silence
  // too.
  const progress = [{ rows: 0, at: start }]
  const requests = await synchronize((rows) => progress.push({ rows, at: performance.now() }))
  const end = performance.now()
  const missingIndexes = (await findMissingIndexes(database)).length

  // SQLite's total_changes() goes on counting for as long as the connection is open, so the idle
  // run is the difference of two readings and not the second reading itself.
  const writtenBefore = await countWrittenRows(database)
  const idleRequests = await synchronize()
  const writtenRows = (await countWrittenRows(database)) - writtenBefore
  // The end is added so that a long finish without news is seen. With reports 2 and 9 seconds
  // after the start and the end at 10, the gaps are 2, 7 and 1, and the silence is 7.
  const times = [...progress.map(({ at }) => at), end]
  return {
    seconds: (end - start) / 1000,
    rows: progress.at(-1)?.rows ?? 0,
    silence: Math.max(...times.slice(1).map((at, place) => at - (times[place] ?? at))) / 1000,
    requests,
    missingIndexes,
    idle: { requests: idleRequests, writtenRows },
  }
}

/** Answers when so many rows are here, while the pull goes on. */
export async function beginFirstPull(
  openSqlite: OpenSqlite,
  device: HalfPulledDevice,
): Promise<void> {
  const { synchronize } = await openDevice(openSqlite, device)
  // A promise settles once, so reports after the wanted number of rows change nothing, and neither
  // does a failure that comes later. A failure before that point rejects.
  await new Promise<void>((resolve, reject) => {
    synchronize((rows) => rows >= device.wantedRows && resolve()).catch(reject)
  })
}

async function openDevice(openSqlite: OpenSqlite, { databaseName, sessionToken }: NewDevice) {
  const modelClasses = MOBILE_MODEL_CLASSES
  const database = await openDatabase({
    name: databaseName,
    schema,
    migrations,
    modelClasses,
    openSqlite,
  })
  // Shared by all synchronisations of this device; the request handler below adds to it.
  let requests = 0
  const api = createSyncApiClient(async ({ url, method, body, signal }) => {
    // Counted before the request is sent, so failed ones are included.
    requests += 1
    const headers = { 'content-type': 'application/json', authorization: `Bearer ${sessionToken}` }
    const response = await fetch(url, { method, headers, body: JSON.stringify(body), signal })
    // fetch does not reject on an error status, so this turns it into an error that carries the
    // server's answer.
    if (!response.ok) throw new Error(await response.text())
    return response.json()
  })
  const manager = new SyncManager(database, api)
  const { signal } = new AbortController()

  /** Answers how many requests it took. */
  async function synchronize(onRowsStored?: (rows: number) => void): Promise<number> {
    // The counter is not reset between runs, so each run answers only what it has added: 40 before
    // and 43 after make 3.
    const before = requests
    await manager.sync({ reason: 'manual', signal, sessionToken, userId: '', onRowsStored })
    return requests - before
  }
  return { database, synchronize }
}

async function countWrittenRows(database: Database): Promise<number> {
  const [row] = await fetchSqlRows(database, 'select total_changes() as count', [])
  return Number(row?.count)
}
