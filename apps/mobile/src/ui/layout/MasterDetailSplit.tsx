/*
 * Puts a list of fixed width beside its detail, or lets the list fill the row when the detail is
 * not visible. Both sides are told that they are split panes, the list even while it stands alone.
 */
import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { ContentDensityProvider } from '../density/ContentDensityProvider'
import { MASTER_DETAIL_MASTER_WIDTH } from '../density/density'
import { Colors } from '../tokens'

export interface MasterDetailSplitProps {
  readonly master: ReactNode
  readonly detail: ReactNode
  /**
   * False unmounts the detail, so state held inside it is lost. The list stays mounted and merely
   * changes its width.
   */
  readonly detailVisible?: boolean
  readonly masterWidth?: number
  readonly style?: StyleProp<ViewStyle>
  readonly testID?: string
}

export function MasterDetailSplit({
  master,
  detail,
  detailVisible = true,
  masterWidth = MASTER_DETAIL_MASTER_WIDTH,
  style,
  testID,
}: MasterDetailSplitProps) {
  const masterPane = [styles.master, { width: masterWidth, maxWidth: masterWidth }]
  return (
    <View testID={testID} style={[styles.split, style]}>
      <View style={detailVisible ? masterPane : styles.rest}>
        <ContentDensityProvider isSplitPane>{master}</ContentDensityProvider>
      </View>
      {detailVisible && (
        <View style={styles.rest}>
          <ContentDensityProvider isSplitPane>{detail}</ContentDensityProvider>
        </View>
      )}
    </View>
  )
}

/**
 * The master neither grows nor shrinks, so the detail takes up every change of width: with a
 * masterWidth of 360, a row of 1200 leaves it 840.
 */
const styles = StyleSheet.create({
  split: { flex: 1, flexDirection: 'row', minHeight: 0 },
  master: {
    flexGrow: 0,
    flexShrink: 0,
    minWidth: 0,
    borderRightWidth: StyleSheet.hairlineWidth,
    borderRightColor: Colors.border.light,
  },
  rest: { flex: 1, minWidth: 0 },
})
