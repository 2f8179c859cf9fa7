import { PLAIN_TEXT_FIELD } from '@corvane/shared/recognition'
import { type ReactNode, useImperativeHandle, useRef, useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useChromeSize, useTypeRoleStyle } from '../density/useDensityTokens'
import { AppIcon } from '../icons/AppIcon'
import { Colors } from '../tokens'
import { FieldTouchArea } from './FieldTouchArea'
import {
  SmartVoiceInput,
  type SmartVoiceInputHandle,
  type SmartVoiceInputProps,
} from './SmartVoiceInput'
import { inputFieldSharedStyles } from './styles'
import { INPUT_FIELD_TOKENS } from './tokens'

type FixedProps =
  | 'activeOutlineColor'
  | 'containerStyle'
  | 'error'
  | 'fillContainer'
  | 'label'
  | 'left'
  | 'mode'
  | 'multiline'
  | 'numberOfLines'
  | 'outlineColor'
  | 'outlineStyle'
  | 'scrollEnabled'
  | 'textAlignVertical'

export interface SearchInputProps extends Omit<SmartVoiceInputProps, FixedProps> {
  /** Stands in place of the search icon. */
  readonly leadingAccessory?: ReactNode
  readonly rightAccessory?: ReactNode
  readonly wrapperStyle?: StyleProp<ViewStyle>
  readonly inputContainerStyle?: StyleProp<ViewStyle>
}

/** One line to search by, typed or spoken. Its text is selected on focus: a new search replaces it. */
export function SearchInput({
  leadingAccessory,
  rightAccessory,
  wrapperStyle,
  inputContainerStyle,
  inputStyle,
  testID,
  voicePurposeId = PLAIN_TEXT_FIELD,
  voiceFeedbackLabel = '搜索',
  showIcon = false,
  clearable = true,
  selectTextOnFocus = true,
  onFocus,
  onBlur,
  ref,
  ...inputProps
}: SearchInputProps) {
  const field = useRef<SmartVoiceInputHandle>(null)
  useImperativeHandle(
    ref,
    () => ({ focus: () => field.current?.focus(), blur: () => field.current?.blur() }),
    [],
  )
  const [isFocused, setFocused] = useState(false)
  const textStyle = useTypeRoleStyle('body')
  const height = useChromeSize(INPUT_FIELD_TOKENS.compactHeight)
  const iconSize = useChromeSize(18)
  return (
    <View
      style={[
        inputFieldSharedStyles.searchWrapper,
        { height, maxHeight: height },
        wrapperStyle,
        isFocused && styles.focused,
      ]}
    >
      <FieldTouchArea onPress={() => field.current?.focus()} />
      {leadingAccessory ?? (
        <View style={styles.icon}>
          <AppIcon name="Search" size={iconSize} color={Colors.text.tertiary} />
        </View>
      )}
      <SmartVoiceInput
        {...inputProps}
        ref={field}
        testID={testID ?? inputProps.inputId}
        voicePurposeId={voicePurposeId}
        voiceFeedbackLabel={voiceFeedbackLabel}
        selectTextOnFocus={selectTextOnFocus}
        onFocus={(event) => {
          setFocused(true)
          onFocus?.(event)
        }}
        onBlur={(event) => {
          setFocused(false)
          onBlur?.(event)
        }}
        showIcon={showIcon}
        clearable={clearable}
        mode="unstyled"
        fillContainer
        multiline={false}
        numberOfLines={1}
        scrollEnabled={false}
        textAlignVertical="center"
        containerStyle={[inputFieldSharedStyles.searchInputContainer, inputContainerStyle]}
        inputStyle={[inputFieldSharedStyles.searchInput, textStyle, inputStyle]}
      />
      {rightAccessory && <View style={styles.accessory}>{rightAccessory}</View>}
    </View>
  )
}

export { SearchInput as ToolSearchInput }

const styles = StyleSheet.create({
  // Within the shell: bars around it cut what stands out.
  focused: {
    outlineWidth: 1,
    outlineStyle: 'solid',
    outlineOffset: -1,
    outlineColor: Colors.border.focus,
  },
  accessory: { alignItems: 'center', justifyContent: 'center' },
  // A tap on it falls through to the shell, which focuses the field.
  icon: { pointerEvents: 'none' },
})
