/** What the page of one partner shows, and where its rows lead. */

import type { PartnerStatementItem } from '@corvane/shared/ledger'
import { useDatabase } from '../../database/DatabaseProvider'
import { useVisibleSalesCreator } from '../../screenData/lists/useVisibleSalesCreator'
import { useAppSession } from '../../services/session/useAppSession'
import { useIsReachable } from '../../ui/navigation/reachableRoutes'
import type { RouteTarget } from '../../ui/navigation/routes'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { isSeen } from '../data/statement'
import {
  usePartnerGoods,
  usePartnerStatement,
  useRecentGoodsDocuments,
} from '../data/usePartnerAccount'
import { useProjectedPartnerAccountBalance } from '../data/usePartnerBalanceQuery'
import { usePartnerMemberBalance } from '../data/usePartnerMemberBalance'
import { useSearchedProducts } from '../data/useSearchedProducts'
import { type BusinessDocItem, openPartnerBusinessDoc } from './openDocument'
import { PARTNER_GOODS_RECENT_DOCS_PREVIEW } from './PartnerGoodsTab'
import { usePartnerDetailViewState } from './usePartnerDetailViewState'
import { usePartnerRelatedDocsNavigation } from './usePartnerRelatedDocsNavigation'

/**
 * The name travels with the id because the pages opened from here receive it as a route parameter.
 */
export interface ShownPartner {
  readonly partnerType: 'customer' | 'supplier'
  readonly partnerId: string
  readonly partnerName: string
}

/**
 * Ties the page together: the view state gives the period and the search, the session gives the
 * account, and from these come the queries whose results are sorted into `shell`. The goods and
 * money parts each get their data along with the handlers for their rows. A change of the period
 * reaches statement, goods and recent documents alike, because all three take the same `range`.
 */
export function usePartnerDetailTabs(partner: ShownPartner) {
  const database = useDatabase()
  const navigation = useMainNavigation()
  const { tenantId, shopId } = useAppSession()
  // Narrows the goods figures and the recent documents, and later decides with `isSeen` which
  // statement rows can be opened.
  const soldBy = useVisibleSalesCreator()
  const isReachable = useIsReachable()
  const view = usePartnerDetailViewState()
  const { partnerType, partnerId } = partner
  const { dateRange: range, goodsSearchText, goodsSearchInputSource } = view
  // The balances take this as it is, without the period; only the statement and the goods queries
  // add `range`.
  const account = { tenantId, shopId, partnerType, partnerId }
  // The second argument is true only while the money view is in front.
  const statement = usePartnerStatement({ ...account, range }, view.activeView === 'money')
  const goods = usePartnerGoods({ ...account, range, soldBy })
  // The search works on the products already loaded for the period, so typing doesn't change the
  // goods query. The full product list gets the same text and input source.
  const ranking = useSearchedProducts(goods.data?.products, goodsSearchText, goodsSearchInputSource)
  const recent = useRecentGoodsDocuments(
    { ...account, range, soldBy },
    PARTNER_GOODS_RECENT_DOCS_PREVIEW,
  )
  // A press doesn't wait for the lookup, hence the `void`.
  const openDoc = (item: BusinessDocItem) =>
    void openPartnerBusinessDoc({ database, navigation, tenantId, shopId, item })
  // `statement` and `view` are also returned beside `shell`, for callers that need them outside
  // the shell's props.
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
        goodsDocs: recent.data?.documents,
        goodsDocsCount: recent.data?.count,
        goodsDocsLoading: !recent.data,
        onBusinessDocPress: openDoc,
        // Route parameters carry the dates as ISO strings; `usePartnerPeriod` turns them back into
        // dates.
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
        // Receipts and payments depend on whether their page can be reached. Other entries can be
        // opened if they have a document at all and `isSeen` lets this user see it.
        canOpen(entry: PartnerStatementItem) {
          const target = moneyTarget(entry)
          if (target) return isReachable(target)
          return !UNDOCUMENTED.has(entry.eventType) && isSeen(entry, statement.data, soldBy)
        },
        // Splits the entries the same way as `canOpen`, so the two must change together. A receipt
        // goes to its own page, a 'sales_order' goes through `openDoc` with `eventNo` as the bill
        // number.
        onEntryPress(entry: PartnerStatementItem) {
          const target = moneyTarget(entry)
          if (target) navigation.navigate(...target)
          else openDoc({ eventType: entry.eventType, billNo: entry.eventNo })
        },
      },
    },
  }
}

/**
 * Gives undefined for everything but receipts and payments, and the callers take that as the sign
 * to treat the entry as a business document.
 */
function moneyTarget({ eventType, eventNo: billNo }: PartnerStatementItem) {
  if (eventType !== 'receipt' && eventType !== 'payment') return undefined
  // `satisfies` checks the pair against the routes and keeps its exact type, so it can be spread
  // into `navigate`.
  return ['FinancialDocumentDetail', { type: eventType, billNo }] satisfies RouteTarget
}

/**
 * Entries with no document behind them, so their rows can't be opened.
 */
const UNDOCUMENTED: ReadonlySet<string> = new Set(['prepayment', 'balance_adjustment'])
