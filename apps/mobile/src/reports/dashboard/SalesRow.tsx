/*
 * Draws one row of the sales list, whichever kind it is. `row.kind` narrows the union to an order,
 * then a staff member, and what is left is a product; each branch sets its own press target. The
 * profit permission reaches the order and product rows, while the date range is used only by staff
 * rows, whose documents open over the same span.
 */
import { formatCurrencyCompact, safeAdd } from '@corvane/shared/money'
import { formatSensitiveValue } from '@corvane/shared/records'
import { reportMetricLabels } from '../../queries/reports/metricLabels'
import type { DateRange } from '../../ui/calendar/datePresets'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { formatSalesQuantityMetric } from '../formatMetrics'
import { ProductSalesDetailRow } from '../rows/ProductSalesDetailRow'
import { SalesReportOrderRow } from '../rows/SalesReportOrderRow'
import { StaffSalesDetailRow } from '../rows/StaffSalesDetailRow'
import type { SalesRowData } from './useSalesRows'

export interface SalesRowProps {
  readonly row: SalesRowData
  readonly canViewProfit: boolean
  readonly dateRange: DateRange
}

export function SalesRow({ row, canViewProfit, dateRange }: SalesRowProps) {
  const navigation = useMainNavigation()
  if (row.kind === 'order') {
    const { id } = row.item
    return (
      <SalesReportOrderRow
        item={row.item}
        canViewProfit={canViewProfit}
        onPress={() => navigation.navigate('SalesOrderDetail', { orderId: id })}
        testID={`order-item-${id}`}
      />
    )
  }
  if (row.kind === 'staff') {
    const { staffId, staffName } = row.item
    // Dates travel as ISO strings, which keeps the route parameters plain serialisable values.
    const openDocuments = () =>
      navigation.navigate('ReportStaffOrders', {
        staffId,
        staffName,
        startDate: dateRange.startDate.toISOString(),
        endDate: dateRange.endDate.toISOString(),
      })
    // Without `opens` the row gets no press handler at all, so the documents can't be reached from
    // it.
    return (
      <StaffSalesDetailRow
        item={row.item}
        rank={row.rank}
        testID={`staff-item-${staffId}`}
        onPress={row.opens ? openDocuments : undefined}
      />
    )
  }
  // Both other kinds have returned by now, so TypeScript knows `item` is a product. A new kind
  // needs its own branch above this point.
  const { productBusinessId, productCode, categoryName, salesAmount, profit } = row.item
  // `quantity` is net of returns: 8 kept and 2 returned make an `outQuantity` of 10.
  const { quantity, returnQuantity } = row.item
  // All that went out, not only what exchanges handed out.
  const quantities = { quantity, returnQuantity, outQuantity: safeAdd(quantity, returnQuantity) }
  return (
    <ProductSalesDetailRow
      rank={row.rank}
      productCode={productCode}
      categoryName={categoryName}
      metrics={[
        formatSalesQuantityMetric(quantities, 'outReturnNet', row.pack),
        {
          label: reportMetricLabels.netSalesAmount,
          value: formatCurrencyCompact(salesAmount, { grouping: true }),
        },
        {
          label: '毛利',
          value: formatSensitiveValue({ kind: 'currency', allowed: canViewProfit, value: profit }),
        },
      ]}
      onPress={() => navigation.navigate('ProductDetail', { productBusinessId })}
    />
  )
}
