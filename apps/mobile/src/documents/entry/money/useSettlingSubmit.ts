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
import { type OpenOrder, ordersToSettle, SETTLING_WORDS, type SettlingValues } from './settlingForm'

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

export interface SettlingSubmission {
  /** Kept until the user has seen it. */
  readonly written: { readonly billNo: string; readonly amount: number } | undefined
  readonly isSubmitting: boolean
  readonly submit: () => Promise<void>
}

interface SettlingMoney<Order extends OpenOrder> {
  readonly tenantId: string
  readonly shopId: string
  readonly operatedBy: string
  readonly billNo: string
  readonly amount: number
  readonly paymentMethod: PaymentMethod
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
): SettlingSubmission {
  const { tenantId, shopId, userId: operatedBy } = useAppSession()
  const [written, setWritten] = useState<SettlingSubmission['written']>()
  const { handleErrorWithTitle } = useErrorHandler()
  const { prefix, numberOf, label } = BILLS[partnerType]
  const { pending, run } = useDocumentSubmit(form, { label, holdOnSuccess: true })
  return {
    written,
    isSubmitting: pending && !written,
    async submit() {
      const { partner, orders, method: paymentMethod, remark, day: billDate } = form.values
      if (!form.validateNow() || !partner) return
      const amount = readTypedNumber(form.values.amount) ?? 0
      const money = { amount, paymentMethod, orders: ordersToSettle(orders), remark, billDate }
      const billNo = generateBillNo(prefix)
      try {
        const outcome = await run(() =>
          write({ tenantId, shopId, operatedBy, billNo, ...money }, partner),
        )
        if (outcome.status === 'committed') setWritten({ billNo: numberOf(billNo), amount })
      } catch (error) {
        handleErrorWithTitle(error, `${SETTLING_WORDS[partnerType].money}失败`, label)
      }
    },
  }
}
