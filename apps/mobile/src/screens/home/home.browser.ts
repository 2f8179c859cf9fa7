/*
 * Checks the home in a real browser: changing the shop with unsent work, the browser's Back, and
 * turning a phone. Each test opens a business of its own and enters it before it touches the home.
 * Helpers from `browserTests` do the signing in and selling, so the steps here are just those
 * under test.
 */
import { openBrowserProfile } from '../../../../../tools/browserProfile'
import { expect, PHONE, test } from '../../../../../tools/browserTest'
import { openScreen, readSales, sell } from '../../app/browserTests/insidePage'
import {
  button,
  enterShop,
  expectHome,
  openBusiness,
  syncButton,
} from '../../app/browserTests/signInSteps'

test('who changes the shop gives up unsent work or stays, and finds nothing of the old shop open', async ({
  page,
}) => {
  const owner = await openBusiness(page)
  // The switcher shows only when there is more than one shop to choose.
  await owner.ask('POST', 'system/shops', { name: '南街店' })
  await enterShop(page, owner)
  await sell(page, 'XS1')
  await expect(syncButton(page, '有改动未同步')).toBeVisible()

  await page.getByRole('button', { name: /^切换门店/ }).click()
  const newShop = page.getByRole('radio', { name: '南街店' })
  await newShop.click()
  // Two dialogs follow each other with a button of the same name. The second click of the double
  // click must not confirm the second dialog, which has to stay open and name the sale that would
  // be lost.
  await button(page, '放弃改动').dblclick()
  await expect(page.getByRole('alertdialog')).toContainText('销售单 XS1')
  await button(page, '取消').click()
  // Cancelling keeps both the old shop and its sale.
  expect(await readSales(page)).toEqual(['XS1'])
  await newShop.click()
  await button(page, '放弃改动').click()
  // This is the button of the second dialog, the one that really gives up the work.
  await button(page, '放弃改动').press('Enter')
  await expect(button(page, '切换门店，当前南街店')).toBeVisible()
  // No back button means that the shop list was not left open beneath the new home.
  await expect(button(page, '返回')).toBeHidden()
  expect(await readSales(page)).toEqual([])

  // Starts to listen before the reload, since a request sent during loading would otherwise be
  // missed.
  const heartbeat = page.waitForRequest(/session\/status/)
  await page.reload()
  // The choice outlives a reload: requests no longer carry the first shop's id.
  expect((await heartbeat).headers()['x-shop-id']).not.toBe(owner.user.shopId)
  await expect(button(page, '切换门店，当前南街店')).toBeVisible()
})

test("the browser's Back closes what was opened last, and leaves from the first screen only", async ({
  page,
}) => {
  await enterShop(page, await openBusiness(page))
  await openScreen(page, 'Profile')
  await openScreen(page, 'ShopSwitch')
  await page.goBack()
  await expect(page.getByRole('heading', { name: '设置' })).toBeVisible()
  await page.goBack()
  await expect(button(page, '返回')).toBeHidden()
  await expectHome(page)
})

test('a phone that is turned back upright shows the home in full size', async ({ app }) => {
  // Touch and mobile layout are set when a profile is opened, so this test opens its own and
  // closes it at the end.
  const phone = await openBrowserProfile(app.url, { isMobile: true, hasTouch: true })
  const page = await phone.openPage()
  await enterShop(page, await openBusiness(page))
  const voiceButton = button(page, '语音开单')
  // Width and height trade places, which lays the phone on its side.
  await page.setViewportSize({ width: PHONE.height, height: PHONE.width })
  await expect(voiceButton).toBeInViewport({ ratio: 1 })
  await page.setViewportSize(PHONE)
  await expect(voiceButton).toBeInViewport({ ratio: 1 })
  // A page left zoomed out after the turn would report another width here.
  expect(await page.evaluate(() => window.innerWidth)).toBe(PHONE.width)
  await phone.close()
})
