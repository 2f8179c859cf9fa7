/*
 * Wraps a form text field so that its error message appears as text below it. The field itself is
 * told only whether there is an error, while the wrapper holds the distance to the next field.
 */
import { View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { FormTextField, type FormTextFieldProps } from '../../ui/dialogs/fields'
import { inputFieldSharedStyles } from '../../ui/inputs/styles'
import { INPUT_FIELD_TOKENS } from '../../ui/inputs/tokens'

interface PartnerFieldProps extends Omit<FormTextFieldProps, 'error' | 'containerStyle'> {
  /**
   * Undefined alone means no error.
   */
  readonly error?: string | undefined
  /** The card keeps its own distance. */
  readonly isLast?: boolean | undefined
}

export function PartnerField({ error, isLast = false, ...field }: PartnerFieldProps) {
  return (
    <View style={!isLast && { marginBottom: INPUT_FIELD_TOKENS.formGap }}>
      <FormTextField {...field} error={error !== undefined} containerStyle={NO_GAP} />
      {error !== undefined && (
        <AppText
          role="meta"
          accessibilityLiveRegion="polite"
          style={inputFieldSharedStyles.helperText}
        >
          {error}
        </AppText>
      )}
    </View>
  )
}

/**
 * Takes the margin off the inner field; otherwise a gap would come between the input and its
 * message.
 */
const NO_GAP = { marginBottom: 0 } as const
