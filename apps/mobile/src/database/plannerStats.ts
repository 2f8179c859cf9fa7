/**
 * SQLite chooses indexes by what it knows of the tables. Knowing nothing it enters them by tenant or by what
 * is latest, which all rows share: half a second for a page of receipts. To look at the tables themselves
 * takes seconds, and says nothing while they are empty. So it is told what a large shop looks like.
 */

import { sqlText } from '@corvane/shared/ledger'
import type { Database } from '@nozbe/watermelondb'
import { buildInitialPullHeldIndexes, type HeldIndex } from './heldIndexes'
import { fetchSqlRows } from './projections/projectionRows'

/** To be called whenever indexes were built: what SQLite knew of an index went with it. */
export async function ensurePlannerStats(
  database: Database,
  { reason, log }: { readonly reason: string; readonly log: Pick<Console, 'warn'> },
): Promise<void> {
  try {
    const wanted = JSON.stringify(buildInitialPullHeldIndexes(database.schema).map(describeIndex))
    if ((await readStats(database)) === wanted) return
    const statements = [
      // Looks at no table of ours: it makes the table of the statistics, and then has SQLite read it.
      'analyze sqlite_master',
      'delete from sqlite_stat1',
      `insert into sqlite_stat1 (tbl, idx, stat)
       select value ->> 0, value ->> 1, value ->> 2 from json_each(${sqlText(wanted)})`,
      'analyze sqlite_master',
    ]
    await database.adapter.unsafeExecute({ sqlString: statements.join(';') })
  } catch (error) {
    // On a full disk the shop must still be able to look up its sales, if slowly.
    log.warn('Planner statistics not refreshed', { reason, error })
  }
}

async function readStats(database: Database): Promise<unknown> {
  const tables = "select name from sqlite_master where name = 'sqlite_stat1'"
  if ((await fetchSqlRows(database, tables, [])).length === 0) return undefined
  const stats = `select json_group_array(json_array(tbl, idx, stat)) as stats
    from (select * from sqlite_stat1 order by rowid)`
  const [row] = await fetchSqlRows(database, stats, [])
  return row?.stats
}

/** The rows of the table, then how many of them agree in the first column, in the first two, and so on. */
function describeIndex({ table, name, columns }: HeldIndex): readonly string[] {
  const rows = ROWS[table] ?? FEW
  let alike = rows
  const stat = columns.map((column) => {
    alike = Math.max(1, Math.ceil(alike / (DIFFERENT_VALUES[column] ?? rows)))
    return alike
  })
  return [table, name, [rows, ...stat].join(' ')]
}

const FEW = 1000
const PRODUCTS = 20_000
const SKUS = 100_000
const SALES = 80_000

const ROWS: Readonly<Record<string, number>> = {
  products: PRODUCTS,
  product_suppliers: PRODUCTS,
  product_skus: SKUS,
  product_sku_suppliers: SKUS,
  product_inventory_balances: 2 * PRODUCTS,
  sku_inventory_balances: 2 * SKUS,
  stock_movements: 500_000,
  sales_orders: SALES,
  sales_order_details: 4 * SALES,
  purchase_orders: 6000,
  purchase_order_details: 120_000,
  receipts: SALES,
  settlement_allocations: SALES,
  partner_ar_flows: 2 * SALES,
}

/** Of the columns not named here each row has its own, or nearly so. */
const DIFFERENT_VALUES: Readonly<Record<string, number>> = {
  tenant_id: 1,
  is_latest: 1,
  is_deleted: 1,
  sequence: 1,
  prev_event_id: 1,
  needs_rebuild: 1,
  partner_type: 2,
  shop_id: 2,
  source_shop_id: 2,
  target_shop_id: 2,
  status: 3,
  size_id: 5,
  color_id: 10,
  category_id: 10,
  sort_order: 10,
  total_quantity: 200,
  supplier_id: 200,
  customer_id: 2000,
  partner_id: 2000,
  product_id: PRODUCTS,
  product_business_id: PRODUCTS,
  sku_business_id: SKUS,
  bill_no: SALES,
  order_id: SALES,
}
