/** The rules of the checkout. Each throws what the user reads when it is broken; sums are in cents. */

import { calculateExchangeNetAmount, calculateFinalAmount } from '../../ledger/balances/orderTotals'
import { lineAmount, safeAdd, toCents } from '../../money/cents'
import { fitsDecimalBounds, getDecimalMax } from '../../money/decimalBounds'
import {
  isExplicitFiniteUnitPrice,
  isWritableUnitPrice,
  type PriceKind,
} from '../../money/unitPrice'
import { isWholeCents, PART_OF_A_CENT_MESSAGE } from '../decimals'
import { BusinessValidationError } from './issues'
import { isNonBlankText } from './lineReferences'

export interface SubmitLine {
  readonly productCode?: string | null | undefined
  readonly quantity: number
  /** Missing is not 0: a line without price can't be written, one for free can. */
  readonly unitPrice?: number | null | undefined
}

export function validateCustomerSelected(customerId: unknown): void {
  if (!isNonBlankText(customerId)) refuse('请选择客户')
}

export function validateSupplierSelected(supplierId: unknown): void {
  if (!isNonBlankText(supplierId)) refuse('请选择供应商')
}

export function validateItemsNotEmpty(lines: readonly unknown[]): void {
  if (lines.length === 0) refuse('请先添加商品')
}

export function validatePrice(price: number | null | undefined): void {
  if (!isExplicitFiniteUnitPrice(price)) refuse('请填写单价')
  if (price < 0) refuse('单价不能小于0')
  if (!isWritableUnitPrice(price)) refuse('单价超出范围或小数超过8位')
}

export function validateQuantity(quantity: number): void {
  if (!Number.isFinite(quantity) || quantity <= 0) refuse('数量必须大于0')
  if (quantity > getDecimalMax(15, 3)) refuse('数量超出范围')
}

export function validateSubmitCartLinesForSubmit(
  lines: readonly SubmitLine[],
  priceKind: PriceKind,
  { requireIntegerQuantity = false }: { readonly requireIntegerQuantity?: boolean } = {},
): void {
  validateItemsNotEmpty(lines)
  for (const line of lines) {
    namingTheLine(line, () => {
      validateQuantity(line.quantity)
      if (requireIntegerQuantity && !Number.isInteger(line.quantity)) refuse('数量必须为整数')
      if (!isExplicitFiniteUnitPrice(line.unitPrice)) {
        refuse(priceKind === 'cost' ? '请填写进价' : '请填写单价')
      }
      validatePrice(line.unitPrice)
    })
  }
  // Each line may fit and their sum not: the server could never store such a document.
  if (!fitsDecimalBounds(sumSubmitCartLineAmounts(lines), 15, 2)) refuse('合计金额超出范围')
}

/** Goods are bought in whole pieces; a gift of the supplier costs nothing. */
export function validatePurchaseCartLinesForSubmit(lines: readonly SubmitLine[]): void {
  validateSubmitCartLinesForSubmit(lines, 'cost', { requireIntegerQuantity: true })
}

export function calculateSubmitCartLineAmount(line: SubmitLine): number {
  return lineAmount(line.unitPrice ?? 0, line.quantity)
}

export function sumSubmitCartLineAmounts(lines: readonly SubmitLine[]): number {
  return lines.reduce((sum, line) => safeAdd(sum, calculateSubmitCartLineAmount(line)), 0)
}

export function validateDiscount(discountAmount: number, totalAmount: number): void {
  if (!Number.isFinite(discountAmount) || discountAmount < 0) refuse('优惠金额不能小于0')
  requireWholeCents(discountAmount)
  if (toCents(discountAmount) > toCents(totalAmount)) refuse('优惠金额不能大于合计金额')
}

export function validatePayment(
  paidAmount: number,
  payableAmount: number,
  requirePositive: boolean,
  { overpayMessage = '付款金额不能大于应付金额' }: { readonly overpayMessage?: string } = {},
): void {
  if (!Number.isFinite(paidAmount) || paidAmount < 0) refuse('付款金额不能小于0')
  requireWholeCents(paidAmount)
  if (requirePositive && toCents(paidAmount) === 0) refuse('付款金额必须大于0')
  if (toCents(paidAmount) > toCents(payableAmount)) refuse(overpayMessage)
}

/** What a purchase is about to be written with. */
interface PurchaseOrderAmounts {
  readonly items: readonly unknown[]
  readonly totalAmountBeforeDiscount: number
  readonly discountAmount: number
  readonly payableAmount: number
  readonly paidAmount: number
  readonly requirePaidPositive: boolean
}

export const PURCHASE_PAYABLE_MESSAGE = '应付金额与明细合计减优惠不一致'

export function validatePurchaseOrderCheckout(amounts: PurchaseOrderAmounts): void {
  const { totalAmountBeforeDiscount: totalAmount, discountAmount, payableAmount } = amounts
  validateItemsNotEmpty(amounts.items)
  validateDiscount(discountAmount, totalAmount)
  assertDocumentTotalMatchesLineSum({
    headerTotal: payableAmount,
    lineTotal: calculateFinalAmount({ totalAmount, discountAmount }),
    message: PURCHASE_PAYABLE_MESSAGE,
  })
  validatePayment(amounts.paidAmount, payableAmount, amounts.requirePaidPositive)
}

export function assertDocumentTotalMatchesLineSum(check: {
  readonly headerTotal: number
  readonly lineTotal: number
  readonly message: string
}): void {
  const { headerTotal, lineTotal, message } = check
  const isSame = isWholeCents(headerTotal) && toCents(headerTotal) === toCents(lineTotal)
  if (!isSame) refuse(message)
}

export interface SalesExchangeAmounts {
  readonly returnTotalAmount: number
  readonly outTotalAmount: number
  readonly discountAmount?: number | null | undefined
  readonly netAmount: number
  readonly paidAmount?: number | null | undefined
}

/** Money flows only the way that the exchange leaves open, and never more of it. */
export function validateSalesExchangeAmounts(amounts: SalesExchangeAmounts): void {
  const discountAmount = amounts.discountAmount ?? 0
  if (!(discountAmount >= 0)) refuse('优惠金额不能小于0')
  requireWholeCents(discountAmount)
  // Where nothing of value comes back, the goods handed out have to bear it: reports share it out.
  if (amounts.returnTotalAmount === 0) validateDiscount(discountAmount, amounts.outTotalAmount)
  requireWholeCents(amounts.paidAmount ?? 0)
  assertDocumentTotalMatchesLineSum({
    headerTotal: amounts.netAmount,
    lineTotal: calculateExchangeNetAmount({ ...amounts, discountAmount }),
    message: '应收金额与换出减退回减优惠不一致',
  })
  const [net, paid] = [toCents(amounts.netAmount), toCents(amounts.paidAmount ?? 0)]
  if (paid !== 0 && paid < 0 !== net < 0) {
    refuse(net < 0 ? '应退款给客户，不能收款' : '应向客户收款，不能退款')
  }
  if (Math.abs(paid) > Math.abs(net)) {
    refuse(net < 0 ? '退款金额不能大于应退金额' : '实收金额不能大于应收金额')
  }
}

function requireWholeCents(amount: number): void {
  if (!isWholeCents(amount)) refuse(PART_OF_A_CENT_MESSAGE)
}

function refuse(message: string): never {
  throw new BusinessValidationError(message)
}

function namingTheLine(line: SubmitLine, checks: () => void): void {
  try {
    checks()
  } catch (error) {
    if (!(error instanceof BusinessValidationError)) throw error
    refuse(`「${line.productCode?.trim() || '未命名商品'}」${error.message}`)
  }
}
