import type { Database } from '@nozbe/watermelondb'
import { healPreparedModelsFromDisk } from '../../database/objectLayer/healRecords'
import { createLogger } from '../../log/logger'
import { measureSessionDiagnostic, recordSessionDiagnostic } from '../../log/sessionDiagnostics'
import { mobileContainer } from '../container'
import { ensureTenantProjectionsReady } from './projectionReadiness'

const logger = createLogger('GlobalStoresBootstrap')

/** Makes stock and balances right for a business whose records are on this device. Never fails. */
export async function startProjections(database: Database, tenantId: string): Promise<void> {
  recordSessionDiagnostic('startup.projections_requested', { tenantId, hasEverSynced: true })
  try {
    await measureSessionDiagnostic('startup.cleanup_cached_models', { tenantId }, () =>
      // In a write of its own: outside, it would undo what a running one has prepared.
      database.write(() => healPreparedModelsFromDisk(database, [], logger), 'heal records'),
    )
    await ensureTenantProjectionsReady({
      inventory: mobileContainer.resolve('INVENTORY_PROJECTION_SERVICE'),
      partnerAccount: mobileContainer.resolve('PARTNER_ACCOUNT_PROJECTION_SERVICE'),
      tenantId,
    })
  } catch (error) {
    logger.error('Tenant projection readiness failed', { tenantId, error })
  }
}
