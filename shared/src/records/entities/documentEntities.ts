/** Orders, returns, exchanges and inventory checks with their lines. */

import { z } from 'zod'
import {
  date,
  eventSourcingFields,
  filled,
  id,
  number,
  optionalCost,
  optionalId,
  optionalText,
  stamps,
} from './entityFields'
import { orderStatusSchema } from './enumerations'

const documentHead = { id, tenantId: id, shopId: id, billNo: filled }
const customer = { customerId: optionalId, customerName: optionalText }
const supplier = { supplierId: optionalId, supplierName: optionalText }

const orderAmounts = {
  totalAmount: number,
  discountAmount: number.default(0),
  finalAmount: number,
  paidAmount: number.default(0),
}

export const salesOrderSchema = z.object({
  ...documentHead,
  ...customer,
  billDate: date,
  status: orderStatusSchema,
  ...orderAmounts,
  paymentMethod: optionalText,
  version: number.default(0),
  ...eventSourcingFields,
  ...stamps,
})

export const purchaseOrderSchema = z.object({
  ...documentHead,
  ...supplier,
  billDate: date,
  status: orderStatusSchema,
  ...orderAmounts,
  version: number.default(0),
  ...eventSourcingFields,
  ...stamps,
})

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
  eventId: optionalId,
  prevEventId: z.guid().nullable().optional(),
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
  createdAt: date,
  lastModified: date,
  isDeleted: z.boolean(),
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
  createdAt: date,
  lastModified: date,
  isDeleted: z.boolean(),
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
