/** Until the first synchronisation has ended, the device has no shop to work in. */

import type { SyncPullReason } from '@corvane/shared/sync'
import { getLastPulledAt } from '@nozbe/watermelondb/sync/impl'
import { createLogger } from '../../log/logger'
import { getSessionUser } from './authState'
import type { SessionNeeds } from './sessionNeeds'
import { markPostLoginSyncPending } from './syncGate'

const logger = createLogger('FirstSync')

export function beginFirstSync({ sync }: Pick<SessionNeeds, 'sync'>, reason: SyncPullReason): void {
  logger.info('Triggering the first sync', { reason })
  markPostLoginSyncPending()
  sync.requestSync(reason).catch((error: unknown) => logger.warn('The first sync failed', error))
}

/** After `restore` has brought the user back: the application may have been closed or reloaded in the middle of it. */
export async function resumeFirstSync(
  needs: Pick<SessionNeeds, 'sync' | 'getDatabase'>,
  restore: () => Promise<void>,
): Promise<void> {
  // Read before, or the screens of an empty shop would show for a moment.
  const isNew = await hasNeverPulled(needs)
  await restore()
  if (isNew && getSessionUser()) beginFirstSync(needs, 'post_login')
}

async function hasNeverPulled({ getDatabase }: Pick<SessionNeeds, 'getDatabase'>) {
  try {
    return (await getLastPulledAt(getDatabase())) === null
  } catch (error) {
    logger.error('The time of the last pull could not be read', error)
    return false
  }
}
