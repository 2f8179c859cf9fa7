import { localizeSyncErrorMessage } from '../../services/sync/requests/syncErrorMessage'

interface SyncSituation {
  readonly isOffline: boolean
  readonly isSyncing: boolean
  readonly lastError: string | undefined
  readonly hasEverSynced: boolean
  readonly hasUnsentWork: boolean
}

interface SyncDescription {
  readonly tone: 'good' | 'busy' | 'waiting' | 'failed'
  readonly title: string
  readonly detail: string
}

/** Says to the user whether their work has reached the other devices. */
export function describeSyncState(situation: SyncSituation): SyncDescription {
  const { isOffline, isSyncing, lastError, hasEverSynced, hasUnsentWork } = situation
  if (isSyncing) return { tone: 'busy', title: '正在同步', detail: '可继续使用' }
  if (isOffline) return { tone: 'waiting', title: '当前离线', detail: '可继续使用，联网后自动同步' }
  if (lastError !== undefined) {
    return { tone: 'failed', title: '同步未完成', detail: localizeSyncErrorMessage(lastError) }
  }
  if (!hasEverSynced) {
    return { tone: 'waiting', title: '还没有同步', detail: '首次同步后即可查看店铺数据' }
  }
  return hasUnsentWork
    ? { tone: 'waiting', title: '有改动未同步', detail: '稍后自动同步' }
    : { tone: 'good', title: '数据已同步', detail: '新的改动会自动同步' }
}
