/*
 * Follows the wallet entries of one partner that are not deleted and has
 * `calculateBalanceFromFlows` turn them into a single balance.
 */
import { calculateBalanceFromFlows } from '@corvane/shared/ledger'
import { Q } from '@nozbe/watermelondb'
import { useDatabase } from '../../database/DatabaseProvider'
import { recordsOf } from '../../database/models'
import { useReactiveQuery } from '../../screenData/useReactiveQuery'

/** Yuan that the partner has left in advance, in whichever shop. */
export function usePartnerMemberBalance({
  tenantId,
  partnerId,
  partnerType,
}: {
  readonly tenantId: string
  readonly partnerId: string
  readonly partnerType: 'customer' | 'supplier'
}): number {
  const database = useDatabase()
  // Without a tenant or partner id no query is built. 0 is the starting value, so a caller can't
  // tell an empty wallet from one that is still to be read.
  return useReactiveQuery(
    () =>
      tenantId && partnerId
        ? recordsOf(database, 'partner_wallet_flows').query(
            Q.where('tenant_id', tenantId),
            Q.where('partner_id', partnerId),
            Q.where('partner_type', partnerType),
            Q.where('is_deleted', false),
          )
        : undefined,
    calculateBalanceFromFlows,
    0,
    [database, tenantId, partnerId, partnerType],
  )
}
