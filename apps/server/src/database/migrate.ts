import { StartFailure } from '../startFailure'
import type { Database, Sql } from './database'

export interface Migration {
  readonly name: string
  readonly statements: string
}

interface AppliedMigration {
  readonly number: number
  readonly name: string
}

/** Any number will do, as long as every server takes the same one. */
const SCHEMA_LOCK = 4_300_001

/** Brings the database to the last of `migrations`, each in a transaction of its own. */
export async function migrate(database: Database, migrations: readonly Migration[]): Promise<void> {
  let isCurrent = false
  while (!isCurrent) {
    isCurrent = await database.transaction((sql) => applyNext(sql, migrations))
  }
}

/** Until the transaction ends, so of two servers that start at once one waits. */
export async function holdSchema(sql: Sql): Promise<void> {
  await sql.query('select pg_advisory_xact_lock($1)', [SCHEMA_LOCK])
}

async function applyNext(sql: Sql, migrations: readonly Migration[]): Promise<boolean> {
  await holdSchema(sql)
  const applied = await readApplied(sql)
  refuseUnknown(applied, migrations)

  const next = migrations[applied.length]
  if (!next) return true
  await sql.execute(next.statements)
  await sql.query('insert into applied_migration (number, name) values ($1, $2)', [
    applied.length + 1,
    next.name,
  ])
  return false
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

function refuseUnknown(
  applied: readonly AppliedMigration[],
  migrations: readonly Migration[],
): void {
  const unknown = applied.find(({ number, name }) => migrations[number - 1]?.name !== name)
  if (!unknown) return
  throw new StartFailure(
    'database_newer',
    `The database was written by a newer Corvane (it has "${unknown.name}", which this one doesn't know); update this one.`,
  )
}
