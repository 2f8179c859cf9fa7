import { afterEach, expect, it } from 'vitest'
import { BLUE, openTestShop, RED, SHIRT, SHOP } from '../../../bookkeeping/testShop'
import { cellsOf } from '../../../cart/testLines'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { setDatabaseInstance } from '../../../database/instance'
import { storeRows } from '../../../database/testDatabase'
import { setSessionUser } from '../../../services/session/authState'
import { clerk } from '../../../services/testDevice'
import { giveBackCounts } from './giveBackCounts'

afterEach(() => {
  useCartStore.getState().leaveShop()
  setDatabaseInstance(undefined)
  setSessionUser(undefined)
})

it('what was counted holds for goods that stayed, also after later sales here; the others are counted again', async () => {
  const database = await openTestShop()
  setDatabaseInstance(database)
  useCartStore.getState().setShopContext(SHOP.shopId, SHOP.tenantId)
  const sale = { tenant_id: SHOP.tenantId, shop_id: SHOP.shopId, type: 'sale', quantity: -1 }
  await storeRows(database, { stock_movements: [{ ...sale, sku_business_id: RED }] })

  // Of ten red ones eight were found, and one was sold since.
  const found = { productBusinessId: SHIRT, unitPrice: 0 }
  const red = { ...found, skuBusinessId: RED, quantity: 8, difference: -2 }
  const blue = { ...found, skuBusinessId: BLUE, quantity: 5 }
  expect(await giveBackCounts([red, blue])).toEqual(new Set([RED]))
  const [line] = getCartSceneItems('inventoryCheck')
  expect(line?.quantity).toBe(17)
  expect(cellsOf(line?.skuState, 'quantity')).toEqual({ '红/M': 7, '蓝/M': 10 })

  // The user counts the shirt anew by now.
  expect(await giveBackCounts([red])).toEqual(new Set())
  expect(getCartSceneItems('inventoryCheck')).toEqual([line])
})

it('who may not see the books needn’t count again what agreed with them, and nobody finds less than nothing', async () => {
  const database = await openTestShop()
  setDatabaseInstance(database)
  setSessionUser({ ...clerk, token: '' })
  useCartStore.getState().setShopContext(SHOP.shopId, SHOP.tenantId)
  const red = { productBusinessId: SHIRT, skuBusinessId: RED, unitPrice: 0, quantity: 0 }
  // None of eleven was found, and then one was sold all the same.
  await giveBackCounts([{ ...red, difference: -11 }])
  const [line] = getCartSceneItems('inventoryCheck')
  expect(cellsOf(line?.skuState, 'quantity')).toEqual({ '红/M': 0, '蓝/M': 10 })
})
