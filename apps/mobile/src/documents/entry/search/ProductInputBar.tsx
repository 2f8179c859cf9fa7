import { PRODUCT_LIST_SEARCH } from '@corvane/shared/recognition'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { PRODUCT_CAMERA_LABEL_BARCODE } from '../../../ui/business/cameraLabels'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { thumbSlop } from '../../../ui/containers/thumbSlop'
import { useChromeSize } from '../../../ui/density/useDensityTokens'
import { AppIcon } from '../../../ui/icons/AppIcon'
import { type SearchInputProps, ToolSearchInput } from '../../../ui/inputs/SearchInput'
import { INPUT_FIELD_TOKENS } from '../../../ui/inputs/tokens'
import { Colors, Radius, Shadows, Spacing } from '../../../ui/tokens'

export interface ProductCameras {
  readonly onCameraPress: () => void
  readonly cameraLabel: string
  readonly ocrReady: boolean
  /** Only where the business photographs hang tags. */
  readonly onHangtagPress?: (() => void) | undefined
  readonly hangtagLabel?: string | undefined
  readonly hangtagReady?: boolean | undefined
}

export interface ProductInputBarProps
  extends ProductCameras,
    Pick<
      SearchInputProps,
      | 'inputId'
      | 'onBlur'
      | 'onFocus'
      | 'onInputSourceChange'
      | 'onSubmitEditing'
      | 'placeholder'
      | 'voiceFeedbackLabel'
      | 'voicePurposeId'
    > {
  /** "flat" continues what lies below it. */
  readonly variant?: 'card' | 'flat' | undefined
  readonly searchText: string
  readonly onSearchTextChange: (text: string) => void
  /** Chooses several products at once. */
  readonly onSelectPress: () => void
  readonly disabled?: boolean | undefined
  readonly containerStyle?: StyleProp<ViewStyle>
}

/** All ways to put goods on a document: scanned, photographed, typed, spoken or picked from the catalogue. */
export function ProductInputBar({
  variant = 'card',
  searchText,
  onSearchTextChange,
  onSelectPress,
  disabled = false,
  containerStyle,
  onCameraPress,
  cameraLabel,
  ocrReady,
  onHangtagPress,
  hangtagLabel = '拍吊牌',
  hangtagReady = false,
  inputId = 'product-input-bar',
  placeholder = '输入款号搜索...',
  voiceFeedbackLabel = '开单选款搜索',
  voicePurposeId = PRODUCT_LIST_SEARCH,
  ...field
}: ProductInputBarProps) {
  const minHeight = useChromeSize(INPUT_FIELD_TOKENS.searchShellHeight)
  return (
    <View style={[styles.bar, { minHeight }, variant === 'card' && styles.card, containerStyle]}>
      <BarButton
        icon={cameraLabel === PRODUCT_CAMERA_LABEL_BARCODE ? 'ScanBarcode' : 'Camera'}
        label={cameraLabel}
        disabled={disabled || !ocrReady}
        onPress={onCameraPress}
      />
      <ToolSearchInput
        {...field}
        inputId={inputId}
        voicePurposeId={voicePurposeId}
        voiceFeedbackLabel={voiceFeedbackLabel}
        placeholder={placeholder}
        value={searchText}
        onChangeText={onSearchTextChange}
        autoCapitalize="none"
        submitBehavior="submit"
        editable={!disabled}
        wrapperStyle={[styles.field, disabled && styles.disabled]}
        leadingAccessory={
          onHangtagPress && (
            <View style={styles.hangtag}>
              <BarButton
                icon="Camera"
                label={hangtagLabel}
                disabled={disabled || !hangtagReady}
                onPress={onHangtagPress}
              />
              <View style={styles.divider} />
            </View>
          )
        }
      />
      <BarButton icon="LayoutGrid" label="选多款" disabled={disabled} onPress={onSelectPress} />
    </View>
  )
}

interface BarButtonProps {
  readonly icon: string
  readonly label: string
  readonly disabled: boolean
  readonly onPress: () => void
}

function BarButton({ icon, label, disabled, onPress }: BarButtonProps) {
  const size = useChromeSize(INPUT_FIELD_TOKENS.searchActionSize)
  const color = disabled ? Colors.text.disabled : Colors.primary.main
  return (
    <TouchArea
      accessibilityLabel={label}
      disabled={disabled}
      hitSlop={thumbSlop(size)}
      onPress={onPress}
      style={[styles.button, { minWidth: size, minHeight: size }, disabled && styles.disabled]}
    >
      <AppIcon name={icon} size={useChromeSize(20)} color={color} />
      <AppText role="meta" numberOfLines={1} style={{ color }}>
        {label}
      </AppText>
    </TouchArea>
  )
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: INPUT_FIELD_TOKENS.searchShellGap,
    paddingHorizontal: Spacing.sm,
    paddingVertical: Spacing.xs,
    backgroundColor: Colors.background.primary,
  },
  card: { borderRadius: Radius.card, ...Shadows.card, elevation: 4 },
  field: { flex: 1 },
  hangtag: { flexDirection: 'row', alignItems: 'center' },
  divider: {
    width: 1,
    height: 24,
    marginHorizontal: Spacing.xs,
    backgroundColor: Colors.border.light,
  },
  button: { alignItems: 'center', justifyContent: 'center' },
  disabled: { opacity: 0.6 },
})
