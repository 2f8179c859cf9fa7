/*
 * Runs the add actions of the sales scene against a test catalogue, through the real cart store
 * and attribute store. The cases cover adds that overlap, products that can't be found, a shop
 * that changes during the search, and made-up colours that give way to stored ones. Catalogue and
 * stores are shared by all cases, so the carts are emptied before each one.
 */
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { setDatabaseInstance } from '../../../database/instance'
import { storeRows } from '../../../database/testDatabase'
import { openTestCatalogue } from '../../../queries/products/testCatalogue'
import { cellsOf } from '../../testLines'
import { useAttributeStore } from './attributeStore'
import { cartActionsOf } from './cartActions'
import { getCartSceneItems, useCartStore } from './cartStore'

const { addProductToCart } = cartActionsOf('sales')
const catalogue = await openTestCatalogue()

beforeAll(() => setDatabaseInstance(catalogue))
afterAll(() => setDatabaseInstance(undefined))
beforeEach(() => {
  // Needed before the context is set: `setShopContext` does nothing when shop, tenant and user are
  // the same, and the lines of the previous case would stay.
  useCartStore.getState().leaveShop()
  useCartStore.getState().setShopContext('s', 'a')
})

it('adds products of the catalogue to the lines as they are once these have been read', async () => {
  const tagOcrHint = { colorName: '红', sizeName: 'S' }
  const options = { tagOcrHint, quantity: 1, quantityDenomination: 'base' } as const
  // All three searches are under way together. Each call reads the lines only after its search, so
  // the second scarf finds the first and merges at index 0.
  const added = await Promise.all([
    addProductToCart({ productBusinessId: 'scarf' }),
    addProductToCart({ productBusinessId: 'coat', options }),
    addProductToCart({ productBusinessId: 'scarf' }),
  ])
  expect(added.map(({ success, merged, index }) => [success, merged, index])).toEqual([
    [true, false, 0],
    [true, false, 1],
    [true, true, 0],
  ])
  const [scarf, coat] = getCartSceneItems('sales')
  expect(scarf).toMatchObject({ productCode: 'K2', quantity: 2 })
  expect(cellsOf(coat?.skuState, 'quantity')).toMatchObject({ '红/S': 1 })

  // No colour or size is given this time, so nothing is counted; index 1 points to the coat line
  // that is already there.
  const tapped = await addProductToCart({ productBusinessId: 'coat' })
  expect(tapped).toMatchObject({ outcome: 'needsSpecSelection', success: false, index: 1 })
  expect(getCartSceneItems('sales')[0]).toBe(scarf)
})

it('adds nothing that is gone, and nothing for a user who has left meanwhile', async () => {
  expect(await addProductToCart({ productBusinessId: 'deleted' })).toMatchObject({ index: -1 })
  // Not awaited on purpose: the call has already noted the shop context when the next line
  // replaces it.
  const late = addProductToCart({ productBusinessId: 'scarf' })
  useCartStore.getState().setShopContext('other', 'a')
  expect(await late).toMatchObject({ success: false, index: -1 })
  expect(getCartSceneItems('sales')).toEqual([])
})

it('knows the colours of the tenant, and made-up ones until the same name is stored', async () => {
  const store = useAttributeStore.getState()
  // `store` is a snapshot from before the rows arrived, so the state is fetched anew each time.
  const names = () => useAttributeStore.getState().globalColors.map(({ name }) => name)
  store.initialize(catalogue, 'a')
  await vi.waitFor(() => expect(names()).toEqual(['均色']))
  const madeUp = ['酒红', '藏青'].map((name) => ({ id: `tmp_color_${name}`, name }))
  store.addTemporaryAttributes(
    madeUp.map((item) => ({ type: 'color', item })),
    'sales',
  )
  expect(names()).toEqual(['均色', '酒红', '藏青'])
  await storeRows(catalogue, {
    colors: [{ tenant_id: 'a', id: 'wine', name: '酒红', sort_order: 9 }],
  })
  // The names read the same before and after the row is stored, as its sort order puts it behind
  // 均色. Only the id below shows that the temporary entry was replaced.
  await vi.waitFor(() => expect(names()).toEqual(['均色', '酒红', '藏青']))
  await vi.waitFor(() => expect(useAttributeStore.getState().globalColors[1]?.id).toBe('wine'))
  store.cleanup()
  expect(useAttributeStore.getState()).toMatchObject({ tenantId: '', globalColors: [] })
})
