/*
 * Shows purchase totals over a date range, with either the orders or the suppliers behind them
 * listed below. One report supplies both the figures and the supplier ranking, which is sorted in
 * memory; orders come from a separate paged read that is enabled only in their own view. Both are
 * turned into `Row` values, whose `kind` picks the row component and what a press opens. The
 * purchase price permission is handed to the figures and rows, and also decides which sort orders
 * are offered and used.
 */
import type { SupplierPurchaseRow } from '@corvane/shared/ledger'
import { formatQuantityDisplay } from '@corvane/shared/money'
import { useMemo, useState } from 'react'
import { View } from 'react-native'
import { useDatabase } from '../../database/DatabaseProvider'
import { reportMetricLabels } from '../../queries/reports/metricLabels'
import {
  type PurchaseReport,
  type PurchaseReportOrder,
  readPurchaseOrders,
  readPurchaseReport,
} from '../../queries/reports/purchases'
import { LOCAL_DATA_QUERY_ROOT } from '../../queries/reports/queryRoots'
import { usePermission } from '../../services/rights/rights'
import type { DateRange } from '../../ui/calendar/datePresets'
import { SegmentedTabBar, segmentedTabBarShellStyles } from '../../ui/choices/SegmentedTabBar'
import { StatCard, StatCardGrid } from '../../ui/detail/StatCard'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { Colors } from '../../ui/tokens'
import { formatPurchaseReportAmount } from '../formatMetrics'
import { ReportFailed } from '../ReportFailed'
import { ReportList } from '../ReportList'
import { PurchaseReportOrderRow } from '../rows/PurchaseReportOrderRow'
import { SupplierPurchaseDetailRow } from '../rows/SupplierPurchaseDetailRow'
import { SortableListHeader } from '../SortableListHeader'
import { ORDER_SORTS } from '../sorts'
import { usePagedReport, useReport, useReportScope } from '../useReport'
import { openSupplierDetail } from './openSupplier'

type PurchaseView = (typeof VIEWS)[number]['key']

/**
 * One list holds either kind, and `kind` lets renderRow narrow `item` without a cast. Only
 * suppliers carry a rank, as only they are shown as a ranking.
 */
type Row =
  | { readonly kind: 'order'; readonly key: string; readonly item: PurchaseReportOrder }
  | {
      readonly kind: 'supplier'
      readonly key: string
      readonly item: SupplierPurchaseRow
      readonly rank: number
    }

/** What was bought, and the orders and suppliers behind it. */
export function PurchaseTab({ dateRange }: { readonly dateRange: DateRange }) {
  const database = useDatabase()
  const navigation = useMainNavigation()
  const canViewPurchasePrice = usePermission('sensitive.price.purchase')
  const [view, setView] = useState<PurchaseView>('orders')
  const [orderSort, setOrderSort] = useState<'date' | 'amount'>('date')
  const [supplierSort, setSupplierSort] = useState<SupplierSort>('purchaseAmount')
  const scope = useReportScope(dateRange)
  const root = LOCAL_DATA_QUERY_ROOT.purchaseReport
  const report = useReport({ root, what: 'report', scope, read: readPurchaseReport })
  // The order of hidden amounts would tell them.
  const sortBy = canViewPurchasePrice ? orderSort : 'date'
  // The stored choices are overridden rather than changed, so they apply again once the permission
  // is there. Without it suppliers are ranked by quantity, which Figures shows regardless of the
  // permission.
  const suppliersBy = canViewPurchasePrice ? supplierSort : 'purchaseQuantity'
  // The sort in force is part of `what`, so the date and amount orderings are named as separate
  // reports. It has to match the `sortBy` given to the read below, or rows of one ordering would
  // go under the name of the other.
  const orders = usePagedReport({
    root,
    what: `orders by ${sortBy}`,
    scope,
    enabled: view === 'orders',
    read: (shop, asked, part) => readPurchaseOrders(shop, asked, { sortBy, ...part }),
    // Describes where an order sits in the list. Date and number go along with the amount, because
    // an amount alone can't tell two orders of equal value apart.
    placeOf: ({ finalAmount, billDate, billNo }) => ({ amount: finalAmount, billDate, billNo }),
  })
  // Copied first, because `sort` works in place and would reorder the report's own array. The
  // order is descending: quantities 3, 8, 5 become 8, 5, 3. Without report data the result is
  // undefined, not an empty list.
  const suppliers = useMemo(
    () => report.data && [...report.data.suppliers].sort((a, b) => b[suppliersBy] - a[suppliersBy]),
    [report.data, suppliersBy],
  )
  // Missing data stays undefined, which keeps "not read" apart from "no rows". Rank follows the
  // sorted position, so index 0 is rank 1 and another sort renumbers the suppliers.
  const data = useMemo(
    (): readonly Row[] | undefined =>
      view === 'orders'
        ? orders.data?.map((item) => ({ kind: 'order', key: item.id, item }))
        : suppliers?.map((item, index) => {
            return { kind: 'supplier', key: item.supplierId, item, rank: index + 1 }
          }),
    [view, orders.data, suppliers],
  )
  // `data` comes last in the spread, so it replaces the raw data while the rest of the state stays
  // that of the report behind the current view. `extraData` carries the permission because the
  // rows are drawn from it although `data` doesn't contain it.
  return (
    <ReportList
      rows={{ ...(view === 'orders' ? orders : report), data }}
      keyOf={({ key }) => key}
      extraData={canViewPurchasePrice}
      emptyIcon="FileText"
      emptyText="暂无进货记录"
      onEndReached={view === 'orders' ? orders.readMore : undefined}
      header={
        <>
          {report.error ? (
            <ReportFailed error={report.error} onRetry={report.retry} />
          ) : (
            <Figures report={report.data} canViewPurchasePrice={canViewPurchasePrice} />
          )}
          <View style={segmentedTabBarShellStyles.shell}>
            <SegmentedTabBar
              items={VIEWS}
              activeKey={view}
              onChange={setView}
              testID="purchase-report-view"
            />
          </View>
          {view === 'orders' ? (
            <SortableListHeader
              title="进货单"
              hint={reportMetricLabels.purchaseOrdersListHint}
              sorts={canViewPurchasePrice ? ORDER_SORTS : []}
              sort={sortBy}
              onSort={setOrderSort}
            />
          ) : (
            <SortableListHeader
              title="供应商排行"
              sorts={canViewPurchasePrice ? SUPPLIER_SORTS : []}
              sort={suppliersBy}
              onSort={setSupplierSort}
            />
          )}
        </>
      }
      renderRow={(row) =>
        row.kind === 'order' ? (
          <PurchaseReportOrderRow
            item={row.item}
            canViewPurchasePrice={canViewPurchasePrice}
            onPress={() => navigation.navigate('PurchaseOrderDetail', { orderId: row.item.id })}
          />
        ) : (
          <SupplierPurchaseDetailRow
            item={row.item}
            rank={row.rank}
            canViewPurchasePrice={canViewPurchasePrice}
            onPress={() =>
              void openSupplierDetail({
                database,
                navigation,
                tenantId: scope.tenantId,
                ...row.item,
              })
            }
          />
        )
      }
    />
  )
}

function Figures({
  report,
  canViewPurchasePrice,
}: {
  readonly report: PurchaseReport | undefined
  readonly canViewPurchasePrice: boolean
}) {
  // The zeros only keep the `value` props numeric while there is no report.
  const { netAmount = 0, netQuantity = 0, orderCount = 0 } = report ?? {}
  // Tests the report and not the number: a real count of 0 shows as "0", and "--" is kept for
  // figures that aren't there.
  const shown = (text: string) => (report ? text : '--')
  return (
    <StatCardGrid>
      <StatCard
        label={reportMetricLabels.overviewNetPurchaseAmount}
        value={netAmount}
        displayValue={shown(formatPurchaseReportAmount(netAmount, canViewPurchasePrice))}
      />
      <StatCard
        label={reportMetricLabels.overviewNetPurchaseQuantity}
        value={netQuantity}
        displayValue={shown(formatQuantityDisplay(netQuantity, { grouping: true }))}
        suffix="件"
        color={Colors.tertiary.main}
      />
      <StatCard
        label={reportMetricLabels.purchaseOrderCount}
        value={orderCount}
        displayValue={shown(String(orderCount))}
        color={Colors.warning.main}
      />
    </StatCardGrid>
  )
}

/**
 * PurchaseView is derived from these keys, so a new entry widens the state type. The code above
 * tests only for 'orders' and would treat any further key as the supplier view.
 */
const VIEWS = [
  { key: 'orders', label: '单据' },
  { key: 'suppliers', label: '供应商' },
] as const

type SupplierSort = (typeof SUPPLIER_SORTS)[number]['key']

/**
 * Each key is also a field of SupplierPurchaseRow, since the comparator computes `b[key] -
 * a[key]`. A new sort must therefore name a numeric field of that row.
 */
const SUPPLIER_SORTS = [
  { key: 'purchaseAmount', label: reportMetricLabels.sortByNetPurchaseAmount },
  { key: 'purchaseQuantity', label: reportMetricLabels.sortByNetPurchaseQuantity },
] as const
