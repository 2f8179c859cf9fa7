import { PLAIN_TEXT_FIELD } from '@corvane/shared/recognition'
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native'
import { AppText, type AppTextProps } from '../AppText'
import { useTypeRoleStyle } from '../density/useDensityTokens'
import { SmartVoiceInput, type SmartVoiceInputProps } from '../inputs/SmartVoiceInput'
import { inputFieldSharedStyles } from '../inputs/styles'
import { Colors, Spacing } from '../tokens'
import { type FieldOutline, useFieldOutline } from './useFieldOutline'

type OptionalRole = Omit<AppTextProps, 'role'> & Partial<Pick<AppTextProps, 'role'>>

export function OpsFormLabel({ role = 'formLabel', ...text }: OptionalRole) {
  return <AppText role={role} {...text} />
}

export function OpsSectionTitle({ role = 'title', ...text }: OptionalRole) {
  return <AppText role={role} {...text} />
}

export interface DialogFieldProps
  extends Omit<SmartVoiceInputProps, 'containerStyle' | 'outlineStyle'>,
    Omit<FieldOutline, 'hasError'> {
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
  outlineColor,
  activeOutlineColor,
  wrapperStyle,
  labelStyle,
  inputContainerStyle,
  errorStyle,
  dense = true,
  showIcon = false,
  selectTextOnFocus = true,
  voicePurposeId = PLAIN_TEXT_FIELD,
  voiceFeedbackLabel = label,
  ...input
}: DialogFieldProps) {
  const hasError = Boolean(error)
  const outline = useFieldOutline(input, { outlineColor, activeOutlineColor, hasError })
  return (
    <View style={[inputFieldSharedStyles.dialogWrapper, wrapperStyle]}>
      <OpsFormLabel style={[inputFieldSharedStyles.dialogLabel, labelStyle]}>{label}</OpsFormLabel>
      <SmartVoiceInput
        {...input}
        {...outline.focusProps}
        dense={dense}
        showIcon={showIcon}
        selectTextOnFocus={selectTextOnFocus}
        voicePurposeId={voicePurposeId}
        voiceFeedbackLabel={voiceFeedbackLabel}
        containerStyle={[inputFieldSharedStyles.dialogInputContainer, inputContainerStyle]}
        outlineStyle={[inputFieldSharedStyles.dialogInputOutline, outline.borderColor]}
      />
      {hasError && (
        <AppText
          role="meta"
          accessibilityLiveRegion="polite"
          style={[inputFieldSharedStyles.helperText, errorStyle]}
        >
          {error}
        </AppText>
      )}
    </View>
  )
}

export interface FormTextFieldProps
  extends Omit<SmartVoiceInputProps, 'ref'>,
    Omit<FieldOutline, 'hasError'> {
  readonly label: string
}

/** A field of a form page. Its label lies in the empty field and moves onto the outline to make room for the text. */
export function FormTextField({
  label,
  outlineColor,
  activeOutlineColor,
  containerStyle,
  outlineStyle,
  placeholder = '',
  dense = true,
  showIcon = false,
  selectTextOnFocus = true,
  voicePurposeId = PLAIN_TEXT_FIELD,
  voiceFeedbackLabel = label,
  ...input
}: FormTextFieldProps) {
  const outline = useFieldOutline(input, { outlineColor, activeOutlineColor })
  const isFloating = outline.isFocused || input.value !== ''
  const labelHeight = useTypeRoleStyle('meta').lineHeight
  return (
    <View style={[inputFieldSharedStyles.formContainer, containerStyle]}>
      <SmartVoiceInput
        {...input}
        {...outline.focusProps}
        mode="outlined"
        dense={dense}
        showIcon={showIcon}
        selectTextOnFocus={selectTextOnFocus}
        placeholder={isFloating ? placeholder : label}
        voicePurposeId={voicePurposeId}
        voiceFeedbackLabel={voiceFeedbackLabel}
        outlineStyle={[inputFieldSharedStyles.formOutline, outline.borderColor, outlineStyle]}
      />
      {isFloating && (
        <View aria-hidden pointerEvents="none" style={[styles.floating, { top: -labelHeight / 2 }]}>
          <AppText role="meta" style={styles.floatingText}>
            {label}
          </AppText>
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  floating: {
    position: 'absolute',
    left: Spacing.sm,
    paddingHorizontal: Spacing.xs,
    backgroundColor: Colors.background.primary,
  },
  floatingText: { color: Colors.text.secondary },
})
