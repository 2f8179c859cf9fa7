/*
 * Draws the three forms of a list payload, told apart by its variant. Rows go to TableCard, which
 * normalizes and checks them before they reach the data cards; ranked items and a single document
 * are drawn straight into the frame. Columns for product axes get their labels from the settings
 * on the way.
 */
import {
  isRenderableListRowsPayload,
  type ListCardPayload,
  normalizeListRowsPayload,
  remapAnalyticsAxisColumns,
} from '@corvane/shared/ai'
import { StyleSheet, View } from 'react-native'
import { useSpecAxisLabels } from '../../services/settings/specAxisLabels'
import { AppText } from '../../ui/AppText'
import { Colors, Spacing } from '../../ui/tokens'
import { AnalyticsCardFrame } from './AnalyticsCardFrame'
import { MobileDataCardList } from './MobileDataCardList'
import type { ShownCard } from './shownCard'

/**
 * Picks the member of the payload union that has this variant, so that each part below sees only
 * its own fields, such as items for 'ranked'.
 */
type Variant<Name extends ListCardPayload['variant']> = Extract<
  ListCardPayload,
  { readonly variant: Name }
>

/** A table, a ranking or one document. */
export function ListCard({ card: { title, payload } }: ShownCard<ListCardPayload>) {
  // Goes first because rows need their own summary and a hook, which may not be called behind a
  // condition. After it, the payload can only be ranked or a document.
  if (payload.variant === 'rows') return <TableCard title={title} payload={payload} />
  return (
    <AnalyticsCardFrame title={title} summary={payload.summary} footnote={payload.footnote}>
      {payload.variant === 'ranked' ? (
        payload.items.map((item) => <RankedItem key={item.id} {...item} />)
      ) : (
        <DocumentSummary {...payload} />
      )}
    </AnalyticsCardFrame>
  )
}

function TableCard({
  title,
  payload,
}: {
  readonly title: string
  readonly payload: Variant<'rows'>
}) {
  const axes = useSpecAxisLabels()
  const { columns = [], rows = [] } = normalizeListRowsPayload(payload)
  // Tests the payload as it came, not its normalized form. If it fails, the table is left out but
  // the frame stays.
  const isShown = isRenderableListRowsPayload(payload)
  // A summary of spaces counts as missing: it trims to an empty string, which || passes over and
  // ?? would keep. The message about the format then appears only if the table can't be shown
  // either.
  return (
    <AnalyticsCardFrame
      title={title}
      summary={payload.summary?.trim() || (isShown ? undefined : '表格数据格式异常，请重新提问。')}
      footnote={payload.footnote}
    >
      {isShown && (
        <MobileDataCardList columns={remapAnalyticsAxisColumns(columns, axes)} rows={rows} />
      )}
    </AnalyticsCardFrame>
  )
}

function RankedItem({
  title,
  subtitle,
  metric,
  trailing,
  severity,
}: Variant<'ranked'>['items'][number]) {
  // One figure fits at the end of the row: metric is preferred, and trailing is used where metric
  // is null or undefined.
  const end = metric ?? trailing
  return (
    <View style={styles.item}>
      <View style={[styles.dot, { backgroundColor: severityColor(severity) }]} />
      <View style={styles.text}>
        <AppText role="body" style={styles.strong}>
          {title}
        </AppText>
        {subtitle && (
          <AppText role="meta" style={styles.muted}>
            {subtitle}
          </AppText>
        )}
      </View>
      {end && (
        <AppText role="meta" style={styles.strong}>
          {end}
        </AppText>
      )}
    </View>
  )
}

/**
 * All but the bill number may be missing and is then left out. A label '合计' with the amount '¥88'
 * reads '合计 ¥88'; without an amount the label isn't shown either.
 */
function DocumentSummary({
  billNo,
  billDate,
  partnerName,
  amountLabel,
  amount,
  details = [],
}: Variant<'document'>) {
  return (
    <>
      <View style={styles.heading}>
        <AppText role="body" style={styles.billNo}>
          {billNo}
        </AppText>
        {billDate && (
          <AppText role="body" style={styles.muted}>
            {billDate}
          </AppText>
        )}
      </View>
      {partnerName && (
        <AppText role="body" style={styles.muted}>
          {partnerName}
        </AppText>
      )}
      {amount && (
        <AppText role="title" style={styles.amount}>
          {amountLabel ? `${amountLabel} ${amount}` : amount}
        </AppText>
      )}
      {details.map((detail) => (
        <AppText key={detail} role="body" style={styles.muted}>
          {detail}
        </AppText>
      ))}
    </>
  )
}

/**
 * A missing or unknown severity gets the primary colour, so each item has a visible dot.
 */
function severityColor(severity: string | undefined): string {
  if (severity === 'critical') return Colors.error.main
  return severity === 'warning' ? Colors.warning.main : Colors.primary.main
}

const styles = StyleSheet.create({
  item: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingVertical: Spacing.sm,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: Colors.border.hairlineMuted,
  },
  dot: { width: 8, height: 8, borderRadius: 4 },
  text: { flex: 1 },
  strong: { fontWeight: '600', color: Colors.text.primary },
  muted: { color: Colors.text.secondary },
  heading: { flexDirection: 'row', justifyContent: 'space-between', gap: Spacing.sm },
  billNo: { fontWeight: '700' },
  amount: { color: Colors.primary.main },
})
