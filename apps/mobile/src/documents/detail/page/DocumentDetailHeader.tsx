/*
 * Draws the top card of a document's page: subject and status, the main figure, a row of smaller
 * figures, further details, and a last block with date, operator and number. Whether the document
 * is voided is worked out once, and the colours of the subject and the figures follow from it.
 * Blocks without content are left out, except for the last, which always has the date. Further
 * details may open something when pressed; pressing the number copies it.
 */
import { isDocumentTerminalCancelled } from '@corvane/shared/ledger'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { showAlert } from '../../../platform/alert'
import { copyText } from '../../../platform/clipboard'
import { AppText } from '../../../ui/AppText'
import { OrderStatusBadge } from '../../../ui/business/OrderStatus'
import { PartnerName } from '../../../ui/business/PartnerName'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { formatDateTime } from '../../../ui/dates'
import { useScaledCompactFontPair } from '../../../ui/density/useDensityTokens'
import { DetailCard } from '../../../ui/detail/DetailCard'
import { heading } from '../../../ui/heading'
import { FittingText } from '../../../ui/text/FittingText'
import { Colors, Radius, Spacing } from '../../../ui/tokens'
import { Typography } from '../../../ui/typography'
import { clampSecondaryMetrics, type HeaderMetric, type HeaderMetrics } from './metrics'

/**
 * The figures come from `HeaderMetrics`. Labels serve as React keys, so they must differ among the
 * secondary figures and among the extras.
 */
export interface DocumentDetailHeaderProps extends HeaderMetrics {
  /** Whom or what the document is about: a customer, a supplier, one shop or two. */
  readonly subject: string
  /**
   * Passed on to the subject's name, which then gets one line instead of two.
   */
  readonly partnerDeleted?: boolean | undefined
  /**
   * May be missing, as financial documents carry no status of their own; the badge then depends on
   * whether the document is voided.
   */
  readonly status?: string | null | undefined
  readonly cancelledAt?: Date | null | undefined
  /**
   * Without a number the copy button is left out, while date and operator stay.
   */
  readonly billNo: string | null | undefined
  readonly billDate: Date
  /**
   * Joined to the date by a dot. If it is missing or empty, the date stands alone, without a
   * separator.
   */
  readonly operatorName?: string | undefined
  /** The button that voids the document, where there is no title bar for it. */
  readonly headerAction?: ReactNode
  readonly testID?: string | undefined
}

export function DocumentDetailHeader({
  subject,
  partnerDeleted,
  status,
  cancelledAt,
  outcome,
  secondary,
  extras,
  billNo,
  billDate,
  operatorName,
  headerAction,
  testID = 'document-detail-header',
}: DocumentDetailHeaderProps) {
  // Status and cancellation date are judged together by the shared rule, the same one that
  // `useDocumentRights` uses to withhold voiding.
  const isVoided = isDocumentTerminalCancelled({ status, cancelledAt })
  // A given status wins, even for a voided document. With none, a voided document gets the
  // "cancelled" badge and one in force gets no badge.
  const shownStatus = status || (isVoided ? 'cancelled' : undefined)
  // The default argument lets the subject, which is no metric, ask for a colour too. Voiding
  // overrides a metric's own colour: a red outcome turns tertiary, while in force it stays red and
  // a metric without a colour gets the primary one.
  const colorOf = ({ color = Colors.text.primary }: Pick<HeaderMetric, 'color'> = {}) =>
    isVoided ? VOIDED_COLOR : color
  // Bounds for the main figure, scaled together: it starts from the `displaySmall` size and may
  // shrink towards the scaled 14 before it wraps.
  const fonts = useScaledCompactFontPair(Typography.displaySmall.fontSize, 14)
  // The limited list, not `secondary`, decides whether the row appears, so no empty box is drawn.
  // The figures share the width equally, with a dividing line before each but the first.
  const figures = clampSecondaryMetrics(secondary)
  return (
    <DetailCard>
      <View testID={testID}>
        <View style={styles.subjectRow}>
          <View {...heading(2)} style={styles.subject}>
            <PartnerName
              testID="document-detail-subject"
              name={subject}
              deleted={partnerDeleted}
              numberOfLines={partnerDeleted ? 1 : 2}
              style={{ color: colorOf(), fontWeight: '600' }}
            />
          </View>
          {shownStatus && (
            <OrderStatusBadge
              size="small"
              status={shownStatus}
              cancelledAt={cancelledAt}
              style={styles.status}
            />
          )}
          {headerAction}
        </View>
        <View testID="document-detail-outcome" style={styles.outcome}>
          <AppText role="formLabel" style={styles.label}>
            {outcome.label}
          </AppText>
          <View style={styles.outcomeValue}>
            <FittingText
              maxFontSize={fonts.max}
              minFontSize={fonts.min}
              adjustsFontSizeToFit
              allowWrapOnTruncation
              style={[styles.outcomeText, { color: colorOf(outcome) }]}
            >
              {outcome.value}
            </FittingText>
          </View>
        </View>
        {figures.length > 0 && (
          <View testID="document-detail-secondary" style={styles.figures}>
            {figures.map((figure, index) => (
              <View key={figure.label} style={[styles.figure, index > 0 && styles.nextFigure]}>
                <AppText role="meta" numberOfLines={1} style={styles.label}>
                  {figure.label}
                </AppText>
                <AppText
                  role="numeric"
                  numberOfLines={1}
                  style={[styles.figureValue, { color: colorOf(figure) }]}
                >
                  {figure.value}
                </AppText>
              </View>
            ))}
          </View>
        )}
        {extras.length > 0 && (
          <View testID="document-detail-extras" style={styles.block}>
            {extras.map((extra) => (
              <Extra key={extra.label} {...extra} />
            ))}
          </View>
        )}
        <View testID="document-detail-footnote" style={styles.block}>
          <AppText role="meta" numberOfLines={1} style={styles.label}>
            {[formatDateTime(billDate), operatorName].filter(Boolean).join(' · ')}
          </AppText>
          {billNo && <BillNo billNo={billNo} />}
        </View>
      </View>
    </DetailCard>
  )
}

/**
 * The content is built once for both forms, so a detail that can be opened differs in its link
 * colour and its touch area, not in its layout.
 */
function Extra({ label, value, open }: HeaderMetric) {
  const content = (
    <>
      <AppText role="body" style={styles.extraLabel}>
        {label}
      </AppText>
      <AppText role="body" numberOfLines={1} style={[styles.extraValue, open && styles.link]}>
        {value}
      </AppText>
    </>
  )
  // Without `open` it is a plain view, so that nothing presents itself as a button that does
  // nothing.
  if (!open) return <View style={styles.extra}>{content}</View>
  return (
    <TouchArea
      accessibilityLabel={`${label} ${value}`}
      hitSlop={HIT_SLOP}
      onPress={open}
      style={styles.extra}
    >
      {content}
    </TouchArea>
  )
}

/**
 * Shows the number as text that copies itself when pressed. The label for screen readers names the
 * action, since the visible text is the bare number.
 */
function BillNo({ billNo }: { readonly billNo: string }) {
  const copy = async () => {
    // The confirmation appears only if copying succeeded; otherwise the press ends without a
    // message.
    if (!(await copyText(billNo))) return
    await showAlert({ title: '已复制', message: '单号已复制到剪贴板' })
  }
  return (
    <TouchArea
      testID="document-detail-bill-no"
      accessibilityLabel={`复制单号 ${billNo}`}
      hitSlop={HIT_SLOP}
      onPress={copy}
      style={styles.billNo}
    >
      <AppText role="meta" style={styles.billNoText}>
        {billNo}
      </AppText>
    </TouchArea>
  )
}

/** What no longer counts steps back, but stays readable. */
const VOIDED_COLOR = Colors.text.tertiary
/**
 * Widens the touch area of the small text lines by 8 on each side without changing the layout.
 */
const HIT_SLOP = { top: 8, bottom: 8, left: 8, right: 8 } as const

/**
 * Declared below the components because they read it only when they render, after the module has
 * run. In an extra the label keeps its width and the value shrinks, so a long value is cut off
 * rather than its label. `flex-start` keeps the touch area of the number as narrow as its text,
 * and tabular digits keep figures from shifting when they change.
 */
const styles = StyleSheet.create({
  subjectRow: { flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  subject: { flex: 1, minWidth: 0 },
  status: { alignSelf: 'center' },
  label: { color: Colors.text.tertiary },
  outcome: { marginTop: Spacing.md, gap: Spacing.xxs },
  outcomeValue: { flexDirection: 'row' },
  outcomeText: { ...Typography.displaySmall, fontVariant: ['tabular-nums'] },
  figures: {
    flexDirection: 'row',
    marginTop: Spacing.md,
    paddingVertical: Spacing.sm,
    borderRadius: Radius.item,
    backgroundColor: Colors.background.tertiary,
  },
  figure: { flex: 1, minWidth: 0, gap: Spacing.xxs, paddingHorizontal: Spacing.md },
  nextFigure: { borderLeftWidth: StyleSheet.hairlineWidth, borderLeftColor: Colors.border.light },
  figureValue: { fontWeight: '600', fontVariant: ['tabular-nums'] },
  block: {
    gap: Spacing.xs,
    marginTop: Spacing.md,
    paddingTop: Spacing.md,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: Colors.border.light,
  },
  extra: { flexDirection: 'row', justifyContent: 'space-between', gap: Spacing.md },
  extraLabel: { flexShrink: 0, color: Colors.text.secondary },
  extraValue: { flexShrink: 1, fontWeight: '600', textAlign: 'right' },
  link: { color: Colors.primary.main },
  billNo: { alignSelf: 'flex-start' },
  billNoText: { color: Colors.text.secondary, fontWeight: '500', fontVariant: ['tabular-nums'] },
})
