import { useMemo } from 'react'
import { useAppSession } from '../session/useAppSession'
import type { TenantShop } from './tenantShops'
import { useShops } from './useShops'

interface SwitchableShops {
  readonly switchableShops: readonly TenantShop[]
  readonly currentShop: TenantShop | undefined
  readonly loading: boolean
  readonly canSwitch: boolean
}

/** The shops where the user may work. */
export function useSwitchableShops(): SwitchableShops {
  const { tenantId, shopId, user } = useAppSession()
  const { shops, loading } = useShops(tenantId)
  const switchableShops = useMemo(() => {
    const own = (user?.shops ?? []).filter((shop) => shop.tenantId === tenantId)
    return shops.filter(({ id }) => own.some((shop) => shop.id === id))
  }, [shops, user, tenantId])
  return {
    switchableShops,
    currentShop: switchableShops.find(({ id }) => id === shopId) ?? switchableShops[0],
    loading,
    canSwitch: switchableShops.length > 1,
  }
}
