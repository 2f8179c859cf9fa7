/*
 * Draws the field for an SMS code together with the action that has one sent. A press first checks
 * the phone and hands what is wrong with it to the parent, since the phone's own field isn't drawn
 * here. Then the server is asked, and its refusal shows on the code's field, ahead of the form's
 * error. A success starts the countdown, which blocks the action until canSend is true again.
 */
import { phoneSchema } from '@corvane/shared/records'
import { useState } from 'react'
import { useAppSession } from '../../services/session/useAppSession'
import { useSmsCountdown } from '../forms/useSmsCountdown'
import { AccountField } from './AccountField'

export interface SmsCodeFieldProps {
  readonly phone: string
  /** Has the phone's own field say what is wrong with it. */
  readonly onPhoneRefused: (reason: string) => void
  readonly purpose: 'login' | 'register'
  readonly code: string
  readonly onCodeChange: (code: string) => void
  readonly error: string | undefined
  readonly onSubmitEditing: () => void
}

const CODE_LENGTH = 4

/** Sends the code to the phone above it, and takes it. With the phone as its key, who mistyped it need not wait. */
export function SmsCodeField({
  phone,
  onPhoneRefused,
  purpose,
  code,
  onCodeChange,
  ...field
}: SmsCodeFieldProps) {
  const { sendSmsCode } = useAppSession()
  const { label, canSend, start } = useSmsCountdown()
  const [isSending, setSending] = useState(false)
  const [refusal, setRefusal] = useState<string>()

  const send = async () => {
    // An empty phone is asked for, not called wrong. Both early ways out come before setSending,
    // so the action stays enabled.
    if (phone === '') return onPhoneRefused('请先输入手机号')
    const checked = phoneSchema.safeParse(phone)
    if (!checked.success) return onPhoneRefused(checked.error.issues[0]?.message ?? '')
    setSending(true)
    const sent = await sendSmsCode(phone, purpose)
    setSending(false)
    setRefusal(sent.success ? undefined : sent.message)
    if (sent.success) start()
  }

  return (
    <AccountField
      {...field}
      label="验证码"
      value={code}
      onChangeText={(text) => onCodeChange(text.replace(/\D/g, ''))}
      error={refusal ?? field.error}
      keyboardType="number-pad"
      maxLength={CODE_LENGTH}
      autoComplete="one-time-code"
      action={{
        label,
        onPress: send,
        disabled: isSending || !canSend,
      }}
    />
  )
}
