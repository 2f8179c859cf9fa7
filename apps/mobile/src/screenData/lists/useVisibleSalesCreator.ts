import { usePermissionCheck } from '../../services/rights/rights'
import { useAuthStore } from '../../services/session/authState'
import { visibleSalesCreator } from './querySpecs'

/** Whose sales the user may look at: undefined for everybody's. Totals count them all the same. */
export function useVisibleSalesCreator(): string | undefined {
  const userId = useAuthStore(({ user }) => user?.id ?? '')
  return visibleSalesCreator(usePermissionCheck().permissions, userId)
}
