/*
 * Runs the gate in a real browser against a server that is stopped and started with other
 * settings. One case records sync requests while the version is refused and after it is allowed;
 * the other leaves the policy request unanswered.
 */
import { openBrowserProfile } from '../../../../../tools/browserProfile'
import { expect, test } from '../../../../../tools/browserTest'
import { readSettings } from '../../../../server/src/settings'
import { enterShop, expectSynced, openBusiness } from '../browserTests/signInSteps'

test('a version that is too old sends nothing, and goes on where it was once it is allowed again', async ({
  ownServer: { start, stop },
}) => {
  const device = await openBrowserProfile((await start()).url)
  const page = await device.openPage()
  await enterShop(page, await openBusiness(page))
  await stop()

  const pulls: unknown[] = []
  page.on('request', (request) => {
    if (request.url().includes('/sync/')) pulls.push(request.postDataJSON())
  })
  // Installed before the reload so that the reloaded page's timers follow runFor instead of real
  // time.
  await page.clock.install()
  const { versions } = readSettings({ CORVANE_ANDROID_MIN_VERSION: '9.0.0' })
  await start({ environment: 'production', versions })
  await page.reload()
  await expect(page.getByText('需要升级应用')).toBeVisible()
  await page.clock.runFor(60_000)
  await stop()
  expect(pulls).toEqual([])

  await start({ environment: 'production' })
  await page.clock.runFor(30_000)
  await expectSynced(page)
  // A numeric lastPulledAt shows that the pull carries on from an earlier one.
  await expect
    .poll(() => pulls)
    .toEqual([
      expect.objectContaining({ reason: 'post_startup', lastPulledAt: expect.any(Number) }),
    ])
  await device.close()
})

test('a network that swallows every question does not keep the shop closed', async ({ page }) => {
  await page.route('**/runtime-config.json', async (route) => {
    const response = await route.fetch()
    const json = { ...(await response.json()), environment: 'production' }
    await route.fulfill({ response, json })
  })
  // The handler neither answers nor aborts, so the request just hangs.
  await page.route('**/app-version-policy*', () => {})
  await page.reload()
  await expect(page.getByText('密码登录')).toBeVisible({ timeout: 25_000 })
})
