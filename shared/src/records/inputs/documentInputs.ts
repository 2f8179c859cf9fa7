/** What is given to write a document. Quantities and prices are those of pieces, packs or not. */

import { z } from 'zod'
import {
  documentLineSnapshotCoreSchema,
  documentLineSnapshotCoreWithoutSkuBusinessIdSchema,
} from '../../sync/rows/lineSnapshots'
import {
  decimalQuantitySchema4,
  nonNegativeDecimalQuantitySchema3,
  signedDecimalAmountSchema,
  signedDecimalQuantitySchema3,
} from '../decimals'
import {
  amountSchema,
  billNoSchema,
  optionalUuidSchema,
  priceSchema,
  quantitySchema,
  uuidSchema,
} from '../fields'
import { packRatio } from '../plainFields'

const optionalText = z.string().optional()
const originalId = z.guid().nullable().optional()

export const packInputFields = {
  isPackPrice: z.boolean().default(false),
  packRatio,
  packUnitName: z.string().max(50).nullable().optional(),
}

export const salesOrderItemInputSchema = documentLineSnapshotCoreSchema.extend({
  quantity: decimalQuantitySchema4,
  unitPrice: priceSchema,
  amount: amountSchema,
  ...packInputFields,
})

export const salesExchangeItemSchema = salesOrderItemInputSchema.extend({
  reason: optionalText,
  originalDetailId: originalId,
})

const orderInputFields = {
  tenantId: optionalUuidSchema,
  shopId: uuidSchema,
  billNo: billNoSchema,
  billDate: z.coerce.date(),
  totalAmount: amountSchema,
  finalAmount: amountSchema,
  remark: optionalText,
  status: optionalText,
  customerName: optionalText,
  paymentMethod: optionalText,
  payment_method: optionalText,
  totalQuantity: nonNegativeDecimalQuantitySchema3.optional(),
  operatedBy: optionalText,
  operated_by: optionalText,
}
/** Older callers write some fields with an underscore; neither name is derived from the other. */
const zeroUnlessGiven = {
  discountAmount: amountSchema.default(0),
  discount_amount: amountSchema.default(0),
  paidAmount: amountSchema.default(0),
}
const orderLines = z.array(salesOrderItemInputSchema)
const someOrderLines = orderLines.min(1, '明细列表不能为空')

export const createSalesOrderInputSchema = z.object({
  ...orderInputFields,
  ...zeroUnlessGiven,
  customerId: uuidSchema,
  details: someOrderLines,
})

/** Without defaults: what an update leaves out must not be written as 0. */
export const updateSalesOrderInputSchema = z
  .object({
    ...orderInputFields,
    discountAmount: amountSchema,
    discount_amount: amountSchema,
    paidAmount: amountSchema,
    customerId: uuidSchema,
    details: orderLines,
  })
  .partial()

export const createPurchaseOrderInputSchema = z.object({
  ...orderInputFields,
  ...zeroUnlessGiven,
  supplierId: uuidSchema,
  details: someOrderLines,
})

export const createSalesExchangeInputSchema = z.object({
  shopId: uuidSchema,
  customerId: uuidSchema,
  customerName: optionalText,
  billNo: billNoSchema,
  billDate: z.coerce.date().optional(),
  returnItems: z.array(salesExchangeItemSchema).min(1, '请至少填写一个退回商品的数量'),
  exchangeItems: z.array(salesExchangeItemSchema).default([]),
  returnTotalAmount: amountSchema,
  outTotalAmount: amountSchema,
  /** Below 0 when the customer gets money back. */
  netAmount: signedDecimalAmountSchema,
  paidAmount: signedDecimalAmountSchema.default(0),
  remark: optionalText,
  reason: optionalText,
  originalOrderId: originalId,
  paymentMethod: optionalText,
  totalQuantity: nonNegativeDecimalQuantitySchema3.optional(),
  operatedBy: optionalText,
})

const purchaseReturnItemInputSchema = documentLineSnapshotCoreWithoutSkuBusinessIdSchema.extend({
  quantity: quantitySchema,
  unitPrice: priceSchema,
  amount: amountSchema,
  reason: optionalText,
  ...packInputFields,
})

export const createPurchaseReturnInputSchema = z.object({
  shopId: uuidSchema,
  supplierId: uuidSchema,
  supplierName: optionalText,
  billNo: billNoSchema,
  billDate: z.coerce.date().optional(),
  totalAmount: amountSchema,
  details: z.array(purchaseReturnItemInputSchema).min(1, '退货明细不能为空'),
  originalOrderId: originalId,
  remark: optionalText,
})

export const inventoryCheckDetailInputSchema = z.object({
  skuId: uuidSchema,
  bookQuantity: signedDecimalQuantitySchema3,
  actualQuantity: signedDecimalQuantitySchema3,
  remark: optionalText,
})

export const createInventoryCheckInputSchema = z.object({
  shopId: uuidSchema,
  billNo: billNoSchema,
  checkDate: z.coerce.date(),
  details: z.array(inventoryCheckDetailInputSchema).min(1, '盘点明细不能为空'),
})

export const inventoryTransferInputSchema = z
  .object({
    sourceShopId: uuidSchema,
    targetShopId: uuidSchema,
    billNo: billNoSchema,
    items: z.array(z.object({ skuId: uuidSchema, quantity: decimalQuantitySchema4 })).min(1),
  })
  .refine(({ sourceShopId, targetShopId }) => sourceShopId !== targetShopId, {
    message: '源店铺和目标店铺不能相同',
    path: ['targetShopId'],
  })
