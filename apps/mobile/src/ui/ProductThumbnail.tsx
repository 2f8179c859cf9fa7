import {
  buildMediaImageDisplayProps,
  getMediaImageCacheKey,
  type ShownMedia,
} from '@corvane/shared/records'
import { type ComponentType, useState } from 'react'
import { ActivityIndicator, Image, Platform, StyleSheet, View } from 'react-native'
import { presentCancellableAlertChoice } from './alerts/presentCancellableAlertChoice'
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
  readonly onError?: (() => void) | undefined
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
  /** Takes a picture, or another one. */
  readonly onPick?: (() => void) | undefined
  /** A new picture is on its way. */
  readonly isUploading?: boolean | undefined
  readonly testID?: string | undefined
}

/** A product's picture, which a tap shows on the whole screen. One that doesn't load counts as none. */
export function ProductThumbnail({
  imageUrl = '',
  imageMediaRef,
  size = 48,
  disabled = false,
  onPick,
  isUploading = false,
  testID,
}: ProductThumbnailProps) {
  const { Picture, openPreview } = productPictures
  const picture = imageMediaRef ? getMediaImageCacheKey(imageMediaRef) : imageUrl
  const [broken, setBroken] = useState<string>()
  const hasPicture = picture !== '' && picture !== broken
  const preview = () => {
    const original = storedPicture(imageUrl, imageMediaRef, 'original')
    openPreview?.([{ ...original, preferredVariant: 'original' }], 0)
  }
  const offerBoth = async () => {
    const act = await presentCancellableAlertChoice({
      title: '商品图片',
      actions: [
        { text: '查看大图', value: preview },
        { text: '重新上传', value: onPick },
      ],
    })
    act?.()
  }
  const frame = [styles.frame, { width: size, height: size, borderRadius: Math.round(size / 6) }]
  const content = hasPicture ? (
    <Picture
      {...storedPicture(imageUrl, imageMediaRef, 'thumbnail')}
      onError={() => setBroken(picture)}
    />
  ) : (
    <AppIcon
      name="Products"
      size={Math.max(16, Math.round(size * 0.46))}
      color={Colors.text.tertiary}
    />
  )
  if (!hasPicture && !onPick) {
    return (
      <View testID={testID && `${testID}-placeholder`} style={frame}>
        {content}
      </View>
    )
  }
  const [label, press] = onPick ? ['商品图片', offerBoth] : ['查看商品图片', preview]
  return (
    <PlatformPressable
      testID={testID}
      accessibilityRole={hasPicture ? PREVIEW_ROLE : 'button'}
      accessibilityLabel={hasPicture ? label : '上传商品图片'}
      disabled={disabled || isUploading || !(onPick ?? openPreview)}
      onPress={hasPicture ? press : onPick}
      style={frame}
    >
      {content}
      {isUploading && (
        <View style={styles.uploading}>
          <ActivityIndicator size="small" color={Colors.primary.main} />
        </View>
      )}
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

function PictureByAddress({ uri, onError }: StoredPicture) {
  return uri ? <Image source={{ uri }} onError={onError} style={StyleSheet.absoluteFill} /> : null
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
  uploading: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.overlay.panelLight,
  },
})
