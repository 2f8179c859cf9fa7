/** Computes all stock balances of a tenant anew, in steps that keep nobody waiting for long. */

import { generateId } from '@corvane/shared/catalog'
import { sqlSumUnitsFromCents } from '@corvane/shared/money'
import type { Database } from '@nozbe/watermelondb'
import { buildInitialPullHeldIndexes } from '../heldIndexes'
import { IS_LIVE_SKU, MOVED } from './liveStockSql'
import { fetchSqlRows, readRowNumber } from './projectionRows'

type SqlWithValues = [sql: string, values: (string | number)[]]

const BALANCE_TABLES = ['sku_inventory_balances', 'product_inventory_balances']

/**
 * The indexes are built once at the end, which takes a third less. Nobody looks for balances meanwhile, and
 * an application that dies here finds them again when it starts.
 */
export async function rebuildInventory(database: Database, tenantId: string): Promise<void> {
  const indexes = buildInitialPullHeldIndexes(database.schema).filter(({ table }) =>
    BALANCE_TABLES.includes(table),
  )
  const runAll = (sqls: readonly string[]) =>
    database.adapter.unsafeExecute({ sqlString: sqls.join(';') })
  await runAll(indexes.map(({ dropSql }) => dropSql))
  try {
    await fillBalances(database, tenantId)
  } finally {
    await runAll(indexes.map(({ createSql }) => createSql))
  }
  await runAll([COUNT_FOR_PLANNER])
}

/**
 * Each table is read in the order in which it lies on the disk. Looking up the movements of one SKU or shop
 * after the other takes twice as long.
 */
async function fillBalances(database: Database, tenantId: string): Promise<void> {
  const run = (...sqls: SqlWithValues[]) => database.adapter.unsafeExecute({ sqls })
  for (const table of BALANCE_TABLES) {
    await run(await deletion(database, table, tenantId))
  }
  // A rebuild that was broken off has left its sums.
  await run(['DROP TABLE IF EXISTS temp.moved', []], ['DROP TABLE IF EXISTS temp.totals', []])
  await run([CREATE_MOVED, []], [CREATE_TOTALS, []])

  for (const rows of await stepsThrough(database, 'stock_movements', 50_000)) {
    await run([ADD_MOVEMENTS, [tenantId, ...rows]])
  }
  for (const rows of await stepsThrough(database, 'product_skus', 20_000)) {
    await run(
      [INSERT_SKU_BALANCES, [newRowIds(), Date.now(), tenantId, ...rows]],
      [ADD_TOTALS, [tenantId, ...rows]],
    )
  }
  for (const rows of await stepsThrough(database, 'products', 10_000)) {
    await run([INSERT_PRODUCT_BALANCES, [newRowIds(), Date.now(), tenantId, ...rows]])
  }
  await run(['DROP TABLE temp.moved', []], ['DROP TABLE temp.totals', []])
}

/** Without a condition SQLite drops whole pages, instead of each row from each index. */
async function deletion(
  database: Database,
  table: string,
  tenantId: string,
): Promise<SqlWithValues> {
  const others = `SELECT 1 FROM ${table} WHERE tenant_id < ? OR tenant_id > ? LIMIT 1`
  const [other] = await fetchSqlRows(database, others, [tenantId, tenantId])
  return other
    ? [`DELETE FROM ${table} WHERE tenant_id = ?`, [tenantId]]
    : [`DELETE FROM ${table}`, []]
}

type RowRange = readonly [after: number, last: number]

async function stepsThrough(
  database: Database,
  table: string,
  rowsPerStep: number,
): Promise<readonly RowRange[]> {
  const [last] = await fetchSqlRows(database, `SELECT MAX(rowid) AS row FROM ${table}`, [])
  const steps = Math.ceil((last ? readRowNumber(last, 'row') : 0) / rowsPerStep)
  return Array.from({ length: steps }, (_, step) => [step * rowsPerStep, (step + 1) * rowsPerStep])
}

const CREATE_MOVED = `
  CREATE TEMP TABLE moved (sku, shop, in_cents, out_cents, PRIMARY KEY (sku, shop)) WITHOUT ROWID`
const CREATE_TOTALS = `
  CREATE TEMP TABLE totals (product, shop, in_cents, out_cents, PRIMARY KEY (product, shop))
  WITHOUT ROWID`

const ADD_UP = `
  ON CONFLICT DO UPDATE SET
    in_cents = in_cents + excluded.in_cents, out_cents = out_cents + excluded.out_cents`

/** Values: tenant, range of rows. */
const ADD_MOVEMENTS = `
  INSERT INTO temp.moved
  SELECT m.sku_business_id, m.shop_id, ${MOVED.inCents}, ${MOVED.outCents}
  FROM stock_movements m
  WHERE +m.tenant_id = ? AND m.rowid > ? AND m.rowid <= ? AND +m.is_deleted = 0
  ${ADD_UP}`

const LIVE_SKUS_THAT_MOVED = `
  FROM product_skus s CROSS JOIN temp.moved ON moved.sku = s.business_id
  WHERE +s.tenant_id = ? AND s.rowid > ? AND s.rowid <= ? AND ${IS_LIVE_SKU}
  AND (in_cents != 0 OR out_cents != 0)`

/** Values: tenant, range of rows. */
const ADD_TOTALS = `
  INSERT INTO temp.totals
  SELECT s.product_business_id, moved.shop, in_cents, out_cents ${LIVE_SKUS_THAT_MOVED}
  ${ADD_UP}`

const NEW_ID = `printf('%s%012x', ?, row_number() OVER ())`
const QUANTITIES = ['(in_cents - out_cents)', 'in_cents', 'out_cents']
  .map(sqlSumUnitsFromCents)
  .join()

/** Values: beginning of the new ids, time, tenant, range of rows. */
const INSERT_SKU_BALANCES = `
  INSERT INTO sku_inventory_balances (id, _status, _changed, updated_at, tenant_id, shop_id,
    sku_business_id, product_business_id, quantity, total_in_quantity, total_out_quantity)
  SELECT ${NEW_ID}, 'created', '', ?, s.tenant_id, moved.shop,
    s.business_id, s.product_business_id, ${QUANTITIES} ${LIVE_SKUS_THAT_MOVED}`

/** Values: beginning of the new ids, time, tenant, range of rows. */
const INSERT_PRODUCT_BALANCES = `
  INSERT INTO product_inventory_balances (id, _status, _changed, updated_at, tenant_id, shop_id,
    product_business_id, product_code, product_created_at, category_id, status,
    total_quantity, total_in_quantity, total_out_quantity)
  SELECT ${NEW_ID}, 'created', '', ?, p.tenant_id, totals.shop,
    p.business_id, TRIM(p.code), p.created_at, NULLIF(p.category_id, ''), p.status, ${QUANTITIES}
  FROM products p CROSS JOIN temp.totals ON totals.product = p.business_id
  WHERE +p.tenant_id = ? AND p.rowid > ? AND p.rowid <= ? AND +p.is_latest = 1 AND +p.is_deleted = 0
  AND (in_cents != 0 OR out_cents != 0)`

/** SQLite took the tables for empty, and would look through all of them for a single SKU. */
const COUNT_FOR_PLANNER = `
  PRAGMA analysis_limit = 400; ANALYZE sku_inventory_balances; ANALYZE product_inventory_balances`

function newRowIds(): string {
  return generateId().slice(0, -12)
}
