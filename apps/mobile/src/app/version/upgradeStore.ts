/** The upgrade state of the running application. While an upgrade is forced, nothing synchronises. */

import type { AppUpdateVerdict, AppVersionPolicy } from '@corvane/shared/records'
import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { getRuntimeEnvironment } from '../../services/config/runtimeConfig'
import { useSyncStore } from '../../services/sync/requests/syncStore'
import {
  type AppVersionUpgradeEvent,
  type AppVersionUpgradeState,
  type ForceUpgradeStatus,
  INITIAL_UPGRADE_STATE,
  reduceAppVersionUpgradeState,
  resolveVersionGateFlags,
  type VersionGateFlags,
} from './upgradeState'

const useUpgradeStore = create<AppVersionUpgradeState>(() => INITIAL_UPGRADE_STATE)

export function useForceUpgradeStatus(): ForceUpgradeStatus {
  return useUpgradeStore(({ force }) => force)
}

export function useSuggestedUpgrade(): AppVersionPolicy | undefined {
  return useUpgradeStore(({ suggested }) => suggested)
}

export function useVersionGateStatus(): VersionGateFlags {
  return useUpgradeStore(useShallow(flagsOf))
}

export function getVersionGateStatus(): VersionGateFlags {
  return flagsOf(useUpgradeStore.getState())
}

export function getForceUpgradeStatus(): ForceUpgradeStatus {
  return useUpgradeStore.getState().force
}

/** Only shops have a minimum version: a developer's build is never in the store. */
export function shouldCheckAppVersionPolicy(): boolean {
  return getRuntimeEnvironment() === 'production'
}

export function applyAppVersionPolicyVerdict(
  verdict: AppUpdateVerdict,
  policy: AppVersionPolicy,
): void {
  dispatch({ type: 'verdict', verdict, policy })
}

export function reportForceUpgradeRequired(policy?: AppVersionPolicy): void {
  dispatch({ type: 'force_required', policy })
}

/** Without an answer the shop goes on working, unless its version was refused before. */
export function handleBootstrapPolicyCheckFailure(): void {
  dispatch({ type: 'bootstrap_failed' })
}

export function dismissSuggestedUpgrade(): void {
  dispatch({ type: 'suggest_dismissed' })
}

function dispatch(event: AppVersionUpgradeEvent): void {
  const state = reduceAppVersionUpgradeState(useUpgradeStore.getState(), event)
  useUpgradeStore.setState(state)
  // At every event: a sign-out meanwhile has lifted the halt.
  if (state.force.needsForceUpgrade) useSyncStore.getState().haltSync('version_gate_force')
}

function flagsOf(state: AppVersionUpgradeState): VersionGateFlags {
  return resolveVersionGateFlags(state, shouldCheckAppVersionPolicy())
}
