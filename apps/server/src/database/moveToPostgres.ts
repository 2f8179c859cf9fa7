/** What `npm run move-to-postgres` does, and says. */

import { existsSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import { StartFailure } from '../startFailure'
import type { Database, Sql } from './database'
import { hasEmbedded, movedMark, openEmbedded } from './embedded'
import { migrate } from './migrate'
import type { DatabasePlace } from './openDatabase'
import { openPostgres } from './postgres'

/** The answer is for the person at the terminal. */
export async function moveToPostgres({ dataFolder, databaseUrl }: DatabasePlace): Promise<string> {
  if (!databaseUrl) {
    throw new StartFailure('setting_wrong', 'DATABASE_URL must name the database to move to.')
  }
  const target = await openPostgres(databaseUrl)
  try {
    const count = await moveData(dataFolder, target)
    return `All ${count} rows are in the database that DATABASE_URL names. Start the server with it from now on.
It still needs ${dataFolder} for pictures and keys.`
  } finally {
    await target.close()
  }
}

/** All rows or none. Answers how many there are; the folder keeps them, too, but no server goes on with them there. */
export async function moveData(dataFolder: string, target: Database): Promise<number> {
  if (!hasEmbedded(dataFolder)) {
    const message = `There is no database in ${dataFolder}; CORVANE_DATA names another folder.`
    throw new StartFailure('folder_unusable', message)
  }
  const source = await openEmbedded(dataFolder)
  try {
    await migrate(source)
    await migrate(target)
    if (await hasShop(target)) {
      const message = 'The database that DATABASE_URL names has a shop already; name another one.'
      throw new StartFailure('database_unusable', message)
    }
    return await source.transaction(async (from) => {
      const count = await target.transaction((to) => copyTables(from, to))
      await writeFile(movedMark(dataFolder), '')
      return count
    })
  } finally {
    await source.close()
  }
}

/** Devices of the shop in the folder would be signed out, and told that their passwords are wrong. */
export async function refuseToLeaveShop(
  database: Sql,
  { dataFolder, databaseUrl }: DatabasePlace,
): Promise<void> {
  const isLeft = databaseUrl && hasEmbedded(dataFolder) && !existsSync(movedMark(dataFolder))
  if (!isLeft || (await hasShop(database))) return
  throw new StartFailure(
    'setting_wrong',
    `The database that DATABASE_URL names has no shop yet, but ${dataFolder} has a database, too.
To go on with that one, run "npm run move-to-postgres" with the same settings. To begin anew, name another folder by CORVANE_DATA.`,
  )
}

async function hasShop(database: Sql): Promise<boolean> {
  return (await database.query('select from tenants limit 1')).length > 0
}

async function copyTables(source: Sql, target: Sql): Promise<number> {
  // Later ones may refer to earlier ones.
  const tables = await source.query<{ readonly name: string }>(
    `select oid::regclass::text as name from pg_class
     where relkind = 'r' and relnamespace = current_schema()::regnamespace order by oid`,
  )
  let count = 0
  for (const { name } of tables) count += await copyTable(source, target, name)
  return count
}

const ROWS_AT_ONCE = 1_000

/** As text, in which every value stays what it is. A server that has run there may have left a few rows. */
async function copyTable(source: Sql, target: Sql, table: string): Promise<number> {
  await source.execute(
    `declare rows cursor for select row_to_json(one)::text as row from ${table} one`,
  )
  const read = () => source.query<{ readonly row: string }>(`fetch ${ROWS_AT_ONCE} from rows`)
  let count = 0
  let rows = await read()
  while (rows.length > 0) {
    const written = target.query(
      `insert into ${table} select * from json_populate_recordset(null::${table}, $1)
       on conflict do nothing`,
      [`[${rows.map(({ row }) => row)}]`],
    )
    count += rows.length
    ;[rows] = await Promise.all([read(), written])
  }
  await source.execute('close rows')
  await target.execute(`analyze ${table}`)
  return count
}
