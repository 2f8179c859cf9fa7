import { useRef, useState } from 'react'
import { Modal, StyleSheet, Vibration, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import type { CodeInSight, LiveCameraHandle } from '../../platform/camera/cameraTypes'
import { LiveCamera } from '../../platform/camera/LiveCamera'
import { AppText } from '../../ui/AppText'
import { CloseButton } from '../../ui/containers/CloseButton'
import { heading } from '../../ui/heading'
import { Colors, Spacing } from '../../ui/tokens'
import { findPayload } from './decodeQrFromImage'

interface QrScanCameraSheetProps {
  readonly title: string
  readonly onClose: () => void
  readonly onScanned: (payload: string) => void
}

/** The whole screen becomes a camera until it has read a code. */
export function QrScanCameraSheet({ title, onClose, onScanned }: QrScanCameraSheetProps) {
  const { top, bottom } = useSafeAreaInsets()
  // The camera reports a code many times before the sheet is gone.
  const hasRead = useRef(false)
  const camera = useRef<LiveCameraHandle>(null)
  const [hasCamera, setHasCamera] = useState(true)
  const read = (codes: readonly CodeInSight[]) => {
    const payload = findPayload(codes)
    if (!payload || hasRead.current) return
    hasRead.current = true
    Vibration.vibrate(100)
    onScanned(payload)
    onClose()
  }
  return (
    <Modal animationType="slide" onRequestClose={onClose}>
      <View style={styles.page}>
        {hasCamera ? (
          <LiveCamera
            ref={camera}
            wantedCodes="qr"
            onCodes={read}
            onUnavailable={() => setHasCamera(false)}
          />
        ) : (
          <AppText role="body" style={styles.message}>
            无法打开相机
          </AppText>
        )}
        <View style={[styles.bar, { top: 0, paddingTop: top + Spacing.sm }]}>
          <CloseButton onPress={onClose} />
          <AppText role="title" {...heading(1)} style={styles.text}>
            {title}
          </AppText>
        </View>
        <View style={[styles.bar, styles.hint, { bottom: 0, paddingBottom: bottom + Spacing.lg }]}>
          <AppText role="body" style={styles.text}>
            将二维码放入画面中央
          </AppText>
        </View>
      </View>
    </Modal>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, justifyContent: 'center', backgroundColor: '#000000' },
  message: { color: Colors.background.primary, textAlign: 'center' },
  bar: {
    position: 'absolute',
    left: 0,
    right: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.md,
    padding: Spacing.lg,
    backgroundColor: 'rgba(0, 0, 0, 0.5)',
  },
  hint: { justifyContent: 'center' },
  text: { color: Colors.background.primary },
})
