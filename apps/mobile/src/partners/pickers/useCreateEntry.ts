import type { PartnerType } from '@corvane/shared/ledger'
import type { Permission } from '@corvane/shared/records'
import { shouldBlockOfflineCatalogWrite } from '../../services/offline/offlinePolicy'
import { useIsDeviceOffline } from '../../services/offline/useIsDeviceOffline'
import { usePermission } from '../../services/rights/rights'
import { showOfflineCatalogWriteAlert } from '../../ui/alerts/showOfflineCatalogWriteAlert'
import type { EmptyStateAction } from '../../ui/business/EmptyState'

const RIGHTS: Readonly<Record<PartnerType, Permission>> = {
  customer: 'customer.create',
  supplier: 'goods.purchase.manage_supplier',
}

export interface CreateEntry {
  /** Without it, none can be created here. Whom the user has searched for needn't be typed again. */
  readonly onNavigateToCreate?: ((searched?: string) => void) | undefined
  readonly createBlocked?: boolean | undefined
}

/** For the page that would list the partners, while there are none. */
export function createActionsOf(
  { onNavigateToCreate, createBlocked }: CreateEntry,
  label: string,
): readonly EmptyStateAction[] {
  if (!onNavigateToCreate) return []
  return [{ label, primary: true, blocked: createBlocked, onPress: () => onNavigateToCreate() }]
}

/** The way to a new partner, for those who may enter one. Without a network it says why it is shut. */
export function useCreateEntry(
  partnerType: PartnerType,
  openForm: (start: SearchedPartner) => void,
): CreateEntry {
  const mayCreate = usePermission(RIGHTS[partnerType])
  const createBlocked = shouldBlockOfflineCatalogWrite(useIsDeviceOffline())
  if (!mayCreate) return {}
  return {
    onNavigateToCreate: createBlocked
      ? showOfflineCatalogWriteAlert
      : (searched = '') => openForm(toStart(searched.trim())),
    createBlocked,
  }
}

interface SearchedPartner {
  readonly initialName?: string
  readonly initialPhone?: string
}

function toStart(searched: string): SearchedPartner {
  if (searched === '') return {}
  return /^\d+$/.test(searched) ? { initialPhone: searched } : { initialName: searched }
}
