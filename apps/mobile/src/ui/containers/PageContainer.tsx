/*
 * Gives a page its background, its safe area and the dark text of the status bar. The outer view
 * keeps clear of the screen's edges and the inner one holds the children, so the background also
 * fills the insets. Which edges count depends on how the detail is presented, unless the caller
 * names them.
 */
import type { ReactNode } from 'react'
import { StatusBar, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { type Edge, SafeAreaView } from 'react-native-safe-area-context'
import { useDetailPresentation } from '../layout/DetailPresentationProvider'
import { detailPageEdges } from '../layout/masterDetail'
import { Colors, Spacing } from '../tokens'

export const APP_SCREEN_BACKGROUND_COLOR = Colors.background.tertiary

export interface PageContainerProps {
  readonly children?: ReactNode
  readonly style?: StyleProp<ViewStyle>
  readonly contentContainerStyle?: StyleProp<ViewStyle>
  /**
   * Replaces the computed edges altogether, and `hasFooterActions` then has no effect. An empty
   * list counts as given and means no insets.
   */
  readonly edges?: readonly Edge[] | undefined
  readonly testID?: string
  /** The footer keeps clear of the system's buttons by itself. */
  readonly hasFooterActions?: boolean
  readonly backgroundColor?: string
  readonly withPadding?: boolean
}

/** What every full screen and every detail stands in. */
export function PageContainer({
  children,
  style,
  contentContainerStyle,
  edges,
  testID = 'page-container-safe-area',
  hasFooterActions = false,
  backgroundColor = APP_SCREEN_BACKGROUND_COLOR,
  withPadding = false,
}: PageContainerProps) {
  const presentation = useDetailPresentation()
  return (
    <SafeAreaView
      testID={testID}
      edges={edges ?? detailPageEdges(presentation, hasFooterActions)}
      style={[styles.page, { backgroundColor }, style]}
    >
      <StatusBar barStyle="dark-content" />
      <View style={[styles.page, withPadding && styles.padded, contentContainerStyle]}>
        {children}
      </View>
    </SafeAreaView>
  )
}

/**
 * `page` is on both views: without it on the inner one the children couldn't fill the height.
 * `contentContainerStyle` comes after `padded` and can override it.
 */
const styles = StyleSheet.create({
  page: { flex: 1 },
  padded: { paddingHorizontal: Spacing.lg, paddingTop: Spacing.sm },
})
