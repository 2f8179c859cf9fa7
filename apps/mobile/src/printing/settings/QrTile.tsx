import { StyleSheet, View } from 'react-native'
import QRCode from 'react-native-qrcode-svg'
import { showAlert } from '../../platform/alert'
import { ASKS_BY_ITSELF } from '../../platform/camera/LiveCamera'
import { pictures } from '../../platform/pictures'
import { AppText } from '../../ui/AppText'
import { ActionButton } from '../../ui/business/ActionButton'
import { AppIcon } from '../../ui/icons/AppIcon'
import { PermissionService } from '../../ui/permissions/PermissionService'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import { decodeQrFromImageUri } from './decodeQrFromImage'

const MOST_PAYLOAD = 2_048
const PREVIEW_SIZE = 96

interface QrTileProps {
  readonly label: string
  /** What the code says; empty without one. */
  readonly payload: string
  readonly canEdit: boolean
  readonly onChange: (payload: string) => void
  readonly onScan: () => void
}

export function QrTile({ label, payload, canEdit, onChange, onScan }: QrTileProps) {
  const choosePicture = async () => {
    const [picture] = await pictures.choose(1)
    if (!picture) return
    const found = await decodeQrFromImageUri(picture)
    if (found && found.length <= MOST_PAYLOAD) onChange(found)
    else void showAlert({ title: '没有读到二维码', message: '请选一张清楚、完整的二维码图片。' })
  }
  const scan = async () => {
    if (ASKS_BY_ITSELF || (await PermissionService.ensureCameraPermission())) onScan()
  }
  return (
    <View style={styles.tile}>
      <AppText role="label" style={styles.label}>
        {label}
      </AppText>
      <View style={[styles.preview, !payload && styles.empty]}>
        {payload ? (
          <QRCode value={payload} size={PREVIEW_SIZE} />
        ) : (
          <AppIcon name="ScanBarcode" size={32} color={Colors.text.tertiary} />
        )}
      </View>
      {canEdit && (
        <View style={styles.actions}>
          <ActionButton size="small" variant="secondary" onPress={() => void scan()}>
            扫码
          </ActionButton>
          <ActionButton size="small" variant="secondary" onPress={() => void choosePicture()}>
            选图片
          </ActionButton>
          {payload !== '' && (
            <ActionButton size="small" variant="ghost" onPress={() => onChange('')}>
              清除
            </ActionButton>
          )}
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  tile: { flex: 1, alignItems: 'center', gap: Spacing.sm },
  label: { color: Colors.text.secondary },
  preview: {
    width: PREVIEW_SIZE + 2 * Spacing.md,
    height: PREVIEW_SIZE + 2 * Spacing.md,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: Radius.item,
  },
  empty: { borderWidth: 1, borderStyle: 'dashed', borderColor: Colors.border.light },
  actions: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: Spacing.xs },
})
