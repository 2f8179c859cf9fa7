/** Fills the service container when the database has opened, before any screen asks for a service. */

import type { Database } from '@nozbe/watermelondb'
import {
  registerInventoryProjectionWriteHook,
  registerPartnerAccountProjectionWriteHook,
  registerPostWriteSyncHook,
} from '../../bookkeeping/postCommit'
import { registerDocumentServices } from '../../bookkeeping/services/register'
import { provideProductImageWriter } from '../../cart/ui/image/takenPicture'
import { keepCarts } from '../../cart/ui/stores/keptCarts'
import { setUpProjections } from '../../database/projections/engine/engine'
import { createProjectionService } from '../../database/projections/engine/service'
import { createProjectionHintStore } from '../../database/projections/hints'
import { resumeReopenings } from '../../handoff/reopenings'
import { createLogger } from '../../log/logger'
import { recordSessionDiagnostic } from '../../log/sessionDiagnostics'
import { watchAppState } from '../../platform/appState'
import { keyValue } from '../../platform/keyValue'
import { registerReadServices } from '../../queries/registerReads'
import { writeProductImage } from '../../screenData/products/writeProductImage'
import { mobileContainer } from '../../services/container'
import { registerStaffService } from '../../services/shops/staffService'
import { provideSyncEngine, useSyncStore } from '../../services/sync/requests/syncStore'
import { createSyncEngine } from '../sync/syncEngine'

const log = createLogger('Projections')
/**
 * Lives outside the function so that a later call can undo what an earlier one registered.
 */
const registrations: (() => void)[] = []

/**
 * May run again with another database. The factories below close over the database passed in, so
 * each call has to register them anew.
 */
export function registerMobileServices(database: Database): void {
  const hints = createProjectionHintStore({
    storage: keyValue,
    warn: createLogger('projectionHints').warn,
    recordSessionDiagnostic,
  })
  // The projections are set up before anything below can ask for a projection service or start
  // following writes.
  setUpProjections(database, { hints, log })
  mobileContainer.register('DATABASE', () => database)
  mobileContainer.register('INVENTORY_PROJECTION_SERVICE', () =>
    createProjectionService(database, 'inventory'),
  )
  mobileContainer.register('PARTNER_ACCOUNT_PROJECTION_SERVICE', () =>
    createProjectionService(database, 'partnerAccount'),
  )
  registerStaffService()
  registerDocumentServices(database)
  registerReadServices(database)
  provideProductImageWriter(writeProductImage)
  // The engine is handed over before the hook below is registered, so a sync requested after a
  // write finds one in place.
  provideSyncEngine(createSyncEngine(database))
  // A database that had to be opened anew would otherwise get them twice.
  for (const unregister of registrations.splice(0)) unregister()
  // Each call here takes effect immediately and returns its undo function. The hooks look up the
  // sync store and the projection services only when they fire, so they don't hold on to an
  // instance from the time of registration.
  registrations.push(
    keepCarts(database, watchAppState, keyValue),
    resumeReopenings(database),
    registerPostWriteSyncHook((reason) => useSyncStore.getState().requestSync(reason)),
    registerInventoryProjectionWriteHook(() =>
      mobileContainer.resolve('INVENTORY_PROJECTION_SERVICE'),
    ),
    registerPartnerAccountProjectionWriteHook(() =>
      mobileContainer.resolve('PARTNER_ACCOUNT_PROJECTION_SERVICE'),
    ),
  )
}
