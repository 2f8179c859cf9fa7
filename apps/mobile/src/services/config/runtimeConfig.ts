/** Which server, version and services this build belongs to. The same for the whole run. */

import type { AppEnv } from '@corvane/shared/records'
import { readHostValues } from '../../platform/runtimeConfigModule'
import { type RuntimeConfig, readRuntimeConfig } from './readRuntimeConfig'

export { prepareHostValues as prepareRuntimeConfig } from '../../platform/runtimeConfigModule'

let config: RuntimeConfig | undefined

/** Throws where the host lacks a value: a fault of the build. */
export function getRuntimeConfig(): RuntimeConfig {
  config ??= readRuntimeConfig(readHostValues())
  return config
}

export const getRuntimeEnvironment = (): AppEnv => getRuntimeConfig().environment
export const getInstalledAppVersion = (): string => getRuntimeConfig().appVersion
export const getInstalledBuildNumber = (): number => getRuntimeConfig().buildNumber
export const getApplicationId = (): string => getRuntimeConfig().applicationId
export const getIosAppStoreId = (): string => getRuntimeConfig().iosAppStoreId

/** Browsers count as Android: the server knows two platforms. */
export function resolveAppPlatform(): 'ios' | 'android' {
  return process.env.EXPO_OS === 'ios' ? 'ios' : 'android'
}
