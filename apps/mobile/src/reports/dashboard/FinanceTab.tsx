/*
 * Shows income, expense and account movements for one date range. Two reports are read under the
 * same root and scope: the overview feeds the two pie charts in the list header, and the movements
 * feed the rows. Loading of the overview holds back the whole tab, while its error appears in the
 * header and leaves the rows in place. Pressing a row hands its movement to
 * openAccountFlowDocument, which decides whether anything opens.
 */
import { useState } from 'react'
import { useDatabase } from '../../database/DatabaseProvider'
import {
  type FinanceOverview,
  type FinanceSource,
  readAccountMovements,
  readFinanceOverview,
} from '../../queries/reports/finance'
import { LOCAL_DATA_QUERY_ROOT } from '../../queries/reports/queryRoots'
import { useAppSession } from '../../services/session/useAppSession'
import type { DateRange } from '../../ui/calendar/datePresets'
import { SegmentedTabBar } from '../../ui/choices/SegmentedTabBar'
import { LoadingView } from '../../ui/LoadingView'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { PieChartCard } from '../charts/PieChartCard'
import { getReportPaymentMethodColor } from '../charts/paymentMethodColors'
import { ReportFailed } from '../ReportFailed'
import { ReportList } from '../ReportList'
import { AccountFlowDetailRow } from '../rows/AccountFlowDetailRow'
import { SortableListHeader } from '../SortableListHeader'
import { useReport, useReportScope } from '../useReport'
import { accountFlowListKey, openAccountFlowDocument } from './openAccountFlow'

/**
 * Passed to readAccountMovements as its limit. The tab gives ReportList no onEndReached, so
 * scrolling to the end asks for nothing further.
 */
const MOST_MOVEMENTS = 50

/** Money that came in and went out. */
export function FinanceTab({ dateRange }: { readonly dateRange: DateRange }) {
  const database = useDatabase()
  const navigation = useMainNavigation()
  const { tenantId, shopId } = useAppSession()
  const scope = useReportScope(dateRange)
  const root = LOCAL_DATA_QUERY_ROOT.financeReport
  const overview = useReport({ root, what: 'overview', scope, read: readFinanceOverview })
  const movements = useReport({
    root,
    what: 'movements',
    scope,
    read: (shop, asked) => readAccountMovements(shop, asked, MOST_MOVEMENTS),
  })
  // Must stay below the hooks above: returning before one of them would change the number of hooks
  // between renders, which React forbids.
  if (overview.isLoading) return <LoadingView />
  return (
    <ReportList
      rows={movements}
      keyOf={accountFlowListKey}
      emptyIcon="List"
      emptyText="暂无变动记录"
      header={
        <>
          {overview.data && <Charts {...overview.data} />}
          {overview.error && <ReportFailed error={overview.error} onRetry={overview.retry} />}
          <SortableListHeader title="账户变动明细" />
        </>
      }
      renderRow={(item) => (
        <AccountFlowDetailRow
          item={item}
          onPress={() =>
            void openAccountFlowDocument({ database, navigation, item, tenantId, shopId })
          }
        />
      )}
    />
  )
}

function Charts({
  totalIncome,
  totalExpense,
  incomeBySource,
  incomeByPaymentMethod,
  expenseBySource,
}: FinanceOverview) {
  // Kept in Charts, which is mounted only while overview data exists, so losing the data resets
  // the choice to 'source'. The toggle swaps the breakdown; the income total stays the same.
  const [incomeView, setIncomeView] = useState<'source' | 'payment'>('source')
  return (
    <>
      <PieChartCard
        title="总收入"
        totalValue={totalIncome}
        data={
          incomeView === 'source'
            ? slicesOf(incomeBySource, INCOME_COLORS)
            : incomeByPaymentMethod.map(({ method, methodName, amount }) => ({
                label: methodName,
                value: amount,
                color: getReportPaymentMethodColor(method),
              }))
        }
        headerRight={
          <SegmentedTabBar
            items={INCOME_VIEWS}
            activeKey={incomeView}
            onChange={setIncomeView}
            testID="finance-income-view-toggle"
          />
        }
      />
      <PieChartCard
        title="总支出"
        totalValue={totalExpense}
        isIncome={false}
        data={slicesOf(expenseBySource, EXPENSE_COLORS)}
      />
    </>
  )
}

/**
 * The `undefined` in the value type makes the compiler ask for a fallback wherever a source is
 * looked up.
 */
type SourceColors = Readonly<Record<string, string | undefined>>

/**
 * Slices keep the order of the sources. With INCOME_COLORS, 'deposit' becomes '#6DC8EC', while a
 * source that isn't in the table, such as 'purchase', gets '#96CEB4'.
 */
function slicesOf(sources: readonly FinanceSource[], colors: SourceColors) {
  return sources.map(({ source, sourceName, amount }) => ({
    label: sourceName,
    value: amount,
    color: colors[source] ?? '#96CEB4',
  }))
}

/**
 * `as const` keeps the keys as literals, so they fit the 'source' | 'payment' state that the tab
 * bar sets.
 */
const INCOME_VIEWS = [
  { key: 'source', label: '按来源' },
  { key: 'payment', label: '按付款方式' },
] as const

const INCOME_COLORS: SourceColors = {
  sales: '#5AD8A6',
  sales_return: '#E8684A',
  deposit: '#6DC8EC',
  other: '#9270CA',
}

const EXPENSE_COLORS: SourceColors = {
  purchase: '#FF9D4D',
  purchase_return: '#5AD8A6',
  expense: '#E8684A',
  other: '#5D7092',
}
