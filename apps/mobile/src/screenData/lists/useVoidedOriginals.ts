import type { MoneyTable } from '@corvane/shared/ledger'
import { Q } from '@nozbe/watermelondb'
import { map } from 'rxjs'
import { useDatabase } from '../../database/DatabaseProvider'
import { observeFieldChunks$ } from '../../database/queries/liveChunks'
import { useObservable } from '../../queries/useObservable'
import { sourceBillNos, voidingBillNos } from './voidedOriginals'

const NONE: ReadonlySet<string> = new Set()

/**
 * The source numbers of the listed receipts or payments that have been voided. The record that voids one is
 * newer, and often on another page of the list or outside its dates: so it is asked for by its number.
 */
export function useVoidedOriginalBillNos(
  table: MoneyTable,
  tenantId: string,
  listed: readonly { readonly billNo: string | null }[],
): ReadonlySet<string> {
  const database = useDatabase()
  const ids = voidingBillNos(table, listed)
  const { value } = useObservable(
    () =>
      observeFieldChunks$({
        database,
        table,
        fieldName: 'bill_no',
        ids,
        baseClauses: [Q.where('tenant_id', tenantId), Q.where('is_deleted', false)],
        observeColumns: ['is_deleted'],
      }).pipe(map((rows) => sourceBillNos(table, rows))),
    [database, table, tenantId, ids.join()],
    NONE,
  )
  return value
}
