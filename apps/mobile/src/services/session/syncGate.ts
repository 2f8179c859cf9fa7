/** Raised at every sign-in: until the first synchronisation has ended, the device may lack the shop's records. */

import { create } from 'zustand'
import { recordSessionDiagnostic } from '../../log/sessionDiagnostics'

export const POST_LOGIN_SYNC_PENDING_MESSAGE = '正在同步数据，请等待同步完成后再操作'

export const usePostLoginSyncGate = create<{ readonly pending: boolean }>(() => ({
  pending: false,
}))

export function markPostLoginSyncPending(): void {
  setPending(true)
}

export function clearPostLoginSyncPending(): void {
  setPending(false)
}

export function isPostLoginSyncPending(): boolean {
  return usePostLoginSyncGate.getState().pending
}

function setPending(pending: boolean): void {
  if (pending === isPostLoginSyncPending()) return
  recordSessionDiagnostic('sync.write_gate_changed', { pending })
  usePostLoginSyncGate.setState({ pending })
}
