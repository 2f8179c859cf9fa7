/*
 * Checks that the stored inventory balances equal what the stock movements add up to. The first
 * test rebuilds a large shop and compares it with sums taken straight from the ledger. The others
 * commit small changes through `writeWithProjections`, which updates the balances within the same
 * write, and then let `differsFromLedger` and a full rebuild judge the result. `add` and `change`
 * prepare the records, `commit` writes them, and `balances` reads both balance tables in a form
 * that can be compared.
 */
import type { Database, Model } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, test } from 'vitest'
import { STOCK_OF_SHOP_SQL } from '../bigShop/bareSql'
import { fillBigShop } from '../bigShop/fillBigShop'
import { TENANT_ID } from '../bigShop/rowsSql'
import { openTestDatabase, storeRows } from '../testDatabase'
import { createProjectionService } from './engine/service'
import { writeWithProjections } from './engine/writeContext'
import { inventoryProjectionBuilder } from './inventoryBuilder'
import { fetchSqlRows } from './projectionRows'

const { planScopes, rebuildTenant, differsFromLedger } = inventoryProjectionBuilder

test('a rebuild gives every SKU in every shop what its movements add up to', async () => {
  const database = await openTestDatabase()
  await fillBigShop(database, 100)
  await rebuildTenant(database, TENANT_ID)

  const shops = await fetchSqlRows(database, 'SELECT id FROM shops', [])
  for (const { id } of shops) {
    const shopId = String(id)
    // Rows are compared by position and by column name, so the aliases and the sorting have to
    // agree with those of the summing query.
    const balances = await fetchSqlRows(
      database,
      `SELECT shop_id AS shopId, product_business_id AS productBusinessId,
         sku_business_id AS skuBusinessId, total_in_quantity * 100 AS totalInCents,
         total_out_quantity * 100 AS totalOutCents
       FROM sku_inventory_balances WHERE shop_id = ? ORDER BY sku_business_id`,
      [shopId],
    )
    const values = [TENANT_ID, TENANT_ID, TENANT_ID, shopId]
    const sums = await fetchSqlRows(database, `${STOCK_OF_SHOP_SQL} ORDER BY 3`, values)
    // Keeps two empty lists from passing as equal.
    expect(balances.length).toBeGreaterThan(100)
    expect(balances).toEqual(sums)
  }
  await expect(differsFromLedger(database, TENANT_ID)).resolves.toBe(false)
})

describe('once a change is committed, balances are what a rebuild makes of it', () => {
  let database: Database

  beforeEach(async () => {
    database = await openTestDatabase()
    // The last two movements must not count: one is deleted, the other belongs to another tenant.
    // What remains for coat-m is 2.5, not 11.5 or 20.5.
    await storeRows(database, {
      products: [product('coat'), product('shirt')],
      product_skus: [sku('coat-s', 'coat'), sku('coat-m', 'coat'), sku('shirt-s', 'shirt')],
      stock_movements: [
        { ...movement('coat-s', 5), id: 'first' },
        movement('coat-m', 2.5),
        movement('shirt-s', 1),
        movement('coat-s', 3, 'east'),
        { ...movement('coat-m', 9), is_deleted: true },
        { ...movement('coat-m', 9), tenant_id: 'another' },
      ],
    })
    // The projection has to be ready before the change. Otherwise a commit would only mark it
    // outdated and leave the balances as they were.
    await createProjectionService(database, 'inventory').ensureProjectionReadyForTenant('tenant')
  })

  // Functions, because `database` is set only when a test begins. The sale leaves 5 - 2 = 3 of
  // coat-s in main; taking back the first movement leaves coat-s only the 3 in east. In the last
  // case the coat's quantity in west is 1 - 1 = 0 although its SKUs hold 1 and -1.
  const changes: Readonly<Record<string, () => Promise<void>>> = {
    'a sale': () => add(movement('coat-s', -2)),
    'the first stock in a shop': () => add(movement('shirt-s', 4, 'west')),
    'a movement taken back': () => change('stock_movements', 'first', { is_deleted: true }),
    'a SKU given to another product': () =>
      change('product_skus', 'coat-m', { product_business_id: 'shirt' }),
    'a deleted SKU': () => change('product_skus', 'coat-m', { is_deleted: true }),
    'a deleted product whose SKUs stay': () => change('products', 'coat', { is_deleted: true }),
    'another code and category': () =>
      change('products', 'coat', { code: ' C-2 ', category_id: 'winter' }),
    'SKUs of a product that cancel each other out': () =>
      add(movement('coat-s', 1, 'west'), {
        ...movement('coat-m', -1, 'west'),
        type: 'purchase_return',
      }),
  }
  test.each(Object.keys(changes))('%s', async (name) => {
    const before = await balances()
    await changes[name]?.()
    const after = await balances()
    // A change without effect on the balances would let the comparisons below pass without proving
    // anything.
    expect(after).not.toEqual(before)
    // Has to be asked before the rebuild, which would put a wrong balance right. The rebuild then
    // compares the columns that `balances` reads one by one.
    await expect(differsFromLedger(database, 'tenant')).resolves.toBe(false)
    await rebuildTenant(database, 'tenant')
    expect(await balances()).toEqual(after)
  })

  test('a deleted product that comes back has its stock again', async () => {
    const before = await balances()
    await change('products', 'coat', { is_deleted: true })
    await change('products', 'coat', { is_deleted: false })
    // Equal even if the rows were created anew, since `balances` leaves out their ids.
    expect(await balances()).toEqual(before)
  })

  test('a second balance of the same goods goes, and those that are right stay untouched', async () => {
    const [balance] = await database.get('sku_inventory_balances').query().unsafeFetchRaw()
    await storeRows(database, { sku_inventory_balances: [{ ...balance, id: 'double' }] })
    // Both products are planned, but only the surplus row may lead to an operation. More than one
    // would mean that balances which were right are written again.
    const plan = await planScopes(database, 'tenant', [
      { type: 'product', id: 'coat' },
      { type: 'product', id: 'shirt' },
    ])
    await database.write(async () => {
      // Prepared inside the write and handed to the batch with nothing awaited in between, as
      // WatermelonDB requires of prepared records.
      const operations = plan()
      expect(operations).toHaveLength(1)
      await database.batch([...operations])
    })
    await expect(differsFromLedger(database, 'tenant')).resolves.toBe(false)
  })

  function add(...movements: readonly object[]): Promise<void> {
    const table = database.get('stock_movements')
    return commit(() => movements.map((row) => table.prepareCreateFromDirtyRaw(row)))
  }

  async function change(table: string, id: string, values: object): Promise<void> {
    const record = await database.get(table).find(id)
    const update = () => {
      // Sets the raw column by its name, so one helper serves products, SKUs and movements alike.
      for (const [column, value] of Object.entries(values)) record._setRaw(column, value)
    }
    await commit(() => [record.prepareUpdate(update)])
  }

  // Takes a function, so that the records are prepared only once the write has loaded its context,
  // and are committed in the same tick.
  function commit(prepare: () => readonly Model[]): Promise<void> {
    return writeWithProjections(database, 'test', (context) => context.commit(prepare()))
  }

  /** All but the rows' own ids and times. */
  async function balances(): Promise<readonly unknown[]> {
    // `_status` is WatermelonDB's own sync mark. Comparing it shows whether a balance updated by a
    // commit is marked in the same way as one that was rebuilt.
    const skus = await fetchSqlRows(
      database,
      `SELECT shop_id, sku_business_id, product_business_id, quantity, total_in_quantity,
         total_out_quantity, _status FROM sku_inventory_balances ORDER BY 1, 2`,
      [],
    )
    const products = await fetchSqlRows(
      database,
      `SELECT shop_id, product_business_id, product_code, total_quantity, total_in_quantity,
         total_out_quantity, product_created_at, category_id, status
       FROM product_inventory_balances ORDER BY 1, 2`,
      [],
    )
    return [...skus, ...products]
  }
})

const live = { tenant_id: 'tenant', is_latest: true }

/**
 * The id is also the business id, so that one name serves for finding the record and for the
 * scopes. The fixed creation time keeps `product_created_at` the same in every run.
 */
function product(id: string) {
  return { ...live, id, business_id: id, code: id.toUpperCase(), status: 'active', created_at: 7 }
}

function sku(id: string, productBusinessId: string) {
  return { ...live, id, business_id: id, product_business_id: productBusinessId }
}

/**
 * The sign chooses the type: 5 is a purchase, -2 a sale. Other types, such as the purchase return
 * above, are set over the result.
 */
function movement(skuBusinessId: string, quantity: number, shopId = 'main') {
  const type = quantity > 0 ? 'purchase' : 'sale'
  return { tenant_id: 'tenant', shop_id: shopId, sku_business_id: skuBusinessId, quantity, type }
}
