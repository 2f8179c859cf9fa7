import { useMemo } from 'react'
import { useAuthStore } from '../session/authState'
import { usePermissionCheck } from './rights'

export interface Clerk {
  readonly tenantId: string
  readonly shopId: string
  readonly userId: string
  readonly permissions: readonly string[]
}

/** Who writes a document, where, and with which rights. The texts are empty while nobody is signed in. */
export function useClerk(): Clerk {
  const user = useAuthStore((state) => state.user)
  const { permissions } = usePermissionCheck()
  return useMemo(() => {
    const { id: userId = '', tenantId = '', shopId = '' } = user ?? {}
    return { tenantId, shopId, userId, permissions }
  }, [user, permissions])
}
