import type { Database } from '@nozbe/watermelondb'
import { fetchTenantsNotReady, PROJECTION_SPECS } from '../meta'
import { makeProjectionReady } from './rebuild'
import type { ProjectionKind } from './types'
import { verifyProjectionDaily } from './verify'

export interface ProjectionService {
  /** Answers when the tenant's projection may be read. Compares it with the ledger once a day. */
  ensureProjectionReadyForTenant(tenantId: string): Promise<void>
  /** Brings up to date what a commit had to leave behind. */
  rebuildPendingTenants(): Promise<void>
}

export function createProjectionService(
  database: Database,
  kind: ProjectionKind,
): ProjectionService {
  return {
    async ensureProjectionReadyForTenant(tenantId) {
      if (!tenantId) return
      await verifyProjectionDaily(database, { kind, tenantId })
      await makeProjectionReady(database, { kind, tenantId })
    },

    async rebuildPendingTenants() {
      for (const tenantId of await fetchTenantsNotReady(database, PROJECTION_SPECS[kind])) {
        await makeProjectionReady(database, { kind, tenantId })
      }
    },
  }
}
