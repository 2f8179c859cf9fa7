/*
 * Shows figures in two forms, and a payload may hold both: single metrics as a label and a value
 * on one line, and groups that set current figures against a baseline. Each compared figure gets a
 * DataCard of its own with DetailRows inside. The tone colours the current value and the change,
 * while the baseline keeps the default colour.
 */
import type { MetricsCardPayload } from '@corvane/shared/ai'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { Colors, Spacing } from '../../ui/tokens'
import { AnalyticsCardFrame } from './AnalyticsCardFrame'
import { toneColor } from './cardTone'
import { DataCard, DetailRow } from './MobileDataCardList'
import type { ShownCard } from './shownCard'

/** Figures, alone or beside those of another time. */
export function MetricsCard({ card: { title, payload } }: ShownCard<MetricsCardPayload>) {
  const { summary, footnote, metrics = [], groups = [] } = payload
  // With the labels '上月' and '本月', a baseline of 80 and a current value of 100 give the rows '上月
  // 80' and '本月 100'. The change is printed as it arrives, not worked out from the two.
  return (
    <AnalyticsCardFrame title={title} summary={summary} footnote={footnote}>
      {metrics.map(({ label, value, tone }) => (
        <View key={label} style={styles.metric}>
          <AppText role="body" style={styles.label}>
            {label}
          </AppText>
          <AppText role="body" style={[styles.value, { color: toneColor(tone) }]}>
            {value}
          </AppText>
        </View>
      ))}
      {groups.map(({ baselineLabel, currentLabel, metrics: compared }) => (
        <View key={`${baselineLabel} ${currentLabel}`} style={styles.group}>
          {compared.map(({ label, baseline, current, deltaPercent, tone }) => (
            <DataCard key={label} title={label}>
              <DetailRow label={baselineLabel} value={String(baseline)} />
              <DetailRow label={currentLabel} value={String(current)} color={toneColor(tone)} />
              {deltaPercent && (
                <DetailRow label="变化" value={deltaPercent} color={toneColor(tone)} />
              )}
            </DataCard>
          ))}
        </View>
      ))}
    </AnalyticsCardFrame>
  )
}

/**
 * Tabular figures are equally wide, so the digits of values line up from one row to the next.
 */
const styles = StyleSheet.create({
  metric: { flexDirection: 'row', justifyContent: 'space-between', gap: 12 },
  label: { flex: 1, color: Colors.text.secondary },
  value: { fontWeight: '600', fontVariant: ['tabular-nums'] },
  group: { gap: Spacing.sm, marginTop: Spacing.xs },
})
