import { useMemo } from 'react'
import { usePermissionCheck } from '../../../services/rights/rights'
import { useAppSession } from '../../../services/session/useAppSession'

export interface Clerk {
  readonly tenantId: string
  readonly shopId: string
  readonly userId: string
  readonly permissions: readonly string[]
}

/** Who writes the document, where, and with which rights. */
export function useClerk(): Clerk {
  const { tenantId, shopId, userId } = useAppSession()
  const { permissions } = usePermissionCheck()
  return useMemo(
    () => ({ tenantId, shopId, userId, permissions }),
    [tenantId, shopId, userId, permissions],
  )
}
