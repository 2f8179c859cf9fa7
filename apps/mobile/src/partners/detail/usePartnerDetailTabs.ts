/** What the page of one partner shows, and where its rows lead. */

import type { PartnerStatementItem } from '@corvane/shared/ledger'
import { useMemo } from 'react'
import { useDatabase } from '../../database/DatabaseProvider'
import { useVisibleSalesCreator } from '../../documents/data/lists/useVisibleSalesCreator'
import { useAppSession } from '../../services/session/useAppSession'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import type { PartnerStatement } from '../data/statement'
import { usePartnerGoods, usePartnerStatement } from '../data/usePartnerAccount'
import { useProjectedPartnerAccountBalance } from '../data/usePartnerBalanceQuery'
import { usePartnerMemberBalance } from '../data/usePartnerMemberBalance'
import { useSearchedProducts } from '../data/useSearchedProducts'
import { buildGoodsDocuments } from './goodsDocuments'
import { type BusinessDocItem, openPartnerBusinessDoc } from './openDocument'
import { usePartnerDetailViewState } from './usePartnerDetailViewState'
import { usePartnerRelatedDocsNavigation } from './usePartnerRelatedDocsNavigation'

export interface ShownPartner {
  readonly partnerType: 'customer' | 'supplier'
  readonly partnerId: string
  readonly partnerName: string
}

export function usePartnerDetailTabs(partner: ShownPartner) {
  const database = useDatabase()
  const navigation = useMainNavigation()
  const { tenantId, shopId } = useAppSession()
  const soldBy = useVisibleSalesCreator()
  const view = usePartnerDetailViewState()
  const { partnerType, partnerId } = partner
  const { dateRange: range, goodsSearchText, goodsSearchInputSource } = view
  const account = { tenantId, shopId, partnerType, partnerId }
  const statement = usePartnerStatement({ ...account, range })
  const goods = usePartnerGoods({ ...account, range, soldBy })
  const ranking = useSearchedProducts(goods.data?.products, goodsSearchText, goodsSearchInputSource)
  const documents = useMemo(
    () => statement.data && buildGoodsDocuments(seenItems(statement.data, soldBy)),
    [statement.data, soldBy],
  )
  const openDoc = (item: BusinessDocItem) =>
    void openPartnerBusinessDoc({ database, navigation, tenantId, shopId, item })
  return {
    statement: statement.data,
    view,
    /** For `PartnerDetailShell`. */
    shell: {
      partnerType,
      activeView: view.activeView,
      onViewChange: view.setActiveView,
      datePreset: view.datePreset,
      customRange: view.customDateRange,
      onDateChange: view.handleDateChange,
      moneyBalanceQuery: useProjectedPartnerAccountBalance(account),
      goods: {
        summary: goods.data?.summary,
        summaryLoading: !goods.data,
        summaryError: goods.failed,
        productRanking: ranking.products,
        productRankingLoading: !goods.data || ranking.loading,
        goodsSearchText,
        onGoodsSearchTextChange: view.setGoodsSearchText,
        onGoodsSearchInputSourceChange: view.setGoodsSearchInputSource,
        goodsDocs: documents,
        goodsDocsLoading: !documents,
        onBusinessDocPress: openDoc,
        onViewAllProducts: () =>
          navigation.navigate('PartnerProductList', {
            ...partner,
            startDate: range.startDate.toISOString(),
            endDate: range.endDate.toISOString(),
            keyword: goodsSearchText,
            inputSource: goodsSearchInputSource,
          }),
        ...usePartnerRelatedDocsNavigation(navigation, { ...partner, ...range }),
      },
      money: {
        statement,
        prepaid: usePartnerMemberBalance(account),
        searchText: view.searchText,
        onSearchTextChange: view.setSearchText,
        showInlineFilters: view.showInlineFilters,
        onShowInlineFiltersChange: view.setShowInlineFilters,
        canOpen: (entry: PartnerStatementItem) =>
          !UNDOCUMENTED.has(entry.eventType) && isSeen(entry, statement.data, soldBy),
        onEntryPress: ({ eventType, eventNo: billNo }: PartnerStatementItem) => {
          if (eventType === 'receipt' || eventType === 'payment') {
            navigation.navigate('FinancialDocumentDetail', { type: eventType, billNo })
          } else openDoc({ eventType, billNo })
        },
      },
    },
  }
}

/** In the account the sales of others stay, or it would not add up; nobody reads them from there. */
export function seenItems(
  statement: PartnerStatement,
  soldBy: string | undefined,
): readonly PartnerStatementItem[] {
  return statement.items.filter((item) => isSeen(item, statement, soldBy))
}

function isSeen(
  { eventNo }: PartnerStatementItem,
  statement: PartnerStatement | undefined,
  soldBy: string | undefined,
): boolean {
  const seller = statement?.soldBy.get(eventNo)
  return soldBy === undefined || seller === undefined || seller === soldBy
}

const UNDOCUMENTED: ReadonlySet<string> = new Set(['prepayment', 'balance_adjustment'])
