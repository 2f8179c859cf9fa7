/*
 * Draws a short text on a coloured ground, in the primary colours unless the caller gives others.
 */
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { Colors, Radius, Spacing } from '../../ui/tokens'

export interface RowBadgeProps {
  readonly text: string
  /**
   * Text and ground fall back separately, so give both or neither, or one half stays primary.
   */
  readonly color?: string | undefined
  readonly backgroundColor?: string | undefined
}

/** A word or two that say what kind of row it is. */
export function RowBadge({
  text,
  color = Colors.primary.main,
  backgroundColor = Colors.primary.light,
}: RowBadgeProps) {
  return (
    <View style={[styles.badge, { backgroundColor }]}>
      <AppText role="meta" numberOfLines={1} style={[styles.text, { color }]}>
        {text}
      </AppText>
    </View>
  )
}

/**
 * It keeps its width beside a flexible name. At most 88 wide, less 6 of padding on each side,
 * leaves 76 for the text.
 */
const styles = StyleSheet.create({
  badge: {
    flexShrink: 0,
    maxWidth: 88,
    paddingHorizontal: 6,
    paddingVertical: Spacing.xxs,
    borderRadius: Radius.small,
  },
  text: { fontWeight: '600' },
})
