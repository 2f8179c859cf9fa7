/** One row for each product on a slip, which lists it once for each colour, size or price. */

import { SKIP_SKU_ATTRIBUTE_NAMES } from '../../catalog/codes/codes'
import { safeAdd } from '../../money/cents'
import { groupBy } from '../../records/groupBy'
import type {
  OcrIssue,
  PurchaseOcrParsedLine,
  PurchaseOcrParseResult,
  SlipField,
} from './parseSlip'
import {
  normalizeOcrSkuBreakdown,
  type OcrSkuBreakdownLine,
  purchaseOcrParsedLineToSkuBreakdownLine,
} from './slipBreakdown'
import { resolvePurchaseOcrCollapseKey } from './slipIdentity'

export interface PendingOcrRow {
  readonly id: string
  readonly productCode: string
  readonly identifierFields: readonly SlipField[]
  readonly quantity: number
  /** No line of it had any. */
  readonly quantityMissing: boolean
  readonly unitPrice: number | undefined
  /** As written on the slip. */
  readonly ticketAmount: number
  readonly issues: readonly OcrIssue[]
  readonly skuBreakdown: readonly OcrSkuBreakdownLine[]
  readonly colorName: string
  readonly sizeName: string
}

export function buildPendingOcrRows(
  { items }: Pick<PurchaseOcrParseResult, 'items'>,
  createId: () => string,
): readonly PendingOcrRow[] {
  const groups = groupBy(items, (line) => {
    const product = resolvePurchaseOcrCollapseKey({
      ...line,
      hasSkuGranularity: purchaseOcrParsedLineToSkuBreakdownLine(line) !== undefined,
    })
    // What may go back to the supplier is asked about by itself: the same goods may have come anew.
    const isSuspectedReturn = line.issues.some(({ code }) => code === 'SUSPECTED_RETURN_PREFIX')
    return isSuspectedReturn ? `退 ${product}` : product
  })
  return [...groups.values()].map((lines) => buildRow(lines, createId()))
}

function buildRow(
  lines: readonly [PurchaseOcrParsedLine, ...PurchaseOcrParsedLine[]],
  id: string,
): PendingOcrRow {
  const [first] = lines
  const quantityMissing = lines.every((line) => line.quantityMissing)
  // Forms list all colours: one without a number beside others with theirs was not bought.
  const bought = lines.filter((line) => quantityMissing || !line.quantityMissing)
  const { breakdown, mixedPriceHint } = normalizeOcrSkuBreakdown(
    bought.flatMap((line) => purchaseOcrParsedLineToSkuBreakdownLine(line) ?? []),
  )
  const { sourceRowIndex } = first
  const issues = lines.flatMap((line) => line.issues)
  return {
    id,
    productCode: first.productIdentifier,
    identifierFields: first.productFields,
    quantity: lines.reduce((sum, line) => sum + line.quantity, 0),
    quantityMissing,
    unitPrice: mixedPriceHint ? undefined : bought[0]?.unitPrice,
    ticketAmount: safeAdd(...lines.map(({ amount = 0 }) => amount)),
    issues: mixedPriceHint
      ? [...issues, { code: 'SAME_SKU_MIXED_PRICE', message: mixedPriceHint, sourceRowIndex }]
      : issues,
    skuBreakdown: breakdown,
    colorName: SKIP_SKU_ATTRIBUTE_NAMES.COLOR,
    sizeName: SKIP_SKU_ATTRIBUTE_NAMES.SIZE,
  }
}
