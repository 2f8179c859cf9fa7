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

it("opens the phone's own store, and the package itself where there is none", async () => {
  opened.mockResolvedValueOnce(false).mockResolvedValueOnce(true)
  await openNewerVersion()
  expect(opened).toHaveBeenCalledTimes(2)
  expect(opened.mock.lastCall?.[0]).toBe('honormarket://details?id=com.example.shop')
  await openNewerVersion()
  expect(opened.mock.lastCall?.[0]).toBe('https://shop.example/apk/app-prod-release.apk')
})

it.each([
  [{ suggestedMessage: '有新功能', recommendedVersion: '2.5.0' }, '有新功能'],
  [{ recommendedVersion: '2.5.0' }, '当前版本 v2.3.0，建议升级到 v2.5.0 以获得更好体验。'],
  [{}, '当前版本 v2.3.0，建议升级以获得更好体验。'],
])('suggests %j as "%s"', (policy, message) => {
  expect(getSuggestedUpgradeAlertMessage(policy, '2.3.0')).toBe(message)
})
