import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { FieldNote } from '../../ui/inputs/FieldNote'
import { SmartVoiceInput, type SmartVoiceInputProps } from '../../ui/inputs/SmartVoiceInput'
import { Colors, Spacing } from '../../ui/tokens'

interface FormFieldProps
  extends Pick<
    SmartVoiceInputProps,
    | 'value'
    | 'onChangeText'
    | 'placeholder'
    | 'maxLength'
    | 'keyboardType'
    | 'editable'
    | 'multiline'
  > {
  readonly label: string
  /** Why the value can't stay as it is. */
  readonly error?: string | undefined
}

/** A field of a settings form: one line, or room for a few sentences. */
export function FormField({ label, error, ...input }: FormFieldProps) {
  return (
    <View style={styles.field}>
      <AppText role="label" style={styles.label}>
        {label}
      </AppText>
      <SmartVoiceInput
        {...input}
        showIcon={false}
        voiceFeedbackLabel={label}
        error={error !== undefined}
        {...(input.multiline && { textAlignVertical: 'top', inputStyle: styles.sentences })}
      />
      <FieldNote isError>{error}</FieldNote>
    </View>
  )
}

const styles = StyleSheet.create({
  field: { gap: Spacing.xs, paddingHorizontal: Spacing.lg, paddingVertical: Spacing.md },
  sentences: { minHeight: 132, paddingVertical: Spacing.sm },
  label: { color: Colors.text.secondary },
})
