/** A customer asks for goods; the shop's catalogue says what they cost. */

import { z } from 'zod'
import { DEFAULT_PACK_UNIT_NAME, isValidPackRatio } from '../../catalog/packs/pack'
import { resolveDetailBillingDisplay } from '../../catalog/packs/packTexts'
import { lineAmount, safeAdd } from '../../money/cents'
import {
  assertDecimalSumFits,
  assertFitsDecimalBounds,
  DECIMAL_MAX,
  DecimalBoundsError,
  MAX_WECHAT_MINI_ORDER_LINE_QUANTITY,
} from '../../money/decimalBounds'
import { decimalAmountSchema, nonNegativeDecimalQuantitySchema3 } from '../decimals'
import { createApiSuccessSchema } from '../envelope'

export const wechatMiniSubmitOrderItemSchema = z.object({
  skuBusinessId: z.guid(),
  quantity: z
    .number()
    .refine(Number.isInteger, '数量必须是整数')
    .gt(0, '数量必须大于0')
    .max(
      MAX_WECHAT_MINI_ORDER_LINE_QUANTITY,
      `单行数量不能超过 ${MAX_WECHAT_MINI_ORDER_LINE_QUANTITY}`,
    ),
  isPackPrice: z.boolean().optional(),
})

export const wechatMiniSubmitOrderBodySchema = z
  .strictObject({
    clientRequestId: z.guid(),
    items: z.array(wechatMiniSubmitOrderItemSchema).min(1).max(200),
    remark: z.string().max(500).optional(),
  })
  .superRefine(({ items }, context) => {
    const message = wholeOrderFault(items)
    if (message) context.addIssue({ code: 'custom', message, path: ['items'] })
  })

export const wechatMiniSubmitOrderResponseDataSchema = z.object({
  requestId: z.guid(),
  status: z.literal('submitted'),
  totalQuantity: nonNegativeDecimalQuantitySchema3,
  totalAmount: decimalAmountSchema,
  message: z.string().min(1),
})
export const wechatMiniSubmitOrderResponseSchema = createApiSuccessSchema(
  wechatMiniSubmitOrderResponseDataSchema,
)

export interface LinePack {
  readonly isPackPrice: boolean
  readonly packRatio: number | null
  readonly packUnitName: string | null
}

export interface PricedOrderLine extends LinePack {
  readonly skuBusinessId: string
  readonly productBusinessId: string
  /** Pieces, whether the line is shown in packs or not. */
  readonly quantity: number
  /** Per piece. */
  readonly unitPrice: number
  readonly amount: number
}

interface SubmittedLine {
  readonly catalogRetailPrice: number
  readonly baseQuantity: number
  readonly clientIsPackPrice?: boolean | undefined
  readonly catalogIsPackPrice?: boolean | undefined
  readonly packRatio?: number | null | undefined
  readonly packUnitName?: string | null | undefined
}

/** Packs only change how a line reads: price and quantity stay those of pieces. */
export function resolveWechatMiniSubmitLinePricing(
  line: SubmittedLine,
): LinePack & { readonly unitPrice: number; readonly amount: number } {
  const unitPrice = line.catalogRetailPrice
  const amount = lineAmount(unitPrice, line.baseQuantity)
  assertFitsDecimalBounds(unitPrice, 19, 8, 'unitPrice')
  assertFitsDecimalBounds(amount, 15, 2, 'amount')
  const wantsPacks = line.clientIsPackPrice ?? line.catalogIsPackPrice ?? false
  if (!wantsPacks || !isValidPackRatio(line.packRatio)) {
    return { unitPrice, amount, isPackPrice: false, packRatio: null, packUnitName: null }
  }
  const packUnitName = line.packUnitName || DEFAULT_PACK_UNIT_NAME
  return { unitPrice, amount, isPackPrice: true, packRatio: line.packRatio, packUnitName }
}

/** Refuses an order that the columns can't hold or whose amounts aren't price × quantity. */
export function validateWechatMiniPricedOrder(lines: readonly PricedOrderLine[]): void {
  for (const { quantity, unitPrice, amount } of lines) {
    assertFitsDecimalBounds(quantity, 15, 2, 'quantity')
    assertFitsDecimalBounds(unitPrice, 19, 8, 'unitPrice')
    assertFitsDecimalBounds(amount, 15, 2, 'amount')
    const expected = lineAmount(unitPrice, quantity)
    if (amount !== expected) {
      const difference = `expected ${expected}, got ${amount}`
      throw new DecimalBoundsError(`amount must equal lineAmount (${difference})`)
    }
  }
  buildCustomerOrderRequestSummary(lines)
}

/** Counts products, not lines. */
export function buildCustomerOrderRequestSummary(
  lines: readonly Pick<PricedOrderLine, 'productBusinessId' | 'quantity' | 'amount'>[],
) {
  const amounts = lines.map((line) => line.amount)
  const totalQuantity = sumOfQuantities(lines)
  assertFitsDecimalBounds(totalQuantity, 15, 2, 'totalQuantity')
  assertDecimalSumFits(amounts, 15, 2, 'totalAmount')
  return {
    itemCount: new Set(lines.map((line) => line.productBusinessId)).size,
    totalQuantity,
    totalAmount: safeAdd(...amounts),
  }
}

/** The same lines in any order: a repeated submission is recognised by them. */
export function isSameWechatMiniPricedOrderLines(
  first: readonly PricedOrderLine[],
  second: readonly PricedOrderLine[],
): boolean {
  return fingerprintOf(first) === fingerprintOf(second)
}

export function formatWechatMiniBillingLineTexts(line: PricedOrderLine) {
  const { quantityText, unitPriceText, lineText } = resolveDetailBillingDisplay(line)
  return { quantityText, unitPriceText, lineText }
}

function wholeOrderFault(
  items: readonly z.infer<typeof wechatMiniSubmitOrderItemSchema>[],
): string | undefined {
  if (new Set(items.map((item) => item.skuBusinessId)).size < items.length) {
    return '重复的规格不能重复提交'
  }
  const tooMany = sumOfQuantities(items) > DECIMAL_MAX['15_2']
  return tooMany ? `订单总数量不能超过 ${DECIMAL_MAX['15_2']}` : undefined
}

function sumOfQuantities(lines: readonly { readonly quantity: number }[]): number {
  return lines.reduce((sum, line) => sum + line.quantity, 0)
}

function fingerprintOf(lines: readonly PricedOrderLine[]): string {
  return lines
    .map((line) => [line.skuBusinessId, line.quantity, line.unitPrice, line.amount].join(' '))
    .sort()
    .join('\n')
}
