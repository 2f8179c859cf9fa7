/** Computes all stock balances of a tenant anew, in steps that keep nobody waiting for long. */

import { generateId } from '@corvane/shared/catalog'
import { sqlSumUnitsFromCents } from '@corvane/shared/money'
import type { Database } from '@nozbe/watermelondb'
import { buildInitialPullHeldIndexes } from '../heldIndexes'
import { IS_LIVE_SKU, MOVED } from './liveStockSql'
import { fetchSqlRows, readRowNumber } from './projectionRows'

type SqlWithValues = [sql: string, values: (string | number)[]]

/** Each table is read in the order in which it lies on the disk: to look up SKU after SKU takes twice as long. */
export async function rebuildInventory(database: Database, tenantId: string): Promise<void> {
  const run = (...sqls: SqlWithValues[]) => database.adapter.unsafeExecute({ sqls })
  const movements = await stepsThrough(database, 'stock_movements', 100_000)
  // A new shop would wait for its indexes.
  if (movements.length === 0) {
    const tables = ['sku_inventory_balances', 'product_inventory_balances']
    return run(...tables.map((table) => deletionOf(table, tenantId)))
  }
  // A rebuild that was broken off has left its sums.
  await run(['DROP TABLE IF EXISTS temp.moved', []], [CREATE_MOVED, []])
  for (const rows of movements) {
    await run([ADD_MOVEMENTS, [tenantId, ...rows]])
  }
  await refill(database, tenantId, 'sku_inventory_balances', async () => {
    for (const rows of await stepsThrough(database, 'product_skus', 20_000)) {
      await run([INSERT_SKU_BALANCES, [newRowIds(), Date.now(), tenantId, ...rows]])
    }
  })
  await run(['DROP TABLE temp.moved', []])
  await refill(database, tenantId, 'product_inventory_balances', async () => {
    for (const rows of await stepsThrough(database, 'products', 10_000)) {
      await run([INSERT_PRODUCT_BALANCES, [tenantId, ...rows, newRowIds(), Date.now()]])
    }
  })
}

/**
 * The indexes are built once at the end, which takes a third less. Nobody looks for balances meanwhile, and
 * an application that dies here finds them again when it starts.
 */
async function refill(
  database: Database,
  tenantId: string,
  table: string,
  fill: () => Promise<void>,
): Promise<void> {
  const indexes = buildInitialPullHeldIndexes(database.schema).filter(
    (index) => index.table === table,
  )
  const runAll = (sqls: readonly string[]) =>
    database.adapter.unsafeExecute({ sqlString: sqls.join(';') })
  await runAll(indexes.map(({ dropSql }) => dropSql))
  try {
    await database.adapter.unsafeExecute({ sqls: [await deletion(database, table, tenantId)] })
    await fill()
  } finally {
    await runAll(indexes.map(({ createSql }) => createSql))
  }
  // SQLite took the table for empty, and would look through all of it for a single SKU.
  await runAll(['PRAGMA analysis_limit = 400', `ANALYZE ${table}`])
}

/** Without a condition SQLite drops whole pages, instead of each row from each index. */
async function deletion(
  database: Database,
  table: string,
  tenantId: string,
): Promise<SqlWithValues> {
  const others = `SELECT 1 FROM ${table} WHERE tenant_id < ? OR tenant_id > ? LIMIT 1`
  const [other] = await fetchSqlRows(database, others, [tenantId, tenantId])
  return other ? deletionOf(table, tenantId) : [`DELETE FROM ${table}`, []]
}

function deletionOf(table: string, tenantId: string): SqlWithValues {
  return [`DELETE FROM ${table} WHERE tenant_id = ?`, [tenantId]]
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

/** Values: tenant, range of rows. In the order of their SKUs the sums are found faster. */
const ADD_MOVEMENTS = `
  INSERT INTO temp.moved
  SELECT m.sku_business_id, m.shop_id, SUM(${MOVED.inCents}), SUM(${MOVED.outCents})
  FROM stock_movements m
  WHERE +m.tenant_id = ? AND m.rowid > ? AND m.rowid <= ? AND +m.is_deleted = 0
  GROUP BY m.sku_business_id, m.shop_id
  ON CONFLICT DO UPDATE SET
    in_cents = in_cents + excluded.in_cents, out_cents = out_cents + excluded.out_cents`

const NEW_ID = `printf('%s%012x', ?, row_number() OVER ())`
const QUANTITIES = ['(in_cents - out_cents)', 'in_cents', 'out_cents']
  .map(sqlSumUnitsFromCents)
  .join()

/** Values: beginning of the new ids, time, tenant, range of rows. */
const INSERT_SKU_BALANCES = `
  INSERT INTO sku_inventory_balances (id, _status, _changed, updated_at, tenant_id, shop_id,
    sku_business_id, product_business_id, quantity, total_in_quantity, total_out_quantity)
  SELECT ${NEW_ID}, 'created', '', ?, s.tenant_id, moved.shop,
    s.business_id, s.product_business_id, ${QUANTITIES}
  FROM product_skus s CROSS JOIN temp.moved ON moved.sku = s.business_id
  WHERE +s.tenant_id = ? AND s.rowid > ? AND s.rowid <= ? AND ${IS_LIVE_SKU}
  AND (in_cents != 0 OR out_cents != 0)`

/** Values: tenant, range of rows, beginning of the new ids, time. */
const INSERT_PRODUCT_BALANCES = `
  WITH totals AS (
    SELECT p.rowid AS product, b.shop_id AS shop,
      SUM(ROUND(b.total_in_quantity * 100)) AS in_cents,
      SUM(ROUND(b.total_out_quantity * 100)) AS out_cents
    FROM products p CROSS JOIN sku_inventory_balances b ON b.product_business_id = p.business_id
    WHERE +p.tenant_id = ? AND p.rowid > ? AND p.rowid <= ? AND +p.is_latest = 1 AND +p.is_deleted = 0
      AND +b.tenant_id = p.tenant_id
    GROUP BY p.rowid, b.shop_id
    HAVING in_cents != 0 OR out_cents != 0
  )
  INSERT INTO product_inventory_balances (id, _status, _changed, updated_at, tenant_id, shop_id,
    product_business_id, product_code, product_created_at, category_id, status,
    total_quantity, total_in_quantity, total_out_quantity)
  SELECT ${NEW_ID}, 'created', '', ?, p.tenant_id, totals.shop,
    p.business_id, TRIM(p.code), p.created_at, NULLIF(p.category_id, ''), p.status, ${QUANTITIES}
  FROM totals CROSS JOIN products p ON p.rowid = totals.product`

function newRowIds(): string {
  return generateId().slice(0, -12)
}
