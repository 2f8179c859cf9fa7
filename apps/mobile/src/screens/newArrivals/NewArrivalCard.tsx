/*
 * Draws one new arrival as a pressable card: a square cover, a badge for items marked as
 * same-city, and two single lines for title and shop. The caller gives the width and decides what
 * a press does.
 */
import { mediaAssetToReference, type NewArrivalFeedItem } from '@corvane/shared/records'
import { Pressable, StyleSheet, View } from 'react-native'
import { CachedImage } from '../../media/CachedImage'
import { AppText } from '../../ui/AppText'
import { Colors, Radius, Spacing } from '../../ui/tokens'

interface NewArrivalCardProps {
  readonly item: NewArrivalFeedItem
  readonly width: number
  readonly onPress: () => void
}

export function NewArrivalCard({ item, width, onPress }: NewArrivalCardProps) {
  // The id is renamed because the access context of the cover image expects it as postId.
  const { id: postId, title, shopName, cover, isSameCity } = item
  // The frame and the image share this size, so a card without a cover keeps its shape and shows
  // the frame's background instead.
  const square = { width, height: width }
  return (
    <Pressable
      role="button"
      aria-label={`${title}，${shopName}`}
      onPress={onPress}
      style={({ pressed }) => [{ width }, pressed && styles.pressed]}
    >
      <View style={[styles.cover, square]}>
        {cover && (
          <CachedImage
            mediaRef={mediaAssetToReference(cover)}
            accessContext={{ kind: 'new-arrival', postId }}
            style={square}
          />
        )}
        {isSameCity && (
          <AppText role="meta" style={styles.badge}>
            同城
          </AppText>
        )}
      </View>
      <View style={styles.words}>
        <AppText compact role="label" numberOfLines={1}>
          {title}
        </AppText>
        <AppText compact role="meta" numberOfLines={1} style={styles.shop}>
          {shopName}
        </AppText>
      </View>
    </Pressable>
  )
}

/**
 * The words have a fixed height, which makes each card exactly its width plus 34 tall. The feed's
 * row estimate of cardWidth + 40 counts on that, with 6 for the padding under a row; change them
 * together.
 */
const styles = StyleSheet.create({
  pressed: { opacity: 0.7 },
  cover: { overflow: 'hidden', borderRadius: Radius.medium, backgroundColor: Colors.border.light },
  badge: {
    position: 'absolute',
    top: Spacing.xs,
    left: Spacing.xs,
    paddingHorizontal: Spacing.xs,
    borderRadius: Radius.small,
    backgroundColor: Colors.overlay.imageBadge,
    color: Colors.text.onPrimary,
  },
  words: { height: 34, justifyContent: 'center' },
  shop: { color: Colors.text.secondary },
})
