/** Stock movements, money documents, partner flows and the operation log. */

import { z } from 'zod'
import { changeStamps, date, filled, id, number, optionalId, optionalText } from '../plainFields'
import { partnerTypeSchema, paymentMethodSchema, stockMovementTypeSchema } from './enumerations'

const reference = {
  referenceType: optionalText,
  referenceId: optionalId,
  referenceNo: optionalText,
}

export const stockMovementSchema = z.object({
  id,
  tenantId: id,
  shopId: id,
  skuBusinessId: id,
  quantity: number,
  type: stockMovementTypeSchema,
  ...reference,
  unitCost: number.optional(),
  operatorId: optionalId,
  occurredAt: date,
  operatedAt: date,
  createdAt: date,
})

const moneyDocumentFields = {
  id,
  tenantId: id,
  shopId: id,
  billNo: filled,
  amount: number,
  paymentMethod: paymentMethodSchema,
  ...reference,
  remark: optionalText,
  operatorId: optionalId,
  createdAt: date,
}

export const receiptSchema = z.object({
  ...moneyDocumentFields,
  customerId: optionalId,
  customerName: optionalText,
  receiptDate: date,
})

export const paymentSchema = z.object({
  ...moneyDocumentFields,
  supplierId: optionalId,
  supplierName: optionalText,
  paymentDate: date,
})

export const expenseSchema = z.object({
  id,
  tenantId: id,
  shopId: id,
  expenseType: filled,
  amount: number.positive(),
  expenseDate: date,
  paymentMethod: filled,
  remark: optionalText,
  createdAt: date,
  isDeleted: z.boolean(),
})

export const partnerArFlowSchema = z.object({
  id,
  tenantId: id,
  shopId: id,
  partnerType: partnerTypeSchema,
  partnerId: id,
  partnerName: optionalText,
  flowType: z.string(),
  amount: number,
  referenceType: optionalText,
  referenceNo: optionalText,
  remark: optionalText,
  operatedBy: optionalId,
  occurredAt: date,
  operatedAt: date,
  ...changeStamps,
})

export const partnerWalletFlowSchema = partnerArFlowSchema.extend({
  depositAmount: number.optional(),
  creditAmount: number.optional(),
})

export const operationLogSchema = z.object({
  id,
  tenantId: optionalId,
  userId: optionalId,
  operationType: filled,
  module: optionalText,
  action: optionalText,
  resourceType: optionalText,
  resourceId: optionalId,
  changes: z.record(z.string(), z.unknown()).optional(),
  operatedAt: date,
})
