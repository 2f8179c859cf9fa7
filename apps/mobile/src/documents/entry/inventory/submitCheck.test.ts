import { afterEach, expect, it, vi } from 'vitest'
import { createEventStore } from '../../../bookkeeping/eventStore'
import { createInventoryService } from '../../../bookkeeping/services/inventory'
import { figuresOf, openTestShop, RED, SHIRT, SHOP } from '../../../bookkeeping/testShop'
import { cartActionsOf } from '../../../cart/ui/stores/cartActions'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { setDatabaseInstance } from '../../../database/instance'
import { storeRows } from '../../../database/testDatabase'
import { showAlert } from '../../../platform/alert'
import { setSessionUser } from '../../../services/session/authState'
import { clerk } from '../../../services/testDevice'
import { submitInventoryCheck } from './submitCheck'

vi.mock('../../../platform/alert', () => ({ showAlert: vi.fn() }))

afterEach(() => {
  setSessionUser(undefined)
  useCartStore.getState().leaveShop()
  setDatabaseInstance(undefined)
})

/** Writes stocktakes of the test shop with these rights. */
async function openStocktake(canSeeAtFirst: boolean) {
  const database = await openTestShop()
  setDatabaseInstance(database)
  useCartStore.getState().setShopContext(SHOP.shopId, SHOP.tenantId)
  const inventory = createInventoryService(createEventStore(database))
  const submit = (canSeeStock = canSeeAtFirst) =>
    submitInventoryCheck(
      {
        database,
        user: { ...SHOP, userId: SHOP.operatedBy },
        specAxisLabels: { color: '颜色', size: '尺码' },
        recount: { current: false },
        canSeeStock,
        createInventoryCheck: (input) => inventory.createInventoryCheck({ ...SHOP, ...input }),
      },
      async (write) => ({ status: 'committed', data: await write() }),
    )
  return { database, submit }
}

function count(color: string, quantity: number): void {
  const [line] = getCartSceneItems('inventoryCheck')
  useCartStore.getState().applySpecCommand('inventoryCheck', line?.id ?? '', {
    quantityPlan: {
      kind: 'patch_cells',
      cells: [{ axis1Value: color, axis2Value: 'M', quantity }],
    },
  })
}

it('starts at none where the books have less, whatever else is counted', async () => {
  const { database, submit } = await openStocktake(true)
  const { tenantId: tenant_id, shopId: shop_id } = SHOP
  const oversold = { tenant_id, shop_id, sku_business_id: RED, type: 'sale', quantity: -13 }
  await storeRows(database, { stock_movements: [oversold] })
  await cartActionsOf('inventoryCheck').addProductToCart({ productBusinessId: SHIRT })
  count('蓝', 9)
  await submit()
  expect(await figuresOf(database)).toMatchObject({ red: 0, blue: 9 })
})

it('has one line for each style, which keeps what was counted when its goods are found again', async () => {
  const { database, submit } = await openStocktake(true)
  const find = (colorName?: string) =>
    cartActionsOf('inventoryCheck').addProductToCart({
      productBusinessId: SHIRT,
      options: { tagOcrHint: colorName ? { colorName, sizeName: 'M' } : null },
    })
  await Promise.all([find(), find()])
  count('红', 7)
  expect(await find('蓝')).toMatchObject({ outcome: 'added', index: 0 })
  const lines = getCartSceneItems('inventoryCheck')
  expect(lines).toMatchObject([{ quantity: 17, bookQuantitySnapshot: 20 }])
  await submit()
  expect(await figuresOf(database)).toMatchObject({ red: 7, blue: 10 })
})

it('who may not see the stock counts from 0, and is asked about goods that were not found', async () => {
  setSessionUser({ ...clerk, token: 'token' })
  const { database, submit } = await openStocktake(false)
  await cartActionsOf('inventoryCheck').addProductToCart({
    productBusinessId: SHIRT,
    options: { skuBusinessId: RED },
  })
  expect(getCartSceneItems('inventoryCheck')).toMatchObject([{ quantity: 0, inventory: 20 }])
  count('红', 9)
  vi.mocked(showAlert).mockImplementation(async ({ buttons }) => buttons?.[0] ?? null)
  // He may get the right to see it before he has counted all.
  for (const canSeeStock of [false, true]) {
    vi.mocked(showAlert).mockClear()
    await submit(canSeeStock)
    expect(vi.mocked(showAlert).mock.lastCall?.[0].message).toContain('A1 蓝 M')
    expect(await figuresOf(database)).toMatchObject({ red: 10, blue: 10 })
  }
  vi.mocked(showAlert).mockImplementation(async ({ buttons }) => buttons?.[1] ?? null)
  await submit()
  expect(await figuresOf(database)).toMatchObject({ red: 9, blue: 0 })
})

it('asks also who sees the books before goods are written off of which the number was deleted', async () => {
  const { database, submit } = await openStocktake(true)
  await cartActionsOf('inventoryCheck').addProductToCart({ productBusinessId: SHIRT })
  count('红', 0)
  vi.mocked(showAlert).mockImplementation(async ({ buttons }) => buttons?.[0] ?? null)
  await submit()
  expect(vi.mocked(showAlert).mock.lastCall?.[0].message).toContain('A1 红 M')
  expect(await figuresOf(database)).toMatchObject({ red: 10 })
})

it('counts goods that moved anew, against the books of now, and asks no more about them', async () => {
  const { database, submit } = await openStocktake(true)
  await cartActionsOf('inventoryCheck').addProductToCart({ productBusinessId: SHIRT })
  count('红', 7)
  count('蓝', 9)
  const { tenantId: tenant_id, shopId: shop_id } = SHOP
  const sold = { tenant_id, shop_id, sku_business_id: RED, type: 'sale', quantity: -2 }
  await storeRows(database, { stock_movements: [sold] })
  vi.mocked(showAlert).mockImplementation(async ({ buttons }) => buttons?.[0] ?? null)
  await submit()
  expect(getCartSceneItems('inventoryCheck')).toMatchObject([
    { quantity: 17, bookQuantitySnapshot: 18 },
  ])
  vi.mocked(showAlert).mockClear()
  count('红', 6)
  await submit()
  expect(showAlert).not.toHaveBeenCalled()
  expect(await figuresOf(database)).toMatchObject({ red: 6, blue: 9 })
})
