/** Documents that receipts and payments settle. */

import type { Model } from '@nozbe/watermelondb'
import type { RecordOf } from '../../../database/recordClass'

/** What the partner has to pay for the document. */
export const TOTAL_COLUMNS = {
  sales_orders: 'final_amount',
  purchase_orders: 'final_amount',
  sales_exchanges: 'net_amount',
} as const

export type SettledOrderTable = keyof typeof TOTAL_COLUMNS
export type SettledOrder = RecordOf<SettledOrderTable>

export function isSettledOrderTable(table: string): table is SettledOrderTable {
  return Object.hasOwn(TOTAL_COLUMNS, table)
}

export function readOrderTotal(table: SettledOrderTable, head: Model): number {
  return Number(head._getRaw(TOTAL_COLUMNS[table]))
}
