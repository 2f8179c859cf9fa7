import { PLAIN_TEXT_FIELD } from '@corvane/shared/recognition'
import { useId } from 'react'
import { type StyleProp, type TextStyle, View, type ViewStyle } from 'react-native'
import { AppText, type AppTextProps } from '../AppText'
import { heading } from '../heading'
import { FieldNote } from '../inputs/FieldNote'
import { SmartVoiceInput, type SmartVoiceInputProps } from '../inputs/SmartVoiceInput'
import { inputFieldSharedStyles } from '../inputs/styles'

type OptionalRole = Omit<AppTextProps, 'role'> & Partial<Pick<AppTextProps, 'role'>>

export function OpsFormLabel({ role = 'formLabel', ...text }: OptionalRole) {
  return <AppText role={role} {...text} />
}

export function OpsSectionTitle({ role = 'title', ...text }: OptionalRole) {
  return <AppText role={role} {...heading(2)} {...text} />
}

const FIELD_DEFAULTS = {
  dense: true,
  showIcon: false,
  selectTextOnFocus: true,
  voicePurposeId: PLAIN_TEXT_FIELD,
} as const

type OwnProps = 'containerStyle' | 'error' | 'label' | 'outlineStyle'

export interface DialogFieldProps extends Omit<SmartVoiceInputProps, OwnProps> {
  readonly label: string
  readonly error?: string | undefined
  readonly wrapperStyle?: StyleProp<ViewStyle>
  readonly labelStyle?: StyleProp<TextStyle>
  readonly inputContainerStyle?: StyleProp<ViewStyle>
  readonly errorStyle?: StyleProp<TextStyle>
}

/** A field of a dialog: its label above, what is wrong with it below. */
export function DialogField({
  label,
  error,
  wrapperStyle,
  labelStyle,
  inputContainerStyle,
  errorStyle,
  ...input
}: DialogFieldProps) {
  const errorId = useId()
  return (
    <View style={[inputFieldSharedStyles.dialogWrapper, wrapperStyle]}>
      <OpsFormLabel style={[inputFieldSharedStyles.dialogLabel, labelStyle]}>{label}</OpsFormLabel>
      <SmartVoiceInput
        {...FIELD_DEFAULTS}
        voiceFeedbackLabel={label}
        {...input}
        error={Boolean(error)}
        aria-describedby={error ? errorId : undefined}
        containerStyle={[inputFieldSharedStyles.dialogInputContainer, inputContainerStyle]}
        outlineStyle={inputFieldSharedStyles.dialogInputOutline}
      />
      <FieldNote isError nativeID={errorId} style={errorStyle}>
        {error}
      </FieldNote>
    </View>
  )
}

export interface FormTextFieldProps extends SmartVoiceInputProps {
  readonly label: string
}

/** A field of a form page, with its label in the outline. */
export function FormTextField({ containerStyle, outlineStyle, ...input }: FormTextFieldProps) {
  return (
    <SmartVoiceInput
      {...FIELD_DEFAULTS}
      voiceFeedbackLabel={input.label}
      {...input}
      mode="outlined"
      containerStyle={[inputFieldSharedStyles.formContainer, containerStyle]}
      outlineStyle={[inputFieldSharedStyles.formOutline, outlineStyle]}
    />
  )
}
