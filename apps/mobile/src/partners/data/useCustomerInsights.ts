/*
 * Reads two summaries of a customer's purchases, one without dates and one for the last 30 days,
 * and joins them into one object. The hook gathers shop, permitted seller and day, and
 * `useLiveRead` runs `readInsights` with them and watches the tables for sales and exchanges.
 * Returns count too, which is why exchanges are watched beside sales.
 */
import { useMemo } from 'react'
import type { CustomerSalesReportService } from '../../queries/reports/customerGoods'
import { useVisibleSalesCreator } from '../../screenData/lists/useVisibleSalesCreator'
import { useLiveRead } from '../../screenData/useLiveRead'
import { mobileContainer } from '../../services/container'
import { useSessionShop } from '../../services/session/useSessionShop'
import { addDays, type DateRange, daysBetween } from '../../ui/calendar/datePresets'
import { useToday } from '../../ui/calendar/useToday'

export interface CustomerInsights {
  readonly totalOrders: number
  /** Amounts in yuan. */
  readonly totalNetSpend: number
  readonly totalReturnAmount: number
  /**
   * Taken from the whole history, so it may lie before the recent days.
   */
  readonly lastOrderDate: Date | null
  readonly recentOrderCount: number
  readonly recentNetSpend: number
  readonly recentReturnAmount: number
}

interface Buyer {
  readonly tenantId: string
  readonly shopId: string
  readonly customerId: string
  /** Given: only what this user sold counts. */
  readonly createdBy: string | undefined
}

const RECENT_DAYS = 30

/** What the customer has bought in the current shop, in all and in the last 30 days, today among them. */
export function useCustomerInsights(tenantId: string, customerId: string) {
  const { shopId } = useSessionShop()
  const createdBy = useVisibleSalesCreator()
  const today = useToday()
  // Starts 29 days back because today is one of the 30: for 31 March the range begins on 2 March.
  // The memo keeps the same object until the day changes, since `recent` is itself an input of the
  // read below.
  const recent = useMemo(() => daysBetween(addDays(today, 1 - RECENT_DAYS), today), [today])
  return useLiveRead(
    () => readInsights({ tenantId, shopId, customerId, createdBy }, recent),
    ['sales_orders', 'sales_exchanges'],
    [tenantId, shopId, customerId, createdBy, recent],
  )
}

async function readInsights(
  { tenantId, ...buyer }: Buyer,
  recentRange: DateRange,
): Promise<CustomerInsights> {
  const reports: CustomerSalesReportService = mobileContainer.resolve(
    'CUSTOMER_SALES_REPORT_SERVICE',
  )
  // The same buyer is asked about twice, the second time with the dates added. If either read
  // fails, both are given up, so the totals never appear without the recent figures.
  const [total, recent] = await Promise.all([
    reports.getCustomerGoodsSummary(tenantId, buyer),
    reports.getCustomerGoodsSummary(tenantId, { ...buyer, ...recentRange }),
  ])
  return {
    totalOrders: total.orderCount,
    totalNetSpend: total.netAmount,
    totalReturnAmount: total.returnAmount,
    lastOrderDate: total.lastOrderDate,
    recentOrderCount: recent.orderCount,
    recentNetSpend: recent.netAmount,
    recentReturnAmount: recent.returnAmount,
  }
}
