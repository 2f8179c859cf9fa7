import type { OpeningBalancePartner } from '@corvane/shared/ledger'
import { useState } from 'react'
import { switchMap } from 'rxjs'
import { useDatabase } from '../../database/DatabaseProvider'
import { observeTables } from '../../database/objectLayer/liveQueries'
import { useObservable } from '../../queries/useObservable'
import { type OpeningBalanceAccount, readOpeningBalanceAccount } from './openingBalances'

const QUIET_MS = 300

/** Followed live: a change may be entered again as soon as the last one has reached the server. */
export function useOpeningBalanceAccount(partner: OpeningBalancePartner) {
  const database = useDatabase()
  const { tenantId, shopId, partnerType, partnerId } = partner
  const [attempt, setAttempt] = useState(0)
  const account = useObservable<OpeningBalanceAccount | undefined>(
    () =>
      observeTables(database, ['partner_ar_flows', 'operation_logs'], QUIET_MS).pipe(
        switchMap(() => readOpeningBalanceAccount(database, partner)),
      ),
    [database, tenantId, shopId, partnerType, partnerId, attempt],
    undefined,
  )
  return { ...account, retry: () => setAttempt(attempt + 1) }
}
