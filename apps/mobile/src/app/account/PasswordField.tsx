/*
 * Provides a password input that can be revealed, and a variant for new passwords with a strength
 * indicator. Both are controlled by the caller; the one state kept here is whether the text is
 * shown.
 */
import { useState } from 'react'
import type { DialogFieldProps } from '../../ui/dialogs/fields'
import { PasswordStrengthIndicator } from '../forms/PasswordStrengthIndicator'
import { AccountField } from './AccountField'

interface NewPasswordFieldProps
  extends Pick<DialogFieldProps, 'onChangeText' | 'error' | 'onSubmitEditing'> {
  readonly value: string
}

interface PasswordFieldProps extends NewPasswordFieldProps {
  readonly label: string
  readonly autoComplete: 'current-password' | 'new-password'
}

/** Can be read by who types it: a counter is a bad place for typing blindly. */
export function PasswordField(field: PasswordFieldProps) {
  // Each field starts hidden and is toggled on its own.
  const [isShown, setShown] = useState(false)
  // The caller's properties come first, so masking and the toggle can't be overridden by them.
  return (
    <AccountField
      {...field}
      secureTextEntry={!isShown}
      autoCapitalize="none"
      selectTextOnFocus={false}
      action={{ label: isShown ? '隐藏' : '显示', onPress: () => setShown(!isShown) }}
    />
  )
}

export function NewPasswordField(field: NewPasswordFieldProps) {
  return (
    <>
      <PasswordField label="新密码" autoComplete="new-password" {...field} />
      <PasswordStrengthIndicator password={field.value} />
    </>
  )
}
