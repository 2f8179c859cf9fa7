import {
  formatPhoneNumber,
  isPartialPhoneNumber,
  unformatPhoneNumber,
} from '@corvane/shared/records'
import { AccountField } from './AccountField'

interface PhoneFieldProps {
  readonly phone: string
  /** Without it the number is there to be read. */
  readonly onPhoneChange: ((phone: string) => void) | undefined
  readonly error: string | undefined
  /** Says whose number it is, when it isn't the user's own. */
  readonly label?: string | undefined
  readonly autoComplete?: 'tel' | 'off' | undefined
}

/** Takes the digits of a mobile number and nothing else. */
export function PhoneField({
  phone,
  onPhoneChange,
  error,
  label = '手机号',
  autoComplete = 'tel',
}: PhoneFieldProps) {
  const take = (text: string) => {
    // Address books and browsers fill it in with the country.
    const typed = unformatPhoneNumber(text).replace(/^\+86/, '')
    if (isPartialPhoneNumber(typed)) onPhoneChange?.(typed)
  }
  return (
    <AccountField
      label={label}
      value={formatPhoneNumber(phone)}
      onChangeText={take}
      error={error}
      editable={onPhoneChange !== undefined}
      keyboardType="phone-pad"
      autoComplete={autoComplete}
    />
  )
}
