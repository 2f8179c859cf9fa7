/*
 * Runs three settings journeys in a real browser page: a clerk with a limited role, a new shop
 * while parts of the server cannot be reached, and a save whose answer arrives after its screen
 * was left. Each test opens a business of its own and works through visible labels and roles, with
 * sign-in steps shared from a helper. The last two intercept requests to control what arrives and
 * when.
 */
import { expect, test } from '../../../../../tools/browserTest'
import { openScreen } from '../../app/browserTests/insidePage'
import {
  button,
  enterShop,
  expectHome,
  field,
  joinBusiness,
  newPhone,
  openBusiness,
  signIn,
  signOut,
  synchronise,
} from '../../app/browserTests/signInSteps'

test('a clerk whom the owner has given a role finds the work of that role, and nothing else', async ({
  page,
}) => {
  await enterShop(page, await openBusiness(page))
  await button(page, '设置').click()
  await button(page, '角色管理').click()
  await button(page, '添加').click()
  await field(page, '角色名称').fill('收银')
  // The checkboxes are sought inside this group because names such as 查看 can occur in several
  // groups. The exact match keeps out groups whose names merely contain 销售.
  const sales = page.getByRole('group', { name: '销售', exact: true })
  await sales.getByRole('checkbox', { name: '查看' }).click()
  await sales.getByRole('checkbox', { name: '新增' }).click()
  await button(page, '保存').click()
  await expect(button(page, '收银')).toBeVisible()
  await page.goBack()

  // The number is kept because the clerk signs in with the same one later, which ties the new
  // account to the staff entry made here.
  const phone = newPhone()
  await button(page, '员工管理').click()
  await button(page, '添加').click()
  await field(page, '手机号').fill(phone)
  await field(page, '姓名').fill('小美')
  await page.getByRole('radio', { name: '收银' }).click()
  await button(page, '添加员工').click()
  const added = page.getByRole('alertdialog')
  await expect(added).toContainText(`请小美用手机号 ${phone} 的验证码登录`)
  await added.getByRole('button').click()
  await expect(page.getByText('我的店铺 收银')).toBeVisible()
  await page.goBack()
  await page.goBack()
  await expectHome(page)
  await signOut(page)

  await signIn(page, await joinBusiness(page, phone, 'login'))
  // Their day begins at the counter.
  await expect(page.getByRole('heading', { name: '销售' })).toBeVisible({ timeout: 30_000 })
  await button(page, '首页').click()
  await expect(button(page, '销售')).toBeVisible()
  // A check for hidden also passes when the element does not exist, even on a page still loading.
  // The visible 销售 button above shows that the home page is there before these absences are
  // tested.
  for (const name of ['进货', '供应商', '付款']) await expect(button(page, name)).toBeHidden()
  await button(page, '设置').press('Enter')
  await expect(page.getByText('收银 · 我的店铺')).toBeVisible()
  await expect(button(page, '员工管理')).toBeHidden()
})

test('a shop is opened once, and in the list even if nothing more is heard of the server', async ({
  page,
  pageErrors,
}) => {
  await enterShop(page, await openBusiness(page))
  await openScreen(page, 'ShopManagement')
  // Just the profile and pull requests are cut off. The request that creates the shop still gets
  // through, so the list must show the shop without hearing of it again from these two.
  const later = /auth\/profile|sync\/pull/
  await page.route(later, (route) => route.abort())
  await button(page, '添加').click()
  await page.getByPlaceholder('门店名称').fill('南街店')
  await button(page, '保存').click()
  await expect(button(page, '南街店')).toBeVisible()
  await expect(page.getByRole('alertdialog')).toBeHidden()
  // The block is lifted before the reload, since the synchronisation that follows needs those
  // requests.
  await page.unroute(later)

  await page.reload()
  await synchronise(page)
  await page.getByRole('button', { name: /^切换门店/ }).click()
  // A count of exactly one catches a shop that would appear twice, once as added on the device and
  // once as received from the server.
  await expect(page.getByRole('radio', { name: '南街店' })).toHaveCount(1)
  // The browser may tell late of the requests that were kept from the server.
  const isCutOff = (error: string) => error.includes('ERR_FAILED') && later.test(error)
  // The array is changed in place because the fixture holds the same one, and assigning a new
  // array would not reach it. Errors that do not match both conditions stay in and still count.
  pageErrors.splice(0, pageErrors.length, ...pageErrors.filter((error) => !isCutOff(error)))
})

test('an answer that comes once its screen was left closes no other', async ({ page }) => {
  await enterShop(page, await openBusiness(page))
  await button(page, '设置').click()
  await button(page, '规格名称').click()
  await field(page, '第二规格名称').fill('码子')
  // Holds the save request back until the size screen is showing, so its answer is bound to come
  // after the settings form was left.
  await page.route(/spec-axis-labels/, async (route) => {
    await expect(page.getByText('尺码管理')).toBeVisible()
    await route.continue()
  })
  await button(page, '保存').click()
  await button(page, '返回').click()
  // Waiting starts before the click that lets the request go. Started afterwards, it could miss
  // the answer and hang until the timeout.
  const saved = page.waitForResponse(/spec-axis-labels/)
  await button(page, '尺码').click()
  await saved
  // Typing into the search field after the answer proves that the size screen is still open, and
  // the last line shows that the new name was saved as well.
  await field(page, '搜索').fill('M')
  await button(page, '返回').click()
  await expect(button(page, '码子')).toBeVisible()
})
