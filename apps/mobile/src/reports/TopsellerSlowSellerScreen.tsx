/*
 * Ranks products by their sales over the chosen days, best sellers on one tab and slow sellers on
 * the other. Tab, metric and dates are state of the screen; together they decide which reader
 * useReport runs and on what scope. The products read give the ids whose packs are looked up, and
 * the rows are drawn from both. The metric counts only on the top tab, as the slow sellers have
 * one fixed order.
 */
import { formatCurrencyCompact } from '@corvane/shared/money'
import {
  formatSensitiveInventory,
  SENSITIVE_INVENTORY_VIEW_PERMISSION,
} from '@corvane/shared/records'
import { useMemo, useState } from 'react'
import { reportMetricLabels } from '../queries/reports/metricLabels'
import { LOCAL_DATA_QUERY_ROOT } from '../queries/reports/queryRoots'
import { readSlowSellerRanking, readTopSellerRanking } from '../queries/reports/sellerRanking'
import { useReadPackDisplayMap } from '../screenData/products/useReadPackDisplayMap'
import { usePermission } from '../services/rights/rights'
import { PageContainer } from '../ui/containers/PageContainer'
import { useMainNavigation } from '../ui/navigation/useMainNavigation'
import { formatSalesQuantityMetric } from './formatMetrics'
import { ReportHead, useReportDates } from './ReportHead'
import { ReportList } from './ReportList'
import { ProductSalesDetailRow } from './rows/ProductSalesDetailRow'
import { SortableListHeader } from './SortableListHeader'
import { PRODUCT_SORTS } from './sorts'
import { useReport, useReportScope } from './useReport'

/** What to buy again, and what has been lying on the shelf. */
export function TopsellerSlowSellerScreen() {
  const navigation = useMainNavigation()
  // Only the stock figure depends on this right; the row and its sales are shown either way.
  const canViewStock = usePermission(SENSITIVE_INVENTORY_VIEW_PERMISSION)
  const { dateRange, dates } = useReportDates('thisMonth')
  const [view, setView] = useState<(typeof VIEWS)[number]['key']>('top')
  const [metric, setMetric] = useState<(typeof PRODUCT_SORTS)[number]['key']>('quantity')
  const scope = useReportScope(dateRange)
  const isTop = view === 'top'
  // The text under what has to change whenever read would choose another ranking: 'top sellers by
  // quantity' follows the metric, 'slow sellers' doesn't, as its reader takes none.
  const products = useReport({
    root: LOCAL_DATA_QUERY_ROOT.salesReport,
    what: isTop ? `top sellers by ${metric}` : 'slow sellers',
    scope,
    read: (database, asked) =>
      isTop
        ? readTopSellerRanking(database, asked, metric)
        : readSlowSellerRanking(database, asked),
  })
  // Stays the same array as long as the data does, so the lookup of packs isn't handed a new one
  // on each render.
  const ids = useMemo(
    () => (products.data ?? []).map(({ productBusinessId }) => productBusinessId),
    [products.data],
  )
  // The list gets the packs as extraData too: they can come after the rows, which could otherwise
  // stay as first drawn.
  const packs = useReadPackDisplayMap(ids, scope.tenantId)
  return (
    <PageContainer>
      <ReportHead
        dates={dates}
        items={VIEWS}
        activeKey={view}
        onChange={setView}
        testID="seller-ranking"
      />
      <ReportList
        rows={products}
        keyOf={({ productBusinessId }) => productBusinessId}
        extraData={packs}
        emptyIcon={isTop ? 'TrendingUp' : 'TrendingDown'}
        emptyText={isTop ? '这段时间没有销售' : '没有滞销商品'}
        header={
          isTop ? (
            <SortableListHeader
              title="畅销商品"
              sorts={PRODUCT_SORTS}
              sort={metric}
              onSort={setMetric}
            />
          ) : (
            <SortableListHeader title="滞销商品" hint="上架满一个月、仍有库存，卖得最少的在前" />
          )
        }
        renderRow={({ productBusinessId, productCode, categoryName, ...sold }, index) => (
          <ProductSalesDetailRow
            rank={index + 1}
            productCode={productCode}
            categoryName={categoryName}
            metrics={[
              formatSalesQuantityMetric(sold, 'net', packs.get(productBusinessId)),
              {
                label: reportMetricLabels.netSalesAmount,
                value: formatCurrencyCompact(sold.salesAmount, { grouping: true }),
              },
              { label: '库存', value: formatSensitiveInventory(sold.inventory, canViewStock) },
            ]}
            onPress={() => navigation.navigate('ProductDetail', { productBusinessId })}
          />
        )}
      />
    </PageContainer>
  )
}

/**
 * as const turns the keys into the type of the view state above.
 */
const VIEWS = [
  { key: 'top', label: '畅销' },
  { key: 'slow', label: '滞销' },
] as const
