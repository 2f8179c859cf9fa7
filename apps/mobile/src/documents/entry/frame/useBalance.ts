import type { PartnerType } from '@corvane/shared/ledger'
import { useProjectedPartnerAccountBalance } from '../../../partners/data/usePartnerBalanceQuery'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { useIsPullUnfinished } from '../../../services/sync/requests/syncStore'

/** What is owed on a partner's account, below 0 when it has credit. Undefined until it is known for certain. */
export function useBalance(partnerType: PartnerType, partnerId = ''): number | undefined {
  const isPullUnfinished = useIsPullUnfinished()
  const account = { ...useSessionShop(), partnerType, partnerId }
  const { status, data } = useProjectedPartnerAccountBalance(account)
  return partnerId && status === 'ready' && !isPullUnfinished ? data.balance : undefined
}
