/*
 * Draws the title of a report list, an optional hint below it and a chip with the current order.
 * The chosen order is held by the caller: a press only gives the key of the next one to onSort,
 * and the chip changes when that comes back as sort.
 */
import { StyleSheet, View } from 'react-native'
import { AppText } from '../ui/AppText'
import { TouchArea } from '../ui/containers/TouchArea'
import { thumbSlop } from '../ui/containers/thumbSlop'
import { useChromeSize } from '../ui/density/useDensityTokens'
import { heading } from '../ui/heading'
import { AppIcon } from '../ui/icons/AppIcon'
import { Colors, Radius, Spacing } from '../ui/tokens'

export interface SortOption<Sort extends string> {
  readonly key: Sort
  readonly label: string
}

export interface SortableListHeaderProps<Sort extends string> {
  readonly title: string
  /** What the figures below leave out. */
  readonly hint?: string | undefined
  /** A single one is no choice and isn't shown. */
  readonly sorts?: readonly SortOption<Sort>[] | undefined
  /**
   * Has to be the key of one of the sorts, or the chip isn't shown.
   */
  readonly sort?: Sort | undefined
  readonly onSort?: ((sort: Sort) => void) | undefined
}

/** Heads a list of a report. The chip at the right walks through the orders in which it can stand. */
export function SortableListHeader<Sort extends string>({
  title,
  hint,
  sorts = [],
  sort,
  onSort,
}: SortableListHeaderProps<Sort>) {
  // The chip's hitSlop is worked out from this height too, so the two change together.
  const minHeight = useChromeSize(32)
  // -1 when sort is missing or unknown: current is then undefined and the chip stays away, even
  // though next would be the first order.
  const position = sorts.findIndex(({ key }) => key === sort)
  const current = sorts[position]
  // Wraps round: of three, position 2 gives 3 % 3 = 0, the first again. A single one is its own
  // next, hence the test next !== current below; with none the index is NaN and next is undefined.
  const next = sorts[(position + 1) % sorts.length]
  return (
    <View style={styles.header}>
      <View style={styles.row}>
        <AppText role="title" {...heading(2)} style={styles.title}>
          {title}
        </AppText>
        {current && next && next !== current && (
          <TouchArea
            accessibilityLabel={`${current.label}，点击切换为${next.label}`}
            hitSlop={thumbSlop(minHeight)}
            onPress={() => onSort?.(next.key)}
            style={[styles.chip, { minHeight }]}
          >
            <AppText role="label" style={styles.sort}>
              {current.label}
            </AppText>
            <AppIcon name="ArrowUpDown" size={14} color={Colors.primary.main} />
          </TouchArea>
        )}
      </View>
      {hint && (
        <AppText role="meta" style={styles.hint}>
          {hint}
        </AppText>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  header: {
    gap: Spacing.xs,
    marginHorizontal: Spacing.lg,
    marginTop: Spacing.md,
    marginBottom: Spacing.xs,
  },
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  title: { fontWeight: '600' },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.xs,
    paddingHorizontal: Spacing.md,
    borderRadius: Radius.round,
    backgroundColor: Colors.primary.light,
  },
  sort: { color: Colors.primary.main, fontWeight: '600' },
  hint: { color: Colors.text.secondary },
})
