/*
 * Counts the pieces on the return lines and the outgoing lines of a list of bills, and keeps the
 * counts live as the local database changes. Each of the two detail tables is observed by bill
 * number and grouped by bill, and the pair is then folded into one map for the caller.
 */
import { safeAdd } from '@corvane/shared/money'
import { type Database, Q } from '@nozbe/watermelondb'
import { combineLatest, map, type Observable } from 'rxjs'
import { useDatabase } from '../../../database/DatabaseProvider'
import { groupBy } from '../../../database/projections/groupBy'
import { observeFieldChunks$ } from '../../../database/queries/liveChunks'
import { useObservable } from '../../../queries/useObservable'
import { useAuthStore } from '../../../services/session/authState'

export interface ExchangePieceCounts {
  readonly returnQuantity: number
  readonly outQuantity: number
}

/**
 * One shared map, so the value keeps its identity while nothing has loaded.
 */
const NONE: ReadonlyMap<string, ExchangePieceCounts> = new Map()

/** How many pieces came back and went out with each of these sales returns and exchanges. */
export function useSalesExchangePieceCountsByBillNo(billNos: readonly string[]) {
  const database = useDatabase()
  const tenantId = useAuthStore(({ user }) => user?.tenantId ?? '')
  // Sorted and without duplicates, so that the joined key depends on the set of bills alone: B2,
  // A1, B2 and A1, B2 both give "A1,B2" and keep the same subscription.
  const ids = [...new Set(billNos)].sort()
  const { value, loading, error } = useObservable(
    () => observePieceCounts(database, tenantId, ids),
    [database, tenantId, ids.join()],
    NONE,
  )
  return { pieceCountsByBillNo: value, loading, error }
}

function observePieceCounts(
  database: Database,
  tenantId: string,
  billNos: readonly string[],
): Observable<ReadonlyMap<string, ExchangePieceCounts>> {
  const piecesOn = (table: 'sales_exchange_return_details' | 'sales_exchange_out_details') =>
    observeFieldChunks$({
      database,
      table,
      fieldName: 'bill_no',
      ids: billNos,
      baseClauses: [
        Q.where('tenant_id', tenantId),
        Q.where('is_latest', true),
        Q.where('is_deleted', false),
      ],
      observeColumns: ['quantity'],
    }).pipe(map((lines) => groupBy(lines, ({ billNo }) => billNo)))
  // Emits nothing until both tables have answered, so a bill never shows its returns with the
  // outgoing side still unread. After that a change on either side gives a new map.
  return combineLatest([
    piecesOn('sales_exchange_return_details'),
    piecesOn('sales_exchange_out_details'),
  ]).pipe(
    map(([returned, sentOut]) => {
      const countsOf = (billNo: string) => ({
        returnQuantity: sumPieces(returned.get(billNo)),
        outQuantity: sumPieces(sentOut.get(billNo)),
      })
      // Built from the numbers asked for, not from the lines found, so each bill has an entry even
      // when neither table has lines for it.
      return new Map(billNos.map((billNo) => [billNo, countsOf(billNo)]))
    }),
  )
}

/**
 * A bill without lines on one side arrives as undefined, which the default turns into an empty
 * list.
 */
function sumPieces(lines: readonly { readonly quantity: number }[] = []): number {
  return safeAdd(...lines.map(({ quantity }) => quantity))
}
