/*
 * Makes the stock and the partner accounts of one tenant ready, one service after the other. Each
 * step is measured as a diagnostic event and logs its own failure together with the tenant.
 * runEveryStep then carries on with the next step.
 */
import type { ProjectionService } from '../../database/projections/engine/service'
import { createLogger } from '../../log/logger'
import { measureSessionDiagnostic } from '../../log/sessionDiagnostics'
import { runEveryStep } from './everyStep'

interface TenantProjections {
  readonly inventory: ProjectionService
  readonly partnerAccount: ProjectionService
  readonly tenantId: string
}

const logger = createLogger('TenantProjectionReadiness')

/** Stock first, then balances; one that fails doesn't keep the other from its turn. */
export function ensureTenantProjectionsReady({
  inventory,
  partnerAccount,
  tenantId,
}: TenantProjections): Promise<void> {
  const makeReady = (name: string, event: string, service: ProjectionService) => async () => {
    try {
      await measureSessionDiagnostic(event, { tenantId }, () =>
        service.ensureProjectionReadyForTenant(tenantId),
      )
    } catch (error) {
      logger.error(`${name} projection readiness failed`, { tenantId, error })
      // Thrown again after logging: swallowed here, the failure would let the caller believe that
      // the projections are ready.
      throw error
    }
  }
  return runEveryStep([
    makeReady('Inventory', 'startup.inventory_readiness', inventory),
    makeReady('Partner account', 'startup.partner_readiness', partnerAccount),
  ])
}
