/*
 * Joins a search bar and a paged list for any kind of row that has an id. Rows, search text and
 * loading state belong to the caller and come in as props; the one state kept here is whether the
 * search field has focus. The same bar goes above the list or into its sticky footer, and reaching
 * the end of the rows calls loadMore while there is more to fetch.
 */
import { type ReactElement, type ReactNode, useCallback, useRef, useState } from 'react'
import { ActivityIndicator, StyleSheet } from 'react-native'
import { FlashListStickyLayout } from '../../ui/entry/FlashListStickyLayout'
import { FLASH_LIST_BASELINE, KEEPS_FIGURES_IN_SIGHT } from '../../ui/lists/AppFlashList'
import type { ListHandle } from '../../ui/lists/listHandle'
import { NoRows } from '../../ui/lists/NoRows'
import { useRefreshOnFocus } from '../../ui/services/useRefreshOnFocus'
import { Colors, Spacing } from '../../ui/tokens'
import type { CreateEntry } from '../pickers/useCreateEntry'
import type { SelectionSearch } from '../pickers/useSelectionSearchState'
import { SearchAndAddBar, type SearchAndAddBarProps } from './SearchAndAddBar'

/**
 * The part of the bar that differs by screen. Its search text, handlers and add button are wired
 * up below from search and createEntry.
 */
export type PartnerSearchField = Pick<
  SearchAndAddBarProps,
  'searchInputId' | 'placeholder' | 'voiceFeedbackLabel'
>

export interface PartnerListState {
  readonly loading: boolean
  /**
   * Makes the empty state offer a retry, which calls refresh.
   */
  readonly error: Error | undefined
  readonly hasMore: boolean
  readonly isLoadingMore: boolean
  /**
   * Called at the end of the rows, and then only if hasMore is true and isLoadingMore is false.
   */
  readonly loadMore: () => void
  readonly refresh: () => void
}

interface PartnerListContentProps<Row> {
  readonly rows: readonly Row[]
  readonly renderRow: (row: Row) => ReactElement
  readonly list: PartnerListState
  readonly search: SelectionSearch
  readonly searchField: PartnerSearchField
  readonly createEntry: CreateEntry
  /**
   * Decides which slot the bar takes; the other slot stays undefined, so the bar is never drawn
   * twice.
   */
  readonly searchControlsPlacement: 'header' | 'footer'
  /** Above the rows, and scrolled with them. */
  readonly headerContent?: ReactElement | undefined
  readonly emptyContent: ReactNode
  readonly loadingText?: string | undefined
}

/** The body of every list and picker of partners: a search that stays in place, and rows that load as one scrolls. */
export function PartnerListContent<Row extends { readonly id: string }>({
  rows,
  renderRow,
  list: { loading, error, hasMore, isLoadingMore, loadMore, refresh },
  search,
  searchField,
  createEntry,
  searchControlsPlacement,
  headerContent,
  emptyContent,
  loadingText,
}: PartnerListContentProps<Row>) {
  const { onNavigateToCreate, createBlocked } = createEntry
  const listRef = useRef<ListHandle>(null)
  // Set by focus and blur of the search field. It reaches the layout only when the bar is in the
  // footer.
  const [isSearching, setSearching] = useState(false)
  // Keeps its identity as long as renderRow does, so a caller should memoize renderRow; a fresh
  // function on each render would make this callback new each time too.
  const renderItem = useCallback(({ item }: { item: Row }) => renderRow(item), [renderRow])
  useRefreshOnFocus(refresh)
  const isInFooter = searchControlsPlacement === 'footer'
  // Without onNavigateToCreate, onAdd stays undefined and the bar has no add button. With it, a
  // press hands over the search text as it stands at that moment, so a name that was searched for
  // in vain need not be typed again.
  const bar = (
    <SearchAndAddBar
      {...searchField}
      searchText={search.searchQuery}
      onSearchTextChange={search.setSearchQuery}
      onInputSourceChange={search.setInputSource}
      onAdd={onNavigateToCreate && (() => onNavigateToCreate(search.searchQuery))}
      addButtonBlocked={createBlocked}
      containerStyle={styles.search}
      footerFocusProps={{ onFocus: () => setSearching(true), onBlur: () => setSearching(false) }}
    />
  )
  // onEndReached is withdrawn while a page is loading or none is left, so that reaching the end
  // again can't request the same page twice.
  return (
    <FlashListStickyLayout
      {...KEEPS_FIGURES_IN_SIGHT}
      listRef={listRef}
      data={rows}
      keyExtractor={idOf}
      renderItem={renderItem}
      estimatedItemSize={FLASH_LIST_BASELINE.estimatedSizes.standard}
      onEndReached={hasMore && !isLoadingMore ? loadMore : undefined}
      ListHeaderComponent={headerContent}
      ListEmptyComponent={
        <NoRows isLoading={loading} loadingText={loadingText} onRetry={error ? refresh : undefined}>
          {emptyContent}
        </NoRows>
      }
      ListFooterComponent={
        isLoadingMore ? <ActivityIndicator color={Colors.primary.main} style={styles.more} /> : null
      }
      contentContainerStyle={styles.content}
      header={isInFooter ? undefined : bar}
      stickyFooter={isInFooter ? bar : undefined}
      isStickyFooterFocused={isInFooter && isSearching}
    />
  )
}

/**
 * Lives outside the component so that the list gets the same function on every render. Ids must be
 * unique among the rows, as two equal ones would share a key.
 */
function idOf({ id }: { readonly id: string }): string {
  return id
}

const styles = StyleSheet.create({
  search: { paddingHorizontal: Spacing.sm, paddingVertical: Spacing.sm },
  content: { paddingVertical: Spacing.sm },
  more: { paddingVertical: Spacing.lg },
})
