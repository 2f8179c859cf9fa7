/*
 * Shows content as it is when its minimum width fits the card, and otherwise in a sideways
 * scroller with a hint beneath it. The width to compare with comes from the chat's layout metrics.
 */
import { type ReactNode, useRef } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { Colors } from '../../ui/tokens'
import { useAnalyticsChatLayoutMetrics } from '../useAnalyticsLayout'

export interface AnalyticsCardViewportProps {
  readonly contentMinWidth: number
  /** What runs in time opens at its newest. */
  readonly opensAtEnd: boolean
  readonly children: ReactNode
}

/** Lets what is wider than its card scroll sideways. */
export function AnalyticsCardViewport({
  contentMinWidth,
  opensAtEnd,
  children,
}: AnalyticsCardViewportProps) {
  const scrollView = useRef<ScrollView>(null)
  const { inlineCardContentWidth } = useAnalyticsChatLayoutMetrics()
  // Equal widths still fit: content of 300 in a card of 300 does not scroll.
  if (contentMinWidth <= inlineCardContentWidth) {
    return <View testID="analytics-card-viewport">{children}</View>
  }
  return (
    <View testID="analytics-card-viewport-scrollable">
      <ScrollView
        ref={scrollView}
        horizontal
        nestedScrollEnabled
        directionalLockEnabled
        accessibilityLabel={HINT}
        testID="analytics-card-viewport"
        onContentSizeChange={() => {
          // Waits for the content's size, since the end is not known before it is laid out, and
          // runs again whenever that size changes. Without animation the content doesn't visibly
          // slide there.
          if (opensAtEnd) scrollView.current?.scrollToEnd({ animated: false })
        }}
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
