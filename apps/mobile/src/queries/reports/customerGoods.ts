import {
  computeCustomerGoodsSummaryFromSalesSlices,
  type GoodsSummary,
} from '@corvane/shared/ledger'
import type { Database } from '@nozbe/watermelondb'
import type { SalesScope } from './salesScopeSql'
import { loadSalesReportSlicesFromLocalDb } from './salesSlices'

export interface CustomerGoodsSummary extends GoodsSummary {
  readonly orderCount: number
  readonly lastOrderDate: Date | null
}

export interface CustomerSalesReportService {
  readonly getCustomerGoodsSummary: (
    tenantId: string,
    scope: Omit<SalesScope, 'tenantId'> & { readonly customerId: string },
  ) => Promise<CustomerGoodsSummary>
}

/** What one customer bought and brought back. */
export function createCustomerSalesReportService(database: Database): CustomerSalesReportService {
  return {
    async getCustomerGoodsSummary(tenantId, scope) {
      const slices = await loadSalesReportSlicesFromLocalDb(database, { tenantId, ...scope })
      const last = slices.orders.reduce((latest, { billDate }) => Math.max(latest, billDate), 0)
      return {
        ...computeCustomerGoodsSummaryFromSalesSlices(slices),
        orderCount: slices.orders.length,
        lastOrderDate: last > 0 ? new Date(last) : null,
      }
    },
  }
}
