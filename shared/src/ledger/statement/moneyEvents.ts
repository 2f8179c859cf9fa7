/** Statement items of money that moved without goods: receipts, payments and stored value. */

import type { PartnerType } from '../balances/moneyFlows'
import { REFERENCE_TYPES } from '../enums'
import {
  normalizePaymentSourceBillNo,
  resolvePaymentLinkedBillNos,
  resolveReceiptLinkedBillNos,
} from '../financeBillNos'
import { toDebtSnapshotNumber } from '../rowValues'
import { accountImpact, moneyImpact } from './impacts'
import { buildStatementItem, type PartnerStatementItem } from './item'
import {
  buildLinkedSettlementDocuments,
  resolveLinkedSettlementDescription,
} from './settlementState'
import {
  type FlowRow,
  type PaymentRow,
  type ReceiptRow,
  readEventDate,
  readReferences,
} from './storedRows'

/**
 * With neither given, all bill numbers found on the receipt or payment itself count as in force
 * and show no amount.
 */
export interface SettlementLinks {
  /**
   * These get no link; when no other link is left, the description says that the linked documents
   * were cancelled.
   */
  readonly cancelledLinkedBillNos?: ReadonlySet<string> | undefined
  /** How much of the money went to each document. */
  readonly allocationByBillNo?: Readonly<Record<string, number>> | undefined
}

/**
 * The sign of the stored amount decides everything: 300 is a receipt that lowers the debt and
 * brings money in, -50 a refund of 50 that raises the debt and takes money out. Zero counts as a
 * receipt.
 */
export function buildReceiptStatement(
  receipt: ReceiptRow,
  links: SettlementLinks = {},
): PartnerStatementItem {
  const signed = toDebtSnapshotNumber(receipt.amount)
  // Impacts carry an amount without sign, so the direction must be taken from signed, not from
  // this value.
  const amount = Math.abs(signed)
  const isRefund = signed < 0
  return buildStatementItem({
    id: `receipt:${receipt.id}`,
    eventType: 'receipt',
    eventDate: readEventDate(receipt.receiptDate),
    partnerType: 'customer',
    badgeLabel: isRefund ? '退款' : '收款',
    ...settledEvent(receipt, '独立收款', {
      ...links,
      linkedBillNos: resolveReceiptLinkedBillNos(receipt.billNo, receipt.referenceNo ?? undefined),
      labelForBillNo: (billNo) => (billNo.startsWith('EX-') ? '退换货单' : '销售单'),
    }),
    accountImpact: accountImpact(amount, isRefund ? 'increase' : 'decrease'),
    moneyImpact: isRefund
      ? moneyImpact(amount, 'decrease', 'danger')
      : moneyImpact(amount, 'increase'),
    searchParts: [receipt.billNo, receipt.referenceNo, receipt.remark, '收款'],
  })
}

/**
 * Mirrors the receipt with the money turned round: 100 paid lowers what the shop owes and is money
 * out, while -100 is money taken back, which raises both.
 */
export function buildPaymentStatement(
  payment: PaymentRow,
  links: SettlementLinks = {},
): PartnerStatementItem {
  const signed = toDebtSnapshotNumber(payment.amount)
  const amount = Math.abs(signed)
  const isTakenBack = signed < 0
  return buildStatementItem({
    id: `payment:${payment.id}`,
    eventType: 'payment',
    eventDate: readEventDate(payment.paymentDate),
    partnerType: 'supplier',
    badgeLabel: isTakenBack ? '收回付款' : '付款',
    ...settledEvent(payment, '独立付款', {
      ...links,
      linkedBillNos: resolvePaymentLinkedBillNos(
        payment.billNo,
        normalizePaymentSourceBillNo(payment.billNo),
        payment.referenceNo ?? undefined,
      ),
      // Each linked document is labelled as a purchase, whatever its number looks like; receipts
      // tell exchanges from sales by prefix.
      labelForBillNo: () => '进货单',
    }),
    accountImpact: accountImpact(amount, isTakenBack ? 'increase' : 'decrease'),
    moneyImpact: isTakenBack
      ? moneyImpact(amount, 'increase', 'danger')
      : moneyImpact(amount, 'decrease'),
    searchParts: [payment.billNo, payment.referenceNo, payment.remark, '付款'],
  })
}

/** Stored value: a customer's flow of money in is positive, a supplier's negative. */
export function buildWalletStatement(
  flow: FlowRow,
  partnerType: PartnerType,
): PartnerStatementItem {
  const signed = toDebtSnapshotNumber(flow.amount)
  // A supplier flow of 100 is therefore money out, and one of -100 money in. A zero flow counts as
  // in for a customer and as out for a supplier.
  const isInflow = partnerType === 'customer' ? signed >= 0 : signed < 0
  // The kind settles texts, tone and event type together. A cancelled deposit keeps the type
  // 'prepayment', so it is summed with the deposits and not with the adjustments.
  const kind = walletKind(flow)
  const side = partnerType === 'supplier' ? '预付' : '预收'
  const texts = {
    cancelledDeposit: { badge: `${side}作废`, description: '储值作废' },
    adjustment: { badge: '调整', description: '余额调整' },
    storedValue: { badge: side, description: '预收预付' },
  }[kind]
  // No account impact is set: summaries and computeArDelta derive the change of the account from
  // the money, and setting both would count it twice. The fallbacks use || so that an empty
  // reference number or remark gives way as well.
  return buildStatementItem({
    id: `wallet:${flow.id}`,
    eventType: kind === 'adjustment' ? 'balance_adjustment' : 'prepayment',
    eventKind: 'settlement',
    eventDate: readEventDate(flow.occurredAt),
    partnerType,
    eventNo: flow.referenceNo || flow.id,
    badgeLabel: texts.badge,
    description: flow.remark || texts.description,
    settlementStatus: 'not_involved',
    moneyImpact: moneyImpact(
      Math.abs(signed),
      isInflow ? 'increase' : 'decrease',
      kind === 'adjustment' ? 'neutral' : 'success',
    ),
    ...readReferences(flow),
    searchParts: [flow.referenceNo, flow.remark, side, kind === 'adjustment' ? '调整' : ''],
  })
}

function walletKind({ referenceType, flowType }: FlowRow) {
  // Tested first, so a cancellation whose flow type is 'adjust' is still shown as a cancellation.
  if (referenceType === REFERENCE_TYPES.DEPOSIT_CANCELLATION) return 'cancelledDeposit'
  const isAdjustment =
    referenceType === REFERENCE_TYPES.ADJUSTMENT ||
    referenceType === REFERENCE_TYPES.BALANCE_ADJUST ||
    flowType === 'adjust'
  return isAdjustment ? 'adjustment' : 'storedValue'
}

/**
 * The fields that receipts and payments have in common. Their status is 'settled' from the start,
 * so the filter for open items drops them. The description is the number of linked documents, else
 * the note on cancelled links, else the remark, else the standalone label.
 */
function settledEvent(
  record: ReceiptRow | PaymentRow,
  standaloneLabel: string,
  links: Parameters<typeof buildLinkedSettlementDocuments>[0],
) {
  const { linkedDocuments, hasOnlyCancelledLinks } = buildLinkedSettlementDocuments(links)
  return {
    eventKind: 'settlement',
    eventNo: record.billNo,
    description: resolveLinkedSettlementDescription(linkedDocuments.length, hasOnlyCancelledLinks, {
      fallbackRemark: record.remark,
      standaloneLabel,
    }),
    settlementStatus: 'settled',
    linkedDocuments,
    ...readReferences(record),
  } as const
}
