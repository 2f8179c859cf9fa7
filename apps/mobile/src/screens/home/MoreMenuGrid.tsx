/*
 * Lays out the home menu as rows of tinted cells inside a section that folds. The rows arrive
 * already divided, and the grid keeps no state: the parent decides whether it is open and what a
 * press does. A cell's colours come from the group of its entry.
 */
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { ExpandableSection } from '../../ui/containers/ExpandableSection'
import { PlatformPressable } from '../../ui/containers/PlatformPressable'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import { homeStyles } from './homeStyles'
import { MORE_MENU_COLUMN_COUNT, type MoreMenuEntry, type MoreMenuRow } from './moreMenu'

interface MoreMenuGridProps {
  readonly expanded: boolean
  /**
   * Each row needs at least one entry, and no two may begin with the same one, because the first
   * entry's id is the key of the row.
   */
  readonly rows: readonly MoreMenuRow[]
  readonly onPressItem: (id: string) => void
}

export function MoreMenuGrid({ expanded, rows, onPressItem }: MoreMenuGridProps) {
  return (
    <ExpandableSection
      expanded={expanded}
      backgroundColor={Colors.background.secondary}
      borderRadius={Radius.card}
      showShadow={false}
    >
      <View style={styles.panel}>
        {rows.map(({ items }) => (
          <View key={items[0]?.id} style={homeStyles.menuRow}>
            {items.map((entry) => (
              <Cell key={entry.id} entry={entry} onPress={() => onPressItem(entry.id)} />
            ))}
          </View>
        ))}
      </View>
    </ExpandableSection>
  )
}

interface CellProps {
  readonly entry: MoreMenuEntry
  readonly onPress: () => void
}

/**
 * The outer view holds the column's width and the gaps, the pressable inside it the colour, so
 * neither the tint nor the ripple covers the space between cells.
 */
function Cell({ entry: { label, icon, group }, onPress }: CellProps) {
  const { main, light } = GROUP_COLORS[group]
  return (
    <View style={styles.cell}>
      <PlatformPressable
        accessibilityRole="button"
        accessibilityLabel={label}
        rippleColor={light}
        onPress={onPress}
        style={[homeStyles.menuCard, { backgroundColor: light }]}
      >
        <View style={homeStyles.menuIcon}>
          <AppIcon name={icon} size={18} color={main} />
        </View>
        <AppText role="label" numberOfLines={1} style={styles.label}>
          {label}
        </AppText>
      </PlatformPressable>
    </View>
  )
}

/**
 * Has to cover each group an entry can have, since Cell takes the pair apart without a fallback.
 */
const GROUP_COLORS = {
  goods: Colors.secondary,
  money: Colors.primary,
  reports: Colors.tertiary,
} as const

/**
 * A cell's width is a share of the whole row and doesn't depend on how many cells the row has:
 * with 4 columns it is 25%, so a last row of two fills only half and stays in line with those
 * above.
 */
const styles = StyleSheet.create({
  // Its cells begin where the cards above begin.
  panel: { marginHorizontal: -Spacing.xxs, paddingVertical: Spacing.xs },
  cell: {
    width: `${100 / MORE_MENU_COLUMN_COUNT}%`,
    paddingHorizontal: Spacing.xxs,
    paddingBottom: Spacing.xs,
  },
  label: { fontWeight: '600', textAlign: 'center' },
})
