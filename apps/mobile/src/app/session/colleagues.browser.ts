import { z } from 'zod'
import { expect, test } from '../../../../../tools/browserTest'
import { pushOf } from '../../../../server/src/sync/testRows'
import { find, readSales, saleOf, sell } from '../browserTests/insidePage'
import {
  button,
  enterShop,
  expectSynced,
  hire,
  openBusiness,
  shopRolesOf,
  signIn,
  signOut,
} from '../browserTests/signInSteps'

test('a sale that was not sent outlasts the sign-in of others, and goes out when its seller is back', async ({
  page,
  context,
  pageErrors,
}) => {
  const [li, wang] = [await openBusiness(page), await openBusiness(page)]
  await enterShop(page, li)
  // These tests read the code of a screen when it is first opened.
  await button(page, '设置').click()
  await page.goBack()
  await context.setOffline(true)
  await sell(page, 'XS1')
  await signOut(page)
  await context.setOffline(false)

  await enterShop(page, wang)
  expect(await readSales(page)).toEqual([])
  await signOut(page)
  const sent = page.waitForRequest(/sync\/push/)
  await signIn(page, li)
  expect((await sent).postData()).toContain('XS1')
  await expectSynced(page)
  expect(await readSales(page)).toEqual(['XS1'])
  // The browser reports every request that found no network.
  pageErrors.length = 0
})

test('the sales of a clerk who was disabled wait on the device until the owner sends them', async ({
  page,
  pageErrors,
}) => {
  const owner = await openBusiness(page)
  const clerk = await hire(page, owner)
  await enterShop(page, clerk)
  await page.route('**/sync/push', (route) => route.abort())
  await sell(page, 'XS1')
  await owner.ask('PATCH', `system/staff/${clerk.user.id}`, { status: 'disabled' })
  // Back in the foreground the application asks the server who it is.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await expect(page.getByRole('alertdialog')).toContainText('还没有上传的内容留在这台设备上')
  await button(page, '知道了').click()
  expect(await readSales(page)).toEqual([])
  await page.unroute('**/sync/push')

  await signIn(page, owner)
  await expect(page.getByRole('alertdialog')).toContainText('小李在这台设备上录入的以下内容')
  await expect(page.getByRole('alertdialog')).toContainText('销售单 XS1')
  const answer = page.waitForResponse(/sync\/push/)
  await button(page, '立即上传').click()
  expect(await (await answer).json()).toMatchObject({ data: { conflicts: [], heldIds: {} } })
  await expectSynced(page)
  expect(await readSales(page)).toEqual(['XS1'])
  // The browser reports every request that was broken off or refused.
  pageErrors.length = 0
})

test('sales that were refused for a right go out by themselves when the clerk has got it back', async ({
  page,
  pageErrors,
}) => {
  const owner = await openBusiness(page)
  const clerk = await hire(page, owner)
  await enterShop(page, clerk)
  const lookOnly = await owner.ask('POST', 'system/roles', {
    name: '看货',
    permissions: ['sales.view'],
  })
  const employAs = (roleId: string) =>
    owner.ask('PUT', `system/staff/${clerk.user.id}/shop-roles`, {
      shopRoles: shopRolesOf(owner).map((role) => ({ ...role, roleId })),
    })
  await employAs(z.object({ id: z.string() }).parse(lookOnly).id)
  await sell(page, 'XS1')
  const store = await find<typeof import('../../services/sync/requests/syncStore')>(
    page,
    'useSyncStore',
  )
  await store.evaluate(({ useSyncStore }) => useSyncStore.getState().requestSync('post_write'))
  await expect(page.getByRole('alertdialog')).toContainText('超级管理员在这台设备上登录后上传')
  await button(page, '知道了').click()
  expect(await readSales(page)).toEqual([])

  const sent = page.waitForResponse(/sync\/push/)
  await employAs(shopRolesOf(owner)[0]?.roleId ?? '')
  // Back in the foreground the application asks the server what has changed for its user.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  expect(await (await sent).json()).toMatchObject({ data: { conflicts: [], heldIds: {} } })
  await expectSynced(page)
  expect(await readSales(page)).toEqual(['XS1'])
  pageErrors.length = 0
})

test('what arrives for somebody who has signed out is not for the next user', async ({ page }) => {
  const [li, wang] = [await openBusiness(page), await openBusiness(page)]
  await enterShop(page, li)
  let deliver = () => {}
  const isDue = new Promise<void>((resolve) => {
    deliver = resolve
  })
  let pulls = 0
  await page.route('**/sync/pull', async (route) => {
    pulls += 1
    const response = await route.fetch()
    await isDue
    await route.fulfill({ response })
  })
  // His other device has sold something.
  await li.ask('POST', 'sync/push', pushOf(saleOf(li.user, 'XS1')))
  await expect.poll(() => pulls).toBe(1)
  await signOut(page)
  await signIn(page, wang)
  await expect(page.getByText('数据正在同步')).toBeVisible()
  deliver()
  await expectSynced(page)
  expect(await readSales(page)).toEqual([])
})
