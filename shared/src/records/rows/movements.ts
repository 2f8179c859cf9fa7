/** Stored stock movements, money documents, partner flows and the operation log. */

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
  rowStamps,
  text,
  time,
} from '../plainFields'

const reference = {
  reference_type: optionalText,
  reference_id: optionalId,
  reference_no: optionalText,
}

export const stockMovementRawSchema = z.object({
  id,
  tenant_id: id,
  shop_id: id,
  sku_business_id: id,
  sku: optionalText,
  quantity: number,
  type: text,
  ...reference,
  unit_cost: optionalNumber,
  unit_price: optionalNumber,
  total_cost: optionalCost,
  ...packSnapshot,
  operated_by: optionalId,
  occurred_at: time,
  operated_at: time,
  created_at: time,
  last_modified: optionalTime,
  is_deleted: flag.optional(),
})

const moneyDocumentFields = {
  id,
  tenant_id: id,
  shop_id: id,
  bill_no: filled,
  amount: number,
  payment_method: text,
  ...reference,
  remark: optionalText,
  created_by: optionalId,
  created_at: time,
  last_modified: optionalTime,
  is_deleted: flag.optional(),
}

export const receiptRawSchema = z.object({
  ...moneyDocumentFields,
  customer_id: optionalId,
  customer_name: optionalText,
  receipt_date: time,
})

export const paymentRawSchema = z.object({
  ...moneyDocumentFields,
  supplier_id: optionalId,
  supplier_name: optionalText,
  payment_date: time,
})

export const expenseRawSchema = z.object({
  id,
  tenant_id: id,
  shop_id: id,
  bill_no: filled,
  expense_date: time,
  expense_type: text,
  amount: number,
  payment_method: text,
  payee: optionalText,
  description: optionalText,
  ...rowStamps,
})

export const partnerArFlowRawSchema = z.object({
  id,
  tenant_id: id,
  shop_id: id,
  partner_type: text,
  partner_id: id,
  flow_type: text,
  amount: number,
  ...reference,
  remark: optionalText,
  operated_by: optionalId,
  occurred_at: time,
  operated_at: time,
  ...rowStamps,
})

export const partnerWalletFlowRawSchema = partnerArFlowRawSchema.extend({
  deposit_amount: optionalNumber,
  credit_amount: optionalNumber,
})

export const operationLogRawSchema = z.object({
  id,
  tenant_id: optionalId,
  user_id: optionalId,
  operation_type: filled,
  module: optionalText,
  action: optionalText,
  resource_type: optionalText,
  resource_id: optionalId,
  changes: optionalText,
  operated_at: time,
  created_at: optionalTime,
  last_modified: optionalTime,
  is_deleted: flag.optional(),
})
