/*
 * Runs the product list and attribute hooks against a test database that is filled anew before
 * each test. The database provider and the auth store are mocked, and the mocked user has the same
 * tenant and shop ids as the rows, so the searches find them. A test opens a hook as a screen,
 * waits with `until` for a drawing that meets a condition, and reads `drawn` where the drawings in
 * between matter too.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, expect, it, vi } from 'vitest'
import { useAttributeStore } from '../../cart/ui/stores/attributeStore'
import { recordsOf } from '../../database/models'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import { openTestScreen } from '../../platform/testScreen'
import { type ProductListOptions, useProductListWithInventory } from './useProducts'
import { useAttributesSnapshot, useSkuColorSizeAttributes } from './useSkuAttributes'

/**
 * Vitest lifts `vi.mock` above the imports, so what its factory refers to must be lifted as well.
 * The holder starts empty; `beforeEach` fills it, and `useDatabase` reads it at each call.
 */
const device = vi.hoisted(() => ({ database: undefined as Database | undefined }))
vi.mock('../../database/DatabaseProvider', () => ({ useDatabase: () => device.database }))
vi.mock('../../services/session/authState', () => {
  const user = { tenantId: 't', shopId: 's' }
  return { useAuthStore: (read: (state: object) => unknown) => read({ user }) }
})

const live = { tenant_id: 't', is_latest: true }
const product = (code: string, created_at: number) => ({
  ...live,
  business_id: code,
  code,
  created_at,
  status: 'active',
})
/**
 * One stock movement for the single SKU of a product: `bought('K5', 5)` belongs to `K5 sku`. A
 * negative quantity takes stock away.
 */
const bought = (code: string, quantity: number) => ({
  tenant_id: 't',
  shop_id: 's',
  sku_business_id: `${code} sku`,
  type: 'init',
  quantity,
})

let database: Database
beforeEach(async () => {
  database = await openTestDatabase()
  // Must be set before a test opens a screen, since the mocked provider hands out whatever is
  // here.
  device.database = database
  const codes = ['K5', 'K4', 'K3', 'K2', 'K1']
  // Creation times fall from 9 for K5 to 5 for K1, which fixes the order the tests expect: K5, K4,
  // K3, K2, K1.
  await storeRows(database, {
    products: codes.map((code, index) => product(code, 9 - index)),
    product_skus: codes.map((code) => ({
      ...live,
      business_id: `${code} sku`,
      product_business_id: code,
    })),
    stock_movements: [bought('K5', 5), bought('K2', 2)],
  })
})

type List = ReturnType<typeof useProductListWithInventory>
const codesOf = ({ products }: List) => products.map(({ productCode }) => productCode).join()
/**
 * Undefined while the stock isn't ready or the product isn't in it, so a condition on a number
 * goes on waiting instead of failing.
 */
const stockOf = ({ inventoryState }: List, id: string) =>
  inventoryState.status === 'ready' ? inventoryState.byProductId[id]?.totalInventory : undefined

function openList(options: ProductListOptions = {}) {
  // Two to a page splits the five products into pages of 2, 2 and 1, enough to test several loads
  // with few rows.
  return openTestScreen(() => useProductListWithInventory({ limit: 2, ...options }))
}

/**
 * Changes the stored row only. The list isn't told, which is why the tests call `syncProductRow`
 * afterwards.
 */
async function change(code: string, changes: object): Promise<void> {
  const rows = await recordsOf(database, 'products').query().fetch()
  await database.write(async () => {
    await rows.find((row) => row.code === code)?.update((row) => void Object.assign(row, changes))
  })
}

it('loads page after page with the stock of each product, which it follows', async () => {
  const screen = openList()
  const first = await screen.until((list) => codesOf(list) === 'K5,K4' && stockOf(list, 'K5') === 5)
  void first.loadMore()
  // The second call comes without waiting for the first. Together they must bring one page: four
  // products are expected below, and K1 would be there if both had loaded one.
  void first.loadMore()
  const second = await screen.until((list) => stockOf(list, 'K2') === 2)
  expect(codesOf(second)).toBe('K5,K4,K3,K2')
  // A movement of -1 on a stock of 5 makes 4, and it must arrive without a reload.
  await storeRows(database, { stock_movements: [bought('K5', -1)] })
  await screen.until((list) => stockOf(list, 'K5') === 4)
})

it('shows one changed product in its place, and closes the gap of one that no longer belongs here', async () => {
  const screen = openList({ filters: { status: 'active' } })
  const { syncProductRow, loadMore } = await screen.until((list) => codesOf(list) === 'K5,K4')
  await change('K5', { retailPrice: 30 })
  await syncProductRow('K5')
  await screen.until(({ products }) => products[0]?.retailPrice === 30)
  // K5 no longer meets the `active` filter, so syncing it must take it out and draw K3 up: K5,K4
  // becomes K4,K3.
  await change('K5', { status: 'inactive' })
  await syncProductRow('K5')
  await screen.until((list) => codesOf(list) === 'K4,K3')
  // The next page must go on after K3. A position still counted with K5 in the list would skip or
  // repeat a product.
  await loadMore()
  await screen.until((list) => codesOf(list) === 'K4,K3,K2,K1')
})

it('comes back to a row far down, with the old rows in sight until then', async () => {
  const screen = openList()
  const { reloadFromStartWithAnchor } = await screen.until((list) => codesOf(list) === 'K5,K4')
  // Marks where the drawings of the reload begin, so that the check at the end covers those alone.
  const before = screen.drawn.length
  // Row 3 lies beyond the first page of two, so the reload has to bring two pages, four products,
  // before it is done.
  await reloadFromStartWithAnchor(3)
  const reloaded = await screen.until(({ isReloadingSession }) => !isReloadingSession)
  expect(codesOf(reloaded)).toBe('K5,K4,K3,K2')
  expect(screen.drawn.slice(before).every(({ products }) => products.length >= 2)).toBe(true)
})

it('never names the colours of the product before', async () => {
  await storeRows(database, {
    colors: ['red', 'blue'].map((id) => ({ id, tenant_id: 't', name: id })),
  })
  // The hook's closure reads this variable at each drawing, so a new value takes effect with
  // `redraw`.
  let skus = [{ colorId: 'red', sizeId: null }]
  const screen = openTestScreen(() => useSkuColorSizeAttributes(skus, 't'))
  const names = ({ colors }: { readonly colors: readonly { readonly name: string }[] }) =>
    colors.map(({ name }) => name).join()
  await screen.until((view) => names(view) === 'red')
  const before = screen.drawn.length
  skus = [{ colorId: 'blue', sizeId: null }]
  screen.redraw()
  await screen.until((view) => names(view) === 'blue')
  // Looks at all drawings since the switch, not just the last: a single one with `red` would show
  // the wrong product's colour.
  expect(screen.drawn.slice(before).map(names)).not.toContain('red')
  skus = []
  screen.redraw()
  await screen.until((view) => names(view) === '' && !view.loading)
})

it('tells of new colours, and of nothing else that the attribute store keeps', async () => {
  const screen = openTestScreen(useAttributesSnapshot)
  await screen.until(({ globalColors }) => globalColors.length === 0)
  const before = screen.drawn.length
  // The hook doesn't select `tenantId`, so this must not draw. The new colours then account for
  // the one drawing allowed below.
  useAttributeStore.setState({ tenantId: 't' })
  useAttributeStore.setState({ globalColors: [{ id: 'red', name: '红' }] })
  await screen.until(({ globalColors }) => globalColors.length === 1)
  expect(screen.drawn).toHaveLength(before + 1)
})
