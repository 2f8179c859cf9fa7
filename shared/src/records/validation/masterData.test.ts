import { expect, it } from 'vitest'
import {
  validateCategoryForPersistence,
  validateCustomerForPersistence,
  validateProductCreationInputsForPersistence,
  validateProductForPersistence,
  validateProductSupplierLinksForPersistence,
} from './masterData'
import { validateExpenseForPersistence, validateReceiptForPersistence } from './money'
import { eligibleInventoryTransferShops, validateInventoryTransferShops } from './transferShops'

const id = (last: number) => `00000000-0000-4000-8000-00000000000${last}`
const messagesOf = (result: { ok: boolean; issues?: readonly { message: string }[] }) =>
  result.issues?.map((issue) => issue.message) ?? []

it('a customer needs a number to be found by', () => {
  expect(messagesOf(validateCustomerForPersistence({ name: '王', mobile: '138' }))).toEqual([])
  expect(
    messagesOf(validateCustomerForPersistence({ name: '王', phone: '', mobile: '138' })),
  ).toEqual(['手机号必填'])
  expect(messagesOf(validateCustomerForPersistence({ name: '王' }))).toEqual(['手机号必填'])
})

it('new products get a cost of 0 when none is known', () => {
  const input = {
    identifierFields: [{ name: '款号', value: 'A' }],
    quantity: 1,
    specMode: 'single',
    isPackPrice: false,
  }
  const result = validateProductCreationInputsForPersistence([{ ...input, unitPrice: Number.NaN }])
  expect(result).toMatchObject({ ok: true, value: [{ unitPrice: 0 }] })
  const { specMode: _, ...unsplit } = input
  expect(messagesOf(validateProductCreationInputsForPersistence([unsplit]))).toEqual([
    'specMode 必填',
  ])
  expect(
    messagesOf(validateProductCreationInputsForPersistence([{ ...input, specMode: null }])),
  ).toEqual(['specMode 必须为 single 或 multi'])
  expect(
    messagesOf(validateProductCreationInputsForPersistence([{ ...input, isPackPrice: true }])),
  ).toEqual(['按盒建档必须填写有效 pack_ratio'])
  expect(messagesOf(validateProductCreationInputsForPersistence([]))).toEqual([
    '至少需要一个待创建商品',
  ])
  expect(validateProductCreationInputsForPersistence(JSON.parse('{}')).ok).toBe(false)
})

it('a product has at most one picture, in readable text', () => {
  const reference = { assetId: id(1), originalKey: 'o' }
  const check = (images: string) => messagesOf(validateProductForPersistence({ code: 'A', images }))
  expect(check('[]')).toEqual([])
  expect(check('[')).toEqual(['商品图片数据格式不正确'])
  expect(check(JSON.stringify([reference, reference]))).toEqual(['商品最多只能上传1张图片'])
})

it('names are trimmed before they are judged', () => {
  expect(messagesOf(validateCategoryForPersistence({ name: ' ' }))).toEqual(['不能为空'])
  expect(validateCategoryForPersistence({ name: '长'.repeat(150) }).ok).toBe(true)
  expect(validateProductSupplierLinksForPersistence([]).ok).toBe(true)
})

it('money that moves is more than 0', () => {
  const receipt = { shopId: id(1), customerId: id(2), amount: 5 }
  expect(validateReceiptForPersistence(receipt)).toEqual({ ok: true, value: receipt })
  expect(validateReceiptForPersistence({ ...receipt, amount: 0 }).ok).toBe(false)
  expect(messagesOf(validateReceiptForPersistence({ ...receipt, amount: 5.005 }))).toEqual([
    '金额最多保留2位小数',
  ])
  expect(
    messagesOf(validateExpenseForPersistence({ shopId: id(1), expenseType: '', amount: 0 })),
  ).toEqual(['费用类型不能为空', '金额必须大于0'])
})

it('goods go from the shop one works in to another open one', () => {
  const shop = (last: number, status = 'active', tenantId = 't') => ({
    id: id(last),
    tenantId,
    isDeleted: false,
    status,
  })
  const shops = [shop(1), shop(2), shop(3, 'inactive'), shop(4, 'active', 'other')]
  const context = { tenantId: 't', currentShopId: id(1) }
  const ids = (side: 'source' | 'target') =>
    eligibleInventoryTransferShops(shops, context, side).map((entry) => entry.id)
  expect([ids('source'), ids('target')]).toEqual([[id(1)], [id(2)]])
  const to = (targetShopId: string) =>
    validateInventoryTransferShops(shops, { ...context, sourceShopId: id(1), targetShopId })
  expect(to(id(2))).toEqual({ ok: true })
  expect(to(id(3))).toMatchObject({ error: 'transfer_shop_inactive', field: 'targetShopId' })
  expect(to(id(4))).toMatchObject({ error: 'transfer_shop_not_found' })
})
