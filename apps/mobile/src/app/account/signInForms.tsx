import { loginSchema, phoneSchema, registerSchema, smsLoginSchema } from '@corvane/shared/records'
import { useState } from 'react'
import { z } from 'zod'
import { useAppSession } from '../../services/session/useAppSession'
import { AccountForm } from './AccountForm'
import { PasswordField } from './PasswordField'
import { PhoneField } from './PhoneField'
import { SmsCodeField } from './SmsCodeField'
import { useAccountForm } from './useAccountForm'

interface SignInFormProps {
  /** Stays when the user goes on to another way in. */
  readonly phone: string
  readonly onPhoneChange: (phone: string) => void
}

const passwordSignInSchema = z.object({ phone: phoneSchema, password: loginSchema.shape.password })

export function PasswordSignInForm({ phone, onPhoneChange }: SignInFormProps) {
  const { login } = useAppSession()
  const [password, setPassword] = useState('')
  const { errors, refusal, submit } = useAccountForm({
    schema: passwordSignInSchema,
    typed: { phone, password },
    send: (input) => login(input.phone, input.password),
  })
  return (
    <AccountForm refusal={refusal} submitLabel="登录" onSubmit={submit}>
      <PhoneField phone={phone} onPhoneChange={onPhoneChange} error={errors.phone} />
      <PasswordField
        label="密码"
        autoComplete="current-password"
        value={password}
        onChangeText={setPassword}
        onSubmitEditing={submit}
        error={errors.password}
      />
    </AccountForm>
  )
}

export function SmsSignInForm({ phone, onPhoneChange }: SignInFormProps) {
  const { loginWithSms } = useAppSession()
  const [code, setCode] = useState('')
  const [phoneRefusal, refusePhone] = usePhoneRefusal(phone)
  const { errors, refusal, submit } = useAccountForm({
    schema: smsLoginSchema,
    typed: { phone, code },
    send: (input) => loginWithSms(input.phone, input.code),
  })
  return (
    <AccountForm refusal={refusal} submitLabel="登录" onSubmit={submit}>
      <PhoneField
        phone={phone}
        onPhoneChange={onPhoneChange}
        error={errors.phone ?? phoneRefusal}
      />
      <SmsCodeField
        key={phone}
        phone={phone}
        onPhoneRefused={refusePhone}
        purpose="login"
        code={code}
        onCodeChange={setCode}
        onSubmitEditing={submit}
        error={errors.code}
      />
    </AccountForm>
  )
}

export function RegistrationForm({ phone, onPhoneChange }: SignInFormProps) {
  const { registerWithSms } = useAppSession()
  const [code, setCode] = useState('')
  const [phoneRefusal, refusePhone] = usePhoneRefusal(phone)
  const [inviterPhone, setInviterPhone] = useState('')
  const { errors, refusal, submit } = useAccountForm({
    schema: registerSchema,
    typed: { phone, code, inviterPhone: inviterPhone || undefined },
    send: (input) => registerWithSms(input.phone, input.code, input.inviterPhone),
  })
  return (
    <AccountForm refusal={refusal} submitLabel="注册" onSubmit={submit}>
      <PhoneField
        phone={phone}
        onPhoneChange={onPhoneChange}
        error={errors.phone ?? phoneRefusal}
      />
      <SmsCodeField
        key={phone}
        phone={phone}
        onPhoneRefused={refusePhone}
        purpose="register"
        code={code}
        onCodeChange={setCode}
        onSubmitEditing={submit}
        error={errors.code}
      />
      <PhoneField
        label="邀请人手机号（选填）"
        autoComplete="off"
        phone={inviterPhone}
        onPhoneChange={setInviterPhone}
        error={errors.inviterPhone}
      />
    </AccountForm>
  )
}

/** What kept a code from being sent to the phone, until another phone is typed. */
function usePhoneRefusal(phone: string) {
  const [refused, setRefused] = useState({ phone, reason: '' })
  const reason = refused.phone === phone && refused.reason ? refused.reason : undefined
  return [reason, (reason: string) => setRefused({ phone, reason })] as const
}
