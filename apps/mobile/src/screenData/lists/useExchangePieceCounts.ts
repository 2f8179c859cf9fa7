/*
 * Keeps the piece counts of the given documents current: each change in the line tables starts a
 * new read, and `switchMap` drops one still under way.
 */
import { switchMap } from 'rxjs'
import { useDatabase } from '../../database/DatabaseProvider'
import { observeTables } from '../../database/objectLayer/liveQueries'
import {
  EXCHANGE_LINE_TABLES,
  type ExchangePieces,
  readExchangePieceCounts,
} from '../../queries/documents/exchangePieces'
import { useObservable } from '../../queries/useObservable'
import { useSessionShop } from '../../services/session/useSessionShop'

/**
 * One shared map, so its identity stays the same between draws.
 */
const NONE: ExchangePieces = new Map()

/** How many pieces came back and went out with each of these sales returns and exchanges. */
export function useSalesExchangePieceCountsByBillNo(billNos: readonly string[]) {
  const database = useDatabase()
  const { tenantId } = useSessionShop()
  // Without duplicates and sorted, so the same numbers in another order give the same joined
  // dependency and no new read.
  const ids = [...new Set(billNos)].sort()
  const { value, loading, error } = useObservable(
    () =>
      observeTables(database, EXCHANGE_LINE_TABLES, 0).pipe(
        switchMap(() => readExchangePieceCounts(database, tenantId, ids)),
      ),
    [database, tenantId, ids.join()],
    NONE,
  )
  return { pieceCountsByBillNo: value, loading, error }
}
