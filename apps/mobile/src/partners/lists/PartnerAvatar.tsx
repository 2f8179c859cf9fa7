/*
 * Draws a square or round tile with one character of a partner's name in its middle. The kind
 * picks the tile's background and the character's colour from two tables with the same two keys,
 * while the size picks side, corner radius and text role. The tile is hidden from screen readers.
 */
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { useChromeSize } from '../../ui/density/useDensityTokens'
import { Colors, Radius } from '../../ui/tokens'

export type PartnerKind = 'customer' | 'supplier'

export interface PartnerAvatarProps {
  readonly name: string
  readonly partnerKind: PartnerKind
  readonly size?: 'default' | 'compact' | undefined
}

/** The first character of the name: the row says the rest. */
export function PartnerAvatar({ name, partnerKind, size = 'default' }: PartnerAvatarProps) {
  // Compact turns the tile into a circle, since its radius is then half its side; otherwise the
  // corners follow Radius.item.
  const isCompact = size === 'compact'
  const side = useChromeSize(isCompact ? 36 : 44)
  // Destructuring a string takes a whole code point, so a rare character outside the basic plane
  // isn't cut in half. A blank name trims to nothing and yields '?'; ' 李红' yields 李.
  const [initial = '?'] = name.trim()
  return (
    <View
      aria-hidden
      style={[
        styles.avatar,
        { width: side, height: side, borderRadius: isCompact ? side / 2 : Radius.item },
        boxStyles[partnerKind],
      ]}
    >
      <AppText
        role={isCompact ? 'body' : 'title'}
        style={[styles.initial, { color: INITIAL_COLORS[partnerKind] }]}
      >
        {initial}
      </AppText>
    </View>
  )
}

const INITIAL_COLORS = { customer: Colors.primary.main, supplier: Colors.secondary.dark } as const

const boxStyles = StyleSheet.create({
  customer: { backgroundColor: Colors.selection.chipBackground },
  supplier: { backgroundColor: Colors.success.light },
})

const styles = StyleSheet.create({
  avatar: { alignItems: 'center', justifyContent: 'center' },
  initial: { fontWeight: '600' },
})
