/*
 * Checks how raw host values become a config: what is trimmed or converted, what falls back to
 * empty, and what is refused by name.
 */
import { expect, it } from 'vitest'
import { readRuntimeConfig } from './readRuntimeConfig'

const host = {
  environment: ' production ',
  apiBaseUrl: 'https://shop.example//',
  requestTimeoutMs: '30000',
  appVersion: '1.2.3',
  buildNumber: 7,
}

it('takes what a build says, with nothing for what it leaves out', () => {
  // A null `versionCode` gives way to `buildNumber`, 7, and the text 'true' does not count as
  // true.
  expect(readRuntimeConfig({ ...host, versionCode: null, jpushProduction: 'true' })).toEqual({
    environment: 'production',
    apiBaseUrl: 'https://shop.example',
    requestTimeoutMs: 30000,
    appVersion: '1.2.3',
    buildNumber: 7,
    applicationId: '',
    iosAppStoreId: '',
    jpushAppKey: '',
    jpushChannel: '',
    jpushProduction: false,
  })
  // Case matters: the capital spelling is not taken for production.
  expect(readRuntimeConfig({ ...host, environment: 'PRODUCTION' }).environment).toBe('development')
})

// A `versionCode` of 0 is not null, so the valid `buildNumber` of 7 does not step in.
it.each([
  [{ apiBaseUrl: ' ' }, '"apiBaseUrl"'],
  [{ requestTimeoutMs: 0 }, '"requestTimeoutMs"'],
  [{ versionCode: 0 }, '"versionCode/buildNumber"'],
])('refuses a build with %j', (values, name) => {
  expect(() => readRuntimeConfig({ ...host, ...values })).toThrow(name)
})
