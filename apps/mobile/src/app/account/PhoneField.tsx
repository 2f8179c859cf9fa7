import {
  formatPhoneNumber,
  isPartialPhoneNumber,
  unformatPhoneNumber,
} from '@corvane/shared/records'
import { AccountField } from './AccountField'

interface PhoneFieldProps {
  readonly label: string
  readonly phone: string
  readonly onPhoneChange: (phone: string) => void
  readonly error: string | undefined
  readonly isOwn?: boolean | undefined
}

/** Takes the digits of a mobile number and nothing else. */
export function PhoneField({ label, phone, onPhoneChange, error, isOwn = false }: PhoneFieldProps) {
  const take = (text: string) => {
    // Address books and browsers fill it in with the country.
    const typed = unformatPhoneNumber(text).replace(/^\+86/, '')
    if (isPartialPhoneNumber(typed)) onPhoneChange(typed)
  }
  return (
    <AccountField
      label={label}
      value={formatPhoneNumber(phone)}
      onChangeText={take}
      error={error}
      keyboardType="phone-pad"
      autoComplete={isOwn ? 'tel' : 'off'}
    />
  )
}
