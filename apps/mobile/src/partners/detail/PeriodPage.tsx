/*
 * Provides the common frame for the lists behind a partner's figures: a header with name, days and
 * count, an optional search box, and the rows below. It is generic over the row, so the caller
 * says how a row is keyed, drawn and counted. It reads nothing itself; rows and the failed flag
 * tell it whether to show the list, the loading state, a retry or the empty title.
 */
import type { ReactElement, ReactNode } from 'react'
import { useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { EmptyState } from '../../ui/business/EmptyState'
import type { DateRange } from '../../ui/calendar/datePresets'
import { PageContainer } from '../../ui/containers/PageContainer'
import { formatDate } from '../../ui/dates'
import { FlashListStickyLayout } from '../../ui/entry/FlashListStickyLayout'
import { FLASH_LIST_BASELINE } from '../../ui/lists/AppFlashList'
import type { ListHandle } from '../../ui/lists/listHandle'
import { NoRows } from '../../ui/lists/NoRows'
import { Colors, Spacing } from '../../ui/tokens'

export interface PeriodPageProps<Row> {
  readonly partnerName: string
  readonly range: DateRange
  /** Undefined until they are read. */
  readonly rows: readonly Row[] | undefined
  /**
   * Becomes the key of the list item, so it must be unique among the rows and stay the same for
   * the same row.
   */
  readonly keyOf: (row: Row) => string
  readonly renderRow: (row: Row) => ReactElement
  readonly countText: (count: number) => string
  readonly emptyTitle: string
  /**
   * Matters only while the list is empty, since it is passed to the empty component. Rows that are
   * already there stay visible after a failure.
   */
  readonly failed: boolean
  readonly onRetry: () => void
  readonly search?: ReactNode
  /**
   * Whatever renderRow uses besides the row itself. The list redraws its visible rows when this
   * changes, even if the rows are the same.
   */
  readonly extraData?: unknown
}

/** All rows behind a figure of a partner's page, with whom and which days they are about. */
export function PeriodPage<Row>({
  partnerName,
  range: { startDate, endDate },
  rows,
  keyOf,
  renderRow,
  countText,
  emptyTitle,
  failed,
  onRetry,
  search,
  extraData,
}: PeriodPageProps<Row>) {
  // Handed to the layout as its list handle; nothing on this page reads it.
  const listRef = useRef<ListHandle>(null)
  // Undefined rows become an empty array for the list, so the empty component appears in both
  // cases, and isLoading tells them apart. The count follows the same rule: it is left out until
  // the rows are read, and then 0 is written as well.
  return (
    <PageContainer>
      <FlashListStickyLayout
        listRef={listRef}
        data={rows ?? []}
        keyExtractor={keyOf}
        renderItem={({ item }) => renderRow(item)}
        estimatedItemSize={FLASH_LIST_BASELINE.estimatedSizes.card}
        extraData={extraData}
        header={
          <View style={styles.header}>
            <AppText role="title" numberOfLines={1} style={styles.name}>
              {partnerName}
            </AppText>
            <AppText role="label" style={styles.days}>
              {`${formatDate(startDate)} 至 ${formatDate(endDate)}${rows ? ` · ${countText(rows.length)}` : ''}`}
            </AppText>
            {search && <View style={styles.search}>{search}</View>}
          </View>
        }
        ListEmptyComponent={
          <NoRows isLoading={!rows} onRetry={failed ? onRetry : undefined}>
            <EmptyState icon="Receipt" title={emptyTitle} />
          </NoRows>
        }
      />
    </PageContainer>
  )
}

const styles = StyleSheet.create({
  header: {
    gap: Spacing.xs,
    paddingHorizontal: Spacing.lg,
    paddingTop: Spacing.md,
    paddingBottom: Spacing.sm,
  },
  name: { fontWeight: '600' },
  days: { color: Colors.text.secondary },
  search: { marginTop: Spacing.sm },
})
