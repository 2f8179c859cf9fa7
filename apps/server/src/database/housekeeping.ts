/** Embedded, PostgreSQL runs without the processes that otherwise measure its tables and clean up behind it. */

import type { PGlite } from '@electric-sql/pglite'

export interface Housekeeping {
  /** Somebody has written: a table may be larger by now than PostgreSQL knows. */
  noteWrites(): void
  stop(): Promise<void>
}

const MEASURING_PAUSE = 200
const CLEANING_INTERVAL = 5 * 60_000

export function keepHouse(postgres: PGlite): Housekeeping {
  let work = Promise.resolve()
  const add = (task: (postgres: PGlite) => Promise<void>) => {
    work = work
      .then(() => task(postgres))
      .catch((error) => console.error('The database could not clean up.', error))
  }
  let isOpen = true
  let measuring: NodeJS.Timeout | undefined
  const cleaning = setInterval(() => add(cleanUp), CLEANING_INTERVAL).unref()
  return {
    noteWrites: () => {
      if (!isOpen) return
      measuring ??= setTimeout(() => {
        measuring = undefined
        add(measureTables)
      }, MEASURING_PAUSE).unref()
    },
    stop: () => {
      isOpen = false
      clearTimeout(measuring)
      clearInterval(cleaning)
      return work
    },
  }
}

/**
 * PostgreSQL plans by what it last saw of a table. Of a shop that was new or small then it expects a row or none, and
 * reads a whole table once for each of its thousands.
 */
export async function measureTables(postgres: PGlite): Promise<void> {
  const outgrown = await listTables(
    postgres,
    `pg_relation_size(oid) / current_setting('block_size')::int > least(2 * relpages, relpages + ${MOST_NEW_PAGES})`,
  )
  // One by one, as others wait for each statement.
  for (const table of outgrown) await postgres.exec(`analyze ${table}`)
}

/** A megabyte: some 2,500 rows, of which a push stores fewer in the time that it takes to measure them. */
const MOST_NEW_PAGES = 128

/** The places of old rows would stay taken, the log of all changes grow for good, and a start after a crash repeat it. */
async function cleanUp(postgres: PGlite): Promise<void> {
  const { rows } = await postgres.query(
    'select from pg_control_checkpoint() where pg_current_wal_lsn() - redo_lsn > 16 * 1024 * 1024',
  )
  if (rows.length === 0) return
  for (const table of await listTables(postgres)) await postgres.exec(`vacuum analyze ${table}`)
  await postgres.exec('checkpoint')
}

async function listTables(postgres: PGlite, condition = 'true'): Promise<readonly string[]> {
  const { rows } = await postgres.query<{ readonly name: string }>(
    `select oid::regclass::text as name from pg_class
     where relkind = 'r' and relnamespace = current_schema()::regnamespace and ${condition}`,
  )
  return rows.map(({ name }) => name)
}
