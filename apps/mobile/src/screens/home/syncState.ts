interface SyncSituation {
  readonly isOffline: boolean
  readonly isSyncing: boolean
  readonly lastError: string | undefined
  readonly hasEverSynced: boolean
  /** Balances and stock lack the latest documents. */
  readonly isPullUnfinished: boolean
  readonly hasUnsentWork: boolean
}

/** Says whether the user's work has reached the other devices, for those who can't see the icon. */
export function describeSyncState(situation: SyncSituation): string {
  if (situation.isSyncing) return '正在同步'
  if (situation.isPullUnfinished) return '部分单据尚未下载'
  if (situation.isOffline) return '当前离线'
  if (situation.lastError !== undefined) return '同步未完成'
  if (!situation.hasEverSynced) return '还没有同步'
  return situation.hasUnsentWork ? '有改动未同步' : '数据已同步'
}
