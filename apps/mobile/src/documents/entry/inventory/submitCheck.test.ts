import { afterEach, expect, it, vi } from 'vitest'
import { cartActionsOf } from '../../../cart/ui/stores/cartActions'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { setDatabaseInstance } from '../../../database/instance'
import { storeRows } from '../../../database/testDatabase'
import { showAlert } from '../../../platform/alert'
import { setSessionUser } from '../../../services/session/authState'
import { clerk } from '../../../services/testDevice'
import { createEventStore } from '../../write/eventStore'
import { createInventoryService } from '../../write/services/inventory'
import { figuresOf, openTestShop, RED, SHIRT, SHOP } from '../../write/testShop'
import { submitInventoryCheck } from './submitCheck'

vi.mock('../../../platform/alert', () => ({ showAlert: vi.fn() }))

afterEach(() => {
  setSessionUser(undefined)
  useCartStore.getState().leaveShop()
  setDatabaseInstance(undefined)
})

/** Writes stocktakes of the test shop with these rights. */
async function openStocktake(canSeeStock: boolean) {
  const database = await openTestShop()
  setDatabaseInstance(database)
  useCartStore.getState().setShopContext(SHOP.shopId, SHOP.tenantId)
  const inventory = createInventoryService(createEventStore(database))
  const submit = () =>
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

function countRed(quantity: number): void {
  const [line] = getCartSceneItems('inventoryCheck')
  useCartStore.getState().applySpecCommand('inventoryCheck', line?.id ?? '', {
    quantityPlan: {
      kind: 'patch_cells',
      cells: [{ axis1Value: '红', axis2Value: 'M', quantity }],
    },
  })
}

it('names the goods of which the books have less than none, until somebody has counted them', async () => {
  const { database, submit } = await openStocktake(true)
  const { tenantId: tenant_id, shopId: shop_id } = SHOP
  const oversold = { tenant_id, shop_id, sku_business_id: RED, type: 'sale', quantity: -13 }
  await storeRows(database, { stock_movements: [oversold] })
  await cartActionsOf('inventoryCheck').addProductToCart({ productBusinessId: SHIRT })
  await submit()
  expect(vi.mocked(showAlert).mock.lastCall?.[0].message).toBe(
    '商品「A1」规格数量无效，请修改后再提交',
  )
  countRed(2)
  await submit()
  expect(await figuresOf(database)).toMatchObject({ red: 2, blue: 10 })
})

it('who may not see the stock counts from 0, and is asked about goods that were not found', async () => {
  setSessionUser({ ...clerk, token: 'token' })
  const { database, submit } = await openStocktake(false)
  await cartActionsOf('inventoryCheck').addProductToCart({
    productBusinessId: SHIRT,
    options: { skuBusinessId: RED },
  })
  expect(getCartSceneItems('inventoryCheck')).toMatchObject([{ quantity: 0, inventory: 20 }])
  countRed(9)
  vi.mocked(showAlert).mockImplementation(async ({ buttons }) => buttons?.[0] ?? null)
  await submit()
  expect(vi.mocked(showAlert).mock.lastCall?.[0].message).toContain('A1 蓝 M')
  expect(await figuresOf(database)).toMatchObject({ red: 10, blue: 10 })
  vi.mocked(showAlert).mockImplementation(async ({ buttons }) => buttons?.[1] ?? null)
  await submit()
  expect(await figuresOf(database)).toMatchObject({ red: 9, blue: 0 })
})
