import type { AppSchema } from '@nozbe/watermelondb'
import {
  encodeMigrationSteps,
  encodeSchema,
} from '@nozbe/watermelondb/adapters/sqlite/encodeSchema'
import type { SchemaMigrations } from '@nozbe/watermelondb/Schema/migrations'
import { stepsForMigration } from '@nozbe/watermelondb/Schema/migrations/stepsForMigration'
import type { SqliteSession } from './session'

/**
 * - `newer`: a later version of the application wrote the file.
 * - `no_migration`: there is no way from the file's version to the application's.
 */
export type VersionRefusal = 'newer' | 'no_migration'

/** This version of the application can't use the database file. Nothing in it was changed. */
export class DatabaseVersionError extends Error {
  override readonly name = 'DatabaseVersionError'

  constructor(
    readonly refusal: VersionRefusal,
    readonly fileVersion: number,
    readonly schemaVersion: number,
  ) {
    super(`Database of version ${fileVersion}, application of version ${schemaVersion}: ${refusal}`)
  }
}

/** Brings the file to the schema's version. Unsent sales may be in it, so no failure ever empties it. */
export async function setUpSchema(
  session: SqliteSession,
  schema: AppSchema,
  migrations: SchemaMigrations | undefined,
): Promise<void> {
  const fileVersion = await readVersion(session)
  if (fileVersion === schema.version) return
  if (fileVersion === 0) return changeSchema(session, encodeSchema(schema), schema.version)
  if (fileVersion > schema.version) {
    throw new DatabaseVersionError('newer', fileVersion, schema.version)
  }
  const steps =
    migrations &&
    stepsForMigration({ migrations, fromVersion: fileVersion, toVersion: schema.version })
  if (!steps) throw new DatabaseVersionError('no_migration', fileVersion, schema.version)
  await changeSchema(session, encodeMigrationSteps(steps), schema.version)
}

/** Values of the object layer's own storage whose keys begin like this outlive the emptying. */
export const LASTING_KEY_PREFIX = 'lasting:'

/** More rows than this are cleared faster with all pages of their table. */
const FEW_ROWS = 2000

/** For the next user, in one step. The tables stay: to make them anew takes seconds in a browser. */
export async function emptyTables(session: SqliteSession): Promise<void> {
  const tables = await session.all(
    `select name from sqlite_master
     where type = 'table' and name not like 'sqlite_%' and name <> 'local_storage'`,
  )
  const questions = tables.map(
    ({ name }) =>
      `select '${name}' as name, exists (select 1 from "${name}" limit 1 offset ${FEW_ROWS}) as "isLong"`,
  )
  const lengths = await session.all(questions.join(' union all '))
  const deletions = [
    // Without a condition SQLite clears whole pages, and writes those of an empty table with all its indexes too.
    ...lengths.map(({ name, isLong }) => `delete from "${name}"${isLong ? '' : ' where true'}`),
    `delete from "local_storage" where "key" not like '${LASTING_KEY_PREFIX}%'`,
  ]
  await session.transaction(() => session.execute(deletions.join(';')))
}

async function readVersion(session: SqliteSession): Promise<number> {
  const [row] = await session.all('pragma user_version')
  return Number(row?.user_version)
}

function changeSchema(session: SqliteSession, sql: string, version: number): Promise<void> {
  return session.transaction(() => session.execute(`${sql} pragma user_version = ${version}`))
}
