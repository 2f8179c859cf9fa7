/** Stored documents: every row is one version of its header or line. */

import { z } from 'zod'
import {
  eventFields,
  filled,
  flag,
  id,
  number,
  optionalCost,
  optionalId,
  optionalNumber,
  optionalText,
  optionalTime,
  packSnapshot,
  stamps,
  text,
  time,
} from './rowFields'

const documentHead = { id, tenant_id: id, shop_id: id, bill_no: filled, ...eventFields }
const customer = { customer_id: optionalId, customer_name: optionalText }
const supplier = { supplier_id: optionalId, supplier_name: optionalText }
const cancellation = {
  cancelled_at: optionalTime,
  cancelled_by: optionalId,
  cancelled_reason: optionalText,
}

const headerEnd = {
  remark: optionalText,
  operated_by: optionalId,
  ...cancellation,
  original_order_id: optionalId,
  ...stamps,
}

export const salesOrderRawSchema = z.object({
  ...documentHead,
  ...customer,
  bill_date: time,
  status: text,
  total_amount: number,
  total_quantity: optionalNumber,
  discount_amount: number,
  final_amount: number,
  paid_amount: number.default(0),
  payment_type: optionalText,
  payment_method: optionalText,
  version: number.default(0),
  ...headerEnd,
})

export const purchaseOrderRawSchema = z.object({
  ...documentHead,
  ...supplier,
  bill_date: time,
  status: text,
  total_quantity: optionalNumber,
  total_amount: number,
  discount_amount: number.default(0),
  final_amount: number,
  paid_amount: number.default(0),
  version: number.default(0),
  ...headerEnd,
})

export const purchaseReturnRawSchema = z.object({
  ...documentHead,
  ...supplier,
  bill_date: time,
  status: text,
  total_quantity: number,
  total_amount: number,
  ...headerEnd,
})

export const salesExchangeRawSchema = z.object({
  ...documentHead,
  ...customer,
  bill_date: time,
  return_total_amount: number,
  out_total_amount: number,
  net_amount: number,
  total_quantity: number,
  paid_amount: optionalNumber,
  status: text,
  ...headerEnd,
})

export const inventoryCheckRawSchema = z.object({
  ...documentHead,
  check_date: time,
  status: text,
  total_quantity: number,
  diff_quantity: number,
  diff_amount: number,
  remark: optionalText,
  ...stamps,
  operated_by: optionalId,
  completed_at: optionalTime,
  completed_by: optionalId,
  ...cancellation,
})

const lineAmounts = { quantity: number, unit_price: number, amount: number }
const lineCost = { unit_cost_snapshot: optionalCost, total_cost: optionalCost }
const sortOrder = { sort_order: z.int().min(0).default(0) }

/** Lines written before versions were kept have none. */
const optionalEventFields = z.object(eventFields).partial().shape
const orderLineEnd = {
  created_at: time,
  last_modified: optionalTime,
  is_deleted: flag.optional(),
}

export const salesOrderDetailRawSchema = z.object({
  id,
  tenant_id: id,
  order_id: id,
  bill_no: filled.optional(),
  ...optionalEventFields,
  sku_business_id: id,
  product_business_id: optionalId,
  product_code: filled,
  sku: filled,
  color_name: filled,
  size_name: filled,
  ...lineAmounts,
  final_amount: number,
  ...lineCost,
  ...packSnapshot,
  ...orderLineEnd,
})

export const purchaseOrderDetailRawSchema = z.object({
  id,
  shop_id: id,
  order_id: id,
  tenant_id: optionalId,
  bill_no: filled.optional(),
  ...optionalEventFields,
  sku_business_id: optionalId,
  product_business_id: optionalId,
  product_code: text,
  sku: text,
  color_name: text,
  size_name: text,
  barcode: optionalText,
  ...lineAmounts,
  remark: optionalText,
  ...sortOrder,
  ...packSnapshot,
  ...orderLineEnd,
})

export const purchaseReturnDetailRawSchema = z.object({
  id,
  tenant_id: id,
  return_id: id,
  bill_no: filled,
  ...eventFields,
  original_detail_id: optionalId,
  sku_business_id: optionalId,
  product_business_id: optionalId,
  sku: filled,
  product_code: filled,
  color_name: filled,
  size_name: filled,
  ...lineAmounts,
  ...lineCost,
  reason: optionalText,
  ...packSnapshot,
  ...stamps,
})

const shopLineHead = {
  id,
  tenant_id: id,
  shop_id: id,
  bill_no: filled,
  ...eventFields,
  sku_business_id: id,
  product_business_id: optionalId,
  product_code: text,
  sku: text,
  color_name: text,
  size_name: text,
}

export const salesExchangeOutDetailRawSchema = z.object({
  ...shopLineHead,
  exchange_id: id,
  ...lineAmounts,
  ...lineCost,
  ...sortOrder,
  ...packSnapshot,
  ...stamps,
})

export const salesExchangeReturnDetailRawSchema = salesExchangeOutDetailRawSchema.extend({
  reason: optionalText,
  original_detail_id: optionalId,
})

export const inventoryCheckDetailRawSchema = z.object({
  ...shopLineHead,
  check_id: id,
  book_quantity: number,
  actual_quantity: number,
  cost_price: optionalNumber,
  remark: optionalText,
  ...sortOrder,
  ...packSnapshot,
  ...stamps,
})

export const inventoryTransferDetailRawSchema = z.object({
  ...shopLineHead,
  transfer_id: id,
  quantity: number,
  ...lineCost,
  remark: optionalText,
  ...sortOrder,
  ...packSnapshot,
  ...stamps,
})
