import { useQuery } from '@tanstack/react-query'
import { useAppSession } from '../../services/session/useAppSession'
import { systemApiClient } from '../../services/settings/systemApi'
import { useRefreshOnFocus } from '../../ui/services/useRefreshOnFocus'

/** Only the server knows these; they are read anew whenever the user comes back to the screen. */
const READERS = {
  roles: systemApiClient.listRoles,
  shops: systemApiClient.listShops,
  staff: () => systemApiClient.listStaff(),
  invitations: systemApiClient.listInvitations,
} as const

type Kind = keyof typeof READERS
type Records<Of extends Kind> = Awaited<ReturnType<(typeof READERS)[Of]>>

export function useBusinessRecords<Of extends Kind>(kind: Of) {
  const { tenantId } = useAppSession()
  const query = useQuery<Records<Of>>({
    queryKey: ['business-records', tenantId, kind],
    queryFn: READERS[kind] as () => Promise<Records<Of>>,
    staleTime: 0,
  })
  useRefreshOnFocus(() => void query.refetch())
  return query
}
