import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { Surface } from 'react-native-paper'
import { AppText } from '../AppText'
import { TouchArea } from '../containers/TouchArea'
import { useActionButtonChromeStyles, useChromeSize } from '../density/useDensityTokens'
import { AppIcon } from '../icons/AppIcon'
import { Colors, Radius, Shadows, Spacing } from '../tokens'
import { PRODUCT_CAMERA_LABEL_BARCODE } from './cameraLabels'

export interface PurchaseActionBarProps {
  readonly cameraLabel: string
  readonly onCamera: () => void
  readonly onSelect: () => void
  readonly disabled?: boolean | undefined
  readonly cameraDisabled?: boolean | undefined
  readonly containerStyle?: StyleProp<ViewStyle>
}

/** The two ways to put goods on a purchase: with the camera, or several at once from the catalogue. */
export function PurchaseActionBar({
  cameraLabel,
  onCamera,
  onSelect,
  disabled = false,
  cameraDisabled = false,
  containerStyle,
}: PurchaseActionBarProps) {
  const { purchaseBar } = useActionButtonChromeStyles()
  const cameraIconSize = useChromeSize(20)
  const selectIconSize = useChromeSize(18)
  const isCameraOff = disabled || cameraDisabled
  const cameraColor = isCameraOff ? Colors.text.disabled : Colors.primary.main
  const selectColor = disabled ? Colors.text.disabled : Colors.text.onPrimary
  return (
    <Surface elevation={4} style={[styles.bar, containerStyle]}>
      <View style={[styles.row, purchaseBar]}>
        <TouchArea
          testID="action-camera"
          disabled={isCameraOff}
          hitSlop={HIT_SLOP}
          onPress={onCamera}
          style={[styles.button, styles.camera, isCameraOff && styles.cameraOff]}
        >
          <AppText role="action" style={[styles.label, { color: cameraColor }]}>
            {cameraLabel}
          </AppText>
          <AppIcon
            name={cameraLabel === PRODUCT_CAMERA_LABEL_BARCODE ? 'ScanBarcode' : 'Camera'}
            size={cameraIconSize}
            color={cameraColor}
          />
        </TouchArea>
        <TouchArea
          testID="action-select"
          disabled={disabled}
          hitSlop={HIT_SLOP}
          onPress={onSelect}
          style={[styles.button, styles.select, disabled && styles.selectOff]}
        >
          <AppIcon name="LayoutGrid" size={selectIconSize} color={selectColor} />
          <AppText role="action" style={[styles.label, { color: selectColor }]}>
            选多款
          </AppText>
        </TouchArea>
      </View>
    </Surface>
  )
}

const HIT_SLOP = { top: 2, bottom: 2 } as const

const styles = StyleSheet.create({
  bar: {
    borderRadius: Radius.item,
    backgroundColor: Colors.background.primary,
    ...Shadows.card,
  },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: Spacing.md,
    paddingHorizontal: Spacing.md,
    paddingVertical: Spacing.sm,
    borderRadius: Radius.item,
    overflow: 'hidden',
  },
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingVertical: 10,
    borderRadius: Radius.round,
  },
  camera: { paddingHorizontal: 16, borderWidth: 1, borderColor: Colors.primary.main },
  cameraOff: { borderColor: Colors.border.light },
  select: { paddingHorizontal: 20, backgroundColor: Colors.primary.main },
  selectOff: { backgroundColor: Colors.background.tertiary },
  label: { fontWeight: '500' },
})
