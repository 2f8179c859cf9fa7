/*
 * Shows conclusions in the common frame, followed by recommendations, caveats and the number of
 * cards they draw on. Each part is turned into lines of text for Section, which draws nothing when
 * it gets no lines, so an answer without caveats has no empty heading.
 */
import type { InsightCardPayload } from '@corvane/shared/ai'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { Colors, Spacing } from '../../ui/tokens'
import { AnalyticsCardFrame } from './AnalyticsCardFrame'
import type { ShownCard } from './shownCard'

/** What the assistant makes of the figures. */
export function InsightCard({ card: { title, payload } }: ShownCard<InsightCardPayload>) {
  // Lists that are left out become empty here, so the code below can map and count them without
  // further tests.
  const {
    summary,
    footnote,
    recommendations = [],
    caveats = [],
    evidenceArtifactIds = [],
  } = payload
  // The ids are only counted: three of them give a single line that starts with 3.
  const evidence =
    evidenceArtifactIds.length > 0 ? [`${evidenceArtifactIds.length} 张卡片已纳入摘要`] : []
  return (
    <AnalyticsCardFrame title={title} summary={summary} footnote={footnote}>
      <Section title="建议" lines={recommendations.map(bulleted)} color={Colors.text.primary} />
      <Section title="注意" lines={caveats.map(bulleted)} />
      <Section title="关联分析" lines={evidence} />
    </AnalyticsCardFrame>
  )
}

function Section({
  title,
  lines,
  color = Colors.text.secondary,
}: {
  readonly title: string
  readonly lines: readonly string[]
  readonly color?: string | undefined
}) {
  if (lines.length === 0) return null
  return (
    <View style={styles.section}>
      <AppText role="meta" style={styles.title}>
        {title}
      </AppText>
      {lines.map((line) => (
        <AppText key={line} role="body" style={{ color }}>
          {line}
        </AppText>
      ))}
    </View>
  )
}

function bulleted(text: string): string {
  return `• ${text}`
}

const styles = StyleSheet.create({
  section: { gap: Spacing.xs },
  title: { color: Colors.text.secondary, fontWeight: '600' },
})
