/*
 * Shows pictures as horizontally paged images with page dots, or a placeholder when there are
 * none. A page needs a width in points before it can be drawn, so layout runs first: the outer
 * view reports its width, that goes into state, and the next render builds the pages from it.
 * Scrolling then turns the offset into the active page for the dots. A width from the caller only
 * serves until the measured one arrives.
 */
import { useState } from 'react'
import { type LayoutChangeEvent, Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { CachedImage } from '../../media/CachedImage'
import {
  normalizePreviewImages,
  type PreviewImage,
  type PreviewImageSource,
} from '../../services/imagePreview/previewImages'
import { ImagePageIndicators } from '../../ui/ImagePageIndicators'
import { Colors, Radius } from '../../ui/tokens'

interface ImageCarouselProps {
  readonly images: readonly PreviewImage[]
  readonly width?: number | undefined
  readonly height?: number | undefined
  /**
   * Without this handler the pictures are disabled and carry neither a button role nor a label.
   */
  readonly onImagePress?: ((index: number) => void) | undefined
}

/** Pictures side by side, one to a page. Its pages are as wide as it is measured. */
export function ImageCarousel({ images, width, height, onImagePress }: ImageCarouselProps) {
  const [measured, setMeasured] = useState<number>()
  const [activeIndex, setActiveIndex] = useState(0)
  // The measured width wins over the prop. With neither, this is 0, which the code below takes as
  // not yet known.
  const pageWidth = measured ?? Math.floor(width ?? 0)
  // Pages are square unless a height is given.
  const pageHeight = height === undefined ? pageWidth : Math.floor(height)
  const page = { width: pageWidth, height: pageHeight }
  const measure = ({ nativeEvent }: LayoutChangeEvent) => setMeasured(nativeEvent.layout.width)
  const shown = normalizePreviewImages(images)

  // The placeholder measures itself too, so the width is already known if pictures come later. A
  // width of 0 falls back to the full width, and a height of 0 is left unset.
  if (shown.length === 0) {
    const size = { width: pageWidth || '100%', height: pageHeight || undefined } as const
    return (
      <View onLayout={measure} style={[styles.placeholder, size]}>
        <View style={styles.placeholderMark} />
      </View>
    )
  }
  // Nothing can be paged before the width is known. Leaving here also keeps the scroll handler
  // from dividing by 0; past it, an offset of 200 on pages of 390 rounds to page 1, and 190 to
  // page 0.
  if (pageWidth === 0) return <View onLayout={measure} style={styles.unmeasured} />
  return (
    <View onLayout={measure} style={{ width: width ?? '100%' }}>
      <ScrollView
        horizontal
        pagingEnabled
        nestedScrollEnabled
        showsHorizontalScrollIndicator={false}
        scrollEventThrottle={16}
        onScroll={({ nativeEvent }) =>
          setActiveIndex(Math.round(nativeEvent.contentOffset.x / pageWidth))
        }
      >
        {shown.map((image, index) => (
          <Pressable
            key={keyOf(image)}
            role={onImagePress && 'button'}
            aria-label={onImagePress && `查看图片 ${index + 1}`}
            disabled={!onImagePress}
            onPress={() => onImagePress?.(index)}
          >
            <CachedImage
              url={image.uri}
              cacheKey={image.cacheKey}
              mediaRef={image.mediaRef}
              accessContext={image.accessContext}
              preferredVariant={image.preferredVariant ?? 'original'}
              style={page}
            />
          </Pressable>
        ))}
      </ScrollView>
      <ImagePageIndicators
        count={shown.length}
        activeIndex={activeIndex}
        containerStyle={styles.dots}
      />
    </View>
  )
}

/**
 * The asset id goes before the address, so a picture with a media reference keeps its key when its
 * address changes.
 */
function keyOf({ uri, mediaRef }: PreviewImageSource): string {
  return mediaRef?.assetId ?? uri
}

const styles = StyleSheet.create({
  placeholder: {
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.background.tertiary,
  },
  placeholderMark: {
    width: 60,
    height: 60,
    borderRadius: Radius.medium,
    backgroundColor: Colors.background.secondary,
  },
  unmeasured: {
    width: '100%',
    aspectRatio: 1,
    backgroundColor: Colors.background.tertiary,
  },
  dots: { position: 'absolute', right: 0, bottom: 12, left: 0 },
})
