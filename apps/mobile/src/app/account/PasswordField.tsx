import { useState } from 'react'
import type { DialogFieldProps } from '../../ui/dialogs/fields'
import { AccountField } from './AccountField'

type PasswordFieldProps = Pick<
  DialogFieldProps,
  'label' | 'value' | 'onChangeText' | 'error' | 'onSubmitEditing'
> & { readonly autoComplete: 'current-password' | 'new-password' }

/** Can be read by who types it: a counter is a bad place for typing blindly. */
export function PasswordField(field: PasswordFieldProps) {
  const [isShown, setShown] = useState(false)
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
