import { useEffect, useState } from 'react'
import { useDatabase } from '../../database/DatabaseProvider'
import { createLogger } from '../../log/logger'
import { observeTenantShops, type TenantShop } from './tenantShops'

interface TenantShops {
  readonly shops: readonly TenantShop[]
  readonly loading: boolean
}

interface LoadedShops {
  readonly tenantId: string
  readonly shops: readonly TenantShop[]
}

const NO_SHOPS: readonly TenantShop[] = []

const logger = createLogger('useShops')

export function useShops(tenantId: string): TenantShops {
  const database = useDatabase()
  const [loaded, setLoaded] = useState<LoadedShops>()

  useEffect(() => {
    if (!tenantId) return
    const subscription = observeTenantShops(database, tenantId).subscribe({
      next: (shops) => setLoaded({ tenantId, shops }),
      error: (error) => {
        logger.error('The shops could not be read', error)
        setLoaded({ tenantId, shops: NO_SHOPS })
      },
    })
    return () => subscription.unsubscribe()
  }, [database, tenantId])

  const isLoaded = loaded?.tenantId === tenantId
  return { shops: isLoaded ? loaded.shops : NO_SHOPS, loading: tenantId !== '' && !isLoaded }
}
