import { openBrowserProfile } from '../../../../../tools/browserProfile'
import { expect, test } from '../../../../../tools/browserTest'
import { readUser } from '../browserTests/insidePage'
import { button, enterShop, openBusiness, register, shopRolesOf } from '../browserTests/signInSteps'

test('who accepts an invitation works in the other business from the next sign-in', async ({
  app,
}) => {
  const phone = await openBrowserProfile(app.url, { hasTouch: true })
  const page = await phone.openPage()
  const account = await register(page)
  const owner = await openBusiness(page)
  const shopRoles = shopRolesOf(owner)
  await owner.ask('POST', 'system/staff', { phone: account.phone, name: '小李', shopRoles })
  await page.reload()
  // The second tap must not answer the question that has appeared under the finger.
  await page.getByRole('dialog', { name: '收到邀请' }).getByText('加入', { exact: true }).dblclick()
  await page.getByRole('alertdialog').getByRole('button', { name: '加入' }).press('Enter')
  await page.getByRole('alertdialog').getByRole('button').click()
  await expect(button(page, '登录')).toBeVisible()
  await enterShop(page, account)
  expect((await readUser(page)).shopId).toBe(owner.user.shopId)
  await phone.close()
})
