/*
 * Checks by random histories that balances adjusted write by write equal those added up anew. Each
 * history is a list of commits, played on a fresh shop through `writeWithProjections`. Then the
 * balances are read, rebuilt by every builder and read again, and both readings have to agree. The
 * rows are few, so that a history often changes, deletes and revives the same one.
 */
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { openTestDatabase, storeRows } from '../testDatabase'
import { PROJECTION_BUILDERS } from './engine/builders'
import { createProjectionService } from './engine/service'
import { writeWithProjections } from './engine/writeContext'
import { fetchSqlRows, type SqlRow } from './projectionRows'
import { uniqueBy } from './unique'

const TENANT = 'tenant'
const live = { tenant_id: TENANT, is_latest: true }

/**
 * Drawn as whole hundredths, so that a value has at most two decimals: 125 becomes 1.25. Negative
 * amounts and zero occur as well.
 */
const hundredths = fc.integer({ min: -300, max: 300 }).map((cents) => cents / 100)
const shop_id = fc.constantFrom('main', 'east')
/**
 * About one row in four is marked as deleted. A later change of the same row may unmark it.
 */
const is_deleted = fc.constantFrom(false, false, false, true)
/**
 * The columns are drawn independently of each other, so unusual pairs of `type` and
 * `reference_type` occur too. `never listed` is a SKU without a row in `product_skus`.
 */
const movement = {
  shop_id,
  is_deleted,
  sku_business_id: fc.constantFrom('coat-s', 'coat-m', 'shirt-s', 'never listed'),
  quantity: hundredths,
  type: fc.constantFrom('purchase', 'sale', 'purchase_return', 'sale_return'),
  reference_type: fc.constantFrom('sales', 'sales_cancellation', 'purchase_return', null),
}
const flow = {
  shop_id,
  is_deleted,
  partner_type: fc.constantFrom('customer', 'supplier'),
  partner_id: fc.constantFrom('wang', 'mill'),
  amount: hundredths,
}
const sku = { is_deleted, product_business_id: fc.constantFrom('coat', 'shirt') }

type Value = string | number | boolean | null

/** Writes a row, whether it is there or not, or removes it. */
interface Change {
  readonly table: string
  /**
   * Becomes the row's id as text, so equal numbers in one table mean the same row.
   */
  readonly row: number
  /**
   * Null removes the row for good, unlike a row whose `is_deleted` is set.
   */
  readonly values: Readonly<Record<string, Value>> | null
}

function changes(
  table: string,
  columns: Readonly<Record<string, fc.Arbitrary<Value>>>,
  rows: number,
): fc.Arbitrary<Change> {
  return fc.record({
    table: fc.constant(table),
    row: fc.nat(rows - 1),
    values: fc.record(columns),
  })
}

const ledgerChange = fc.oneof(
  changes('stock_movements', movement, 12),
  changes('partner_ar_flows', flow, 12),
)
const removal = ledgerChange.map((change) => ({ ...change, values: null }))
/**
 * The weights add up to 16, so about three changes in four write a ledger row. The others remove
 * one, or change a SKU or product that the ledger rows point to.
 */
const commits = fc.array(
  fc.array(
    fc.oneof(
      { weight: 12, arbitrary: ledgerChange },
      { weight: 2, arbitrary: removal },
      { weight: 1, arbitrary: changes('product_skus', sku, 3) },
      { weight: 1, arbitrary: changes('products', { is_deleted }, 2) },
    ),
    { minLength: 1, maxLength: 4 },
  ),
  { minLength: 1, maxLength: 15 },
)

test('balances that many writes have adjusted are those that a rebuild adds up', async () => {
  const adjustsWell = fc.asyncProperty(commits, async (changesOfCommits) => {
    const database = await openShop()
    for (const changesOfOne of changesOfCommits) await commit(database, changesOfOne)
    // Has to be read before the loop, because the rebuild replaces what the writes have adjusted.
    const adjusted = await readBalances(database)
    for (const builder of Object.values(PROJECTION_BUILDERS)) {
      await builder.rebuildTenant(database, TENANT)
    }
    expect(adjusted).toEqual(await readBalances(database))
  })
  await fc.assert(adjustsWell, { numRuns: 60 })
})

async function openShop(): Promise<Database> {
  const database = await openTestDatabase()
  // The ids are the positions 0, 1 and 2, the same numbers that the changes of products and SKUs
  // draw, so those changes meet rows that exist. Cutting off the last two characters makes `coat`
  // of `coat-s`.
  await storeRows(database, {
    products: ['coat', 'shirt'].map((id, row) => ({ ...live, id: `${row}`, business_id: id })),
    product_skus: ['coat-s', 'coat-m', 'shirt-s'].map((id, row) => ({
      ...{ ...live, id: `${row}`, business_id: id },
      product_business_id: id.slice(0, -2),
    })),
  })
  // Both projections are made ready before the first commit, so that the commits have balances to
  // adjust.
  for (const kind of ['inventory', 'partnerAccount'] as const) {
    await createProjectionService(database, kind).ensureProjectionReadyForTenant(TENANT)
  }
  return database
}

async function commit(database: Database, changesOfOne: readonly Change[]): Promise<void> {
  // A row is changed once in a commit.
  const changedRows = uniqueBy(changesOfOne, ({ table, row }) => `${table}:${row}`)
  await writeWithProjections(database, 'test', async (context) => {
    // The answers keep the order of `changedRows`, which is why the same index finds the stored
    // record below.
    const stored = await Promise.all(
      changedRows.map(({ table, row }) =>
        database
          .get(table)
          .query(Q.where('id', String(row)))
          .fetch(),
      ),
    )
    await context.commit(
      changedRows.flatMap((change, index) => prepare(database, change, stored[index]?.[0])),
    )
  })
}

function prepare(
  database: Database,
  { table, row, values }: Change,
  record: Model | undefined,
): readonly Model[] {
  // What happens depends on the row: a stored one is destroyed or updated, a missing one is
  // created, and removing a missing one yields no record at all.
  if (record && !values) return [record.prepareDestroyPermanently()]
  if (!values) return []
  if (!record) {
    const created = { id: String(row), tenant_id: TENANT, ...values }
    return [database.get(table).prepareCreateFromDirtyRaw(created)]
  }
  const update = record.prepareUpdate(() => {
    for (const [column, value] of Object.entries(values)) record._setRaw(column, value)
  })
  return [update]
}

/**
 * Reads only the keys and the amounts, sorted by the keys, so the order in which rows were written
 * can't make two readings differ.
 */
function readBalances(database: Database): Promise<readonly (readonly SqlRow[])[]> {
  const tables = [
    `SELECT shop_id, sku_business_id, product_business_id, quantity, total_in_quantity,
       total_out_quantity FROM sku_inventory_balances ORDER BY 1, 2`,
    `SELECT shop_id, product_business_id, total_quantity, total_in_quantity, total_out_quantity
     FROM product_inventory_balances ORDER BY 1, 2`,
    `SELECT shop_id, partner_type, partner_id, balance FROM partner_account_balances
     ORDER BY 1, 2, 3`,
  ]
  return Promise.all(tables.map((sql) => fetchSqlRows(database, sql, [])))
}
