/** What follows when something was written: stock and balances are brought up to date, and the server hears of it. */

import {
  isKnownLocalSyncTable,
  SYNC_PUSH_DENY_TABLES,
  type SyncPullReason,
} from '@corvane/shared/sync'
import type { Model } from '@nozbe/watermelondb'
import { registerPostCommitHook } from '../database/postCommitHooks'
import type { ProjectionService } from '../database/projections/engine/service'
import { projectionKindForSource } from '../database/projections/engine/sources'
import type { ProjectionKind } from '../database/projections/engine/types'
import { POST_WRITE_AUTO_SYNC_ENABLED } from '../services/offline/offlinePolicy'

type Unregister = () => void
type GetProjectionService = () => Pick<ProjectionService, 'rebuildPendingTenants'>

/** Long enough for a till to write the next document, so that both go together. */
export const POST_WRITE_SYNC_DELAY_MS = 2000

/** One for all registrations. */
let timer: ReturnType<typeof setTimeout> | undefined

export function registerInventoryProjectionWriteHook(getService: GetProjectionService): Unregister {
  return registerProjectionWriteHook('inventory', getService)
}

export function registerPartnerAccountProjectionWriteHook(
  getService: GetProjectionService,
): Unregister {
  return registerProjectionWriteHook('partnerAccount', getService)
}

/** Asks for a synchronisation as soon as nothing more has been written for a while. */
export function registerPostWriteSyncHook(
  requestSync: (reason: SyncPullReason) => Promise<unknown>,
): Unregister {
  if (!POST_WRITE_AUTO_SYNC_ENABLED) return () => {}
  const unregister = registerPostCommitHook((_, committed) => {
    if (!hasPendingSyncOps(committed)) return
    clearTimeout(timer)
    timer = setTimeout(() => {
      timer = undefined
      // The rows wait for the next synchronisation, whatever starts it.
      requestSync('post_write').catch(() => {})
    }, POST_WRITE_SYNC_DELAY_MS)
  })
  return () => {
    clearTimeout(timer)
    timer = undefined
    unregister()
  }
}

export function hasPendingSyncOps(committed: readonly Model[]): boolean {
  return committed.some(
    ({ table, _raw }) =>
      isKnownLocalSyncTable(table) &&
      !SYNC_PUSH_DENY_TABLES.has(table) &&
      ['created', 'updated', 'deleted'].includes(_raw._status),
  )
}

function registerProjectionWriteHook(
  kind: ProjectionKind,
  getService: GetProjectionService,
): Unregister {
  return registerPostCommitHook(async (_, committed) => {
    if (committed.some(({ table }) => projectionKindForSource(table) === kind)) {
      await getService().rebuildPendingTenants()
    }
  })
}
