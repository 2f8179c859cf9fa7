/*
 * Holds the forms by which a user signs in, registers or sets a new password. Each gives
 * useAccountForm a schema, the typed values and a function that sends them, and wires the submit
 * it gets back to the button and the keyboard. Codes and passwords are state of the form itself,
 * while the phone belongs to the parent. Three of the forms share ProvenPhoneFields, which ties an
 * SMS code to the phone it is meant for.
 */
import {
  loginSchema,
  registerSchema,
  resetPasswordSchema,
  smsLoginSchema,
} from '@corvane/shared/records'
import { useState } from 'react'
import type { PasswordReset } from '../../services/session/authApi'
import { useAppSession } from '../../services/session/useAppSession'
import { AccountField } from './AccountField'
import { AccountForm } from './AccountForm'
import { NewPasswordField, PasswordField } from './PasswordField'
import { PhoneField } from './PhoneField'
import { SmsCodeField, type SmsCodeFieldProps } from './SmsCodeField'
import { useAccountForm } from './useAccountForm'

interface SignInFormProps {
  /** Stays when the user goes on to another way in. */
  readonly phone: string
  readonly onPhoneChange: (phone: string) => void
}

/**
 * The username is a plain field and not a PhoneField, because it is usually but not always a phone
 * number.
 */
export function PasswordSignInForm() {
  const { login } = useAppSession()
  const [username, setUsername] = useState('')
  const [password, setPassword] = useState('')
  const { errors, refusal, submit } = useAccountForm({
    schema: loginSchema,
    typed: { username, password },
    send: (input) => login(input.username, input.password),
  })
  return (
    <AccountForm refusal={refusal} submitLabel="登录" onSubmit={submit}>
      <AccountField
        label="用户名"
        placeholder="通常是手机号"
        autoComplete="username"
        autoCapitalize="none"
        value={username}
        onChangeText={setUsername}
        error={errors.username}
      />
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

/**
 * The code is gone when this form unmounts; the phone outlives it in the parent.
 */
export function SmsSignInForm({ phone, onPhoneChange }: SignInFormProps) {
  const { loginWithSms } = useAppSession()
  const [code, setCode] = useState('')
  const { errors, refusal, submit } = useAccountForm({
    schema: smsLoginSchema,
    typed: { phone, code },
    send: (input) => loginWithSms(input.phone, input.code),
  })
  return (
    <AccountForm refusal={refusal} submitLabel="登录" onSubmit={submit}>
      <ProvenPhoneFields
        purpose="login"
        phone={phone}
        onPhoneChange={onPhoneChange}
        code={code}
        onCodeChange={setCode}
        onSubmitEditing={submit}
        errors={errors}
      />
    </AccountForm>
  )
}

export function RegistrationForm({ phone, onPhoneChange }: SignInFormProps) {
  const { registerWithSms } = useAppSession()
  const [code, setCode] = useState('')
  const [inviterPhone, setInviterPhone] = useState('')
  // An empty inviter becomes undefined, so the schema sees a field left out and not a malformed
  // phone. It also keeps askForEmpty quiet, which looks for '' alone. A number typed by half still
  // reaches the schema as it stands.
  const { errors, refusal, submit } = useAccountForm({
    schema: registerSchema,
    typed: { phone, code, inviterPhone: inviterPhone || undefined },
    send: (input) => registerWithSms(input.phone, input.code, input.inviterPhone),
  })
  return (
    <AccountForm refusal={refusal} submitLabel="注册" onSubmit={submit}>
      <ProvenPhoneFields
        purpose="register"
        phone={phone}
        onPhoneChange={onPhoneChange}
        code={code}
        onCodeChange={setCode}
        onSubmitEditing={submit}
        errors={errors}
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

interface NewPasswordFormProps extends Pick<SignInFormProps, 'phone'> {
  /** Missing in the dialog of who is signed in: the phone is theirs. */
  readonly onPhoneChange?: SignInFormProps['onPhoneChange'] | undefined
  readonly send: (reset: PasswordReset) => Promise<void>
}

/**
 * Serves who has forgotten the password and who is signed in and changes it. The lack of
 * onPhoneChange both fixes the phone and tells AccountForm that it stands in a dialog. The caller
 * decides through send where the reset goes; if that rejects, useAccountForm turns the error into
 * the refusal.
 */
export function NewPasswordForm({ phone, onPhoneChange, send }: NewPasswordFormProps) {
  const [code, setCode] = useState('')
  const [newPassword, setNewPassword] = useState('')
  // The keys of typed must be the schema's field names: errors come back under the first part of
  // an issue's path, and an empty newPassword finds its request in REQUESTS by the same name.
  const { errors, refusal, submit } = useAccountForm({
    schema: resetPasswordSchema,
    typed: { phone, code, newPassword },
    send,
  })
  return (
    <AccountForm
      refusal={refusal}
      submitLabel="完成"
      onSubmit={submit}
      isInDialog={onPhoneChange === undefined}
    >
      <ProvenPhoneFields
        purpose="login"
        phone={phone}
        onPhoneChange={onPhoneChange}
        code={code}
        onCodeChange={setCode}
        onSubmitEditing={submit}
        errors={errors}
      />
      <NewPasswordField
        value={newPassword}
        onChangeText={setNewPassword}
        onSubmitEditing={submit}
        error={errors.newPassword}
      />
    </AccountForm>
  )
}

interface ProvenPhoneFieldsProps
  extends Pick<NewPasswordFormProps, 'phone' | 'onPhoneChange'>,
    Pick<SmsCodeFieldProps, 'purpose' | 'code' | 'onCodeChange' | 'onSubmitEditing'> {
  /**
   * A form may hand over all its errors; those for other fields are left for the form to show.
   */
  readonly errors: { readonly phone?: string | undefined; readonly code?: string | undefined }
}

/** A phone, and the code that proves whose it is. */
function ProvenPhoneFields({ phone, onPhoneChange, errors, ...codeField }: ProvenPhoneFieldsProps) {
  // What kept a code from being sent holds until another phone is typed.
  const [refused, setRefused] = useState({ phone, reason: '' })
  // The reason is kept with the phone it was given for. If 1380 was refused and one more digit is
  // typed, the two phones differ and the message goes, with no effect needed to clear it. Typing
  // back to 1380 shows it again. The empty reason of the start counts as none.
  const refusal = refused.phone === phone && refused.reason ? refused.reason : undefined
  return (
    <>
      <PhoneField phone={phone} onPhoneChange={onPhoneChange} error={errors.phone ?? refusal} />
      <SmsCodeField
        {...codeField}
        key={phone}
        phone={phone}
        onPhoneRefused={(reason) => setRefused({ phone, reason })}
        error={errors.code}
      />
    </>
  )
}
