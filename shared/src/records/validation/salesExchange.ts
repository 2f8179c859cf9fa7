/** What an exchange must be before it is written: goods back, goods out, and the money between them. */

import { z } from 'zod'
import { decimalAmountSchema, signedDecimalAmountSchema } from '../decimals'
import { uuidSchema } from '../fields'
import {
  assertDocumentTotalMatchesLineSum,
  sumSubmitCartLineAmounts,
  validateSalesExchangeAmounts,
  validateSubmitCartLinesForSubmit,
} from './businessChecks'
import { documentHeaderFields } from './documentFields'
import {
  assertValidationResult,
  buildValidationIssue,
  collectBrokenRule,
  collectParsed,
  fieldOf,
  type PersistenceValidationResult,
  resultOf,
  type ValidationIssue,
} from './issues'
import { validateDraftResolvableSkuLine } from './lineReferences'
import { salesPersistenceLineSchema } from './salesLine'

export const salesExchangePersistenceHeaderSchema = z.object({
  ...documentHeaderFields,
  customerId: uuidSchema,
  discountAmount: decimalAmountSchema.nullish(),
  /** Below 0 when the customer gets money back, as the net amount. */
  paidAmount: z.number().nullish(),
  returnTotalAmount: decimalAmountSchema,
  outTotalAmount: decimalAmountSchema,
  netAmount: signedDecimalAmountSchema,
  totalQuantity: decimalAmountSchema.nullish(),
})

type Header = z.infer<typeof salesExchangePersistenceHeaderSchema>

type SalesLine = z.infer<typeof salesPersistenceLineSchema>

const linesSchema = z.array(salesPersistenceLineSchema)
const LINES_SCHEMA = {
  returnItems: linesSchema.min(1, '请至少填写一个退回商品的数量'),
  exchangeItems: linesSchema,
}

export function validateSalesExchangeForPersistence<Exchange>(
  exchange: Exchange,
): PersistenceValidationResult<Exchange> {
  const issues: ValidationIssue[] = []
  const returnLines = collectLines(issues, exchange, 'returnItems')
  const outLines = collectLines(issues, exchange, 'exchangeItems')
  const header = collectParsed(issues, salesExchangePersistenceHeaderSchema, exchange)
  if (header && returnLines && outLines) {
    collectMoneyIssues(issues, { header, returnLines, outLines })
  }
  if (isEmptyList(exchange, 'returnItems') && isEmptyList(exchange, 'exchangeItems')) {
    issues.push(buildValidationIssue('退换货至少要有一条明细', ['returnItems']))
  }
  return resultOf(exchange, issues)
}

export function assertSalesExchangeForPersistence<Exchange>(exchange: Exchange): Exchange {
  return assertValidationResult(validateSalesExchangeForPersistence(exchange))
}

function collectLines(
  issues: ValidationIssue[],
  exchange: unknown,
  field: keyof typeof LINES_SCHEMA,
): readonly SalesLine[] | undefined {
  const lines = collectParsed(issues, LINES_SCHEMA[field], fieldOf(exchange, field) ?? [])
  for (const [index, line] of lines?.entries() ?? []) {
    issues.push(...validateDraftResolvableSkuLine(line, [field, String(index)]))
  }
  return lines
}

function collectMoneyIssues(
  issues: ValidationIssue[],
  {
    header,
    returnLines,
    outLines,
  }: {
    readonly header: Header
    readonly returnLines: readonly SalesLine[]
    readonly outLines: readonly SalesLine[]
  },
): void {
  collectBrokenRule(issues, ['returnItems'], () => {
    validateSubmitCartLinesForSubmit(returnLines, 'retail')
    if (outLines.length > 0) validateSubmitCartLinesForSubmit(outLines, 'retail')
  })
  collectBrokenRule(issues, ['paidAmount'], () => {
    assertDocumentTotalMatchesLineSum({
      headerTotal: header.returnTotalAmount,
      lineTotal: sumSubmitCartLineAmounts(returnLines),
      message: '退货总额与退货明细合计不一致',
    })
    assertDocumentTotalMatchesLineSum({
      headerTotal: header.outTotalAmount,
      lineTotal: sumSubmitCartLineAmounts(outLines),
      message: '换出总额与换出明细合计不一致',
    })
    validateSalesExchangeAmounts(header)
  })
}

function isEmptyList(exchange: unknown, field: string): boolean {
  const lines = fieldOf(exchange, field) ?? []
  return Array.isArray(lines) && lines.length === 0
}
