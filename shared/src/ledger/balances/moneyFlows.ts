/** The signs of money flows: every balance is a plain sum of them. */

import type { LedgerAction } from '../enums'
import { resolveReferenceTypeForAction } from '../referenceTypes'

export const PARTNER_TYPES = ['customer', 'supplier'] as const
export const AR_FLOW_TYPES = ['receivable', 'payable', 'receipt', 'payment', 'adjust'] as const
export const WALLET_FLOW_TYPES = ['deposit', 'consume', 'refund_in', 'adjust'] as const

export type PartnerType = (typeof PARTNER_TYPES)[number]
export type ArFlowType = (typeof AR_FLOW_TYPES)[number]
export type WalletFlowType = (typeof WALLET_FLOW_TYPES)[number]

interface FlowInput {
  readonly amount: number
  readonly referenceType?: string | null | undefined
}
export interface ArFlowInput extends FlowInput {
  readonly partnerType: PartnerType
  readonly flowType: ArFlowType
}
export interface WalletFlowInput extends FlowInput {
  readonly flowType: WalletFlowType
}
export type WrittenFlow<Input> = Input & { readonly operatedAt: Date }

/** A customer's flows add up to what the customer owes, a supplier's to what the shop owes, negated. */
export const MoneyDirection = {
  CustomerReceivable: directed(1),
  CustomerReceipt: directed(-1),
  SupplierPayable: directed(-1),
  SupplierPayment: directed(1),
  WalletDeposit: directed(1),
  WalletConsume: directed(-1),
} as const

/** Turns a sum of flows into what the partner's page shows, and back: debts are above 0 on both. */
export function inPartnerTerms(partnerType: string, amount: number): number {
  return partnerType === 'supplier' ? negate(amount) : amount
}

export function withCancel(signedAmount: number, action: string): number {
  return action === 'cancel' ? negate(signedAmount) : signedAmount
}

export function resolveArFlowType(partnerType: string, signedAmount: number): ArFlowType {
  if (partnerType === 'customer') return signedAmount >= 0 ? 'receivable' : 'receipt'
  return signedAmount >= 0 ? 'payment' : 'payable'
}

/** One flow for each amount: above 0 when the partner owes more, or the shop less. An amount of 0 has none. */
export function partnerFlowsOf(
  { type: partnerType, id: partnerId }: { readonly type: PartnerType; readonly id: string },
  document: { readonly referenceType: string; readonly referenceNo: string },
  amounts: readonly number[],
) {
  return amounts
    .filter((amount) => amount !== 0)
    .map((amount) => {
      const flowType = resolveArFlowType(partnerType, amount)
      return { partnerType, partnerId, flowType, amount, ...document }
    })
}

export const cancelAwareRefType = resolveReferenceTypeForAction

/** Undoing a wallet flow is an adjustment that runs the other way. */
export function resolveReversibleWalletFlow(
  flowType: WalletFlowType,
  action: LedgerAction | undefined,
  amount: number,
): { readonly flowType: WalletFlowType; readonly amount: number } {
  const size = Math.abs(amount)
  const created = flowType === 'consume' ? negate(size) : size
  if (action === 'cancel') return { flowType: 'adjust', amount: negate(created) }
  return { flowType, amount: created }
}

export const MoneyFlowBuilder = {
  buildArFlow<Input extends ArFlowInput>(input: Input): WrittenFlow<Input> {
    validateArFlowSign(input.partnerType, input.flowType, input.amount, input.referenceType)
    return { ...input, operatedAt: new Date() }
  },

  buildWalletFlow<Input extends WalletFlowInput>(input: Input): WrittenFlow<Input> {
    assertWalletFlowSign(input.flowType, input.amount)
    return { ...input, operatedAt: new Date() }
  },
} as const

const AR_FLOW_SIGNS: Readonly<Record<ArFlowType, { partnerType?: PartnerType; sign: number }>> = {
  receivable: { partnerType: 'customer', sign: 1 },
  receipt: { partnerType: 'customer', sign: -1 },
  payable: { partnerType: 'supplier', sign: -1 },
  payment: { partnerType: 'supplier', sign: 1 },
  adjust: { sign: 0 },
}

/** Voiding, and the goods and refunds of an exchange, run against the sign of their flow type. */
const EITHER_WAY = /cancel|^sales_exchange_/

export function validateArFlowSign(
  partnerType: PartnerType,
  flowType: ArFlowType,
  amount: number,
  referenceType?: string | null | undefined,
): void {
  const rule = AR_FLOW_SIGNS[flowType]
  if (rule.partnerType !== undefined && rule.partnerType !== partnerType) {
    throw new Error(`A ${partnerType} has no ${flowType} flows`)
  }
  if (!Number.isFinite(amount)) throw new Error(`${flowType} amount must be a number`)
  if (EITHER_WAY.test(referenceType ?? '')) return
  if (amount * rule.sign < 0) {
    throw new Error(`${flowType} amount must be ${rule.sign > 0 ? 'positive' : 'negative'}`)
  }
}

function assertWalletFlowSign(flowType: WalletFlowType, amount: number): void {
  if (flowType === 'consume' && amount > 0) {
    throw new Error('Wallet consume amount must be negative (balance decrease)')
  }
  if ((flowType === 'deposit' || flowType === 'refund_in') && amount < 0) {
    throw new Error(`Wallet ${flowType} amount must be positive (balance increase)`)
  }
}

function directed(sign: 1 | -1) {
  return (amount: number, action: LedgerAction = 'create'): number => {
    const size = Math.abs(amount)
    return (action === 'create') === (sign === 1) ? size : negate(size)
  }
}

/** Zero stays 0: a negative zero would be stored, and shown, as -0. */
function negate(amount: number): number {
  return 0 - amount
}
