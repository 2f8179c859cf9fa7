/*
 * Checks the header builders by flattening what they return into one line of text and comparing it
 * with the expected line. Tables of cases cover orders, exchanges and stock checks, and a property
 * test reads the figures of an exchange back out of the text to see that they add up.
 */
import { calculateExchangeNetAmount } from '@corvane/shared/ledger'
import { safeAdd } from '@corvane/shared/money'
import fc from 'fast-check'
import { expect, it } from 'vitest'
import {
  buildCheckHeaderMetrics,
  buildPurchaseReturnHeaderMetrics,
  buildSalesExchangeHeaderMetrics,
  buildTradeOrderHeaderMetrics,
  formatTransferSubject,
  type HeaderMetrics,
} from './metrics'

/**
 * Outcome, secondary and extras are joined in this order, so a metric that moves to another group
 * or place can fail a case. Colours and the open callback don't show up in the text.
 */
const textOf = ({ outcome, secondary, extras }: HeaderMetrics) =>
  [outcome, ...secondary, ...extras].map(({ label, value }) => `${label} ${value}`).join(' | ')

/**
 * A sale paid in full; each case below overrides just the figures it names.
 */
const order = {
  type: 'sales',
  discountAmount: 0,
  finalAmount: 100,
  paidAmount: 100,
  unpaidAmount: 0,
  setOffAmount: 0,
  totalQuantity: 12,
  canViewAmounts: true,
} as const

// The overpaid order, 120 for 100, is headed like a settled one. In the last case the labels stay
// while the amounts are masked, and 100 paid with 40 unpaid needn't add up, as the builder takes
// its figures as given.
it.each([
  [{}, '本单应收 ¥100 | 件数 12件'],
  [{ paidAmount: 60, unpaidAmount: 40 }, '本单欠款 ¥40 | 件数 12件 | 本单已付 ¥60'],
  [{ paidAmount: 120, unpaidAmount: -20 }, '本单应收 ¥100 | 件数 12件'],
  [{ paidAmount: 0, setOffAmount: 100 }, '本单应收 ¥100 | 件数 12件 | 已冲减账款 ¥100'],
  [{ type: 'purchase', discountAmount: 12.5 }, '本单应付 ¥100 | 件数 12件 | 优惠 ¥12.5'],
  [
    { type: 'purchase', discountAmount: 12.5, unpaidAmount: 40, canViewAmounts: false },
    '本单欠款 ¥** | 件数 12件 | 本单已付 ¥** | 优惠 ¥**',
  ],
] as const)('an order with %j is headed by %s', (figures, text) => {
  expect(textOf(buildTradeOrderHeaderMetrics({ ...order, ...figures }))).toBe(text)
})

// The goods stay at 80 and 50 throughout, since the builder doesn't derive the net from them. In
// the fourth case 10 of 30 was paid back, which leaves 20 set off.
it.each([
  [0, 0, 'SO1', '本单应收差价 ¥0 | 退货额 ¥80 | 换货额 ¥50 | 原销售单 SO1'],
  [
    -30,
    -30,
    undefined,
    '本单应退差价 ¥30 | 退货额 ¥80 | 换货额 ¥50 | 退货来源 无单退货 | 实退差价 ¥30',
  ],
  [-30, 0, 'SO1', '已冲减账款 ¥30 | 退货额 ¥80 | 换货额 ¥50 | 原销售单 SO1'],
  [
    -30,
    -10,
    'SO1',
    '本单应退差价 ¥30 | 退货额 ¥80 | 换货额 ¥50 | 原销售单 SO1 | 实退差价 ¥10 | 已冲减账款 ¥20',
  ],
  [
    20,
    15,
    undefined,
    '本单应收差价 ¥20 | 退货额 ¥80 | 换货额 ¥50 | 退货来源 无单退货 | 实收补差 ¥15',
  ],
])('an exchange of net %d, paid %d', (netAmount, paidAmount, originalOrderBillNo, text) => {
  const amounts = { returnTotalAmount: 80, outTotalAmount: 50, discountAmount: 0 }
  const exchange = { ...amounts, netAmount, paidAmount, originalOrderBillNo }
  expect(textOf(buildSalesExchangeHeaderMetrics(exchange))).toBe(text)
})

it('the goods of an exchange and its discount come to the difference that heads it', () => {
  const cents = fc.nat(99_999)
  const isAddedUp = (back: number, out: number, off: number) => {
    // Caps the discount at what the new goods cost beyond the returned ones. With 5000 cents back,
    // 8000 out and 9999 off, it is 3000 cents, or 30.
    const discountAmount = Math.min(off, Math.max(0, out - back)) / 100
    const goods = { returnTotalAmount: back / 100, outTotalAmount: out / 100, discountAmount }
    const netAmount = calculateExchangeNetAmount(goods)
    const exchange = { ...goods, netAmount, paidAmount: netAmount, originalOrderBillNo: undefined }
    const text = textOf(buildSalesExchangeHeaderMetrics(exchange))
    // A label missing from the text reads as 0. That is needed because just one of the two
    // difference labels appears, and a discount of 0 isn't listed.
    const read = (label: string) => Number(new RegExp(`${label} ¥([\\d.]+)`).exec(text)?.[1] ?? 0)
    const shown = safeAdd(read('换货额'), -read('退货额'), -read('优惠'))
    return shown === read('本单应收差价') - read('本单应退差价')
  }
  fc.assert(fc.property(cents, cents, cents, isAddedUp))
})

// The last case has the right to see costs but not stock, and the difference in money is masked
// all the same.
it.each([
  [true, true, '盘点差异 -2件 | 账面 12件 | 实际 10件 | 差异金额 -¥12.5'],
  [true, false, '盘点差异 -2件 | 账面 12件 | 实际 10件 | 差异金额 ¥**'],
  [false, true, '盘点差异 **** | 账面 **** | 实际 10件 | 差异金额 ¥**'],
])('a check, for one who sees stock: %s, costs: %s', (canViewStock, canViewCosts, text) => {
  const metrics = buildCheckHeaderMetrics({
    diffQuantity: -2,
    diffAmount: -12.5,
    totalBookQuantity: 12,
    totalActualQuantity: 10,
    canViewStock,
    canViewCosts,
  })
  expect(textOf(metrics)).toBe(text)
  // A colour would tell whether stock is over or short, so it must be gone when the number is
  // hidden.
  expect(metrics.outcome.color !== undefined).toBe(canViewStock)
})

// A shop name of spaces counts as unknown, and spaces around a real name are trimmed.
it('hides what goods sent back were bought for, and names shops that are not known', () => {
  const sentBack = { totalAmount: 50, totalQuantity: 2, canViewAmounts: false }
  expect(textOf(buildPurchaseReturnHeaderMetrics(sentBack))).toBe('退货金额 ¥** | 件数 2件')
  expect(formatTransferSubject(' ', ' 南门店 ')).toBe('未知门店 → 南门店')
})
