/** Which installed versions must be replaced, which should be, and which requests the server still answers. */

import {
  type AppVersionPolicy,
  appVersionPolicyDataSchema,
  appVersionPolicyResponseSchema,
  compareAppVersions,
  isAppVersionAtLeast,
} from './appVersion'

export type AppPlatform = 'android' | 'ios'
export type AppUpdateVerdict = 'force' | 'suggest' | 'none'

/** How the server is set up; an empty text means not set. */
export interface VersionGateConfig {
  readonly androidMinVersion: string
  readonly iosMinVersion: string
  readonly recommendedVersion: string
  readonly forceUpdateMessage: string
  readonly suggestedUpdateMessage: string
}

type VersionGateResult =
  | { readonly blocked: true; readonly verdict: 'force'; readonly policy: AppVersionPolicy }
  | { readonly blocked: false; readonly verdict: 'suggest' | 'none' }

interface InstalledVersion {
  readonly installedVersion: string
  readonly policy: AppVersionPolicy
}

export function decideAppUpdateVerdict(installed: InstalledVersion): AppUpdateVerdict {
  const { installedVersion, policy } = installed
  if (!isAppVersionAtLeast(installedVersion, policy.minVersion)) return 'force'
  const isBehind = compareAppVersions(installedVersion, policy.recommendedVersion ?? '') === -1
  return isBehind ? 'suggest' : 'none'
}

export function parseAppPlatform(value: unknown): AppPlatform | undefined {
  return value === 'android' || value === 'ios' ? value : undefined
}

/** The minimum is each platform's own; the rest holds for both. */
export function buildAppVersionPolicy(
  config: VersionGateConfig,
  platform: AppPlatform | undefined,
): AppVersionPolicy {
  const minVersion = platform && minimumOf(config, platform)
  const { recommendedVersion, forceUpdateMessage, suggestedUpdateMessage } = config
  return {
    ...(minVersion && { minVersion }),
    ...(recommendedVersion && { recommendedVersion }),
    ...(forceUpdateMessage && { message: forceUpdateMessage }),
    ...(suggestedUpdateMessage && { suggestedMessage: suggestedUpdateMessage }),
  }
}

export function isVersionGateConfigured(
  config: VersionGateConfig,
  platform: AppPlatform | undefined,
): boolean {
  if (platform) return minimumOf(config, platform) !== ''
  return resolveVersionGatePolicyPlatform(config) !== undefined
}

/** Whose policy a client gets that doesn't say what it runs on. */
export function resolveVersionGatePolicyPlatform(
  config: VersionGateConfig,
): AppPlatform | undefined {
  if (config.androidMinVersion) return 'android'
  return config.iosMinVersion ? 'ios' : undefined
}

/** Once there is a minimum, a client that doesn't name its platform is taken for an old one. */
export function evaluateVersionGate(request: {
  readonly config: VersionGateConfig
  readonly clientPlatform: AppPlatform | undefined
  readonly installedVersion: string
}): VersionGateResult {
  const { config, clientPlatform, installedVersion } = request
  if (!isVersionGateConfigured(config, clientPlatform)) return { blocked: false, verdict: 'none' }
  const platform = clientPlatform ?? resolveVersionGatePolicyPlatform(config)
  const policy = buildAppVersionPolicy(config, platform)
  const verdict = clientPlatform ? decideAppUpdateVerdict({ installedVersion, policy }) : 'force'
  return verdict === 'force' ? { blocked: true, verdict, policy } : { blocked: false, verdict }
}

function minimumOf(config: VersionGateConfig, platform: AppPlatform): string {
  return platform === 'android' ? config.androidMinVersion : config.iosMinVersion
}

export const parseAppVersionPolicyResponse = (body: unknown) =>
  appVersionPolicyResponseSchema.parse(body)
export const safeParseAppVersionPolicyResponse = (body: unknown) =>
  appVersionPolicyResponseSchema.safeParse(body)
export const safeParseAppVersionPolicyData = (value: unknown) =>
  appVersionPolicyDataSchema.safeParse(value)
