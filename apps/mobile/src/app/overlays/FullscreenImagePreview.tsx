/*
 * Shows images over the whole window, one at a time, with a close button and page dots. The given
 * images are first resolved to sources, and pager, dots and start position all work with those.
 * The page shown is state of this component, shared by pager and dots. Whether it is open belongs
 * to the owner: closing only calls `onClose`.
 */
import { useEffect, useState } from 'react'
import { StatusBar, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { clampIndex, type PreviewImage } from '../../services/imagePreview/previewImages'
import { TouchArea } from '../../ui/containers/TouchArea'
import { ImagePageIndicators } from '../../ui/ImagePageIndicators'
import { AppIcon } from '../../ui/icons/AppIcon'
import { AppOverlayModal } from '../../ui/services/AppOverlayModal'
import { Colors } from '../../ui/tokens'
import { ImagePager } from './ImagePager'
import { useResolvedPreviewImages } from './useResolvedPreviewImages'

interface FullscreenImagePreviewProps {
  /**
   * Not enough by itself: the window stays closed while there is no resolved image.
   */
  readonly visible: boolean
  readonly images: readonly PreviewImage[]
  readonly initialIndex?: number | undefined
  /**
   * Called by the button, by a sweep in the pager and by the modal's own request to close. The
   * owner has to answer by setting `visible` to false.
   */
  readonly onClose: () => void
}

export function FullscreenImagePreview(props: FullscreenImagePreviewProps) {
  const { visible, images, initialIndex = 0, onClose } = props
  const sources = useResolvedPreviewImages(images, visible)
  // Measured against the resolved images, not the given ones, so it may change when their number
  // does.
  const startIndex = clampIndex(initialIndex, sources.length)
  const [index, setIndex] = useState(startIndex)
  // The initial state counts only at mounting. This moves to the start page when the preview
  // opens, or when the start page itself changes. Other renders leave the user on the page they
  // have reached.
  useEffect(() => {
    if (visible) setIndex(startIndex)
  }, [visible, startIndex])
  // The button keeps 8 below the top inset and at least 12 from the right edge: an inset of 0
  // gives 12, one of 44 gives 44.
  const { top, right, bottom } = useSafeAreaInsets()

  return (
    <AppOverlayModal visible={visible && sources.length > 0} onRequestClose={onClose}>
      <View style={styles.window}>
        <StatusBar animated barStyle="light-content" />
        <ImagePager
          uris={sources.map(({ uri }) => uri)}
          index={index}
          onIndexChange={setIndex}
          onSweep={onClose}
        />
        <TouchArea
          testID="fullscreen-image-preview-close"
          accessibilityLabel="关闭"
          hitSlop={HIT_SLOP}
          onPress={onClose}
          style={[styles.close, { top: top + 8, right: Math.max(right, 12) }]}
        >
          <AppIcon name="Close" size={22} color={Colors.text.onPrimary} />
        </TouchArea>
        <ImagePageIndicators
          count={sources.length}
          activeIndex={index}
          containerStyle={[styles.dots, { bottom: bottom + 16 }]}
        />
      </View>
    </AppOverlayModal>
  )
}

/**
 * Widens the button's touch area from 40 to 56 each way. It stands below the component, which
 * reads it only when it renders.
 */
const HIT_SLOP = { top: 8, bottom: 8, left: 8, right: 8 } as const

/**
 * Button and dots are placed absolutely, so they lie over the pager and take no room from it.
 */
const styles = StyleSheet.create({
  window: { flex: 1, backgroundColor: Colors.misc.shadow },
  close: {
    position: 'absolute',
    width: 40,
    height: 40,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 20,
    backgroundColor: Colors.overlay.imageBadge,
  },
  dots: { position: 'absolute', left: 0, right: 0 },
})
