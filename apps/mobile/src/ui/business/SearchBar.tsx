import { type ReactNode, useId } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { Surface } from 'react-native-paper'
import { useChromeSize } from '../density/useDensityTokens'
import { SearchInput, type SearchInputProps } from '../inputs/SearchInput'
import { INPUT_FIELD_TOKENS } from '../inputs/tokens'
import { Colors, Radius, Shadows, Spacing } from '../tokens'
import { IconButton } from './IconButton'

type FieldProps = Pick<
  SearchInputProps,
  | 'inputId'
  | 'inputStyle'
  | 'onBlur'
  | 'onFocus'
  | 'onInputSourceChange'
  | 'placeholder'
  | 'voiceFeedbackLabel'
  | 'voicePurposeId'
>

export interface SearchBarProps extends FieldProps {
  readonly searchText: string
  readonly onSearchTextChange: (text: string) => void
  readonly onCamera?: (() => void) | undefined
  readonly ocrReady?: boolean | undefined
  readonly hideCamera?: boolean | undefined
  readonly disabled?: boolean | undefined
  readonly rightAction?: ReactNode
  readonly containerStyle?: StyleProp<ViewStyle>
  readonly useElevation?: boolean | undefined
  readonly showBorder?: boolean | undefined
  /** One row of a toolbar, as high as its buttons. */
  readonly toolbarShell?: boolean | undefined
}

/** Finds products by code: typed, spoken or photographed. */
export function SearchBar({
  searchText,
  onSearchTextChange,
  onCamera,
  ocrReady = false,
  hideCamera = false,
  disabled = false,
  rightAction,
  containerStyle,
  useElevation = false,
  showBorder = false,
  toolbarShell = false,
  placeholder = '搜索款号...',
  voiceFeedbackLabel = '搜索商品',
  ...field
}: SearchBarProps) {
  const ownId = useId()
  const buttonSize = useChromeSize(INPUT_FIELD_TOKENS.searchActionSize)
  const shellHeight = useChromeSize(INPUT_FIELD_TOKENS.searchShellHeight)
  const bar = (
    <View
      style={[
        styles.row,
        toolbarShell ? { height: buttonSize } : [styles.roomy, { minHeight: shellHeight }],
      ]}
    >
      {!hideCamera && (
        <IconButton
          icon="Camera"
          accessibilityLabel="拍照搜索"
          color={Colors.primary.main}
          disabled={disabled || !ocrReady || !onCamera}
          onPress={onCamera}
          style={[styles.camera, { width: buttonSize, height: buttonSize }]}
        />
      )}
      <SearchInput
        inputId={`search-bar-input-${ownId}`}
        {...field}
        placeholder={placeholder}
        voiceFeedbackLabel={voiceFeedbackLabel}
        value={searchText}
        onChangeText={onSearchTextChange}
        autoCapitalize="none"
        editable={!disabled}
        wrapperStyle={[styles.field, showBorder && styles.outlined, disabled && styles.disabled]}
      />
      {rightAction && <View style={styles.rightAction}>{rightAction}</View>}
    </View>
  )
  const style = [styles.bar, containerStyle]
  if (!useElevation) return <View style={style}>{bar}</View>
  return (
    <Surface elevation={4} style={style}>
      {bar}
    </Surface>
  )
}

const { searchRadius } = INPUT_FIELD_TOKENS

const styles = StyleSheet.create({
  bar: {
    borderRadius: searchRadius,
    backgroundColor: Colors.background.primary,
    ...Shadows.card,
  },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: INPUT_FIELD_TOKENS.searchShellGap,
    paddingHorizontal: INPUT_FIELD_TOKENS.searchShellPaddingX,
    borderRadius: searchRadius,
    overflow: 'hidden',
  },
  roomy: { paddingVertical: INPUT_FIELD_TOKENS.searchShellPaddingY },
  camera: {
    minWidth: 0,
    minHeight: 0,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: Colors.border.light,
    borderRadius: Radius.item,
    backgroundColor: Colors.background.tertiary,
  },
  field: { flex: 1 },
  outlined: {
    borderWidth: 1,
    borderColor: Colors.border.light,
    backgroundColor: Colors.background.primary,
  },
  disabled: { opacity: 0.5 },
  rightAction: { alignItems: 'center', justifyContent: 'center', marginLeft: Spacing.sm },
})
