import { formatQuantityDisplay } from '@corvane/shared/money'
import { formatSensitiveValue } from '@corvane/shared/records'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { LOCAL_DATA_QUERY_ROOT } from '../../queries/reports/queryRoots'
import { readSalesOverview } from '../../queries/reports/salesOverview'
import { usePermission } from '../../services/rights/rights'
import { AppText } from '../../ui/AppText'
import type { DateRange } from '../../ui/calendar/datePresets'
import { SegmentedTabBar, segmentedTabBarShellStyles } from '../../ui/choices/SegmentedTabBar'
import { StatCard, StatCardGrid } from '../../ui/detail/StatCard'
import { Colors, Spacing } from '../../ui/tokens'
import { reportMetricLabels } from '../metricLabels'
import { ReportFailed, ReportList } from '../ReportList'
import { SortableListHeader } from '../SortableListHeader'
import { useReport, useSalesReportScope } from '../useReport'
import { SalesRow } from './SalesRow'
import { SALES_VIEWS, type SalesView, useSalesRows } from './useSalesRows'

/** What was sold and earned, and the documents, products and staff behind it. */
export function SalesTab({ dateRange }: { readonly dateRange: DateRange }) {
  const [view, setView] = useState<SalesView>('orders')
  const canViewProfit = usePermission('sensitive.price.profit')
  const scope = useSalesReportScope(dateRange)
  const overview = useReport({
    root: LOCAL_DATA_QUERY_ROOT.salesReport,
    what: 'overview',
    scope,
    read: readSalesOverview,
  })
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
          {scope.createdBy !== undefined && (
            <AppText role="label" style={styles.notice}>
              仅含您自己开的单
            </AppText>
          )}
          {overview.error ? (
            <View style={styles.failed}>
              <ReportFailed error={overview.error} onRetry={overview.retry} />
            </View>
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
  readonly overview: Awaited<ReturnType<typeof readSalesOverview>> | undefined
  readonly canViewProfit: boolean
}) {
  const { salesAmount = 0, totalQuantity = 0, orderCount = 0 } = overview ?? {}
  const { profit = 0, profitRate = 0 } = overview ?? {}
  const unread = overview ? {} : { displayValue: '--' }
  const profitText = overview && {
    displayValue: formatSensitiveValue({
      kind: 'currency',
      allowed: canViewProfit,
      value: profit,
    }),
    suffix: canViewProfit ? `${profitRate.toFixed(2)}%` : undefined,
  }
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
        label="毛利"
        value={profit}
        {...unread}
        {...profitText}
        color={Colors.success.main}
      />
    </StatCardGrid>
  )
}

const styles = StyleSheet.create({
  failed: { minHeight: 180, paddingHorizontal: Spacing.xl },
  notice: { paddingTop: Spacing.md, color: Colors.text.secondary, textAlign: 'center' },
})
