import { expect, test } from '../../../../../tools/browserTest'
import { readSales, sell } from '../browserTests/insidePage'
import { button, enterShop, expectSynced, openBusiness, signIn } from '../browserTests/signInSteps'

test("what is sold after the browser's data was cleared reaches the server, and then the shop comes back", async ({
  page,
  context,
  pageErrors,
}) => {
  const owner = await openBusiness(page)
  await enterShop(page, owner)
  const alert = page.getByRole('alertdialog')
  await context.setOffline(true)
  await sell(page, 'XS1')
  const devTools = await context.newCDPSession(page)
  const { origin } = new URL(page.url())
  await devTools.send('Storage.clearDataForOrigin', { origin, storageTypes: 'all' })
  await expect(alert).toContainText('请不要关闭或刷新页面')
  await button(page, '知道了').click()
  await sell(page, 'XS2')

  await context.setOffline(false)
  await expect(alert).toContainText('录入的内容都已上传', { timeout: 30_000 })
  const reloaded = page.waitForEvent('load')
  await button(page, '重新下载').click()
  await reloaded
  await expectSynced(page)
  expect(await readSales(page)).toEqual(['XS1', 'XS2'])
  // The browser reports every request that found no network.
  pageErrors.length = 0
})

test('a reload during the first synchronisation goes on with it, and shows no empty shop', async ({
  page,
  pageErrors,
}) => {
  const owner = await openBusiness(page)
  let pulls = 0
  let deliver = () => {}
  const isDue = new Promise<void>((resolve) => {
    deliver = resolve
  })
  await page.route('**/sync/pull', async (route) => {
    pulls += 1
    await isDue
    await route.continue()
  })
  await signIn(page, owner)
  await expect.poll(() => pulls).toBe(1)
  await page.reload()
  await expect(page.getByText('数据正在同步')).toBeVisible()
  await expect.poll(() => pulls).toBe(2)
  deliver()
  await expectSynced(page)
  await expect(page.getByText('数据正在同步')).toBeHidden()
  pageErrors.length = 0
})
