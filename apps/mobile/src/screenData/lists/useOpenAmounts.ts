/*
 * Follows the open amounts of the given documents for one type of partner. Each change in the
 * settling tables reads them again, and `switchMap` discards a read that has been overtaken.
 */
import type { PartnerType } from '@corvane/shared/ledger'
import { switchMap } from 'rxjs'
import { useDatabase } from '../../database/DatabaseProvider'
import { observeTables } from '../../database/objectLayer/liveQueries'
import {
  type OpenAmounts,
  readOpenAmounts,
  SETTLING_TABLES,
} from '../../queries/documents/openAmounts'
import { useObservable } from '../../queries/useObservable'
import { useSessionShop } from '../../services/session/useSessionShop'

/** What is open of these documents. */
export function useOpenAmounts(
  partnerType: PartnerType,
  documents: readonly { readonly billNo: string | null }[],
) {
  const database = useDatabase()
  const { tenantId } = useSessionShop()
  // A document without a number is passed on as an empty one, not left out.
  const billNos = documents.map(({ billNo }) => billNo ?? '')
  // The value is undefined until the first read has answered, so callers can tell that from an
  // answer.
  const { value, loading } = useObservable<OpenAmounts | undefined>(
    () =>
      observeTables(database, SETTLING_TABLES, 0).pipe(
        switchMap(() => readOpenAmounts(database, { tenantId, partnerType }, billNos)),
      ),
    [database, partnerType, tenantId, billNos.join()],
    undefined,
  )
  return { openAmounts: value, loading }
}
