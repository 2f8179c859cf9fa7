/*
 * Shows sales totals for a date range above a list that switches between documents, products and
 * staff. The overview is read here and fills the header; the rows, their sorting and their paging
 * come from useSalesRows, which receives the chosen view and the same scope. SalesRow then draws
 * each row. An overview error replaces only the figures, so the view switch and the list stay
 * usable.
 */
import { formatQuantityDisplay } from '@corvane/shared/money'
import { formatSensitiveValue } from '@corvane/shared/records'
import { useState } from 'react'
import { View } from 'react-native'
import { reportMetricLabels } from '../../queries/reports/metricLabels'
import { LOCAL_DATA_QUERY_ROOT } from '../../queries/reports/queryRoots'
import { readSalesOverview } from '../../queries/reports/salesOverview'
import { usePermission } from '../../services/rights/rights'
import type { DateRange } from '../../ui/calendar/datePresets'
import { SegmentedTabBar, segmentedTabBarShellStyles } from '../../ui/choices/SegmentedTabBar'
import { StatCard, StatCardGrid } from '../../ui/detail/StatCard'
import { Colors } from '../../ui/tokens'
import { ReportFailed } from '../ReportFailed'
import { ReportList } from '../ReportList'
import { SortableListHeader } from '../SortableListHeader'
import { useReport, useReportScope } from '../useReport'
import { SalesRow } from './SalesRow'
import { SALES_VIEWS, type SalesView, useSalesRows } from './useSalesRows'

/** What was sold and earned, and the documents, products and staff behind it. */
export function SalesTab({ dateRange }: { readonly dateRange: DateRange }) {
  const [view, setView] = useState<SalesView>('orders')
  // Goes to the figures and to each row. It is also the list's `extraData`, because a change of
  // permission alters how rows look without altering `rows`.
  const canViewProfit = usePermission('sensitive.price.profit')
  const scope = useReportScope(dateRange)
  const overview = useReport({
    root: LOCAL_DATA_QUERY_ROOT.salesReport,
    what: 'overview',
    scope,
    read: readSalesOverview,
  })
  // All three results belong to the same view, so the sort header and the paging change together
  // with the rows.
  const { rows, readMore, sorting } = useSalesRows(view, scope)
  return (
    <ReportList
      rows={rows}
      keyOf={({ key }) => key}
      extraData={canViewProfit}
      emptyIcon="FileText"
      emptyText="暂无销售记录"
      onEndReached={readMore}
      header={
        <>
          {overview.error ? (
            <ReportFailed error={overview.error} onRetry={overview.retry} />
          ) : (
            <Figures overview={overview.data} canViewProfit={canViewProfit} />
          )}
          <View style={segmentedTabBarShellStyles.shell}>
            <SegmentedTabBar
              items={SALES_VIEWS}
              activeKey={view}
              onChange={setView}
              testID="sales-report-view"
            />
          </View>
          <SortableListHeader {...sorting} />
        </>
      }
      renderRow={(row) => (
        <SalesRow row={row} canViewProfit={canViewProfit} dateRange={dateRange} />
      )}
    />
  )
}

function Figures({
  overview,
  canViewProfit,
}: {
  /**
   * Derived from the reader's own result, so the two can't drift apart; undefined stands for an
   * overview that isn't there.
   */
  readonly overview: Awaited<ReturnType<typeof readSalesOverview>> | undefined
  readonly canViewProfit: boolean
}) {
  // The zeros only satisfy the numeric `value` props; the texts below keep them from passing for
  // real totals.
  const { salesAmount = 0, totalQuantity = 0, orderCount = 0 } = overview ?? {}
  const { profit = 0, profitRate = 0 } = overview ?? {}
  // Spread into a card, this forces "--" while there is no overview. Afterwards it is empty, so
  // cards without a text of their own fall back to their `value`.
  const unread = overview ? {} : { displayValue: '--' }
  // Has to be spread after `unread` so that its text wins. Without an overview it is undefined,
  // and spreading undefined adds nothing, so "--" remains.
  const profitText = overview && {
    displayValue: formatSensitiveValue({
      kind: 'currency',
      allowed: canViewProfit,
      value: profit,
    }),
  }
  // The profit rate is written into a label, where formatSensitiveValue doesn't reach, so that
  // label checks the permission itself. A rate of 12.5 reads "毛利 12.50%" when allowed and plain
  // "毛利" otherwise.
  return (
    <StatCardGrid>
      <StatCard label={reportMetricLabels.overviewNetSalesAmount} value={salesAmount} {...unread} />
      <StatCard
        label={reportMetricLabels.overviewNetSalesQuantity}
        value={totalQuantity}
        displayValue={overview ? formatQuantityDisplay(totalQuantity, { grouping: true }) : '--'}
        suffix="件"
        color={Colors.tertiary.main}
      />
      <StatCard
        label="单数"
        value={orderCount}
        valueType="number"
        {...unread}
        color={Colors.warning.main}
      />
      <StatCard
        label={overview && canViewProfit ? `毛利 ${profitRate.toFixed(2)}%` : '毛利'}
        value={profit}
        {...unread}
        {...profitText}
        color={Colors.success.main}
      />
    </StatCardGrid>
  )
}
