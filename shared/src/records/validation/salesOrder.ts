/** What a sales order must be before it is written. */

import { z } from 'zod'
import { calculateOrderTotals } from '../../ledger/balances/orderTotals'
import type { PricedQuantity } from '../../money/cents'
import { fitsDecimalBounds } from '../../money/decimalBounds'
import { decimalAmountSchema } from '../decimals'
import { uuidSchema } from '../fields'
import {
  validateCustomerSelected,
  validateDiscount,
  validatePayment,
  validateSubmitCartLinesForSubmit,
} from './businessChecks'
import { documentHeaderFields, optionalTrimmedText } from './documentFields'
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
import { validateDraftResolvableSkuLine } from './lineReferences'
import { salesPersistenceLineSchema } from './salesLine'

export const salesOrderPersistenceHeaderSchema = z.object({
  ...documentHeaderFields,
  customerId: uuidSchema,
  discountAmount: decimalAmountSchema.nullish(),
  paidAmount: decimalAmountSchema.nullish(),
  paymentMethod: optionalTrimmedText,
  remark: z.string().optional(),
})

const linesSchema = z.array(salesPersistenceLineSchema).min(1, '明细列表不能为空')

export function validateSalesOrderForPersistence<Order>(
  order: Order,
): PersistenceValidationResult<Order> {
  const issues: ValidationIssue[] = []
  collectBrokenRule(issues, ['customerId'], () =>
    validateCustomerSelected(fieldOf(order, 'customerId')),
  )
  collectLineIssues(issues, fieldOf(order, 'items'))
  const header = collectParsed(issues, salesOrderPersistenceHeaderSchema, order)
  if (header) {
    const { totalAmount, discountAmount, finalAmount, paidAmount } =
      buildSalesOrderPersistenceInput({ ...header, items: fieldOf(order, 'items') })
    collectBrokenRule(issues, ['paidAmount'], () => {
      validateDiscount(discountAmount, totalAmount)
      const overpayMessage = '实收金额不能大于应收金额'
      validatePayment(paidAmount, finalAmount, false, { overpayMessage })
    })
  }
  return resultOf(order, issues)
}

export function assertSalesOrderForPersistence<Order>(order: Order): Order {
  return assertValidationResult(validateSalesOrderForPersistence(order))
}

/** The amounts that the order will be written with, from its lines and not from its header. */
export function buildSalesOrderPersistenceInput(order: {
  readonly items: unknown
  readonly discountAmount?: number | null | undefined
  readonly paidAmount?: number | null | undefined
}) {
  const lines: readonly unknown[] = Array.isArray(order.items) ? order.items : []
  const discountAmount = order.discountAmount ?? 0
  const totals = calculateOrderTotals({ items: lines.flatMap(pricedQuantityOf), discountAmount })
  return { ...totals, paidAmount: order.paidAmount ?? 0 }
}

function collectLineIssues(issues: ValidationIssue[], items: unknown): void {
  const lines = collectParsed(issues, linesSchema, items)
  if (!lines) return
  for (const [index, line] of lines.entries()) {
    issues.push(...validateDraftResolvableSkuLine(line, ['items', String(index)]))
  }
  collectBrokenRule(issues, ['items'], () => validateSubmitCartLinesForSubmit(lines, 'retail'))
}

/** A line that failed its own check counts 0: its issue is named already. */
function pricedQuantityOf(line: unknown): readonly PricedQuantity[] {
  const unitPrice = numberField(line, 'unitPrice') ?? 0
  const quantity = numberField(line, 'quantity') ?? 0
  const counts = fitsDecimalBounds(unitPrice, 19, 8) && fitsDecimalBounds(quantity, 15, 4)
  return counts ? [{ unitPrice, quantity }] : []
}
