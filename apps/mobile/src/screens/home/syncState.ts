import { localizeSyncErrorMessage } from '../../services/sync/requests/syncErrorMessage'

interface SyncSituation {
  readonly isOffline: boolean
  readonly isSyncing: boolean
  readonly lastError: string | undefined
  readonly hasEverSynced: boolean
  /** Balances and stock lack the latest documents. */
  readonly isPullUnfinished: boolean
  readonly hasUnsentWork: boolean
}

interface SyncDescription {
  readonly tone: 'good' | 'busy' | 'waiting' | 'failed'
  readonly title: string
  readonly detail: string
}

/** Says to the user whether their work has reached the other devices. */
export function describeSyncState(situation: SyncSituation): SyncDescription {
  const { isOffline, isSyncing, lastError, hasEverSynced, isPullUnfinished, hasUnsentWork } =
    situation
  if (isSyncing && !hasEverSynced) {
    return { tone: 'busy', title: '正在同步', detail: '完成后可进行操作' }
  }
  if (isSyncing) {
    const detail = isPullUnfinished ? '可继续使用，余额和库存尚不完整' : '可继续使用'
    return { tone: 'busy', title: '正在同步', detail }
  }
  if (isPullUnfinished) {
    const detail = '余额和库存尚不完整，联网后自动同步'
    return { tone: 'waiting', title: '部分单据尚未下载', detail }
  }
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
