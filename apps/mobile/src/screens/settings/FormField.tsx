/*
 * Wraps the shared text input with the padding of a settings form and puts the error text in a
 * note beneath it. The input itself learns only whether there is an error.
 */
import { StyleSheet, View } from 'react-native'
import { FormTextField, type FormTextFieldProps } from '../../ui/dialogs/fields'
import { FieldNote } from '../../ui/inputs/FieldNote'
import { Spacing } from '../../ui/tokens'

/**
 * Only these props can be passed through; the container style and the error flag are decided here.
 */
interface FormFieldProps
  extends Pick<
    FormTextFieldProps,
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
  // Any string counts as an error, even an empty one, because the test is against undefined.
  return (
    <View style={styles.field}>
      <FormTextField
        {...input}
        label={label}
        error={error !== undefined}
        containerStyle={styles.input}
        {...(input.multiline && { textAlignVertical: 'top', inputStyle: styles.sentences })}
      />
      <FieldNote isError>{error}</FieldNote>
    </View>
  )
}

const styles = StyleSheet.create({
  field: { gap: Spacing.xs, paddingHorizontal: Spacing.lg, paddingVertical: Spacing.md },
  sentences: { minHeight: 132, paddingVertical: Spacing.sm },
  input: { marginBottom: 0 },
})
