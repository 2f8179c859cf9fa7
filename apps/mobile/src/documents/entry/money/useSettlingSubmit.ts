/*
 * Turns the settling form into one written receipt or payment. Submitting validates, reads the
 * fields, sorts the orders oldest first and creates a bill number; if the orders lack less than
 * when they were chosen, the user must agree before anything is written. The number and amount are
 * then kept for the success dialog, while an error goes to the handler with a title for this
 * direction.
 */
import {
  buildPaymentBillNo,
  buildReceiptBillNo,
  generateBillNo,
  type PartnerType,
  type PaymentMethod,
  STANDALONE_PAYMENT_PREFIX,
  STANDALONE_RECEIPT_PREFIX,
} from '@corvane/shared/ledger'
import { readTypedNumber } from '@corvane/shared/money'
import { useState } from 'react'
import type { DocumentForm } from '../../../screenData/form/useDocumentForm'
import { useDocumentSubmit } from '../../../screenData/form/useDocumentSubmit'
import { useErrorHandler } from '../../../services/errors/useErrorHandler'
import { useAppSession } from '../../../services/session/useAppSession'
import { askIfSure } from '../../../ui/alerts/askIfSure'
import {
  type OpenOrder,
  ordersToSettle,
  SETTLING_WORDS,
  type SettlingNotes,
  type SettlingValues,
} from './settlingForm'

/**
 * What differs between the directions when a bill is numbered and its submission labelled.
 */
const BILLS = {
  customer: {
    prefix: STANDALONE_RECEIPT_PREFIX,
    numberOf: buildReceiptBillNo,
    label: 'Create receipt',
  },
  supplier: {
    prefix: STANDALONE_PAYMENT_PREFIX,
    numberOf: buildPaymentBillNo,
    label: 'Create payment',
  },
} as const

export interface SettlingSubmission<Order extends OpenOrder> {
  /** Kept until the user has seen it. */
  readonly written: { readonly billNo: string; readonly amount: number } | undefined
  readonly isSubmitting: boolean
  /** With the orders as they are by now. */
  readonly submit: (orders: readonly Order[], notes: SettlingNotes) => Promise<void>
}

interface SettlingMoney<Order extends OpenOrder> {
  readonly tenantId: string
  readonly shopId: string
  readonly operatedBy: string
  readonly billNo: string
  readonly amount: number
  readonly paymentMethod: PaymentMethod
  /**
   * Already sorted by date, with each id renamed to orderId.
   */
  readonly orders: ReturnType<typeof ordersToSettle<Order>>
  readonly remark: string
  readonly billDate: Date | undefined
}

/** Writes the form's money once. */
export function useSettlingSubmit<Order extends OpenOrder>(
  partnerType: PartnerType,
  form: DocumentForm<SettlingValues<Order>>,
  write: (
    money: SettlingMoney<Order>,
    partner: { readonly id: string; readonly name: string },
  ) => Promise<unknown>,
): SettlingSubmission<Order> {
  const { tenantId, shopId, userId: operatedBy } = useAppSession()
  const [written, setWritten] = useState<SettlingSubmission<Order>['written']>()
  const { handleErrorWithTitle } = useErrorHandler()
  const { prefix, numberOf, label } = BILLS[partnerType]
  const { money: word } = SETTLING_WORDS[partnerType]
  const { pending, runStage } = useDocumentSubmit(form, { label, holdOnSuccess: true })
  return {
    written,
    isSubmitting: pending && !written,
    async submit(orders, { doubt, surplus, note }) {
      const { partner, method: paymentMethod, remark, day: billDate } = form.values
      // Validation runs first so that a missing partner is reported in the form; testing the
      // partner first would end without a message. The second test also narrows the type for the
      // write.
      if (!form.validateNow() || !partner) return
      // The fallback only satisfies the type, since the screens' validation demands a positive
      // amount.
      const amount = readTypedNumber(form.values.amount) ?? 0
      const money = { amount, paymentMethod, orders: ordersToSettle(orders), remark, billDate }
      // Created before the stage, so the number that is written and the one shown later come from
      // the same value.
      const billNo = generateBillNo(prefix)
      try {
        const outcome = await runStage(async ({ commit }) => {
          // Only a doubt leads to the question; a surplus or note merely adds a second line to it.
          // Declining returns before commit, so nothing is written.
          const message = [doubt, surplus ?? note].filter(Boolean).join('\n')
          const answer = `仍要${word}`
          if (doubt && !(await askIfSure({ title: `${answer}？`, message, answer }))) return
          await commit(() => write({ tenantId, shopId, operatedBy, billNo, ...money }, partner))
        })
        // The success dialog and the printable document use the number built by numberOf, not the
        // bare one that was passed to write.
        if (outcome.status === 'committed') setWritten({ billNo: numberOf(billNo), amount })
      } catch (error) {
        handleErrorWithTitle(error, `${word}失败`, label)
      }
    },
  }
}
