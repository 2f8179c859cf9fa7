import { useMemo } from 'react'
import { usePermissionCheck } from '../../../services/rights/rights'
import { useAppSession } from '../../../services/session/useAppSession'
import type { Clerk } from './parkedOrders'

/** Who sells, where, and with which rights. */
export function useClerk(): Clerk {
  const { tenantId, shopId, userId } = useAppSession()
  const { permissions } = usePermissionCheck()
  return useMemo(
    () => ({ tenantId, shopId, userId, permissions }),
    [tenantId, shopId, userId, permissions],
  )
}
