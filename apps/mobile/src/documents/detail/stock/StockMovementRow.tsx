/*
 * Draws the two kinds of row in a stock history: a day heading, and a movement with its icon,
 * label, partner, time and quantity. The quantity is turned into a tone once, and that tone
 * decides the icon's colour, the well behind it, the colour of the number and the plus sign, so
 * these agree with one another. What the viewer may see of the number is left to
 * formatSensitiveInventory.
 */
import { formatCountedTextParts } from '@corvane/shared/catalog'
import { formatStockMovementLabel } from '@corvane/shared/ledger'
import { formatSensitiveInventory } from '@corvane/shared/records'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { ListItemCard } from '../../../ui/detail/ListItemCard'
import { heading } from '../../../ui/heading'
import { AppIcon } from '../../../ui/icons/AppIcon'
import type { RouteTarget } from '../../../ui/navigation/routes'
import { Colors, Radius, Spacing } from '../../../ui/tokens'
import {
  formatStockMovementTime,
  getMovementIcon,
  resolveStockMovementPartnerName,
  resolveStockMovementQuantityTone,
  type StockMovementTimelineItem,
} from './timeline'

/**
 * The label is also the tail of the testID, so a change to how days are worded changes the id that
 * tests look for.
 */
export function StockMovementDayHeader({ label }: { readonly label: string }) {
  return (
    <AppText role="label" {...heading(2)} testID={`stock-movement-day-${label}`} style={styles.day}>
      {label}
    </AppText>
  )
}

export interface StockMovementRowProps {
  readonly item: StockMovementTimelineItem
  readonly canViewSensitiveInventory: boolean
  /**
   * Without a handler the row is still drawn, but it gets no press action even if its item has a
   * target.
   */
  readonly onNavigate?: ((target: RouteTarget) => void) | undefined
}

export function StockMovementRow({
  item,
  canViewSensitiveInventory,
  onNavigate,
}: StockMovementRowProps) {
  const { movement, target } = item
  const { type, referenceType, quantity, operatedAt } = movement
  const tone = resolveStockMovementQuantityTone(quantity)
  // A tone is one of the keys of LOOKS, so a new tone needs its colours there before it can be
  // drawn.
  const { color, well } = LOOKS[tone]
  const partnerName = resolveStockMovementPartnerName(item)
  const time = formatStockMovementTime(operatedAt)
  // Only an inward movement gets a sign added here: tone in with the text 5 becomes +5. For the
  // other tones the text stays as formatCountedTextParts gives it. The sign is joined on before
  // the text goes to formatSensitiveInventory, so that call decides about the sign and the number
  // together.
  const pieces = `${tone === 'in' ? '+' : ''}${formatCountedTextParts(quantity).primary}`
  // onPress is a function only when there is both a target and a handler, and otherwise undefined
  // or another empty value. The time line is left out when the formatted time is empty, so the row
  // has no blank line.
  return (
    <ListItemCard
      activeOpacity={0.6}
      contentPaddingVertical={Spacing.md}
      onPress={target && onNavigate && (() => onNavigate(target))}
    >
      <View style={styles.row}>
        <View style={[styles.well, { backgroundColor: well }]}>
          <AppIcon name={getMovementIcon(type)} size={18} color={color} />
        </View>
        <View style={styles.words}>
          <AppText role="title" numberOfLines={1} style={styles.title}>
            {formatStockMovementLabel(type, referenceType)}
          </AppText>
          {partnerName && (
            <AppText role="body" numberOfLines={1} style={styles.partner}>
              {partnerName}
            </AppText>
          )}
          {time !== '' && (
            <AppText role="meta" numberOfLines={1} style={styles.time}>
              {time}
            </AppText>
          )}
        </View>
        <AppText role="numeric" style={[styles.quantity, { color }]}>
          {formatSensitiveInventory(pieces, canViewSensitiveInventory)}
        </AppText>
        {target && <AppIcon name="ChevronRight" size={16} color={Colors.text.tertiary} />}
      </View>
    </ListItemCard>
  )
}

/**
 * Standing below the component is fine: the constant is read when a row renders, and by then the
 * whole module has been evaluated.
 */
const LOOKS = {
  in: { color: Colors.success.main, well: Colors.success.light },
  out: { color: Colors.danger, well: Colors.error.light },
  zero: { color: Colors.text.primary, well: Colors.background.tertiary },
} as const

/**
 * Tabular digits have one width, so times and quantities line up from row to row. words takes the
 * width left over, which lets a long title be cut at one line while the quantity keeps its place.
 */
const styles = StyleSheet.create({
  day: {
    paddingHorizontal: Spacing.lg,
    paddingTop: Spacing.md,
    paddingBottom: Spacing.xs,
    color: Colors.text.tertiary,
    fontWeight: '600',
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: Spacing.xs },
  well: {
    width: 36,
    height: 36,
    alignItems: 'center',
    justifyContent: 'center',
    marginRight: Spacing.sm,
    borderRadius: Radius.round,
  },
  words: { flex: 1, minWidth: 0, gap: Spacing.xxs },
  title: { fontWeight: '600' },
  partner: { color: Colors.text.secondary },
  time: { color: Colors.text.tertiary, fontVariant: ['tabular-nums'] },
  quantity: { fontWeight: '700', fontVariant: ['tabular-nums'] },
})
