import { useSpecAxisLabelsPrefsStore } from '../../services/settings/specAxisLabels'
import { systemApiClient } from '../../services/settings/systemApi'

/**
 * Another device may have renamed the colours and sizes. What was renamed here and waits for the server stays. Fails
 * without an answer.
 */
export async function refreshProductSpecAxes(): Promise<void> {
  const { currentTenantId, hasPendingForTenant } = useSpecAxisLabelsPrefsStore.getState()
  if (!currentTenantId || hasPendingForTenant(currentTenantId)) return
  const labels = await systemApiClient.getSpecAxisLabelsSettings()
  useSpecAxisLabelsPrefsStore.getState().applyLabelsForTenant(currentTenantId, labels)
}
