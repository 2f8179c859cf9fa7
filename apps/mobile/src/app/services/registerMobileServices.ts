/** Fills the service container when the database has opened, before any screen asks for a service. */

import type { Database } from '@nozbe/watermelondb'
import { setUpProjections } from '../../database/projections/engine/engine'
import { createProjectionService } from '../../database/projections/engine/service'
import { createProjectionHintStore } from '../../database/projections/hints'
import { createLogger } from '../../log/logger'
import { recordSessionDiagnostic } from '../../log/sessionDiagnostics'
import { keyValue } from '../../platform/keyValue'
import { createSyncApiClient } from '../../services/sync/apiClient'
import { SyncManager } from '../../services/sync/syncManager'
import { apiClient, requestJson } from '../network/restClient'
import { getSessionUser } from '../session/authState'
import { registerStaffService } from '../shops/staffService'
import { provideSyncEngine } from '../sync/syncStore'
import { mobileContainer } from './container'

const log = createLogger('Projections')
/**
 * Synchronisation sends its requests through the same REST client as the rest of the application.
 */
const syncApiClient = createSyncApiClient((request) => requestJson(apiClient, request))

/**
 * Everything here hangs on the one open database: the projections, the services that read them,
 * and the synchronisation.
 */
export function registerMobileServices(database: Database): void {
  const hints = createProjectionHintStore({
    storage: keyValue,
    warn: log.warn,
    recordSessionDiagnostic,
  })
  // The hints are created first because the projections are handed them here, together with the
  // log.
  setUpProjections(database, { hints, log })
  mobileContainer.register('DATABASE', () => database)
  // The container is given functions, not finished services; both projection services come from
  // one factory and differ in the name of their projection.
  mobileContainer.register('INVENTORY_PROJECTION_SERVICE', () =>
    createProjectionService(database, 'inventory'),
  )
  mobileContainer.register('PARTNER_ACCOUNT_PROJECTION_SERVICE', () =>
    createProjectionService(database, 'partnerAccount'),
  )
  registerStaffService()
  const manager = new SyncManager(database, syncApiClient)
  provideSyncEngine({
    database,
    // The user is looked up at each run, not at registration, so a later sign-in is noticed. It
    // stands after the spread and so wins over a user in the run; with nobody signed in it is an
    // empty string.
    synchronize: (run) => manager.sync({ ...run, userId: getSessionUser()?.id ?? '' }),
  })
}
