import {
  buildPaymentBillNo,
  buildReceiptBillNo,
  normalizePaymentSourceBillNo,
  normalizeReceiptSourceBillNo,
} from '@corvane/shared/ledger'
import { Q } from '@nozbe/watermelondb'
import { map } from 'rxjs'
import { useDatabase } from '../../../database/DatabaseProvider'
import { observeFieldChunks$ } from '../../../database/queries/liveChunks'
import { useObservable } from '../../../queries/useObservable'

const NUMBERS = {
  receipts: { sourceOf: normalizeReceiptSourceBillNo, numberOf: buildReceiptBillNo },
  payments: { sourceOf: normalizePaymentSourceBillNo, numberOf: buildPaymentBillNo },
} as const

const NONE: ReadonlySet<string> = new Set()

/**
 * The source numbers of the listed receipts or payments that have been voided. The record that voids one is
 * newer, and often on another page of the list or outside its dates: so it is asked for by its number.
 */
export function useVoidedOriginalBillNos(
  table: keyof typeof NUMBERS,
  tenantId: string,
  listed: readonly { readonly billNo: string | null }[],
): ReadonlySet<string> {
  const database = useDatabase()
  const { sourceOf, numberOf } = NUMBERS[table]
  const reversals = listed.flatMap(({ billNo }) => (billNo ? [numberOf(billNo, 'cancel')] : []))
  const ids = [...new Set(reversals)].sort()
  const { value } = useObservable(
    () =>
      observeFieldChunks$({
        database,
        table,
        fieldName: 'bill_no',
        ids,
        baseClauses: [Q.where('tenant_id', tenantId), Q.where('is_deleted', false)],
        observeColumns: ['is_deleted'],
      }).pipe(map((rows) => new Set(rows.map(({ billNo }) => sourceOf(billNo ?? ''))))),
    [database, table, tenantId, ids.join()],
    NONE,
  )
  return value
}
