import { PRICE_DECIMAL } from '@corvane/shared/recognition'
import { SmartVoiceInput, type SmartVoiceInputProps } from '../../../ui/inputs/SmartVoiceInput'

export type PriceTextInputProps = Omit<SmartVoiceInputProps, 'keyboardType' | 'voicePurposeId'>

/** A field for a price. Whoever holds its text decides when that is one. */
export function PriceTextInput(props: PriceTextInputProps) {
  return <SmartVoiceInput {...props} voicePurposeId={PRICE_DECIMAL} keyboardType="decimal-pad" />
}
