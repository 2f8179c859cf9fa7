import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { setDatabaseInstance } from '../../../database/instance'
import { storeRows } from '../../../database/testDatabase'
import type { PurchaseReturnHandoff } from '../../../handoff/payloads'
import { openTestScreen } from '../../../platform/testScreen'
import { openTestCatalogue } from '../../../queries/products/testCatalogue'
import { useBlankWhenEmpty } from '../frame/useBlankWhenEmpty'
import { purchaseReturnForm } from './form'
import { applyPurchaseReturnHandoff, SupplierTakenError } from './handoff'

const database = await openTestCatalogue()
const east = { id: 'east', name: '东街制衣' }
const west = { id: 'west', name: '西街制衣' }

beforeAll(async () => {
  setDatabaseInstance(database)
  await storeRows(database, {
    suppliers: [east, west].map((supplier) => ({ ...supplier, tenant_id: 'a' })),
  })
})
afterAll(() => setDatabaseInstance(undefined))
beforeEach(() => {
  useCartStore.getState().leaveShop()
  useCartStore.getState().setShopContext('s', 'a')
})

function hand(handoff: Partial<PurchaseReturnHandoff>) {
  const named = { handoffId: '1', source: 'detail', items: [], ...handoff } as const
  return applyPurchaseReturnHandoff(named, { database, tenantId: 'a', shopId: 's' })
}
const scarf = [{ productBusinessId: 'scarf' }]
const goods = () => getCartSceneItems('purchaseReturn').map((line) => line.productBusinessId)

it('never mixes the goods of two suppliers, and names the supplier as he is called now', async () => {
  await hand({ supplierId: 'east', supplierName: '旧名', lockSupplier: true, items: scarf })
  expect(purchaseReturnForm.read()).toMatchObject({
    selectedSupplier: east,
    supplierLock: { locked: true, supplierId: 'east' },
  })
  const others = { supplierId: 'west', lockSupplier: true, items: [{ productBusinessId: 'coat' }] }
  await expect(hand(others)).rejects.toThrow(SupplierTakenError)
  expect([goods(), purchaseReturnForm.read().selectedSupplier]).toEqual([['scarf'], east])

  await hand({ ...others, mode: 'replace', remark: '开线' })
  expect(goods()).toEqual(['coat'])
  expect(purchaseReturnForm.read()).toMatchObject({ selectedSupplier: west, remark: '开线' })
})

it('asks for the supplier when the one of the copied return is gone', async () => {
  const copied = { supplierId: 'deleted', mode: 'replace', items: scarf } as const
  await hand(copied)
  expect([goods(), purchaseReturnForm.read().selectedSupplier]).toEqual([['scarf'], null])
})

it('keeps the remark of a return that takes the place of other goods', async () => {
  await hand({ items: scarf })
  const screen = openTestScreen(() => {
    const { length } = useCartStore(({ carts }) => carts.purchaseReturn.ids)
    useBlankWhenEmpty(['purchaseReturn'])
    return length
  })
  await screen.until((lines) => lines === 1)
  await hand({ mode: 'replace', remark: '开线', items: [{ productBusinessId: 'coat' }] })
  await screen.until((lines) => lines === 1)
  expect([goods(), purchaseReturnForm.read().remark]).toEqual([['coat'], '开线'])
})
