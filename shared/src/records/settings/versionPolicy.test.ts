import { expect, it } from 'vitest'
import {
  buildAppVersionPolicy,
  decideAppUpdateVerdict,
  evaluateVersionGate,
  parseAppPlatform,
  type VersionGateConfig,
} from './versionPolicy'

const OPEN: VersionGateConfig = {
  androidMinVersion: '',
  iosMinVersion: '',
  recommendedVersion: '',
  forceUpdateMessage: '',
  suggestedUpdateMessage: '',
}

it.each([
  ['2.3.0', undefined, undefined, 'none'],
  ['2.3.0', '2.4', undefined, 'force'],
  ['2.4', '2.4.0', undefined, 'none'],
  ['2.3.0', '2.0.0', '2.5.0', 'suggest'],
  ['2.5', '2.0.0', '2.5.0', 'none'],
  ['1.9.9', '2.0.0', '2.5.0', 'force'],
  ['1.10.0', '1.9.9', undefined, 'none'],
  ['2.3.0-beta', '1.0.0', undefined, 'force'],
  ['2.3.0-beta', undefined, '2.5.0', 'none'],
])(
  '%s with the minimum %s and the recommendation %s: %s',
  (installedVersion, minVersion, recommendedVersion, verdict) => {
    const policy = { minVersion, recommendedVersion }
    expect(decideAppUpdateVerdict({ installedVersion, policy })).toBe(verdict)
  },
)

it('says nothing about what is not set', () => {
  const config = { ...OPEN, iosMinVersion: '2.0', forceUpdateMessage: '请升级' }
  expect(buildAppVersionPolicy(config, 'ios')).toEqual({ minVersion: '2.0', message: '请升级' })
  expect(buildAppVersionPolicy(config, 'android')).toEqual({ message: '请升级' })
  expect(buildAppVersionPolicy(config, parseAppPlatform('web'))).toEqual({ message: '请升级' })
})

it.each([
  ['nothing is set', {}, undefined, '1.0', undefined],
  ['a recommendation alone', { recommendedVersion: '9.0' }, 'android', '1.0', undefined],
  ['the other platform has a minimum', { androidMinVersion: '2.0' }, 'ios', '1.0', undefined],
  ['it is new enough', { iosMinVersion: '2.0' }, 'ios', '2.0.0', undefined],
  ['it is too old', { iosMinVersion: '2.0' }, 'ios', '1.9', '2.0'],
  ['it names no platform', { iosMinVersion: '2.0' }, undefined, '3.0', '2.0'],
  [
    'it names no platform and both have a minimum',
    { iosMinVersion: '2.0', androidMinVersion: '1.5' },
    undefined,
    '3.0',
    '1.5',
  ],
] as const)('a client when %s', (_case, set, clientPlatform, installedVersion, wall) => {
  const config = { ...OPEN, ...set }
  const result = evaluateVersionGate({ config, clientPlatform, installedVersion })
  expect(result.blocked && result.policy.minVersion).toBe(wall ?? false)
})
