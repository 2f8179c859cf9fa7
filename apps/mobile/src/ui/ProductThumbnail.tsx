import { buildMediaImageDisplayProps, type ShownMedia } from '@corvane/shared/records'
import type { ComponentType } from 'react'
import { Image, Platform, StyleSheet, View } from 'react-native'
import { PlatformPressable } from './containers/PlatformPressable'
import { AppIcon } from './icons/AppIcon'
import { Colors } from './tokens'

type MediaDisplay = NonNullable<ReturnType<typeof buildMediaImageDisplayProps>>

/** A picture by its address, by its place in the store, or by both. */
export interface StoredPicture {
  /** May be empty for a picture of the store. */
  readonly uri: string
  readonly cacheKey?: string | undefined
  readonly mediaRef?: MediaDisplay['mediaRef'] | undefined
}

export interface PreviewPicture extends StoredPicture {
  readonly preferredVariant: 'original'
}

export interface ProductPictures {
  /** Draws a picture that fills its holder. */
  readonly Picture: ComponentType<StoredPicture>
  /** Shows pictures on the whole screen. */
  readonly openPreview?: (pictures: readonly PreviewPicture[], initialIndex: number) => void
}

let productPictures: ProductPictures = { Picture: PictureByAddress }

/** Called once at start by the feature that keeps the pictures; without it they are shown by address alone. */
export function provideProductPictures(pictures: ProductPictures): void {
  productPictures = pictures
}

export interface ProductThumbnailProps {
  readonly imageUrl?: string | undefined
  /** Goes before the address. */
  readonly imageMediaRef?: ShownMedia | undefined
  readonly size?: number | undefined
  /** Shows the picture only. */
  readonly disabled?: boolean | undefined
  readonly testID?: string | undefined
}

export function ProductThumbnail({
  imageUrl = '',
  imageMediaRef,
  size = 48,
  disabled = false,
  testID,
}: ProductThumbnailProps) {
  const { Picture, openPreview } = productPictures
  const frame = [styles.frame, { width: size, height: size, borderRadius: Math.round(size / 6) }]
  if (!imageMediaRef && !imageUrl) {
    return (
      <View testID={testID && `${testID}-placeholder`} style={frame}>
        <AppIcon
          name="Products"
          size={Math.max(16, Math.round(size * 0.46))}
          color={Colors.text.tertiary}
        />
      </View>
    )
  }
  const preview = () => {
    const original = storedPicture(imageUrl, imageMediaRef, 'original')
    openPreview?.([{ ...original, preferredVariant: 'original' }], 0)
  }
  return (
    <PlatformPressable
      testID={testID}
      accessibilityRole={PREVIEW_ROLE}
      accessibilityLabel="查看商品图片"
      disabled={disabled || !openPreview}
      onPress={preview}
      style={frame}
    >
      <Picture {...storedPicture(imageUrl, imageMediaRef, 'thumbnail')} />
    </PlatformPressable>
  )
}

function storedPicture(
  imageUrl: string,
  media: ShownMedia | undefined,
  variant: 'thumbnail' | 'original',
): StoredPicture {
  const display = buildMediaImageDisplayProps(media, variant)
  if (!display) return { uri: imageUrl }
  return { uri: display.url, cacheKey: display.cacheKey, mediaRef: display.mediaRef }
}

function PictureByAddress({ uri }: StoredPicture) {
  return uri ? <Image source={{ uri }} style={StyleSheet.absoluteFill} /> : null
}

// Browsers know no image buttons.
const PREVIEW_ROLE = Platform.OS === 'web' ? 'button' : 'imagebutton'

const styles = StyleSheet.create({
  frame: {
    flexShrink: 0,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderColor: Colors.border.light,
    overflow: 'hidden',
    backgroundColor: Colors.background.tertiary,
  },
})
