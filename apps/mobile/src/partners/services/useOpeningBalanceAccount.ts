import type { OpeningBalancePartner } from '@corvane/shared/ledger'
import { useDatabase } from '../../database/DatabaseProvider'
import { useLiveRead } from '../../screenData/useLiveRead'
import { readOpeningBalanceAccount } from './openingBalances'

/** Followed live: a change may be entered again as soon as the last one has reached the server. */
export function useOpeningBalanceAccount(partner: OpeningBalancePartner) {
  const database = useDatabase()
  const { tenantId, shopId, partnerType, partnerId } = partner
  return useLiveRead(
    () => readOpeningBalanceAccount(database, partner),
    ['partner_ar_flows', 'operation_logs'],
    [tenantId, shopId, partnerType, partnerId],
  )
}
