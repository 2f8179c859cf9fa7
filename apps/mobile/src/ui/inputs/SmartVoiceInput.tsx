import type { VoicePurposeId } from '@corvane/shared/recognition'
import { type ReactNode, type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react'
import {
  type StyleProp,
  StyleSheet,
  TextInput,
  type TextInputProps,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native'
import { useContentDensity } from '../density/ContentDensityProvider'
import { chromeHeight, typeRoleSize } from '../density/tables'
import { APP_MAX_FONT_SIZE_MULTIPLIER, Colors, Radius, Spacing } from '../tokens'
import { ClearButton } from './ClearButton'
import { FieldTouchArea } from './FieldTouchArea'
import { FloatingLabel } from './FloatingLabel'
import type { InputSource } from './fieldSpeech'
import { registerFocusedSmartVoiceInput } from './focusedInputs'
import { MicrophoneButton } from './MicrophoneButton'
import { selectAll, selectsItself } from './selectAll'
import { useTouchToSpeak } from './useTouchToSpeak'

export type { InputSource }

export interface SmartVoiceInputHandle {
  readonly focus: () => void
  readonly blur: () => void
}

type InheritedProps = Pick<
  TextInputProps,
  | 'autoCapitalize'
  | 'autoComplete'
  | 'autoFocus'
  | 'editable'
  | 'keyboardType'
  | 'maxLength'
  | 'multiline'
  | 'numberOfLines'
  | 'onBlur'
  | 'onFocus'
  | 'onSubmitEditing'
  | 'placeholder'
  | 'scrollEnabled'
  | 'secureTextEntry'
  | 'selectTextOnFocus'
  | 'submitBehavior'
  | 'testID'
  | 'textAlignVertical'
>

export interface SmartVoiceInputProps extends InheritedProps {
  readonly value: string
  readonly onChangeText: (text: string) => void
  readonly inputId?: string
  /** What is to be made of a spoken text. */
  readonly voicePurposeId?: VoicePurposeId | undefined
  readonly voiceFeedbackLabel?: string
  /** "unstyled" is a bare field for a shell of the caller's. */
  readonly mode?: 'unstyled' | 'outlined' | 'flat'
  readonly fillContainer?: boolean
  readonly dense?: boolean
  /** Lies in the empty field and moves onto its outline to make room for the text. */
  readonly label?: string | undefined
  /** The value can't stay as it is; why is told beside the field. */
  readonly error?: boolean | undefined
  /** Stands before the text, as a currency does. */
  readonly left?: ReactNode
  readonly showIcon?: boolean
  /** Shows a button that empties the field. */
  readonly clearable?: boolean | undefined
  readonly placeholderTextColor?: string
  readonly onInputSourceChange?: (source: InputSource) => void
  readonly onPressBeforeFocus?: (() => void) | undefined
  readonly containerStyle?: StyleProp<ViewStyle>
  readonly inputStyle?: StyleProp<TextStyle>
  readonly outlineStyle?: StyleProp<ViewStyle>
  readonly outlineColor?: string | undefined
  readonly activeOutlineColor?: string | undefined
  readonly ref?: Ref<SmartVoiceInputHandle>
}

/** A text field that also listens: while a finger rests on it, or on its microphone. */
export function SmartVoiceInput({
  value,
  onChangeText,
  inputId,
  voicePurposeId,
  voiceFeedbackLabel,
  mode = 'outlined',
  fillContainer = false,
  dense = false,
  label,
  error = false,
  left,
  showIcon = true,
  clearable = false,
  placeholderTextColor = Colors.text.tertiary,
  onInputSourceChange,
  onPressBeforeFocus,
  containerStyle,
  inputStyle,
  outlineStyle,
  outlineColor = Colors.border.light,
  activeOutlineColor = Colors.border.focus,
  placeholder = '',
  selectTextOnFocus = false,
  onFocus,
  onBlur,
  ref,
  ...inputProps
}: SmartVoiceInputProps) {
  const field = useRef<TextInput>(null)
  const [isFocused, setFocused] = useState(false)
  const isTurnedAway = useRef(false)
  const density = useContentDensity()
  useImperativeHandle(
    ref,
    () => ({ focus: () => field.current?.focus(), blur: () => field.current?.blur() }),
    [],
  )
  useEffect(
    () => (isFocused ? registerFocusedSmartVoiceInput(() => field.current?.blur()) : undefined),
    [isFocused],
  )
  const { editable = true, secureTextEntry = false, multiline, maxLength } = inputProps
  const isSpoken = editable && !secureTextEntry
  const { isListening, touches, ...speech } = useTouchToSpeak(
    {
      purposeId: voicePurposeId,
      label: voiceFeedbackLabel || label || placeholder,
      isEditable: isSpoken,
      onSpoken: (text) => take((multiline ? value + text : text).slice(0, maxLength), 'voice'),
    },
    isFocused,
  )
  // The text arrives before its source is reported: listeners commit the latest text then.
  const take = (text: string, source: InputSource) => {
    onChangeText(text)
    onInputSourceChange?.(source)
  }
  const hasShell = mode !== 'unstyled'
  const calmColor = mode === 'flat' ? 'transparent' : outlineColor
  const frameColor = isFocused ? activeOutlineColor : calmColor
  const shell = [
    styles.shell,
    dense && styles.dense,
    mode === 'flat' && styles.flat,
    { borderColor: error || isListening ? Colors.error.main : frameColor },
    !editable && styles.disabled,
    outlineStyle,
  ]
  const textHeight = label === undefined ? DENSE_TEXT_HEIGHT : LABELLED_TEXT_HEIGHT
  const isLabelInside = label !== undefined && value === '' && !isFocused
  return (
    <View
      {...touches}
      style={[
        styles.row,
        fillContainer && styles.fill,
        hasShell && shell,
        containerStyle,
        isListening && styles.listening,
      ]}
      onStartShouldSetResponderCapture={() => {
        onPressBeforeFocus?.()
        return false
      }}
    >
      {hasShell && <FieldTouchArea onPress={() => field.current?.focus()} />}
      {left && <View style={styles.left}>{left}</View>}
      <TextInput
        {...inputProps}
        // Browsers know it by its older name.
        blurOnSubmit={inputProps.submitBehavior === 'submit' ? false : undefined}
        // The system's own long press would select a word and open the keyboard.
        editable={editable && !isListening}
        ref={field}
        nativeID={inputId}
        accessibilityLabel={voiceFeedbackLabel || label || placeholder}
        aria-invalid={error}
        // An iPhone's number keys have none that ends the entry.
        inputAccessoryViewButtonLabel="完成"
        placeholder={isLabelInside ? label : placeholder}
        maxFontSizeMultiplier={APP_MAX_FONT_SIZE_MULTIPLIER}
        placeholderTextColor={placeholderTextColor}
        value={value}
        selectTextOnFocus={selectTextOnFocus && selectsItself}
        onChangeText={(text) => take(text, 'keyboard')}
        onFocus={(event) => {
          isTurnedAway.current = !speech.allowsFocus()
          if (isTurnedAway.current) return field.current?.blur()
          if (selectTextOnFocus) selectAll(event)
          setFocused(true)
          onFocus?.(event)
        }}
        onBlur={(event) => {
          if (isTurnedAway.current) return
          setFocused(false)
          onBlur?.(event)
        }}
        style={[
          styles.input,
          { fontSize: typeRoleSize(density, 'body') },
          hasShell && [styles.shellInput, { minHeight: chromeHeight(density, textHeight) }],
          label !== undefined && !isLabelInside && styles.belowLabel,
          inputStyle,
        ]}
      />
      {label !== undefined && !isLabelInside && <FloatingLabel>{label}</FloatingLabel>}
      {clearable && value !== '' && editable && (
        <ClearButton
          onPress={() => {
            take('', 'keyboard')
            field.current?.focus()
          }}
        />
      )}
      {showIcon && isSpoken && (
        <MicrophoneButton
          isListening={isListening}
          onHold={speech.press}
          onRelease={speech.release}
        />
      )}
    </View>
  )
}

/** Within the outline of a dense field. On tablets all fields grow with their letters. */
const DENSE_TEXT_HEIGHT = 34
const LABELLED_TEXT_HEIGHT = 42

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center' },
  fill: { flex: 1 },
  shell: {
    minHeight: 44,
    borderWidth: 1,
    borderRadius: Radius.input,
    backgroundColor: Colors.background.primary,
  },
  dense: { minHeight: 36 },
  flat: { backgroundColor: Colors.background.input },
  disabled: { backgroundColor: Colors.background.tertiary, opacity: 0.6 },
  listening: { backgroundColor: '#FFF5F5' },
  left: { marginLeft: Spacing.md },
  input: {
    flex: 1,
    minWidth: 0,
    // As high as its shell: a touch anywhere in it is meant for the text.
    alignSelf: 'stretch',
    padding: 0,
    color: Colors.text.primary,
    // The shell shows the focus; browsers would draw a second frame.
    outlineStyle: 'solid',
    outlineWidth: 0,
  },
  shellInput: { paddingHorizontal: Spacing.md },
  belowLabel: { paddingTop: Spacing.xs },
})
