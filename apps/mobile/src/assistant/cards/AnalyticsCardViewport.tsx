import type { ReactNode } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { Colors } from '../../ui/tokens'
import { useAnalyticsChatLayoutMetrics } from '../useAnalyticsLayout'

export interface AnalyticsCardViewportProps {
  readonly contentMinWidth: number
  readonly children: ReactNode
}

/** Lets what is wider than its card scroll sideways. */
export function AnalyticsCardViewport({ contentMinWidth, children }: AnalyticsCardViewportProps) {
  const { inlineCardContentWidth } = useAnalyticsChatLayoutMetrics()
  if (contentMinWidth <= inlineCardContentWidth) {
    return <View testID="analytics-card-viewport">{children}</View>
  }
  return (
    <View testID="analytics-card-viewport-scrollable">
      <ScrollView
        horizontal
        nestedScrollEnabled
        directionalLockEnabled
        accessibilityLabel={HINT}
        testID="analytics-card-viewport"
        contentContainerStyle={[styles.content, { minWidth: contentMinWidth }]}
      >
        {children}
      </ScrollView>
      <AppText role="meta" style={styles.hint}>
        {HINT}
      </AppText>
    </View>
  )
}

const HINT = '左右滑动查看完整数据'

const styles = StyleSheet.create({
  content: { paddingRight: 4 },
  hint: { marginTop: 6, color: Colors.text.tertiary },
})
