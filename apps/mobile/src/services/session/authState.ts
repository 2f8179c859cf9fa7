/** Who is signed in, in the running application. The credential store has the same across restarts. */

import { USER_STATUS } from '@corvane/shared/records'
import { create } from 'zustand'
import type { SessionUser } from './credentials'

interface AuthState {
  readonly user: SessionUser | undefined
  /** While the stored session is read or a revoked one removed, there is nothing that a user could do. */
  readonly isBootstrapping: boolean
  readonly runningActions: number
}

export const INITIAL_AUTH_STATE: AuthState = {
  user: undefined,
  isBootstrapping: true,
  runningActions: 0,
}

export const useAuthStore = create<AuthState>(() => INITIAL_AUTH_STATE)

export function setSessionUser(user: SessionUser | undefined): void {
  useAuthStore.setState({ user })
}

export function getSessionUser(): SessionUser | undefined {
  return useAuthStore.getState().user
}

export function needsFirstPassword(user: SessionUser | undefined): boolean {
  return user?.status === USER_STATUS.PENDING_PASSWORD
}

/** Counted, since an action may end while a later one still runs. */
export async function whileLoading<Result>(action: () => Promise<Result>): Promise<Result> {
  countRunning(1)
  try {
    return await action()
  } finally {
    countRunning(-1)
  }
}

function countRunning(change: number): void {
  useAuthStore.setState(({ runningActions }) => ({ runningActions: runningActions + change }))
}
