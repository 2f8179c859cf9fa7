import { useCallback, useEffect, useRef } from 'react'
import { useAttributeStore } from '../../cart/ui/stores/attributeStore'
import { useCartStore } from '../../cart/ui/stores/cartStore'
import { useDatabase } from '../../database/DatabaseProvider'
import { askForLastingStorage } from '../../platform/lastingStorage'
import {
  notifyPrinterShopContextReady,
  startPrinterAutoReconnect,
} from '../../printing/link/supervisor'
import { usePrinterStore } from '../../printing/store'
import { SHORTEST_OUTAGE_MS, useNetworkReconnect } from '../../services/offline/useNetworkReconnect'
import { getSessionUser } from '../../services/session/authState'
import { offerWorkSetAside } from '../../services/session/session'
import { startProjections } from '../../services/session/startProjections'
import { usePostLoginSyncGate } from '../../services/session/syncGate'
import { useAppSession } from '../../services/session/useAppSession'
import { bindAllUserScopedStores } from '../../services/session/userScopedStores'
import { loadTenantSettings } from '../../services/settings/tenantSettings'
import { useSyncStore } from '../../services/sync/requests/syncStore'
import { useAppStateActive } from '../../services/useAppStateActive'

/** Keeps the stores of the whole application in step with the session. Shows nothing. */
export function GlobalStoresBootstrap() {
  useUserScopedStores()
  useCarts()
  usePrinterLink()
  useProjectionStart()
  useTenantSettingsLoads()
  useWorkSetAside()
  useLastingStorage()
  return null
}

function useUserScopedStores(): void {
  const { isBootstrapping, userId } = useAppSession()
  useEffect(() => {
    if (!isBootstrapping) bindAllUserScopedStores(userId || undefined)
  }, [isBootstrapping, userId])
}

function useCarts(): void {
  const database = useDatabase()
  const { tenantId, shopId, userId } = useAppSession()
  useEffect(() => {
    if (userId && shopId) useCartStore.getState().setShopContext(shopId, tenantId)
  }, [userId, shopId, tenantId])
  useEffect(() => {
    const { initialize, cleanup } = useAttributeStore.getState()
    if (!tenantId) return
    initialize(database, tenantId)
    return cleanup
  }, [database, tenantId])
}

/** Each shop has its own printer. */
function usePrinterLink(): void {
  const { tenantId, shopId, userId } = useAppSession()
  useEffect(startPrinterAutoReconnect, [])
  useEffect(() => {
    if (!userId || !shopId) return
    usePrinterStore.getState().setShopContext(shopId, tenantId)
    notifyPrinterShopContextReady()
  }, [userId, shopId, tenantId])
}

/** On a new device there is nothing to compute before the first synchronisation has ended. */
function useProjectionStart(): void {
  const database = useDatabase()
  const { tenantId } = useAppSession()
  const hasEverSynced = useSyncStore((state) => state.hasEverSynced)
  useEffect(() => {
    if (tenantId && hasEverSynced) void startProjections(database, tenantId)
  }, [database, tenantId, hasEverSynced])
}

const SETTINGS_AGE = 5 * 60_000

/** At the start, in another shop, back online, and when the application is opened again after a while. */
function useTenantSettingsLoads(): void {
  const { tenantId, shopId } = useAppSession()
  const loadedAt = useRef(0)
  const load = useCallback(() => {
    const user = getSessionUser()
    if (!user) return
    loadedAt.current = Date.now()
    void loadTenantSettings(user)
  }, [])
  useEffect(() => {
    if (tenantId && shopId) load()
  }, [tenantId, shopId, load])
  useNetworkReconnect(SHORTEST_OUTAGE_MS, load)
  useAppStateActive(() => {
    if (Date.now() - loadedAt.current > SETTINGS_AGE) load()
  })
}

/** Its rows build on records that a new device must have first, and go out from the shop where they were written. */
function useWorkSetAside(): void {
  const { user } = useAppSession()
  const hasEverSynced = useSyncStore((state) => state.hasEverSynced)
  const isPending = usePostLoginSyncGate((gate) => gate.pending)
  // A synchronisation may leave work behind that its writer has lost the right to.
  const isSyncing = useSyncStore((state) => state.runtimeStatus === 'running')
  const isReady = hasEverSynced && !isPending && !isSyncing
  useEffect(() => {
    // Each change of the user: the right that the work waits for may have come back.
    if (user && isReady) void offerWorkSetAside()
  }, [user, isReady])
}

/** Once there is something to keep, and nothing covers the home any more: some browsers ask their user. */
function useLastingStorage(): void {
  const { userId } = useAppSession()
  const hasEverSynced = useSyncStore((state) => state.hasEverSynced)
  const isPending = usePostLoginSyncGate((gate) => gate.pending)
  const isReady = userId !== '' && hasEverSynced && !isPending
  useEffect(() => {
    if (isReady) askForLastingStorage()
  }, [isReady])
}
