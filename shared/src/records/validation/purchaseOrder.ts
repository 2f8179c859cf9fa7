/** What a purchase order must be before it is written. */

import { z } from 'zod'
import { calculateOrderTotals } from '../../ledger/balances/orderTotals'
import { decimalAmountSchema } from '../decimals'
import { uuidSchema } from '../fields'
import {
  PURCHASE_PAYABLE_MESSAGE,
  validatePurchaseCartLinesForSubmit,
  validatePurchaseOrderCheckout,
  validateSupplierSelected,
} from './businessChecks'
import {
  documentHeaderFields,
  identifierFieldsSchema,
  integerQuantitySchema,
  optionalTrimmedText,
  requiredTrimmedTextSchema,
} from './documentFields'
import {
  assertValidationResult,
  buildValidationIssue,
  collectBrokenRule,
  collectParsed,
  fieldOf,
  numberField,
  type PersistenceValidationResult,
  resultOf,
  type ValidationIssue,
} from './issues'
import {
  type PurchaseLineReferences,
  purchaseItemHasResolvableIdentity,
  UNRESOLVED_LINE_MESSAGE,
  validateDraftResolvablePurchaseLine,
} from './lineReferences'

export const purchasePersistenceLineSchema = z.object({
  productBusinessId: optionalTrimmedText,
  skuBusinessId: optionalTrimmedText,
  productCode: optionalTrimmedText,
  sku: optionalTrimmedText,
  colorName: optionalTrimmedText,
  sizeName: optionalTrimmedText,
  identifierFields: identifierFieldsSchema.optional(),
  quantity: integerQuantitySchema,
  unitPrice: decimalAmountSchema,
})

export const purchaseOrderPersistenceHeaderSchema = z.object({
  ...documentHeaderFields,
  supplierId: uuidSchema,
  supplierName: requiredTrimmedTextSchema,
  finalAmount: decimalAmountSchema.nullish(),
  discountAmount: decimalAmountSchema.nullish(),
  paidAmount: decimalAmountSchema.nullish(),
  paymentMethod: optionalTrimmedText,
  remark: z.string().optional(),
})

type PurchaseLine = z.infer<typeof purchasePersistenceLineSchema>

const linesSchema = z.array(purchasePersistenceLineSchema).min(1, '明细列表不能为空')
const UNIDENTIFIED_LINE_MESSAGE = '明细必须包含商品引用或新品识别字段'

export function validatePurchaseOrderForPersistence<Order>(
  order: Order,
): PersistenceValidationResult<Order> {
  const issues: ValidationIssue[] = []
  collectBrokenRule(issues, ['supplierId'], () =>
    validateSupplierSelected(fieldOf(order, 'supplierId')),
  )
  const lines = collectParsed(issues, linesSchema, fieldOf(order, 'items'))
  if (lines) {
    for (const [index, line] of lines.entries()) issues.push(...referenceIssues(line, index))
    collectBrokenRule(issues, ['items'], () => checkAmounts(issues, order, lines))
  }
  collectParsed(issues, purchaseOrderPersistenceHeaderSchema, order)
  return resultOf(order, issues)
}

export function assertPurchaseOrderForPersistence<Order>(order: Order): Order {
  return assertValidationResult(validatePurchaseOrderForPersistence(order))
}

function referenceIssues(line: PurchaseLineReferences, index: number): ValidationIssue[] {
  const path = ['items', String(index)]
  const unidentified = buildValidationIssue(UNIDENTIFIED_LINE_MESSAGE, path)
  const issues = validateDraftResolvablePurchaseLine(line, path).map((issue) =>
    issue.message === UNRESOLVED_LINE_MESSAGE ? unidentified : issue,
  )
  return purchaseItemHasResolvableIdentity(line) ? issues : [...issues, unidentified]
}

function checkAmounts(
  issues: ValidationIssue[],
  order: unknown,
  lines: readonly PurchaseLine[],
): void {
  validatePurchaseCartLinesForSubmit(lines)
  const discountAmount = numberField(order, 'discountAmount') ?? 0
  const expected = calculateOrderTotals({ items: lines, discountAmount })
  const finalAmount = numberField(order, 'finalAmount')
  if (finalAmount !== undefined && finalAmount !== expected.finalAmount) {
    issues.push(buildValidationIssue(PURCHASE_PAYABLE_MESSAGE, ['finalAmount']))
  }
  validatePurchaseOrderCheckout({
    items: lines,
    totalAmountBeforeDiscount: expected.totalAmount,
    discountAmount,
    payableAmount: finalAmount ?? expected.finalAmount,
    paidAmount: numberField(order, 'paidAmount') ?? 0,
    requirePaidPositive: false,
  })
}
