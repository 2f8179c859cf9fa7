/*
 * Draws one entry of a partner's statement, leaving out the parts that have nothing to say. The
 * view mode decides through buildVisibleImpacts which amount tiles appear. Apart from that, the
 * user's right to see purchase amounts and the type of the event decide whether amounts are
 * masked, both in the description and in the account tile. Small helpers draw the tiles, the pills
 * and the linked bill numbers.
 */
import type { PartnerStatementItem, PartnerStatementViewMode } from '@corvane/shared/ledger'
import { HIDDEN_AMOUNT } from '@corvane/shared/records'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { formatDate } from '../../ui/dates'
import { ListItemCard } from '../../ui/detail/ListItemCard'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import { buildVisibleImpacts, type ImpactTile } from './impacts'
import { hideAmounts, isPurchaseEvent, useHidesPurchaseAmounts } from './purchaseAmounts'

export interface PartnerStatementCardProps {
  readonly entry: PartnerStatementItem
  /**
   * Decides which tiles buildVisibleImpacts returns; 'all' when left out.
   */
  readonly viewMode?: PartnerStatementViewMode | undefined
  /**
   * Left out, the ListItemCard gets no press handler at all, instead of one that does nothing.
   */
  readonly onPress?: ((entry: PartnerStatementItem) => void) | undefined
}

/** One event of a partner's statement. */
export function PartnerStatementCard({
  entry,
  viewMode = 'all',
  onPress,
}: PartnerStatementCardProps) {
  const { badgeLabel, eventDate, settlementStatusLabel, description, eventNo, remark } = entry
  // The pill in the top row already says 已结, so a description of 已结清 right below would only repeat
  // it. Just this exact pair is dropped; a settled entry with another description keeps it.
  const saysTwice = settlementStatusLabel === '已结' && description === '已结清'
  const impacts = buildVisibleImpacts(entry, viewMode)
  // The hook comes first so that it runs on each render, whatever the event type. Both sides must
  // hold, so events that are not purchases keep their amounts even for a user who may not see
  // purchase amounts.
  const isHidden = useHidesPurchaseAmounts() && isPurchaseEvent(entry.eventType)
  // Masking happens in two places that must stay in step: hideAmounts works on the amounts within
  // the description, and the tile with the key 'account' gets HIDDEN_AMOUNT. Tiles with other keys
  // keep their values. The key is taken out of the spread because React wants it passed by itself
  // and does not hand it on to the component.
  return (
    <ListItemCard
      contentPaddingVertical={Spacing.md}
      onPress={onPress && (() => onPress(entry))}
      testID={`statement-${entry.id}`}
    >
      <View style={styles.content}>
        <View style={styles.topRow}>
          <View style={styles.badge}>
            <AppText role="label" style={styles.badgeText}>
              {badgeLabel}
            </AppText>
          </View>
          <AppText role="label" style={styles.date}>
            {formatDate(eventDate)}
          </AppText>
          <Pill>{settlementStatusLabel}</Pill>
        </View>
        {description !== '' && !saysTwice && (
          <AppText role="title" style={styles.description}>
            {isHidden ? hideAmounts(description) : description}
          </AppText>
        )}
        {eventNo.trim() !== '' && (
          <AppText role="label" style={styles.muted}>
            {eventNo}
          </AppText>
        )}
        {impacts.length > 0 && (
          <View style={styles.tiles}>
            {impacts.map(({ key, value, ...tile }) => (
              <Tile
                key={key}
                {...tile}
                value={isHidden && key === 'account' ? HIDDEN_AMOUNT : value}
              />
            ))}
          </View>
        )}
        <LinkedDocuments {...entry} />
        {remark && (
          <AppText role="label" style={styles.muted}>
            {remark}
          </AppText>
        )}
      </View>
    </ListItemCard>
  )
}

function LinkedDocuments({ linkedDocuments }: Pick<PartnerStatementItem, 'linkedDocuments'>) {
  // Without links the heading 关联单据 is left out too.
  if (linkedDocuments.length === 0) return null
  // Several links can carry the same bill number, and the numbers serve as React keys below, so
  // they must be unique. The Set keeps the first of each in its order: B2, B1, B2 becomes B2, B1.
  const billNos = [...new Set(linkedDocuments.map(({ billNo }) => billNo))]
  return (
    <View style={styles.links}>
      <AppText role="meta" style={styles.muted}>
        关联单据
      </AppText>
      {billNos.map((billNo) => (
        <Pill key={billNo}>{billNo}</Pill>
      ))}
    </View>
  )
}

/**
 * Takes all of an ImpactTile but the key, which React keeps for itself.
 */
function Tile({ label, value, tone }: Omit<ImpactTile, 'key'>) {
  return (
    <View style={styles.tile}>
      <AppText role="meta" style={styles.tileLabel}>
        {label}
      </AppText>
      <AppText role="body" style={[styles.tileValue, { color: TONE_COLORS[tone] }]}>
        {value}
      </AppText>
    </View>
  )
}

/**
 * Holds one line and never grows wider than its row, so a long bill number is cut off instead of
 * stretching the card.
 */
function Pill({ children }: { readonly children: string }) {
  return (
    <View style={styles.pill}>
      <AppText role="meta" numberOfLines={1} style={styles.pillText}>
        {children}
      </AppText>
    </View>
  )
}

/**
 * Tile looks its color up by tone, so a new tone of ImpactTile needs an entry here. The table may
 * stand below the components because it is read only when they render.
 */
const TONE_COLORS = {
  danger: Colors.danger,
  success: Colors.secondary.dark,
  neutral: Colors.text.primary,
} as const

/**
 * The date takes the free width of the top row and so pushes the status pill to the right edge.
 * Tiles are at least 96 wide and wrap onto a new line when they no longer fit.
 */
const styles = StyleSheet.create({
  content: { gap: 6 },
  topRow: { flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  badge: {
    paddingHorizontal: Spacing.sm,
    paddingVertical: Spacing.xxs,
    borderRadius: Radius.small,
    backgroundColor: Colors.primary.light,
  },
  badgeText: { color: Colors.primary.main, fontWeight: '600' },
  date: { flex: 1, color: Colors.text.secondary, fontVariant: ['tabular-nums'] },
  description: { fontWeight: '600' },
  muted: { color: Colors.text.secondary },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: Spacing.sm, marginTop: Spacing.xxs },
  tile: {
    minWidth: 96,
    gap: Spacing.xxs,
    paddingHorizontal: Spacing.md,
    paddingVertical: Spacing.sm,
    borderRadius: Radius.input,
    backgroundColor: Colors.background.secondary,
  },
  tileLabel: { color: Colors.text.secondary },
  tileValue: { fontWeight: '700', fontVariant: ['tabular-nums'] },
  links: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: Spacing.sm },
  pill: {
    maxWidth: '100%',
    paddingHorizontal: Spacing.sm,
    paddingVertical: Spacing.xxs,
    borderRadius: Radius.round,
    backgroundColor: Colors.background.secondary,
  },
  pillText: { color: Colors.text.secondary, fontWeight: '600' },
})
