import { View } from 'react-native'
import { FormTextField, type FormTextFieldProps } from '../../ui/dialogs/fields'
import { FieldNote } from '../../ui/inputs/FieldNote'
import { INPUT_FIELD_TOKENS } from '../../ui/inputs/tokens'

interface PartnerFieldProps extends Omit<FormTextFieldProps, 'error' | 'containerStyle'> {
  readonly error?: string | undefined
  /** The card keeps its own distance. */
  readonly isLast?: boolean | undefined
}

export function PartnerField({ error, isLast = false, ...field }: PartnerFieldProps) {
  return (
    <View style={!isLast && { marginBottom: INPUT_FIELD_TOKENS.formGap }}>
      <FormTextField {...field} error={error !== undefined} containerStyle={NO_GAP} />
      <FieldNote isError>{error}</FieldNote>
    </View>
  )
}

const NO_GAP = { marginBottom: 0 } as const
