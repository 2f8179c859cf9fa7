/** What a document or a receipt changes between the shop and a partner: what is owed, and money that is paid. */

import {
  buildPaymentBillNo,
  buildReceiptBillNo,
  type LedgerAction,
  MoneyFlowBuilder,
  type PartnerType,
  partnerFlowsOf,
  resolveReferenceTypeForAction,
  resolveReversibleWalletFlow,
  type Settlement,
  settledAmounts,
} from '@corvane/shared/ledger'
import type { Database, Model } from '@nozbe/watermelondb'
import { recordsOf } from '../database/models'
import { setFields } from '../database/recordClass'

/** Whose rows are written, by whom and when. All of them are found by the number. */
export interface Entry {
  readonly tenantId: string
  readonly shopId: string
  readonly billNo: string
  readonly operatedBy: string
  readonly occurredAt: Date
  readonly remark?: string | null | undefined
}

export interface Partner {
  readonly type: PartnerType
  readonly id: string
  readonly name: string
}

export function preparePartnerFlows(
  database: Database,
  { billNo, ...entry }: Entry,
  partner: Pick<Partner, 'type' | 'id'>,
  referenceType: string,
  amounts: readonly number[],
): readonly Model[] {
  return partnerFlowsOf(partner, { referenceType, referenceNo: billNo }, amounts).map((changed) => {
    const flow = MoneyFlowBuilder.buildArFlow({ ...entry, ...changed, isDeleted: false })
    return recordsOf(database, 'partner_ar_flows').prepareCreate((row) => {
      setFields(row, flow)
    })
  })
}

export interface MoneyInput {
  /** Below 0 when it goes back. */
  readonly amount: number
  readonly paymentMethod?: string | null | undefined
  readonly referenceType: string
  /** The documents that it settles; the entry's own number unless given. */
  readonly referenceNo?: string | undefined
  readonly action?: LedgerAction | undefined
}

/** The receipt from a customer or the payment to a supplier. */
export function prepareMoneyRow(
  database: Database,
  entry: Entry,
  partner: Partner,
  { amount, paymentMethod, referenceType, referenceNo = entry.billNo, action }: MoneyInput,
): Model {
  const fields = {
    tenantId: entry.tenantId,
    shopId: entry.shopId,
    amount,
    paymentMethod: paymentMethod || 'cash',
    referenceType,
    referenceNo,
    remark: entry.remark,
    createdBy: entry.operatedBy,
    isDeleted: false,
  }
  if (partner.type === 'customer') {
    return recordsOf(database, 'receipts').prepareCreate((row) => {
      const billNo = buildReceiptBillNo(entry.billNo, action)
      const customer = { customerId: partner.id, customerName: partner.name }
      setFields(row, fields, customer, { billNo, receiptDate: entry.occurredAt })
    })
  }
  return recordsOf(database, 'payments').prepareCreate((row) => {
    const billNo = buildPaymentBillNo(entry.billNo, action)
    const supplier = { supplierId: partner.id, supplierName: partner.name }
    setFields(row, fields, supplier, { billNo, paymentDate: entry.occurredAt })
  })
}

/** What a document is owed and paid. */
export function prepareSettlements(
  database: Database,
  entry: Entry,
  partner: Partner,
  settlements: readonly Settlement[],
  paymentMethod?: string | null | undefined,
): readonly Model[] {
  return settlements.flatMap((settlement) => {
    const { referenceType, paid: amount } = settlement
    const amounts = settledAmounts(partner.type, settlement)
    const flows = preparePartnerFlows(database, entry, partner, referenceType, amounts)
    const money = { amount, paymentMethod, referenceType }
    return amount === 0 ? flows : [...flows, prepareMoneyRow(database, entry, partner, money)]
  })
}

/** Money that a partner leaves with the shop in advance: it changes no debt. */
export function prepareWalletFlow(
  database: Database,
  { billNo, ...entry }: Entry,
  partner: Pick<Partner, 'type' | 'id'>,
  { amount, action = 'create' }: { readonly amount: number; readonly action?: LedgerAction },
): Model {
  const deposit = resolveReversibleWalletFlow('deposit', action, amount)
  const flow = MoneyFlowBuilder.buildWalletFlow({
    ...entry,
    ...deposit,
    partnerType: partner.type,
    partnerId: partner.id,
    depositAmount: deposit.amount,
    creditAmount: 0,
    referenceType: resolveReferenceTypeForAction('deposit', action),
    referenceNo: billNo,
    isDeleted: false,
  })
  return recordsOf(database, 'partner_wallet_flows').prepareCreate((row) => {
    setFields(row, flow)
  })
}
