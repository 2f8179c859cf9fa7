/*
 * Lists a report's rows and, when there are none, tells why. An error gives the failure view with
 * its retry, an answer still awaited a spinner, and an answer without rows the icon and text of
 * the caller. A header scrolls with the rows and stays when they are missing. The side padding
 * follows the measured width of the list.
 */
import type { ReactElement } from 'react'
import { useMemo, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { AppText } from '../ui/AppText'
import { useLayoutDimensions } from '../ui/density/LayoutProvider'
import { AppIcon } from '../ui/icons/AppIcon'
import { columnPadding } from '../ui/layout/contentColumn'
import { AppFlashList, KEEPS_FIGURES_IN_SIGHT } from '../ui/lists/AppFlashList'
import { Colors, Spacing } from '../ui/tokens'
import { ReportFailed } from './ReportFailed'
import type { ReportAnswer } from './useReport'

export interface ReportListProps<Row> {
  readonly rows: ReportAnswer<readonly Row[]>
  /**
   * Has to be unique and stay with its row, since the list tells the rows apart by it.
   */
  readonly keyOf: (row: Row) => string
  readonly renderRow: (row: Row, index: number) => ReactElement
  readonly emptyIcon: string
  readonly emptyText: string
  readonly header?: ReactElement | undefined
  readonly onEndReached?: (() => void) | undefined
  /** What the rows are drawn with beside their data. */
  readonly extraData?: unknown
}

/** The rows behind a report's figures, which scroll with them. */
export function ReportList<Row>({
  rows: { data, error, retry },
  keyOf,
  renderRow,
  emptyIcon,
  emptyText,
  header,
  onEndReached,
  extraData,
}: ReportListProps<Row>) {
  const { width: windowWidth } = useLayoutDimensions()
  // The window's width serves the first draw; onLayout then puts in the list's own, which is
  // smaller where something stands beside it.
  const [width, setWidth] = useState(windowWidth)
  const isHeaded = header !== undefined
  // Kept between renders, so the list gets a new style only when the width or the presence of a
  // header changes. columnPadding comes last and would win over a padding of the same name.
  const contentStyle = useMemo(
    () => ({
      paddingTop: isHeaded ? 0 : Spacing.sm,
      paddingBottom: Spacing.huge,
      ...columnPadding({}, width),
    }),
    [width, isHeaded],
  )
  return (
    <View style={styles.list} onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}>
      <AppFlashList
        {...KEEPS_FIGURES_IN_SIGHT}
        data={data ?? []}
        keyExtractor={keyOf}
        renderItem={({ item, index }) => renderRow(item, index)}
        estimatedItemSize={115}
        extraData={extraData}
        contentContainerStyle={contentStyle}
        ListHeaderComponent={header}
        onEndReached={onEndReached}
        ListEmptyComponent={
          <View style={styles.vacant}>
            {error && <ReportFailed error={error} onRetry={retry} />}
            {!error && !data && (
              <ActivityIndicator aria-label="加载中" color={Colors.primary.main} />
            )}
            {data && (
              <>
                <AppIcon name={emptyIcon} size={48} color={Colors.text.disabled} />
                <AppText role="body" style={styles.muted}>
                  {emptyText}
                </AppText>
              </>
            )}
          </View>
        }
      />
    </View>
  )
}

const styles = StyleSheet.create({
  list: { flex: 1 },
  vacant: {
    minHeight: 180,
    alignItems: 'center',
    justifyContent: 'center',
    gap: Spacing.md,
    padding: Spacing.xl,
  },
  muted: { color: Colors.text.secondary, textAlign: 'center' },
})
