/** Which changes of a document a screen that shows it must follow. */

import type { Model, Query } from '@nozbe/watermelondb'
import type { Observable } from 'rxjs'
import { observeRows } from '../objectLayer/liveQueries'

export type DocumentRole = 'header' | 'detail'

/** Those of all header tables together; a column that a table lacks never changes. */
export const DOCUMENT_HEADER_OBSERVE_COLUMNS: readonly string[] = [
  'status',
  'remark',
  'paid_amount',
  'discount_amount',
  'out_total_amount',
  'return_total_amount',
  'final_amount',
  'total_amount',
  'net_amount',
  'total_quantity',
  'diff_quantity',
  'diff_amount',
  'bill_date',
  'check_date',
  'is_deleted',
  'is_latest',
]

export const DOCUMENT_DETAIL_OBSERVE_COLUMNS: readonly string[] = [
  'quantity',
  'unit_price',
  'amount',
  'final_amount',
  'book_quantity',
  'actual_quantity',
  'cost_price',
  'total_cost',
  'unit_cost_snapshot',
  'is_deleted',
  'is_latest',
]

export function documentObserveColumns(role: DocumentRole): readonly string[] {
  return role === 'header' ? DOCUMENT_HEADER_OBSERVE_COLUMNS : DOCUMENT_DETAIL_OBSERVE_COLUMNS
}

export function observeLatestDocumentRows$<Row extends Model>(
  query: Query<Row>,
  role: DocumentRole,
  extraColumns: readonly string[] = [],
): Observable<readonly Row[]> {
  const columns = new Set([...documentObserveColumns(role), ...extraColumns])
  return observeRows([query], [...columns])
}
