import { expect, it, vi } from 'vitest'
import { openNewerVersion } from './newerVersion'
import { getSuggestedUpgradeAlertMessage } from './texts'

const opened = vi.hoisted(() => vi.fn(async (_link: string) => false))
vi.mock('../../platform/openLink', () => ({ openLink: opened }))
vi.mock('../../platform/runtimeConfigModule', () => ({
  readHostValues: () => ({
    environment: 'production',
    apiBaseUrl: 'https://shop.example/',
    requestTimeoutMs: 1,
    appVersion: '2.3.0',
    versionCode: 1,
    applicationId: 'com.example.shop',
  }),
}))

const OWN_PACKAGE = 'https://shop.example/apk/app-prod-release.apk'

it.each([
  ["the shop's own package before any store", 200, /./, [OWN_PACKAGE]],
  [
    "the phone's own store where the shop has no package",
    404,
    /^honor/,
    ['appmarket://details?id=com.example.shop', 'honormarket://details?id=com.example.shop'],
  ],
  ['the page of the package where there is no store', 404, /^https/, [OWN_PACKAGE]],
])('opens %s', async (_, status, opens, links) => {
  vi.stubGlobal('fetch', async () => new Response(null, { status }))
  opened.mockClear().mockImplementation(async (link) => opens.test(link))
  await openNewerVersion()
  expect(opened.mock.calls.map(([link]) => link).slice(-links.length)).toEqual(links)
})

it.each([
  [{ suggestedMessage: '有新功能', recommendedVersion: '2.5.0' }, '有新功能'],
  [{ recommendedVersion: '2.5.0' }, '当前版本 v2.3.0，建议升级到 v2.5.0 以获得更好体验。'],
  [{}, '当前版本 v2.3.0，建议升级以获得更好体验。'],
])('suggests %j as "%s"', (policy, message) => {
  expect(getSuggestedUpgradeAlertMessage(policy, '2.3.0')).toBe(message)
})
