import { expect, it } from 'vitest'
import { inventoryTransferInputSchema, updateSalesOrderInputSchema } from '../inputs/documentInputs'
import { packSnapshotRawFieldsSchema } from '../plainFields'
import { productUnitConversionRawSchema } from './catalogue'
import { purchaseOrderRawSchema, salesOrderRawSchema } from './documentRows'

const id = '00000000-0000-0000-0000-000000000001'

it('a pack holds two pieces or more', () => {
  const message = '包装换算比须为不小于 2 的整数'
  const refused = packSnapshotRawFieldsSchema.safeParse({ pack_ratio: 1 })
  expect(refused.error?.issues.map((issue) => issue.message)).toEqual([message])
  expect(packSnapshotRawFieldsSchema.parse({ pack_ratio: null }).is_pack_price).toBe(false)
  expect(productUnitConversionRawSchema.shape.pack_ratio.safeParse(1).success).toBe(false)
})

it('a stored sales order says its discount, a purchase order may leave it out', () => {
  const order = {
    id,
    tenant_id: id,
    shop_id: id,
    bill_no: 'S-1',
    sequence: 1,
    event_type: 'created',
    is_latest: true,
    bill_date: 1,
    status: 'confirmed',
    total_amount: 1,
    final_amount: 1,
    created_at: 1,
    last_modified: 1,
    is_deleted: false,
  }
  expect(purchaseOrderRawSchema.parse(order).discount_amount).toBe(0)
  expect(salesOrderRawSchema.safeParse(order).success).toBe(false)
  expect(salesOrderRawSchema.safeParse({ ...order, discount_amount: 0 }).success).toBe(true)
})

it('an update writes only what it was given', () => {
  expect(updateSalesOrderInputSchema.parse({ remark: 'x', details: [] })).toEqual({
    remark: 'x',
    details: [],
  })
})

it('a transfer needs two shops', () => {
  const transfer = {
    sourceShopId: id,
    targetShopId: id,
    billNo: 'T',
    items: [{ skuId: id, quantity: 1 }],
  }
  expect(inventoryTransferInputSchema.safeParse(transfer).error?.issues).toMatchObject([
    { path: ['targetShopId'], message: '源店铺和目标店铺不能相同' },
  ])
})
