/*
 * Draws the pictures in a row, each with a button that removes it, and ends the row with at most
 * one further tile. It holds no state: the parent owns the list, reports an upload and carries out
 * adding and removing.
 */
import type { MediaReference } from '@corvane/shared/records'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { AppText } from '../ui/AppText'
import { PlatformPressable } from '../ui/containers/PlatformPressable'
import { TouchArea } from '../ui/containers/TouchArea'
import { AppIcon } from '../ui/icons/AppIcon'
import { ProductThumbnail } from '../ui/ProductThumbnail'
import { Colors, Radius } from '../ui/tokens'

export interface ImageSectionProps {
  readonly images: readonly MediaReference[]
  /**
   * Bounds the adding alone. A list that is already longer is still shown in full.
   */
  readonly limit: number
  readonly uploading: boolean
  readonly onAdd: () => void
  /**
   * Gets the whole reference, not its place in the row.
   */
  readonly onRemove: (image: MediaReference) => void
}

/** The pictures of a product, with a place for the next one. */
export function ImageSection({ images, limit, uploading, onAdd, onRemove }: ImageSectionProps) {
  // The last tile is either the running upload or the button for adding, so no second upload can
  // be started from here during the first. With a limit of 5, four pictures still show the button
  // and five don't. The numbers in the test ids follow the position and shift when a picture is
  // removed.
  return (
    <View style={styles.row}>
      {images.map((image, index) => (
        <View key={image.assetId}>
          <ProductThumbnail imageMediaRef={image} size={SIDE} testID={`product-image-${index}`} />
          <TouchArea
            testID={`product-remove-image-${index}`}
            accessibilityLabel="删除商品图片"
            hitSlop={HIT_SLOP}
            onPress={() => onRemove(image)}
            style={styles.remove}
          >
            <AppIcon name="Close" size={16} color={Colors.text.onPrimary} />
          </TouchArea>
        </View>
      ))}
      {uploading && (
        <View testID="product-image-uploading" style={styles.tile}>
          <ActivityIndicator size="small" color={Colors.primary.main} />
          <AppText role="meta">上传中...</AppText>
        </View>
      )}
      {!uploading && images.length < limit && (
        <PlatformPressable
          testID="product-add-image"
          accessibilityLabel="添加商品图片"
          onPress={onAdd}
          style={[styles.tile, styles.add]}
        >
          <AppIcon name="Add" size={32} color={Colors.text.tertiary} />
          <AppText role="meta">添加图片</AppText>
        </PlatformPressable>
      )}
    </View>
  )
}

/**
 * Has to stand above the styles, which read it while the module loads; the component reads it
 * later, when it renders.
 */
const SIDE = 90
/**
 * Widens the button of 22 to a touch area of 44 each way: 8 + 22 + 14. The larger share lies to
 * the bottom and left, over the button's own picture.
 */
const HIT_SLOP = { top: 8, right: 8, bottom: 14, left: 14 } as const

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 12 },
  tile: {
    width: SIDE,
    height: SIDE,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 2,
    borderRadius: Radius.item,
    backgroundColor: Colors.background.input,
  },
  add: { borderWidth: 1, borderStyle: 'dashed', borderColor: Colors.text.disabled },
  remove: {
    position: 'absolute',
    top: -6,
    right: -6,
    width: 22,
    height: 22,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 11,
    backgroundColor: Colors.danger,
  },
})
