/** What a return to a supplier must be before it is written. */

import { z } from 'zod'
import { decimalAmountSchema, positiveDecimalAmountSchema } from '../decimals'
import { productSpecModeSchema } from '../entities/enumerations'
import { uuidSchema } from '../fields'
import {
  assertDocumentTotalMatchesLineSum,
  sumSubmitCartLineAmounts,
  validateSubmitCartLinesForSubmit,
} from './businessChecks'
import { documentHeaderFields, requiredTrimmedTextSchema } from './documentFields'
import {
  assertValidationResult,
  collectBrokenRule,
  collectParsed,
  fieldOf,
  numberField,
  type PersistenceValidationResult,
  resultOf,
  type ValidationIssue,
} from './issues'

export const purchaseReturnPersistenceLineSchema = z.object({
  productBusinessId: uuidSchema,
  productCode: requiredTrimmedTextSchema,
  quantity: positiveDecimalAmountSchema,
  unitPrice: decimalAmountSchema.optional(),
  skuState: z.unknown().optional(),
  specMode: productSpecModeSchema.optional(),
})

export const purchaseReturnPersistenceHeaderSchema = z.object({
  ...documentHeaderFields,
  supplierId: uuidSchema,
  supplierName: requiredTrimmedTextSchema,
  totalAmount: decimalAmountSchema,
})

const linesSchema = z.array(purchaseReturnPersistenceLineSchema).min(1, '退货明细不能为空')

export function validatePurchaseReturnForPersistence<Return>(
  purchaseReturn: Return,
): PersistenceValidationResult<Return> {
  const issues: ValidationIssue[] = []
  const lines = collectParsed(issues, linesSchema, fieldOf(purchaseReturn, 'items'))
  if (lines) {
    collectBrokenRule(issues, ['totalAmount'], () => {
      validateSubmitCartLinesForSubmit(lines, 'cost')
      assertDocumentTotalMatchesLineSum({
        headerTotal: numberField(purchaseReturn, 'totalAmount') ?? Number.NaN,
        lineTotal: sumSubmitCartLineAmounts(lines),
        message: '退货总额与明细合计不一致',
      })
    })
  }
  collectParsed(issues, purchaseReturnPersistenceHeaderSchema, purchaseReturn)
  return resultOf(purchaseReturn, issues)
}

export function assertPurchaseReturnForPersistence<Return>(purchaseReturn: Return): Return {
  return assertValidationResult(validatePurchaseReturnForPersistence(purchaseReturn))
}
