/** The figures that head a document: what it came to, what belongs to that, and the rest. */

import { SET_OFF } from '@corvane/shared/ledger'
import {
  formatCurrencyCompact,
  formatLabeledImpactAmount,
  formatSignedAmount,
  safeSubtract,
} from '@corvane/shared/money'
import { formatSensitiveInventory, HIDDEN_AMOUNT } from '@corvane/shared/records'
import { Colors } from '../../../ui/tokens'

export interface HeaderMetric {
  readonly label: string
  readonly value: string
  /** Without one, that of other texts. */
  readonly color?: string | undefined
  /** Leads to what the figure names. */
  readonly open?: (() => void) | undefined
}

/**
 * The builders fill all three parts; extras may be empty.
 */
export interface HeaderMetrics {
  readonly outcome: HeaderMetric
  /** The first two are shown. */
  readonly secondary: readonly HeaderMetric[]
  readonly extras: readonly HeaderMetric[]
}

/**
 * Drops the third metric and those after it; a shorter list comes back with the same entries.
 */
export function clampSecondaryMetrics(metrics: readonly HeaderMetric[]): readonly HeaderMetric[] {
  return metrics.slice(0, 2)
}

/**
 * The builder does no arithmetic on these: whoever fills them in must see that they fit together.
 * An unpaid amount below 0 means that more was paid than was due.
 */
export interface TradeOrderFigures {
  readonly type: 'sales' | 'purchase'
  readonly discountAmount: number
  readonly finalAmount: number
  readonly paidAmount: number
  readonly unpaidAmount: number
  /** For goods that came back, and by money for no document in particular. */
  readonly setOffAmount: number
  readonly totalQuantity: number
  /** What the shop pays for its goods is not for everybody. */
  readonly canViewAmounts: boolean
}

/**
 * The unpaid amount picks the heading. With 100 final, 60 paid and 40 unpaid, the debt of 40 heads
 * the document and the 60 stands beside the pieces. With 0 or -20 unpaid, the final 100 heads it
 * and the payment isn't listed.
 */
export function buildTradeOrderHeaderMetrics(order: TradeOrderFigures): HeaderMetrics {
  const { type, finalAmount, paidAmount, unpaidAmount, canViewAmounts } = order
  const pieces = { label: '件数', value: formatPieces(order.totalQuantity) }
  const yen = (amount: number) => formatYen(amount, canViewAmounts)
  // Whether an amount is listed depends on its real value, so one who may not see amounts still
  // learns that there is a discount, but not how much.
  const extras = listAmounts(
    { 优惠: order.discountAmount, [SET_OFF]: order.setOffAmount },
    canViewAmounts,
  )
  if (unpaidAmount > 0) {
    return {
      outcome: { label: '本单欠款', value: yen(unpaidAmount), color: Colors.danger },
      secondary: [
        pieces,
        { label: '本单已付', value: yen(paidAmount), color: Colors.primary.main },
      ],
      extras,
    }
  }
  const label = type === 'sales' ? '本单应收' : '本单应付'
  return { outcome: { label, value: yen(finalAmount) }, secondary: [pieces], extras }
}

/** By their labels; without those that there are none of. */
function listAmounts(
  amounts: Readonly<Record<string, number>>,
  canViewAmounts = true,
): readonly HeaderMetric[] {
  // Object.entries keeps the order in which these labels were written, which thus becomes the
  // order of the metrics. Amounts of 0 or below are dropped, so a caller may pass a number and its
  // negative under two labels and get at most one of them.
  return Object.entries(amounts)
    .filter(([, amount]) => amount > 0)
    .map(([label, amount]) => ({ label, value: formatYen(amount, canViewAmounts) }))
}

export interface SalesExchangeFigures {
  /**
   * At 0 or above the customer owes the shop the difference; below 0 the shop owes it.
   */
  readonly netAmount: number
  /** Below 0 the shop has given money back. */
  readonly paidAmount: number
  readonly returnTotalAmount: number
  readonly outTotalAmount: number
  readonly discountAmount: number
  readonly originalOrderBillNo: string | undefined
  readonly openOriginalOrder?: (() => void) | undefined
}

/**
 * Picks one of three headings: a difference to receive, one to give back, or one that was set off.
 * The net goes through a formatter that leaves the sign out, so -30 reads ¥30 and the label alone
 * tells the direction. The payment is offered to listAmounts under both signs, and 15 paid on a
 * net of 20 comes out as 实收补差 ¥15.
 */
export function buildSalesExchangeHeaderMetrics({
  netAmount,
  paidAmount,
  returnTotalAmount,
  outTotalAmount,
  discountAmount,
  originalOrderBillNo,
  openOriginalOrder,
}: SalesExchangeFigures): HeaderMetrics {
  const owesShop = netAmount >= 0
  // Owed by the shop with nothing paid out: the heading itself then says that the amount was set
  // off.
  const isSetOff = !owesShop && paidAmount === 0
  // What the shop owed and didn't pay out: -10 - (-30) = 20. It is 0 when the heading already
  // names the set-off, which would otherwise appear twice, and 0 too when all was paid back.
  const setOff = owesShop || isSetOff ? 0 : safeSubtract(paidAmount, netAmount)
  return {
    outcome: {
      label: isSetOff ? SET_OFF : owesShop ? '本单应收差价' : '本单应退差价',
      value: formatLabeledImpactAmount(netAmount),
      color: owesShop ? Colors.primary.main : Colors.success.main,
    },
    secondary: [
      {
        label: '退货额',
        value: formatLabeledImpactAmount(returnTotalAmount),
        color: Colors.danger,
      },
      {
        label: '换货额',
        value: formatLabeledImpactAmount(outTotalAmount),
        color: Colors.primary.main,
      },
    ],
    extras: [
      originalOrderBillNo
        ? { label: '原销售单', value: originalOrderBillNo, open: openOriginalOrder }
        : { label: '退货来源', value: '无单退货' },
      ...listAmounts({
        优惠: discountAmount,
        实收补差: paidAmount,
        实退差价: -paidAmount,
        [SET_OFF]: setOff,
      }),
    ],
  }
}

/**
 * The right covers the amount alone; the number of pieces is shown regardless.
 */
export function buildPurchaseReturnHeaderMetrics({
  totalAmount,
  totalQuantity,
  canViewAmounts,
}: {
  readonly totalAmount: number
  readonly totalQuantity: number
  readonly canViewAmounts: boolean
}): HeaderMetrics {
  const value = formatYen(totalAmount, canViewAmounts)
  return {
    outcome: { label: '退货金额', value, color: Colors.success.main },
    secondary: [{ label: '件数', value: formatPieces(totalQuantity) }],
    extras: [],
  }
}

export interface CheckFigures {
  readonly diffQuantity: number
  readonly diffAmount: number
  readonly totalBookQuantity: number
  readonly totalActualQuantity: number
  /** Without it only what was counted is shown: the difference would tell the rest. */
  readonly canViewStock: boolean
  /**
   * Not enough by itself: the difference in money needs the right to see stock as well.
   */
  readonly canViewCosts: boolean
}

/**
 * The counted quantity is shown to everyone. The book quantity, the difference and the colour of
 * the difference depend on the right to see stock, because any of them together with the count
 * would hint at the rest.
 */
export function buildCheckHeaderMetrics({
  diffQuantity,
  diffAmount,
  totalBookQuantity,
  totalActualQuantity,
  canViewStock,
  canViewCosts,
}: CheckFigures): HeaderMetrics {
  const stock = (pieces: string) => formatSensitiveInventory(pieces, canViewStock)
  // When this is false, the masked text is made from 0, so the real difference doesn't enter it.
  const canViewDiffAmount = canViewStock && canViewCosts
  return {
    outcome: {
      label: '盘点差异',
      value: stock(`${formatSignedQuantity(diffQuantity)}件`),
      color: canViewStock ? signedDiffColor(diffQuantity) : undefined,
    },
    secondary: [
      { label: '账面', value: stock(formatPieces(totalBookQuantity)) },
      { label: '实际', value: formatPieces(totalActualQuantity) },
    ],
    extras: [
      {
        label: '差异金额',
        value: canViewDiffAmount ? formatSignedYen(diffAmount) : formatYen(0, false),
      },
    ],
  }
}

/**
 * The sign is dropped, so -5 and 5 both read 5件.
 */
export function buildTransferOutcome(quantity: number): HeaderMetric {
  return { label: '调拨件数', value: formatPieces(Math.abs(quantity)) }
}

export function formatTransferSubject(sourceShopName: string, targetShopName: string): string {
  return [sourceShopName, targetShopName].map(shopNameOf).join(' → ')
}

/**
 * An empty name, or one of nothing but spaces, gives the placeholder.
 */
export function shopNameOf(name: string): string {
  return name.trim() || '未知门店'
}

/**
 * String brings the minus by itself, so just the plus has to be added: 3 gives "+3", -2 gives "-2"
 * and 0 gives "0".
 */
export function formatSignedQuantity(quantity: number): string {
  return quantity > 0 ? `+${quantity}` : String(quantity)
}

/**
 * No difference gets no colour, which leaves the metric in that of other texts.
 */
export function signedDiffColor(difference: number): string | undefined {
  if (difference === 0) return undefined
  return difference > 0 ? Colors.success.main : Colors.danger
}

/**
 * The mask is the same whatever the amount, so it doesn't give away its size or whether it is 0.
 */
export function formatYen(amount: number, isAllowed: boolean): string {
  return isAllowed ? formatCurrencyCompact(amount) : HIDDEN_AMOUNT
}

/** "+¥5", "-¥5", "¥0" */
export function formatSignedYen(amount: number): string {
  return formatSignedAmount(amount, { mode: 'compact', grouping: false }).text
}

function formatPieces(quantity: number): string {
  return `${quantity}件`
}
