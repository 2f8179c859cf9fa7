import { afterEach, expect, it, vi } from 'vitest'
import { cartActionsOf } from '../../../cart/ui/stores/cartActions'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { setDatabaseInstance } from '../../../database/instance'
import { storeRows } from '../../../database/testDatabase'
import { showAlert } from '../../../platform/alert'
import { createEventStore } from '../../write/eventStore'
import { createInventoryService } from '../../write/services/inventory'
import { figuresOf, openTestShop, RED, SHIRT, SHOP } from '../../write/testShop'
import { submitInventoryCheck } from './submitCheck'

vi.mock('../../../platform/alert', () => ({ showAlert: vi.fn() }))

afterEach(() => {
  useCartStore.getState().leaveShop()
  setDatabaseInstance(undefined)
})

it('names the goods of which the books have less than none, until somebody has counted them', async () => {
  const database = await openTestShop()
  setDatabaseInstance(database)
  useCartStore.getState().setShopContext(SHOP.shopId, SHOP.tenantId)
  const { tenantId: tenant_id, shopId: shop_id } = SHOP
  const oversold = { tenant_id, shop_id, sku_business_id: RED, type: 'sale', quantity: -13 }
  await storeRows(database, { stock_movements: [oversold] })
  const inventory = createInventoryService(createEventStore(database))
  const submit = () =>
    submitInventoryCheck(
      {
        database,
        user: { ...SHOP, userId: SHOP.operatedBy },
        specAxisLabels: { color: '颜色', size: '尺码' },
        recount: { current: false },
        createInventoryCheck: (input) => inventory.createInventoryCheck({ ...SHOP, ...input }),
      },
      async (write) => ({ status: 'committed', data: await write() }),
    )

  await cartActionsOf('inventoryCheck').addProductToCart({ productBusinessId: SHIRT })
  await submit()
  expect(vi.mocked(showAlert).mock.lastCall?.[0].message).toBe(
    '商品「A1」规格数量无效，请修改后再提交',
  )
  const [line] = getCartSceneItems('inventoryCheck')
  useCartStore.getState().applySpecCommand('inventoryCheck', line?.id ?? '', {
    quantityPlan: {
      kind: 'patch_cells',
      cells: [{ axis1Value: '红', axis2Value: 'M', quantity: 2 }],
    },
  })
  await submit()
  expect(await figuresOf(database)).toMatchObject({ red: 2, blue: 10 })
})
