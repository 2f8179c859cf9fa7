import { expect, test } from '../../../../../tools/browserTest'
import { pushOf } from '../../../../server/src/sync/testRows'
import { button, expectSynced, openBusiness, signIn, signOut } from '../account/signInSteps'
import { openInside, readSales, saleOf, sell } from '../insidePage'

test("a sale that was not sent outlasts a colleague's sign-in, and goes out when its seller is back", async ({
  page,
  context,
  pageErrors,
}) => {
  const [li, wang] = [await openBusiness(page), await openBusiness(page)]
  await openInside(page)
  await signIn(page, li)
  await expectSynced(page)
  await context.setOffline(true)
  await sell(page, 'XS1')
  await signOut(page)
  await context.setOffline(false)

  await signIn(page, wang)
  await button(page, '取消登录').click()
  await expect(page.getByRole('alert')).toContainText('请用原来的账号登录')
  const sent = page.waitForRequest(/sync\/push/)
  await signIn(page, li)
  expect((await sent).postData()).toContain('XS1')
  await expectSynced(page)

  await signOut(page)
  await signIn(page, wang)
  await expectSynced(page)
  expect(await readSales(page)).toEqual([])
  // The browser reports every request that found no network.
  pageErrors.length = 0
})

test('what arrives for somebody who has signed out is not for the next user', async ({ page }) => {
  const [li, wang] = [await openBusiness(page), await openBusiness(page)]
  await li.ask('POST', 'sync/push', pushOf(saleOf(li.user, 'XS1')))
  let deliver = () => {}
  const isDue = new Promise<void>((resolve) => {
    deliver = resolve
  })
  let pulls = 0
  await page.route('**/sync/pull', async (route) => {
    pulls += 1
    const response = await route.fetch()
    if (pulls <= 2) await isDue
    await route.fulfill({ response })
  })
  await openInside(page)
  await signIn(page, li)
  await expect.poll(() => pulls).toBe(1)
  await page.reload()
  await button(page, '立即同步').click()
  await expect.poll(() => pulls).toBe(2)
  await signOut(page)
  await signIn(page, wang)
  await expect(page.getByText('数据正在同步')).toBeVisible()
  deliver()
  await expectSynced(page)
  expect(await readSales(page)).toEqual([])
})
