import { View } from 'react-native'
import { FormTextField, type FormTextFieldProps } from '../dialogs/fields'
import { FieldNote } from '../inputs/FieldNote'
import { INPUT_FIELD_TOKENS } from '../inputs/tokens'

interface CardFieldProps extends Omit<FormTextFieldProps, 'error' | 'containerStyle'> {
  readonly error?: string | undefined
  /** The card keeps its own distance. */
  readonly isLast?: boolean | undefined
}

/** A field of a form that is made of cards. */
export function CardField({ error, isLast = false, ...field }: CardFieldProps) {
  return (
    <View style={!isLast && { marginBottom: INPUT_FIELD_TOKENS.formGap }}>
      <FormTextField {...field} error={error !== undefined} containerStyle={NO_GAP} />
      <FieldNote isError>{error}</FieldNote>
    </View>
  )
}

const NO_GAP = { marginBottom: 0 } as const
