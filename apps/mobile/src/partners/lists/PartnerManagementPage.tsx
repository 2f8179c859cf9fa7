/*
 * Lays out the management page of one kind of partner around PartnerListContent. The figures, a
 * notice and the filters scroll above the rows, while the search bar sits in the footer. Data,
 * search state and row rendering come in as props, and the texts carry the wording that differs by
 * kind. What is decided here is whether a figure is known yet and which of two empty states fits.
 */
import type { ReactElement, ReactNode } from 'react'
import { UnfinishedPullNotice } from '../../screenData/UnfinishedPullNotice'
import { EmptyState } from '../../ui/business/EmptyState'
import { PageContainer } from '../../ui/containers/PageContainer'
import { type CreateEntry, createActionsOf } from '../pickers/useCreateEntry'
import type { SelectionSearch } from '../pickers/useSelectionSearchState'
import { formatProjectedPartnerDebtSummary } from './order'
import {
  PartnerListContent,
  type PartnerListState,
  type PartnerSearchField,
} from './PartnerListContent'
import { PartnerSummaryCard } from './PartnerSummaryCard'
import { EMPTY_PARTNER_LIST_KPI, type PartnerListKpi } from './page'

export interface PartnerManagementTexts {
  readonly searchField: PartnerSearchField
  readonly totalOwed: string
  readonly totalCount: string
  readonly emptyTitle: string
  readonly emptyHint: string
  readonly add: string
  readonly notFound: string
}

interface PartnerManagementPageProps<Row> {
  readonly texts: PartnerManagementTexts
  readonly rows: readonly Row[]
  readonly renderRow: (row: Row) => ReactElement
  /**
   * The whole object goes on to PartnerListContent, which reads the loading state from it; kpi is
   * used here alone.
   */
  readonly list: PartnerListState & { readonly kpi: PartnerListKpi }
  readonly search: SelectionSearch
  readonly createEntry: CreateEntry
  /** Below the figures. */
  readonly filters?: ReactNode
  /**
   * The page can't tell from filters, a finished node, whether one is in effect. If a caller
   * leaves this out while filtering, an empty result reads as having no partners at all and
   * invites the user to add one.
   */
  readonly isFiltered?: boolean | undefined
}

/** Everybody whom the shop sells to, or buys from, with what is open between them. */
export function PartnerManagementPage<Row extends { readonly id: string }>({
  texts,
  rows,
  renderRow,
  list,
  search,
  createEntry,
  filters,
  isFiltered = false,
}: PartnerManagementPageProps<Row>) {
  // The two figures become known separately: with 12 partners and balancesReady false, the card
  // shows '--' for the debt and 12 for the count.
  const { totalOwed, totalCount, balancesReady } = list.kpi
  // Compares by identity, not by content. A shop that really has no partners brings an object of
  // its own and shows 0, while the shared constant shows '--'. Whoever supplies kpi before the
  // first count must therefore pass that very constant; a copy of it would read as 0.
  const isCounted = list.kpi !== EMPTY_PARTNER_LIST_KPI
  return (
    <PageContainer>
      <PartnerListContent
        rows={rows}
        renderRow={renderRow}
        list={list}
        searchControlsPlacement="footer"
        search={search}
        searchField={texts.searchField}
        createEntry={createEntry}
        headerContent={
          <>
            <PartnerSummaryCard
              metrics={[
                {
                  value: formatProjectedPartnerDebtSummary(balancesReady, totalOwed),
                  label: texts.totalOwed,
                },
                { value: isCounted ? String(totalCount) : '--', label: texts.totalCount },
              ]}
            />
            <UnfinishedPullNotice />
            {filters}
          </>
        }
        emptyContent={
          search.searchQuery === '' && !isFiltered ? (
            <EmptyState
              icon="Profile"
              title={texts.emptyTitle}
              description={texts.emptyHint}
              actions={createActionsOf(createEntry, texts.add)}
            />
          ) : (
            <EmptyState icon="Profile" title={texts.notFound} description="试试其他搜索词" />
          )
        }
        loadingText="加载中..."
      />
    </PageContainer>
  )
}
