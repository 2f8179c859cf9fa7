/** Checks what the host says about this build, before anything relies on it. */

import { type AppEnv, normalizeAppEnv } from '@corvane/shared/records'

/**
 * The checked form of the host's values: texts are trimmed, and both numbers are finite and above
 * zero.
 */
export interface RuntimeConfig {
  readonly environment: AppEnv
  /** Without a slash at its end: paths are added as they stand. */
  readonly apiBaseUrl: string
  readonly requestTimeoutMs: number
  readonly appVersion: string
  readonly buildNumber: number
  /** Empty where the build has none, like the texts below. */
  readonly applicationId: string
  readonly iosAppStoreId: string
  readonly jpushAppKey: string
  readonly jpushChannel: string
  readonly jpushProduction: boolean
}

/**
 * Nothing is known of the values' types yet, so each one passes through a check below.
 */
export type HostValues = Readonly<Record<string, unknown>>

/**
 * The fields are checked from top to bottom, and the first one missing is the one named in the
 * error.
 */
export function readRuntimeConfig(host: HostValues | undefined): RuntimeConfig {
  if (!host) {
    throw new Error(
      '[RuntimeConfig] Missing native module RuntimeConfigModule. Rebuild the app with a valid tester/prod variant.',
    )
  }
  return {
    environment: normalizeAppEnv(requiredText(host, 'environment')),
    apiBaseUrl: requiredText(host, 'apiBaseUrl').replace(/\/+$/, ''),
    requestTimeoutMs: requiredNumber(host.requestTimeoutMs, 'requestTimeoutMs'),
    appVersion: requiredText(host, 'appVersion'),
    buildNumber: requiredNumber(host.versionCode ?? host.buildNumber, 'versionCode/buildNumber'),
    applicationId: optionalText(host.applicationId),
    iosAppStoreId: optionalText(host.iosAppStoreId),
    jpushAppKey: optionalText(host.jpushAppKey),
    jpushChannel: optionalText(host.jpushChannel),
    jpushProduction: host.jpushProduction === true,
  }
}

/**
 * `||` and not `??`, because a text of blanks trims to '' and has to count as missing.
 */
function requiredText(host: HostValues, key: string): string {
  return optionalText(host[key]) || missing(key)
}

/**
 * Accepts numbers and numeric text, so '30000' gives 30000. An absent value becomes NaN and null
 * becomes 0, and both are refused.
 */
function requiredNumber(value: unknown, key: string): number {
  const number = Number(value)
  return Number.isFinite(number) && number > 0 ? number : missing(key)
}

/**
 * Anything but text becomes '', so a required text that arrives as a number is reported as
 * missing.
 */
function optionalText(value: unknown): string {
  return typeof value === 'string' ? value.trim() : ''
}

/**
 * Returns `never`, which lets it stand as the other branch of an expression without widening its
 * type.
 */
function missing(key: string): never {
  throw new Error(
    `[RuntimeConfig] Missing required native config "${key}" from RuntimeConfigModule.`,
  )
}
