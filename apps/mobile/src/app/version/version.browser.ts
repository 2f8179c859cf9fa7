import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { openBrowserProfile } from '../../../../../tools/browserProfile'
import { expect, test } from '../../../../../tools/browserTest'
import { type RunningServer, startServer } from '../../../../server/src/server'
import { enterShop, expectSynced, openBusiness } from '../browserTests/signInSteps'

test('a version that is too old sends nothing, and goes on where it was once it is allowed again', async () => {
  const dataFolder = await mkdtemp(join(tmpdir(), 'corvane-version-'))
  const webRoot = process.env.CORVANE_WEB_ROOT ?? ''
  const start = (port: number, environment: 'development' | 'production') =>
    startServer({ host: '127.0.0.1', port, webRoot, dataFolder, environment })
  const development = await start(0, 'development')
  const port = Number(new URL(development.url).port)
  const device = await openBrowserProfile(development.url)
  const page = await device.context.newPage()
  await page.goto('/')
  await enterShop(page, await openBusiness(page))
  await development.close()

  const pulls: unknown[] = []
  page.on('request', (request) => {
    if (request.url().includes('/sync/')) pulls.push(request.postDataJSON())
  })
  await page.clock.install()
  const strict = await startWith('9.0.0', () => start(port, 'production'))
  await page.reload()
  await expect(page.getByText('需要升级应用')).toBeVisible()
  await page.clock.runFor(60_000)
  await strict.close()
  expect(pulls).toEqual([])

  const lenient = await start(port, 'production')
  await page.clock.runFor(30_000)
  await expectSynced(page)
  await expect
    .poll(() => pulls)
    .toEqual([
      expect.objectContaining({ reason: 'post_startup', lastPulledAt: expect.any(Number) }),
    ])
  await device.close()
  await lenient.close()
  await rm(dataFolder, { recursive: true })
})

test('a network that swallows every question does not keep the shop closed', async ({ page }) => {
  await page.route('**/runtime-config.json', async (route) => {
    const response = await route.fetch()
    const json = { ...(await response.json()), environment: 'production' }
    await route.fulfill({ response, json })
  })
  await page.route('**/app-version-policy*', () => {})
  await page.reload()
  await expect(page.getByText('密码登录')).toBeVisible({ timeout: 25_000 })
})

/** The server reads its minimum once. */
async function startWith(
  minVersion: string,
  start: () => Promise<RunningServer>,
): Promise<RunningServer> {
  process.env.CORVANE_ANDROID_MIN_VERSION = minVersion
  try {
    return await start()
  } finally {
    delete process.env.CORVANE_ANDROID_MIN_VERSION
  }
}
