/*
 * Watches the SKUs of three products in a test catalogue and collects each batch in a shared list,
 * of which the helpers read the last. The tests write rows and then wait, since the live read
 * answers later. The last test opens a catalogue of its own and takes removed goods from the
 * search through the cart to the shortages, reading the stock once.
 */
import type { Database } from '@nozbe/watermelondb'
import type { Subscription } from 'rxjs'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { recordsOf } from '../../database/models'
import { storeRows } from '../../database/testDatabase'
import { openTestCatalogue, showBalances } from '../../queries/products/testCatalogue'
import { ProductSearchService } from '../../queries/search/ProductSearchService'
import { addExistingProductToItems } from '../adding/addProduct'
import { buildCartAddRequest } from '../adding/request'
import { observeProductSkus$, type ProductSkuMap, readStock } from './skuBatch'
import {
  EMPTY_CART_ITEM_INVENTORY_SOURCE,
  findShortages,
  projectCartItemInventory,
} from './stockFigures'

let database: Database
let seen: ProductSkuMap[]
let watching: Subscription

beforeEach(async () => {
  database = await openTestCatalogue()
  seen = []
  // The id "unknown" has no SKUs and must still get an entry in each batch.
  watching = observeProductSkus$(database, { tenantId: 'a', shopId: 's' }, [
    'coat',
    'hat',
    'unknown',
  ]).subscribe((batch) => seen.push(batch))
})
// The subscriber looks up the variable at each batch, so a watch left running would push into the
// list of the next test.
afterEach(() => watching.unsubscribe())

const entryOf = (id: string) => seen.at(-1)?.get(id)
/**
 * An empty object until a batch has come, so that waitFor fails and tries again.
 */
const stockOf = (id: string) => Object.fromEntries(entryOf(id)?.inventoryMap ?? [])

it('says whether the stock of colours and sizes is all the stock there is', async () => {
  await vi.waitFor(() => expect(stockOf('coat')).toEqual({ 'coat/red/S': 5, 'coat/none/one': 2 }))
  // The 2 pieces on coat/none/one have no named colour and size, though the coat has others that
  // do.
  expect(entryOf('coat')).toMatchObject({ hasRefinedSkus: true, canAccuratelyCalculate: false })
  expect(entryOf('hat')).toMatchObject({ hasRefinedSkus: false, canAccuratelyCalculate: true })
  expect(entryOf('unknown')).toMatchObject({ skus: [], hasRefinedSkus: false })

  // Kept to compare by identity once the coat has changed.
  const hat = entryOf('hat')
  const checkedOut = {
    tenant_id: 'a',
    shop_id: 's',
    sku_business_id: 'coat/none/one',
    type: 'init',
  }
  // Takes the default SKU from 2 to 0, after which all stock of the coat lies on named colours and
  // sizes.
  await storeRows(database, { stock_movements: [{ ...checkedOut, quantity: -2 }] })
  await vi.waitFor(() => expect(entryOf('coat')?.canAccuratelyCalculate).toBe(true))
  // The same object and not merely an equal one, so that lines of the hat needn't be drawn again.
  expect(entryOf('hat')).toBe(hat)
})

it('follows the prices of SKUs, and turns to the balances once these are ready', async () => {
  await vi.waitFor(() => expect(stockOf('coat')).toMatchObject({ 'coat/red/S': 5 }))
  const [sku] = await recordsOf(database, 'product_skus').query().fetch()
  await database.write(async () => {
    await sku?.update((row) => void Object.assign(row, { retailPrice: 111 }))
  })
  // Searches by id among the SKUs of the coat, so the record updated above has to be one of these.
  const priceOf = () => entryOf('coat')?.skus.find(({ id }) => id === sku?.id)?.retailPrice
  await vi.waitFor(() => expect(priceOf()).toBe(111))

  const balance = { tenant_id: 'a', shop_id: 's', sku_business_id: 'coat/red/S', quantity: 4 }
  await storeRows(database, { sku_inventory_balances: [balance] })
  await showBalances(database)
  // The balance of 4 replaces the 5 from before, and a SKU without a balance row falls from 2 to
  // 0.
  await vi.waitFor(() => expect(stockOf('coat')).toEqual({ 'coat/red/S': 4, 'coat/none/one': 0 }))
})

it('lacks no removed goods whose pieces are back when their sale is written anew', async () => {
  const removed = { tenant_id: 'a', is_latest: true, is_deleted: true }
  const back = { tenant_id: 'a', shop_id: 's', sku_business_id: 'belt sku', type: 'sale' }
  database = await openTestCatalogue({
    products: [{ ...removed, business_id: 'belt', code: 'K5', spec_mode: 'single' }],
    product_skus: [{ ...removed, business_id: 'belt sku', product_business_id: 'belt' }],
    stock_movements: [{ ...back, quantity: 2 }],
  })
  await showBalances(database)
  const [product] = await new ProductSearchService(database, 'a').findTradedGoods(['belt'], 's')
  if (!product) throw new Error('Removed goods are not found')
  const attributes = { globalColors: [], globalSizes: [] }
  // One more than the 2 pieces that the movement brings back, so that a shortage must come out.
  const options = { quantity: 3, tradedIn: {} }
  const request = { scene: 'sales', lines: [], product, options, attributes } as const
  const { payload } = buildCartAddRequest(request)
  const { items } = addExistingProductToItems([], 'sales', payload, attributes)
  const stock = await readStock(database, { tenantId: 'a', shopId: 's' }, items)
  const lines = items.map((line) =>
    projectCartItemInventory(line, stock.get('belt') ?? EMPTY_CART_ITEM_INVENTORY_SOURCE),
  )
  // The inventory of 2 shows that removed goods still have their stock read; without an entry the
  // empty source would stand in.
  expect(lines.flatMap(findShortages)).toEqual([{ name: 'K5', inventory: 2 }])
})
