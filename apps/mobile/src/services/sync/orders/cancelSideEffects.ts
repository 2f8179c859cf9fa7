/** What voiding a document on this device has moved: stock back, debts and money the other way. */

import { getDocumentCancelSideEffectReferenceTypes } from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import { planDestroyCreatedRows } from '../mutations/eventChain'
import { type DbMutationPlan, mergeDbMutationPlans } from '../mutations/plan'
import { readColumn } from './keys'
import { fetchUnsyncedRecords } from './unsyncedRows'

export interface CancelledBill {
  readonly orderTable: string
  readonly tenantId: string
  readonly billNo: string
  /** Opens the message when a row is in a state that ledger rows never have. */
  readonly errorPrefix: string
}

/** Rows that the server has are left alone. */
export async function planDestroyCreatedCancelSideEffects(
  database: Database,
  { orderTable, tenantId, billNo, errorPrefix }: CancelledBill,
): Promise<DbMutationPlan> {
  const referenceTypes = Object.entries(getDocumentCancelSideEffectReferenceTypes(orderTable))
  const plans = await Promise.all(
    referenceTypes.map(async ([table, types]) => {
      const rows = await fetchUnsyncedRecords(database, table, 'reference_no', billNo, tenantId)
      const ofCancel = rows.filter(
        (row) =>
          types.includes(readColumn(row, 'reference_type')) ||
          (table === 'partner_ar_flows' && isSalesExchangeCancelArFlow(row)),
      )
      return planDestroyCreatedRows(ofCancel, `${orderTable}:${table}`, errorPrefix)
    }),
  )
  return mergeDbMutationPlans(...plans)
}

/** Older flows of a voided exchange kept its type and say in their remark that they reverse it. */
function isSalesExchangeCancelArFlow(flow: Model): boolean {
  const type = readColumn(flow, 'reference_type')
  const isOfExchange = type === 'sales_exchange_in' || type === 'sales_exchange_out'
  return isOfExchange && readColumn(flow, 'remark').includes('[作废红冲]')
}
