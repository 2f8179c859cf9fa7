/*
 * Offers the roles, shops, staff and invitations of the current business as queries against the
 * server. Each hook hands a name and a reader to one shared hook, which caches the answer and
 * refetches it on focus.
 */
import { useQuery } from '@tanstack/react-query'
import { useAppSession } from '../../services/session/useAppSession'
import { systemApiClient } from '../../services/settings/systemApi'
import { useRefreshOnFocus } from '../../ui/services/useRefreshOnFocus'

// Only the server knows these.
export const useBusinessRoles = () => useServerList('roles', systemApiClient.listRoles)
export const useBusinessShops = () => useServerList('shops', systemApiClient.listShops)
/**
 * Wrapped so that the query's context is not passed to `listStaff` as an argument.
 */
export const useBusinessStaff = () => useServerList('staff', () => systemApiClient.listStaff())
export const useSentInvitations = () =>
  useServerList('invitations', systemApiClient.listInvitations)

/** Read anew whenever the user comes back to the screen. */
function useServerList<Item>(name: string, read: () => Promise<readonly Item[]>) {
  const { tenantId } = useAppSession()
  // The tenant is part of the key, so one business is not shown the cached lists of another.
  const list = useQuery({ queryKey: ['business-records', tenantId, name], queryFn: read })
  useRefreshOnFocus(() => void list.refetch())
  return list
}
