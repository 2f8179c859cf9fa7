import { isLWWTable, SYNCED_TABLES } from '@corvane/shared/sync'
import { createBusiness } from '../../../../server/src/accounts/newBusiness'
import { openSession } from '../../../../server/src/accounts/sessions'
import type { Sql } from '../../../../server/src/database/database'
import { migrate } from '../../../../server/src/database/migrate'
import {
  type DatabasePlace,
  openDatabase as openServerDatabase,
} from '../../../../server/src/database/openDatabase'
import { takeStamps } from '../../../../server/src/database/stamps'
import { fillBigShop } from '../../database/bigShop/fillBigShop'
import { fetchSqlRows, type SqlRow } from '../../database/projections/projectionRows'
import { openTestDatabase } from '../../database/testDatabase'

/** Puts a big shop into the database of a server, and answers with a session of its owner. */
export async function putBigShopOnServer(place: DatabasePlace, products: number): Promise<string> {
  const device = await openTestDatabase()
  await fillBigShop(device, products)
  const server = await openServerDatabase(place)
  await migrate(server)
  const sessionToken = await server.transaction(async (sql) => {
    const owner = { name: '老板', phone: '13800000000' }
    const business = await createBusiness(sql, { name: '大码头服饰', shopName: '总店', owner })
    if (!business) throw new Error('The server is not empty')
    // The business has come with an owner of its own.
    const tables = Object.keys(SYNCED_TABLES).filter((table) => !/^(tenants|users)$/.test(table))
    for (const table of tables) {
      const rows = await fetchSqlRows(device, `select * from "${table}"`, [])
      if (rows.length > 0) await insertRows(sql, business.tenantId, table, rows)
    }
    return openSession(sql, business.ownerId)
  })
  await server.close()
  return sessionToken
}

async function insertRows(
  sql: Sql,
  tenantId: string,
  table: string,
  rows: readonly SqlRow[],
): Promise<void> {
  const firstStamp = await takeStamps(sql, tenantId, rows.length)
  const stored = rows.map((row, place) => ({
    ...row,
    tenant_id: tenantId,
    // The rows of a document were written together.
    last_modified: isLWWTable(table) ? firstStamp + place : row.last_modified,
  }))
  await sql.query(
    `insert into ${table} select * from jsonb_populate_recordset(null::${table}, $1::jsonb)`,
    [JSON.stringify(stored)],
  )
}
