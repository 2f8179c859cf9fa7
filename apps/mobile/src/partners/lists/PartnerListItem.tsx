/*
 * Renders one partner as a pressable card: avatar, a column of words, balance and chevron in a
 * row. The same partnerKind goes to the avatar and to the balance, so that colours and wording
 * agree. Tags and subtitle take up space only when there are some, and a small helper below limits
 * how many tags are drawn.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { AppText } from '../../ui/AppText'
import { ListItemCard } from '../../ui/detail/ListItemCard'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import { PartnerAvatar, type PartnerKind } from './PartnerAvatar'
import { PartnerBalanceStack } from './PartnerBalance'

export interface PartnerListItemProps {
  readonly partnerKind: PartnerKind
  readonly name: string
  readonly subtitle?: string | undefined
  /**
   * Passed on untouched: undefined ends up as '--', while 0 ends up as settled. Don't replace a
   * missing balance with 0 on the way here.
   */
  readonly balance: number | undefined
  readonly tags?: readonly string[] | undefined
  readonly onPress: () => void
  readonly style?: StyleProp<ViewStyle>
  /**
   * Shown unless the caller passes false; leaving it out counts as true.
   */
  readonly showChevron?: boolean | undefined
}

export function PartnerListItem({
  partnerKind,
  name,
  subtitle,
  balance,
  tags = [],
  onPress,
  style,
  showChevron = true,
}: PartnerListItemProps) {
  // The name may run to two lines and the subtitle to one, which bounds how tall a card grows.
  return (
    <ListItemCard onPress={onPress} contentPaddingVertical={Spacing.lg} style={style}>
      <View style={styles.row}>
        <PartnerAvatar name={name} partnerKind={partnerKind} />
        <View style={styles.words}>
          <AppText role="title" numberOfLines={2} style={styles.name}>
            {name}
          </AppText>
          {tags.length > 0 && <Tags names={tags} />}
          {subtitle && (
            <AppText role="label" numberOfLines={1} style={styles.subtitle}>
              {subtitle}
            </AppText>
          )}
        </View>
        <PartnerBalanceStack balance={balance} partnerKind={partnerKind} />
        {showChevron && <AppIcon name="ChevronRight" size={18} color={Colors.text.tertiary} />}
      </View>
    </ListItemCard>
  )
}

/**
 * Keeps the tags on one line beside the balance; the rest are hinted at by dots.
 */
const SHOWN_TAGS = 2

/**
 * With three tags the first two are drawn and dots follow; with exactly two there are no dots, as
 * 2 > 2 is false. The tag itself is the key, so the names should differ from each other.
 */
function Tags({ names }: { readonly names: readonly string[] }) {
  return (
    <View style={styles.tags}>
      {names.slice(0, SHOWN_TAGS).map((name) => (
        <AppText key={name} role="meta" numberOfLines={1} style={styles.tag}>
          {name}
        </AppText>
      ))}
      {names.length > SHOWN_TAGS && (
        <AppText role="meta" style={styles.subtitle}>
          ···
        </AppText>
      )}
    </View>
  )
}

/**
 * In words, flex 1 with minWidth 0 lets the column become narrower than its text, so a long name
 * wraps or is cut instead of pushing the balance off the card. A tag may shrink for the same
 * reason, and its overflow is hidden so that the background keeps its round corners.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: Spacing.md },
  words: { flex: 1, minWidth: 0, gap: Spacing.xxs },
  name: { fontWeight: '600' },
  subtitle: { color: Colors.text.secondary },
  tags: { flexDirection: 'row', alignItems: 'center', gap: Spacing.xs },
  tag: {
    flexShrink: 1,
    paddingHorizontal: 6,
    borderRadius: Radius.small,
    backgroundColor: Colors.primary.light,
    color: Colors.primary.dark,
    overflow: 'hidden',
  },
})
