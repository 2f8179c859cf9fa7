import { createEmptyScanConfirmState, type ScannedCode } from '@corvane/shared/recognition'
import { useEffect, useRef, useState } from 'react'
import { Keyboard, StatusBar, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { createLogger } from '../../log/logger'
import type { CodeInSight, LiveCameraHandle } from '../../platform/camera/cameraTypes'
import { LiveCamera, readCodesOfPicture } from '../../platform/camera/LiveCamera'
import { pictures } from '../../platform/pictures'
import { AppText } from '../../ui/AppText'
import { ActionButton } from '../../ui/business/ActionButton'
import { CloseButton } from '../../ui/containers/CloseButton'
import { AppOverlayModal } from '../../ui/services/AppOverlayModal'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import type { CameraMode } from './cameraState'
import { type CapturedCode, confirmHangtagFrameFromRawCodes } from './frameCodes'

export interface HangtagCapture {
  readonly photoUri: string
  /** The barcodes on the tag. */
  readonly recentCodes: readonly ScannedCode[]
}

export interface HangtagCameraSheetProps {
  /** Closed without one. */
  readonly mode: CameraMode | undefined
  /** What came of the last code. */
  readonly notice?: string | undefined
  /** For a photo of a tag. */
  readonly onCaptured?: ((capture: HangtagCapture) => Promise<void>) | undefined
  /** For codes, once they were seen for certain. */
  readonly onRawCodesDetected?: ((codes: readonly ScannedCode[]) => void) | undefined
  readonly onClose: () => void
  readonly onDismiss: () => void
}

const WORDS: Readonly<Record<CameraMode, { readonly title: string; readonly hint: string }>> = {
  hangtagParallel: { title: '拍吊牌', hint: '把吊牌放进框里，拍清楚款号' },
  barcodeFill: { title: '扫条码', hint: '把条码放进框里' },
  barcodeCartAdd: { title: '扫条码', hint: '把条码放进框里，扫到就加入' },
}

/** A tag is photographed when the hand is still; its barcode was in sight just before. */
const RECENT_MS = 1500

const log = createLogger('HangtagCamera')

export function HangtagCameraSheet({
  mode,
  onClose,
  onDismiss,
  ...sheet
}: HangtagCameraSheetProps) {
  return (
    <AppOverlayModal visible={mode !== undefined} onRequestClose={onClose} onDidHide={onDismiss}>
      {mode && <CameraWindow {...sheet} mode={mode} onClose={onClose} />}
    </AppOverlayModal>
  )
}

interface CameraWindowProps extends Omit<HangtagCameraSheetProps, 'mode' | 'onDismiss'> {
  readonly mode: CameraMode
}

function CameraWindow({
  mode,
  notice,
  onCaptured,
  onRawCodesDetected,
  onClose,
}: CameraWindowProps) {
  const { top, bottom } = useSafeAreaInsets()
  const camera = useRef<LiveCameraHandle>(null)
  const [isUnavailable, setUnavailable] = useState(false)
  const [problem, setProblem] = useState<string>()
  const takeFrame = useConfirmedCodes(onRawCodesDetected)
  const { title, hint } = WORDS[mode]
  // That of a field below would cover the buttons, and some keyboards of iPhones have no key that closes them.
  useEffect(() => Keyboard.dismiss(), [])

  const take = async (address: string | undefined) => {
    if (address === undefined) return
    setProblem(undefined)
    const codes = await readCodesOfPicture(address).catch((error) => {
      log.warn('No codes can be read from this picture', error)
      return []
    })
    if (onCaptured) return onCaptured({ photoUri: address, recentCodes: takeFrame.recent(codes) })
    if (codes.length > 0) onRawCodesDetected?.(codes)
    else setProblem('图片里没有找到条码，请换一张更清楚的')
  }
  // Not every browser tells that nothing was chosen: the button must not wait for it.
  const choosePicture = () => void pictures.choose(1).then(([address]) => take(address))
  return (
    <View style={styles.window}>
      <StatusBar animated barStyle="light-content" />
      {!isUnavailable && (
        <LiveCamera
          ref={camera}
          onCodes={takeFrame.see}
          onUnavailable={() => setUnavailable(true)}
        />
      )}
      <View style={[styles.bar, { paddingTop: top + Spacing.md }]}>
        <AppText role="title" style={styles.text}>
          {title}
        </AppText>
        <CloseButton onPress={onClose} />
      </View>
      <View pointerEvents="none" style={styles.middle}>
        {isUnavailable ? (
          <AppText role="body" style={styles.text}>
            这里没有可用的相机，可以选择图片
          </AppText>
        ) : (
          <View style={[styles.frame, mode === 'hangtagParallel' && styles.tagFrame]} />
        )}
      </View>
      <View style={[styles.foot, { paddingBottom: bottom + Spacing.lg }]}>
        <AppText role="body" accessibilityLiveRegion="polite" style={styles.text}>
          {problem ?? notice ?? (isUnavailable ? '' : hint)}
        </AppText>
        <View style={styles.buttons}>
          <ActionButton variant="secondary" onPress={choosePicture} style={styles.button}>
            选择图片
          </ActionButton>
          {onCaptured && !isUnavailable && (
            <ActionButton
              onPress={async () => take(await camera.current?.takePhoto())}
              style={styles.button}
            >
              拍照
            </ActionButton>
          )}
        </View>
      </View>
    </View>
  )
}

/** Hands on what was seen twice, and keeps it for a while. */
function useConfirmedCodes(report: CameraWindowProps['onRawCodesDetected']) {
  const confirmation = useRef(createEmptyScanConfirmState())
  const confirmed = useRef<readonly CapturedCode[]>([])
  return {
    see(codes: readonly CodeInSight[]) {
      const now = Date.now()
      const { next, captured } = confirmHangtagFrameFromRawCodes(confirmation.current, codes, now)
      confirmation.current = next
      if (captured.length === 0) return
      confirmed.current = [...confirmed.current.filter(isRecent(now)), ...captured]
      report?.(captured)
    },
    recent: (codes: readonly CodeInSight[]): readonly ScannedCode[] => [
      ...confirmed.current.filter(isRecent(Date.now())),
      ...codes,
    ],
  }
}

function isRecent(now: number) {
  return ({ scannedAt }: CapturedCode) => now - scannedAt <= RECENT_MS
}

const styles = StyleSheet.create({
  window: { flex: 1, backgroundColor: Colors.misc.shadow },
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    padding: Spacing.lg,
    backgroundColor: Colors.overlay.imageBadge,
  },
  text: { color: Colors.text.onPrimary, textAlign: 'center' },
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: Spacing.xl },
  frame: {
    width: '100%',
    maxWidth: 420,
    aspectRatio: 2,
    borderWidth: 2,
    borderRadius: Radius.card,
    borderColor: Colors.onGradient.secondary,
  },
  tagFrame: { maxWidth: 360, aspectRatio: 0.75, maxHeight: '100%' },
  foot: {
    gap: Spacing.md,
    alignItems: 'center',
    padding: Spacing.lg,
    backgroundColor: Colors.overlay.imageBadge,
  },
  buttons: { flexDirection: 'row', gap: Spacing.md, width: '100%', maxWidth: 420 },
  button: { flex: 1 },
})
