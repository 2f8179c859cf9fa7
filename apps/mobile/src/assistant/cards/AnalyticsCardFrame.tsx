/*
 * Gives the assistant's cards one look: title, summary, the card's own content and footnote, in
 * that order, within a border. A summary or footnote that is absent is left out. The card for
 * malformed content uses the same frame with a fixed message as its summary.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { Colors, Spacing } from '../../ui/tokens'
import { ANALYTICS_CARD_FRAME_PADDING } from '../layoutMetrics'

export interface AnalyticsCardFrameProps {
  readonly title: string
  /**
   * Undefined is spelled out so that cards can pass an optional payload field straight on, also
   * under exactOptionalPropertyTypes.
   */
  readonly summary?: string | undefined
  readonly footnote?: string | undefined
  readonly children?: ReactNode
}

/** What all cards of the assistant stand in. */
export function AnalyticsCardFrame({
  title,
  summary,
  footnote,
  children,
}: AnalyticsCardFrameProps) {
  return (
    <View style={styles.card}>
      <AppText role="title" style={styles.title}>
        {title}
      </AppText>
      {summary && (
        <AppText role="body" style={styles.summary}>
          {summary}
        </AppText>
      )}
      {children}
      {footnote && (
        <AppText role="meta" style={styles.footnote}>
          {footnote}
        </AppText>
      )}
    </View>
  )
}

/** In place of a card that can't be shown, so that the rest of the conversation can. */
export function MalformedAnalyticsCard({ title }: { readonly title: string }) {
  // Needs nothing but the title, so it can be drawn whatever the payload looks like.
  return <AnalyticsCardFrame title={title} summary="这张分析卡片格式异常，请重新提问。" />
}

const styles = StyleSheet.create({
  card: {
    gap: Spacing.sm,
    padding: ANALYTICS_CARD_FRAME_PADDING,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: Colors.border.light,
    borderRadius: 14,
    backgroundColor: Colors.surface.primary,
  },
  title: { fontWeight: '600' },
  summary: { color: Colors.text.secondary },
  footnote: { marginTop: Spacing.xs, color: Colors.text.tertiary },
})
