import type { Database } from '@nozbe/watermelondb'
import { giveBackCounts } from '../../documents/entry/inventory/giveBackCounts'
import { createLogger } from '../../log/logger'
import { showAlert } from '../../platform/alert'
import { apiClient, requestJson } from '../../services/network/restClient'
import { getSessionUser } from '../../services/session/authState'
import { createSyncApiClient } from '../../services/sync/apiClient'
import { tellOfDiscardedWork } from '../../services/sync/notices/discardedWorkNotice'
import type { SyncEngine } from '../../services/sync/requests/syncStore'
import { SyncManager } from '../../services/sync/syncManager'

const logger = createLogger('SyncEngine')

export function createSyncEngine(database: Database): SyncEngine {
  // The first screen doesn't wait for the code of synchronisation.
  let manager: SyncManager | undefined
  const tellUser = () =>
    tellOfDiscardedWork(database, {
      shopId: getSessionUser()?.shopId,
      showAlert,
      giveBackCounts,
    }).catch((error: unknown) =>
      logger.error('The user could not be told of discarded work', error),
    )
  return {
    database,
    synchronize: async (run) => {
      try {
        const { id: userId = '', tenantId } = getSessionUser() ?? {}
        manager ??= new SyncManager(
          database,
          createSyncApiClient((request) => requestJson(apiClient, request)),
        )
        await manager.sync({ ...run, userId, tenantId })
      } finally {
        // Whose run was ended has left, and the next user has nothing to do with it.
        if (!run.signal.aborted) void tellUser()
      }
    },
  }
}
