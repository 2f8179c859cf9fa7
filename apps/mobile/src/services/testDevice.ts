/**
 * What the platform offers, in memory, for tests in Node. It has the exports of several adapters:
 * `vi.mock('../../platform/keyValue', () => import('../testDevice'))`.
 */

import type { DeviceSecrets } from '../platform/deviceSecretsRules'
import type { KeyValueStore } from '../platform/keyValue'

const secrets = new Map<string, string>()
const texts = new Map<string, string>()

export const deviceSecrets: DeviceSecrets = {
  get: async (name) => secrets.get(name) ?? null,
  set: async (name, text) => Boolean(secrets.set(name, text)),
  remove: async (name) => void secrets.delete(name),
}

export const keyValue: KeyValueStore = {
  get: async (key) => texts.get(key) ?? null,
  set: async (key, text) => void texts.set(key, text),
  remove: async (key) => void texts.delete(key),
  removeMany: async (keys) => keys.forEach((key) => void texts.delete(key)),
}

/** Read once, at the first request. */
export const hostValues = {
  environment: 'development',
  apiBaseUrl: 'http://127.0.0.1:9/',
  requestTimeoutMs: 5_000,
  appVersion: '1.2.3',
  versionCode: 10_203,
}

export const readHostValues = () => hostValues
export const prepareHostValues = async () => {}

const shopId = '2b0f3c52-6f0e-4a53-9b13-0d6f4f9b3f02'

/** A clerk with one shop. */
export const clerk = {
  id: '5a0f3c52-6f0e-4a53-9b13-0d6f4f9b3f01',
  username: 'li',
  name: '小李',
  isSuperAdmin: false,
  tenantId: '7c0f3c52-6f0e-4a53-9b13-0d6f4f9b3f03',
  shopId,
  shops: [],
}
