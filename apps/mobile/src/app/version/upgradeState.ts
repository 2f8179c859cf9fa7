/** Whether this version of the application may be used, as far as the server has said. */

import type { AppUpdateVerdict, AppVersionPolicy } from '@corvane/shared/records'

export interface AppVersionUpgradeState {
  /** Pending until the first check of this start has ended, in whatever way. */
  readonly bootstrapPhase: 'pending' | 'ready'
  readonly force: ForceUpgradeStatus
  /** What the suggested upgrade is about; undefined when none is suggested. */
  readonly suggested: AppVersionPolicy | undefined
}

export interface ForceUpgradeStatus {
  readonly needsForceUpgrade: boolean
  readonly policy: AppVersionPolicy | undefined
}

export type AppVersionUpgradeEvent =
  /** The server has refused a request because of the version. */
  | { readonly type: 'force_required'; readonly policy: AppVersionPolicy | undefined }
  | { readonly type: 'suggest_dismissed' }
  | {
      readonly type: 'verdict'
      readonly verdict: AppUpdateVerdict
      readonly policy: AppVersionPolicy
    }
  | { readonly type: 'bootstrap_failed' }

export interface VersionGateFlags {
  /** Nobody knows yet whether this version may be used. */
  readonly isVersionGatePending: boolean
  readonly isVersionGateBlocking: boolean
}

const CLEARED_FORCE: ForceUpgradeStatus = { needsForceUpgrade: false, policy: undefined }

export const INITIAL_UPGRADE_STATE: AppVersionUpgradeState = {
  bootstrapPhase: 'pending',
  force: CLEARED_FORCE,
  suggested: undefined,
}

export function reduceAppVersionUpgradeState(
  state: AppVersionUpgradeState,
  event: AppVersionUpgradeEvent,
): AppVersionUpgradeState {
  switch (event.type) {
    case 'force_required': {
      const policy = hasPolicyContent(event.policy)
        ? { ...state.force.policy, ...event.policy }
        : state.force.policy
      return forced(policy)
    }
    case 'verdict': {
      const { verdict, policy } = event
      if (verdict === 'force') return forced(hasPolicyContent(policy) ? policy : undefined)
      const suggested = verdict === 'suggest' ? policy : undefined
      return { bootstrapPhase: 'ready', force: CLEARED_FORCE, suggested }
    }
    case 'suggest_dismissed':
      return { ...state, suggested: undefined }
    case 'bootstrap_failed':
      return { ...state, bootstrapPhase: 'ready' }
  }
}

/** Start-up waits for the server's word only where the gate is enabled; a refused version is blocked everywhere. */
export function resolveVersionGateFlags(
  { bootstrapPhase, force }: AppVersionUpgradeState,
  gateEnabled: boolean,
): VersionGateFlags {
  const isVersionGatePending = gateEnabled && bootstrapPhase === 'pending'
  return {
    isVersionGatePending,
    isVersionGateBlocking: isVersionGatePending || force.needsForceUpgrade,
  }
}

export function hasPolicyContent(policy: AppVersionPolicy | undefined): boolean {
  return Object.values(policy ?? {}).some(Boolean)
}

function forced(policy: AppVersionPolicy | undefined): AppVersionUpgradeState {
  const force = { needsForceUpgrade: true, policy }
  return { bootstrapPhase: 'ready', force, suggested: undefined }
}
