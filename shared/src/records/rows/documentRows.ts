/** Stored documents: every row is one version of its header or line. */

import { z } from 'zod'
import {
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
  rowEventFields,
  rowStamps,
  text,
  time,
} from '../plainFields'

const documentHead = {
  id,
  tenant_id: id,
  shop_id: id,
  bill_no: filled,
  ...rowEventFields,
  status: text,
  remark: optionalText,
  operated_by: optionalId,
  cancelled_at: optionalTime,
  cancelled_by: optionalId,
  cancelled_reason: optionalText,
  ...rowStamps,
}
const dealHead = { ...documentHead, bill_date: time, original_order_id: optionalId }
const customer = { customer_id: optionalId, customer_name: optionalText }
const supplier = { supplier_id: optionalId, supplier_name: optionalText }

const orderAmounts = {
  total_amount: number,
  total_quantity: optionalNumber,
  final_amount: number,
  paid_amount: number.default(0),
  version: number.default(0),
}

export const salesOrderRawSchema = z.object({
  ...dealHead,
  ...customer,
  ...orderAmounts,
  discount_amount: number,
  payment_type: optionalText,
  payment_method: optionalText,
})

export const purchaseOrderRawSchema = z.object({
  ...dealHead,
  ...supplier,
  ...orderAmounts,
  discount_amount: number.default(0),
})

export const purchaseReturnRawSchema = z.object({
  ...dealHead,
  ...supplier,
  total_quantity: number,
  total_amount: number,
})

export const salesExchangeRawSchema = z.object({
  ...dealHead,
  ...customer,
  return_total_amount: number,
  out_total_amount: number,
  net_amount: number,
  total_quantity: number,
  paid_amount: optionalNumber,
})

export const inventoryCheckRawSchema = z.object({
  ...documentHead,
  check_date: time,
  total_quantity: number,
  diff_quantity: number,
  diff_amount: number,
  completed_at: optionalTime,
  completed_by: optionalId,
})

const namedGoods = { product_code: filled, sku: filled, color_name: filled, size_name: filled }
const goods = { product_code: text, sku: text, color_name: text, size_name: text }
const lineAmounts = { quantity: number, unit_price: number, amount: number }
const lineCost = { unit_cost_snapshot: optionalCost, total_cost: optionalCost }
const sortOrder = { sort_order: z.int().min(0).default(0) }

/** Lines written before versions were kept have none. */
const optionalEventFields = z.object(rowEventFields).partial().shape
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
  ...namedGoods,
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
  ...goods,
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
  ...rowEventFields,
  original_detail_id: optionalId,
  sku_business_id: optionalId,
  product_business_id: optionalId,
  ...namedGoods,
  ...lineAmounts,
  ...lineCost,
  reason: optionalText,
  ...packSnapshot,
  ...rowStamps,
})

const shopLineHead = {
  id,
  tenant_id: id,
  shop_id: id,
  bill_no: filled,
  ...rowEventFields,
  sku_business_id: id,
  product_business_id: optionalId,
  ...goods,
}

export const salesExchangeOutDetailRawSchema = z.object({
  ...shopLineHead,
  exchange_id: id,
  ...lineAmounts,
  ...lineCost,
  ...sortOrder,
  ...packSnapshot,
  ...rowStamps,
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
  ...rowStamps,
})

export const inventoryTransferDetailRawSchema = z.object({
  ...shopLineHead,
  transfer_id: id,
  quantity: number,
  ...lineCost,
  remark: optionalText,
  ...sortOrder,
  ...packSnapshot,
  ...rowStamps,
})
