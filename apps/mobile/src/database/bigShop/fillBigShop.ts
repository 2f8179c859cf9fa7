import type { Database } from '@nozbe/watermelondb'
import { fetchSqlRows } from '../projections/projectionRows'
import { billsSql } from './bills'
import { catalogueSql } from './catalogue'
import { documentsSql } from './documentsOfBills'
import { ledgersSql } from './ledgers'

const OPENED_AT = Date.UTC(2024, 0, 1)
const CLOSED_AT = Date.UTC(2026, 0, 1)

/**
 * Fills an empty database with two years of a shop: for each product 5 SKUs and 25 stock movements, and the
 * documents, debts and money that belong to them. Always the same rows; `products` is a multiple of 100.
 */
export async function fillBigShop(database: Database, products = 20_000): Promise<void> {
  const definitions = "select name, sql from sqlite_master where type = 'index' and sql is not null"
  const indexes = await fetchSqlRows(database, definitions, [])
  const statements = [
    ...indexes.map(({ name }) => `drop index "${name}"`),
    ...catalogueSql(products, OPENED_AT),
    ...billsSql(products, OPENED_AT, CLOSED_AT),
    ...documentsSql(),
    ...ledgersSql(),
    ...['lines', 'bills', 'goods'].map((table) => `drop table temp.${table}`),
    // Much faster than keeping them up row by row.
    ...indexes.map(({ sql }) => String(sql)),
  ]
  await database.adapter.unsafeExecute({ sqls: statements.map((sql) => [sql, []]) })
}
