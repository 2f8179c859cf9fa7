/*
 * Lays out a form for one sum of money: the amount, the caller's own cards, the payment method,
 * and the remark with its day, above a footer with one confirming action. It keeps no state of its
 * own: values come in through props and changes go out through callbacks, so validation,
 * submission and the loading flag belong to the caller.
 */
import {
  PAYMENT_METHOD_LABELS,
  PAYMENT_METHOD_PICKER_VALUES,
  type PaymentMethod,
} from '@corvane/shared/ledger'
import type { ReactNode } from 'react'
import { OfflineNote } from '../../../ui/business/OfflineNote'
import { PillChips } from '../../../ui/choices/PillChips'
import { PageContainer } from '../../../ui/containers/PageContainer'
import { DetailCard } from '../../../ui/detail/DetailCard'
import { DetailFooter } from '../../../ui/detail/DetailFooter'
import { KeyboardSafeFormScreen } from '../../../ui/layout/KeyboardSafeFormScreen'
import { AmountInputCard, type AmountInputCardProps } from '../../detail/settle/AmountInputCard'
import { RemarkAndDay, type RemarkAndDayProps } from '../frame/RemarkAndDay'

/**
 * What remains after the named props are taken out goes on to RemarkAndDay as it is.
 */
export interface MoneyFormPageProps extends RemarkAndDayProps {
  readonly amount: AmountInputCardProps
  readonly method: PaymentMethod
  readonly onMethodChange: (method: PaymentMethod) => void
  readonly confirm: {
    readonly label: string
    readonly onPress: () => void
    readonly loading: boolean
  }
  /** Whom the money is from or for, and why. */
  readonly children: ReactNode
}

/** The page on which money is entered that no goods bring with them. */
export function MoneyFormPage({
  amount,
  method,
  onMethodChange,
  confirm,
  children,
  ...remarkAndDay
}: MoneyFormPageProps) {
  return (
    <PageContainer hasFooterActions>
      <KeyboardSafeFormScreen footer={<DetailFooter primaryAction={confirm} />}>
        <OfflineNote />
        <AmountInputCard {...amount} />
        {children}
        <DetailCard title="支付方式">
          <PillChips options={METHODS} value={method} onChange={onMethodChange} />
        </DetailCard>
        <DetailCard title="备注和日期">
          <RemarkAndDay {...remarkAndDay} />
        </DetailCard>
      </KeyboardSafeFormScreen>
    </PageContainer>
  )
}

/**
 * Built once, when the module loads. It may stand below the component because that reads it only
 * while rendering.
 */
const METHODS = PAYMENT_METHOD_PICKER_VALUES.map((value) => ({
  value,
  label: PAYMENT_METHOD_LABELS[value],
}))
