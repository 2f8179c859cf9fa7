import { StartFailure } from '../startFailure'
import type { Database, Sql } from './database'
import { type Migration, migrations } from './migrations'
import { addSyncedTables } from './syncedTables'

interface AppliedMigration {
  readonly number: number
  readonly name: string
}

/** Any number will do, as long as every server takes the same one. */
const SCHEMA_LOCK = 4_300_001

/**
 * Gives the database all that this program needs, or nothing: what fails must leave it to the version before, which
 * refuses a database with a migration that it doesn't know.
 */
export function migrate(database: Database, known = migrations): Promise<void> {
  return database.transaction(async (sql) => {
    // Until the transaction ends, so of two servers that start at once one waits.
    await sql.query('select pg_advisory_xact_lock($1)', [SCHEMA_LOCK])
    const applied = await readApplied(sql)
    refuseUnknown(applied, known)
    for (const [index, { name, statements }] of known.entries()) {
      if (index < applied.length) continue
      await sql.execute(statements)
      await sql.query('insert into applied_migration (number, name) values ($1, $2)', [
        index + 1,
        name,
      ])
    }
    await addSyncedTables(sql)
  })
}

async function readApplied(sql: Sql): Promise<readonly AppliedMigration[]> {
  await sql.execute(`
    create table if not exists applied_migration (
      number integer primary key,
      name text not null,
      applied_at timestamptz not null default now()
    )`)
  return sql.query<AppliedMigration>('select number, name from applied_migration order by number')
}

function refuseUnknown(applied: readonly AppliedMigration[], known: readonly Migration[]): void {
  const unknown = applied.find(({ number, name }) => known[number - 1]?.name !== name)
  if (!unknown) return
  throw new StartFailure(
    'database_newer',
    `The database was written by a newer Corvane (it has "${unknown.name}", which this one doesn't know); update this one.`,
  )
}
