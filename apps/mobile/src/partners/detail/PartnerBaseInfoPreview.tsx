/*
 * Shows a partner's basic details in a card that folds. The header toggles between the two states;
 * the primary field stays visible in both, and the other fields appear beneath it when unfolded.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { TouchArea } from '../../ui/containers/TouchArea'
import { DetailCard } from '../../ui/detail/DetailCard'
import { DetailInfoRow } from '../../ui/detail/DetailInfoRow'
import { heading } from '../../ui/heading'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors, Spacing } from '../../ui/tokens'

export interface InfoField {
  readonly label: string
  readonly value: string | number | null | undefined
}

export interface PartnerBaseInfoPreviewProps {
  /**
   * Unlike the other fields it keeps its row when empty and then shows "-", as happens for the
   * walk-in customer, whose phone is passed as ''.
   */
  readonly primaryField: InfoField
  /** Those without a value are left out. */
  readonly fields: readonly InfoField[]
  /**
   * Read on the first render alone, as the initial state. A later change of this prop neither
   * folds nor unfolds the card.
   */
  readonly defaultExpanded?: boolean | undefined
}

export function PartnerBaseInfoPreview({
  primaryField,
  fields,
  defaultExpanded = false,
}: PartnerBaseInfoPreviewProps) {
  const [expanded, setExpanded] = useState(defaultExpanded)
  // Values become trimmed text before the empty ones are dropped: null, undefined and "  " all end
  // as '' and go, while the number 0 becomes "0" and stays.
  const known = fields
    .map(({ label, value }) => ({ label, value: String(value ?? '').trim() }))
    .filter(({ value }) => value !== '')
  return (
    <DetailCard>
      <TouchArea
        aria-expanded={expanded}
        hitSlop={HIT_SLOP}
        onPress={() => setExpanded(!expanded)}
        style={styles.header}
      >
        <AppText role="title" {...heading(2)} style={styles.title}>
          基本信息
        </AppText>
        <AppText role="label" style={styles.toggle}>
          {expanded ? '收起' : '展开'}
        </AppText>
        <AppIcon
          name={expanded ? 'chevron-up' : 'chevron-down'}
          size={18}
          color={Colors.text.tertiary}
        />
      </TouchArea>
      <DetailInfoRow label={primaryField.label} value={String(primaryField.value || '-')} />
      {expanded &&
        known.map(({ label, value }) => (
          <View key={label}>
            <View style={styles.divider} />
            <DetailInfoRow label={label} value={value} valueNumberOfLines={3} />
          </View>
        ))}
    </DetailCard>
  )
}

/**
 * Widens the touch area beyond the header. At its minimum height of 28, the 10 above and 6 below
 * make 44.
 */
const HIT_SLOP = { top: 10, bottom: 6, left: 16, right: 16 } as const

const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'center', gap: Spacing.xs, minHeight: 28 },
  title: { flex: 1, fontWeight: '600' },
  toggle: { color: Colors.text.secondary },
  divider: { height: StyleSheet.hairlineWidth, backgroundColor: Colors.border.light },
})
