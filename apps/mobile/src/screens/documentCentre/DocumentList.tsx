/*
 * Draws the scrolling list under the document tabs, with loading, failure, empty and load-more
 * states around it. The rows and the page state arrive from the caller, which also decides through
 * renderRow how a row looks. useKeptPlace supplies the list's key and the props that hold the
 * scroll position, so the list's own position keeping is switched off.
 */
import { type ReactElement, useCallback, useMemo } from 'react'
import { ActivityIndicator, RefreshControl, StyleSheet, View } from 'react-native'
import { type DocumentRow, documentRowKey } from '../../screenData/lists/rowKeys'
import type { DocumentPageWindowResult } from '../../screenData/lists/useDocumentPageWindow'
import { useIsPullUnfinished } from '../../services/sync/requests/syncStore'
import { EmptyState } from '../../ui/business/EmptyState'
import { LoadFailedView } from '../../ui/LoadFailedView'
import { LoadingView } from '../../ui/LoadingView'
import { AppFlashList, FLASH_LIST_BASELINE } from '../../ui/lists/AppFlashList'
import { Colors, Spacing } from '../../ui/tokens'
import { DocumentPartnerStatusProvider } from './partnerStatus'
import { useKeptPlace } from './useKeptPlace'

/** A document, or the heading of a day. */
export interface ListedRow extends DocumentRow {
  /**
   * Unset on a document. typeOf reads it to tell the two sorts of row apart.
   */
  readonly kind?: 'date' | undefined
}

export interface DocumentListProps<Row> {
  readonly rows: readonly Row[]
  /**
   * The data is left out because the caller passes it as rows, possibly with headings added. With
   * it gone, the row type of the page no longer matters, hence never.
   */
  readonly page: Omit<DocumentPageWindowResult<never>, 'data'>
  readonly refreshing: boolean
  readonly onRefresh: () => void
  /** Made anew when a row has to be drawn anew. */
  readonly renderRow: (row: Row) => ReactElement
}

/** Keeps the document at the top of the screen where it is, whatever comes or goes above it. */
export function DocumentList<Row extends ListedRow>({
  rows,
  page: { browse, loading, error, hasMore, isLoadingMore, loadMore, retry },
  refreshing,
  onRefresh,
  renderRow,
}: DocumentListProps<Row>) {
  // A changed key mounts a new list. listProps is spread before the props written out below, so
  // those win if a name occurs in both.
  const { key, listProps } = useKeptPlace(rows, browse)
  const renderItem = useCallback(({ item }: { readonly item: Row }) => renderRow(item), [renderRow])
  // A new object whenever the rows or the renderer change. FlashList compares extraData by
  // identity and redraws its visible cells when it differs; a stable object would leave a changed
  // selection undrawn.
  const extraData = useMemo(() => ({ rows, renderRow }), [rows, renderRow])
  // Just for a first load: with rows at hand, a reload leaves them on screen. It has to stay below
  // the hooks.
  if (loading && rows.length === 0) return <LoadingView />
  // Shown in one place at a time: below the rows if there are some, otherwise in the empty area
  // instead of the advice. It also takes the footer from the spinner. While there is an error,
  // reaching the end loads nothing more, so the next attempt comes from the retry button and not
  // from scrolling.
  const failed = error && <LoadFailedView onRetry={retry} testID="document-center-retry" />
  const more = isLoadingMore && (
    <ActivityIndicator color={Colors.primary.main} style={styles.more} />
  )
  return (
    <DocumentPartnerStatusProvider documents={rows}>
      <View testID="document-center-list" style={styles.list}>
        <AppFlashList
          key={key}
          {...listProps}
          data={rows}
          keyExtractor={documentRowKey}
          getItemType={typeOf}
          renderItem={renderItem}
          extraData={extraData}
          estimatedItemSize={FLASH_LIST_BASELINE.estimatedSizes.largeCard}
          drawDistance={1000}
          // It would move the list as well, and both together make it jump.
          maintainVisibleContentPosition={{ disabled: true }}
          contentContainerStyle={styles.content}
          refreshControl={<RefreshControl refreshing={refreshing} onRefresh={onRefresh} />}
          onEndReached={hasMore && !error ? loadMore : undefined}
          onEndReachedThreshold={0.5}
          ListFooterComponent={rows.length > 0 ? (failed ?? (more || null)) : null}
          ListEmptyComponent={<View style={styles.empty}>{failed ?? <NoDocuments />}</View>}
        />
      </View>
    </DocumentPartnerStatusProvider>
  )
}

/**
 * An empty list can mean that documents are still being downloaded, and then changing the filters
 * would be the wrong advice.
 */
function NoDocuments() {
  const isPullUnfinished = useIsPullUnfinished()
  const advice = isPullUnfinished ? '下载完成后会出现在这里' : '试试调整筛选条件'
  return <EmptyState icon="FileText" title="暂无单据" description={advice} />
}

/**
 * FlashList reuses a cell for rows of the same type. Keeping headings and the document kinds apart
 * avoids rebuilding a heading's cell into a card, or one kind of card into another.
 */
function typeOf({ kind, documentType }: ListedRow): string {
  return kind === 'date' ? 'date-header' : (documentType ?? 'document')
}

const styles = StyleSheet.create({
  list: { flex: 1, minHeight: 0 },
  content: { paddingTop: Spacing.sm, paddingBottom: Spacing.lg },
  more: { paddingVertical: Spacing.lg },
  empty: { minHeight: 320 },
})
