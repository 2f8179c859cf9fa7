import type { SyncPullReason } from '@corvane/shared/sync'
import type { Logger } from '../../../log/logger'
import { useSyncStore } from './syncStore'

/** For what nobody waits for: a failure stands in the run log, and the next trigger asks again. */
export function syncInBackground(reason: SyncPullReason, logger: Logger): void {
  useSyncStore
    .getState()
    .requestSync(reason)
    .catch((error: unknown) => logger.warn(`Sync request failed (${reason}):`, error))
}
