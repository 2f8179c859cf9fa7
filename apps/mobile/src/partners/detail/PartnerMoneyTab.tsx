/*
 * Shows the money side of a partner's account: the figures of the period, the events behind them,
 * and a footer with search, filter and settle button. The caller supplies the statement, the
 * search text and whether the filter dialog is open; the filters come from a hook keyed by partner
 * type. Both narrow the events on the device, while the period figures are taken from the
 * statement as it stands.
 */
import {
  applyPartnerStatementFilters,
  getPartnerStatementViewModeOptions,
  type PartnerStatementItem,
} from '@corvane/shared/ledger'
import { STATEMENT_SEARCH_FIELD } from '@corvane/shared/recognition'
import { useMemo, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { usePartnerStatementFilters } from '../../screenData/filters/useListFilters'
import type { LocalAnswer } from '../../screenData/useLiveRead'
import { ActionButton } from '../../ui/business/ActionButton'
import { EmptyState } from '../../ui/business/EmptyState'
import { SearchBar } from '../../ui/business/SearchBar'
import { SegmentedTabBar, segmentedTabBarShellStyles } from '../../ui/choices/SegmentedTabBar'
import { FlashListStickyLayout } from '../../ui/entry/FlashListStickyLayout'
import { FilterTriggerButton } from '../../ui/filters/FilterTriggerButton'
import { SearchFilterToolbar } from '../../ui/filters/SearchFilterToolbar'
import { KEEPS_FIGURES_IN_SIGHT } from '../../ui/lists/AppFlashList'
import type { ListHandle } from '../../ui/lists/listHandle'
import { NoRows } from '../../ui/lists/NoRows'
import { Spacing } from '../../ui/tokens'
import type { PartnerStatement } from '../data/statement'
import { PartnerStatementCard } from './PartnerStatementCard'
import { PeriodFigures } from './PeriodFigures'
import { StatementFilterDialog } from './StatementFilterDialog'

export interface PartnerMoneyTabProps {
  readonly partnerType: 'customer' | 'supplier'
  /**
   * Absent data counts as loading. A retry is offered when the read has failed.
   */
  readonly statement: LocalAnswer<PartnerStatement>
  readonly prepaid?: number | undefined
  readonly searchText: string
  readonly onSearchTextChange: (text: string) => void
  readonly showInlineFilters: boolean
  /**
   * Called with true by the filter button and with false when the dialog closes; the dialog moves
   * once the caller passes the new value back.
   */
  readonly onShowInlineFiltersChange: (isShown: boolean) => void
  /**
   * Asked for each entry. Where it answers false, the card gets no press handler.
   */
  readonly canOpen: (entry: PartnerStatementItem) => boolean
  readonly onEntryPress: (entry: PartnerStatementItem) => void
  /** 收款 or 付款; undefined for who may not. */
  readonly onSettle?: (() => void) | undefined
}

/** 看钱: the account over a time, and the events behind its figures. */
export function PartnerMoneyTab({
  partnerType,
  statement: { data, failed, retry },
  prepaid,
  searchText,
  onSearchTextChange,
  showInlineFilters,
  onShowInlineFiltersChange,
  canOpen,
  onEntryPress,
  onSettle,
}: PartnerMoneyTabProps) {
  const listRef = useRef<ListHandle>(null)
  // Follows the focus of the search field and is passed to the sticky footer, which contains that
  // field.
  const [isSearching, setSearching] = useState(false)
  // The hook is given the partner type and not the partner, so the filters are not tied to one
  // customer or supplier.
  const { filters, activeFilterCount, setFilter, setFilters } =
    usePartnerStatementFilters(partnerType)
  // The view mode lives among the filters but is set by the tab bar. When the dialog hands back
  // its choice, the current mode is written over it, so choosing filters does not switch the view.
  // Without a stored mode, 'all' applies.
  const { viewMode = 'all' } = filters
  // Missing data gives an empty list, so the filter code needs no case of its own for loading.
  const items = useMemo(
    () => applyPartnerStatementFilters(data?.items ?? [], filters, searchText),
    [data, filters, searchText],
  )
  // Tells two kinds of empty list apart. With 12 events of which none match, the text says that
  // nothing meets the conditions; with 0 events in the statement, it says the period had none.
  const isNarrowed = items.length === 0 && (data?.items.length ?? 0) > 0
  return (
    <>
      <FlashListStickyLayout
        {...KEEPS_FIGURES_IN_SIGHT}
        listRef={listRef}
        data={items}
        keyExtractor={({ id }) => id}
        estimatedItemSize={160}
        extraData={viewMode}
        renderItem={({ item }) => (
          <PartnerStatementCard
            entry={item}
            viewMode={viewMode}
            onPress={canOpen(item) ? onEntryPress : undefined}
          />
        )}
        ListHeaderComponent={
          <>
            <PeriodFigures partnerType={partnerType} period={data?.period} prepaid={prepaid} />
            <View style={segmentedTabBarShellStyles.shell}>
              <SegmentedTabBar
                items={VIEW_MODES}
                activeKey={viewMode}
                onChange={(mode) => setFilter('viewMode', mode)}
                testID="statement-view"
              />
            </View>
          </>
        }
        ListEmptyComponent={
          <NoRows isLoading={!data} onRetry={failed ? retry : undefined}>
            <EmptyState icon="Receipt" title={isNarrowed ? '没有符合条件的往来' : '本期没有往来'} />
          </NoRows>
        }
        isStickyFooterFocused={isSearching}
        stickyFooter={
          <SearchFilterToolbar
            style={styles.bar}
            search={
              <SearchBar
                hideCamera
                toolbarShell
                inputId={`partner-statement-search-${partnerType}`}
                searchText={searchText}
                onSearchTextChange={onSearchTextChange}
                placeholder="单号、备注"
                voiceFeedbackLabel="搜索往来"
                voicePurposeId={STATEMENT_SEARCH_FIELD}
                containerStyle={styles.search}
                onFocus={() => setSearching(true)}
                onBlur={() => setSearching(false)}
              />
            }
            filter={
              <FilterTriggerButton
                size="action"
                showChevron={false}
                activeCount={activeFilterCount}
                onPress={() => onShowInlineFiltersChange(true)}
              />
            }
            trailing={
              onSettle && (
                <ActionButton size="medium" onPress={onSettle}>
                  {partnerType === 'customer' ? '收款' : '付款'}
                </ActionButton>
              )
            }
          />
        }
      />
      <StatementFilterDialog
        visible={showInlineFilters}
        partnerType={partnerType}
        filters={filters}
        onChange={(chosen) => setFilters({ ...chosen, viewMode })}
        onClose={() => onShowInlineFiltersChange(false)}
      />
    </>
  )
}

/**
 * Built once when the module loads, renaming value to key as SegmentedTabBar expects. The array
 * stays the same between renders.
 */
const VIEW_MODES = getPartnerStatementViewModeOptions().map(({ value, label }) => ({
  key: value,
  label,
}))

const styles = StyleSheet.create({
  bar: { paddingHorizontal: Spacing.md, paddingVertical: Spacing.sm },
  // It lies on the bar already.
  search: { shadowOpacity: 0, elevation: 0 },
})
