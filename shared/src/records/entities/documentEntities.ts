/** Orders, returns, exchanges and inventory checks with their lines. */

import { z } from 'zod'
import {
  changeStamps,
  date,
  eventIds,
  eventSourcingFields,
  filled,
  id,
  number,
  optionalCost,
  optionalId,
  optionalText,
  stamps,
} from '../plainFields'
import { orderStatusSchema } from './enumerations'

const documentHead = { id, tenantId: id, shopId: id, billNo: filled }
const customer = { customerId: optionalId, customerName: optionalText }
const supplier = { supplierId: optionalId, supplierName: optionalText }

const orderFields = {
  ...documentHead,
  billDate: date,
  status: orderStatusSchema,
  totalAmount: number,
  discountAmount: number.default(0),
  finalAmount: number,
  paidAmount: number.default(0),
  version: number.default(0),
  ...eventSourcingFields,
  ...stamps,
}

export const salesOrderSchema = z.object({
  ...orderFields,
  ...customer,
  paymentMethod: optionalText,
})

export const purchaseOrderSchema = z.object({ ...orderFields, ...supplier })

export const purchaseReturnSchema = z.object({
  ...documentHead,
  ...supplier,
  billDate: date,
  status: orderStatusSchema,
  totalAmount: number,
  ...eventSourcingFields,
  ...stamps,
})

const lineAmounts = { quantity: number, unitPrice: number, amount: number }
const lineCost = { unitCostSnapshot: optionalCost, totalCost: optionalCost }

export const salesOrderDetailSchema = z.object({
  id,
  tenantId: id,
  orderId: id,
  skuBusinessId: id,
  productBusinessId: id,
  productCode: filled,
  skuName: optionalText,
  ...lineAmounts,
  finalAmount: number,
  ...lineCost,
  ...eventSourcingFields,
  createdAt: date,
})

export const purchaseOrderDetailSchema = z.object({
  id,
  orderId: id,
  skuId: optionalId,
  productCode: filled,
  colorName: optionalText,
  sizeName: optionalText,
  barcode: optionalText,
  ...lineAmounts,
  remark: optionalText,
  sortOrder: z.int().min(0).default(0),
  sequence: z.int().positive(),
  eventType: filled,
  isLatest: z.boolean(),
  ...eventIds,
  createdAt: date,
})

export const salesExchangeSchema = z.object({
  ...documentHead,
  ...customer,
  billDate: date,
  returnTotalAmount: number,
  outTotalAmount: number,
  netAmount: number,
  totalQuantity: number,
  paidAmount: number.default(0),
  originalOrderId: optionalId,
  status: orderStatusSchema,
  remark: optionalText,
  ...eventSourcingFields,
  ...changeStamps,
  cancelledAt: date.optional(),
  cancelledBy: optionalId,
  cancelledReason: optionalText,
})

export const salesExchangeDetailSchema = z.object({
  id,
  tenantId: id,
  exchangeId: id,
  billNo: filled,
  skuBusinessId: id,
  productCode: filled,
  skuName: optionalText,
  ...lineAmounts,
  ...lineCost,
  reason: optionalText,
  originalDetailId: optionalId,
  ...eventSourcingFields,
  ...changeStamps,
})

export const inventoryCheckSchema = z.object({
  ...documentHead,
  checkDate: date,
  ...eventSourcingFields,
  ...stamps,
})

export const inventoryCheckDetailSchema = z.object({
  id,
  tenantId: id,
  checkId: id,
  skuBusinessId: id,
  bookQuantity: number,
  actualQuantity: number,
  remark: optionalText,
  ...eventSourcingFields,
  createdAt: date,
})
