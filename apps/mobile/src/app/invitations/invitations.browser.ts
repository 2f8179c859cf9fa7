import type { Page } from '@playwright/test'
import { expect, test } from '../../../../../tools/browserTest'
import { button, newPhone, readCode, register, signIn } from '../account/signInSteps'

/** Another owner, who has no device here, asks this phone to work for them. */
async function invite(page: Page, phone: string): Promise<void> {
  const owner = newPhone()
  const post = async (path: string, data: object, headers = {}) =>
    (await page.request.post(`/api/${path}`, { data, headers })).json()
  await post('auth/sms/send', { phone: owner, purpose: 'register' })
  const code = await readCode(page, owner)
  const { data } = await post('auth/sms/register', { phone: owner, code })
  const [shop] = data.user.shops
  const shopRoles = [{ shopId: shop.id, roleId: shop.role.id, isDefault: true }]
  const headers = { authorization: `Bearer ${data.token}` }
  await page.request.patch(`/api/system/shops/${shop.id}`, { data: { name: '南街店' }, headers })
  const added = await post('system/staff', { phone, name: '小李', shopRoles }, headers)
  expect(added).toMatchObject({ data: { kind: 'invited' } })
}

test('who accepts an invitation works in the other business from the next sign-in', async ({
  page,
  pageErrors,
}) => {
  const account = await register(page)
  await invite(page, account.phone)
  await page.reload()
  await page.getByRole('dialog', { name: '收到邀请' }).getByText('加入', { exact: true }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: '加入' }).click()
  await page.getByRole('alertdialog').getByRole('button').click()
  await expect(button(page, '登录')).toBeVisible()
  await signIn(page, account)
  await expect(page.getByText('数据已同步')).toBeVisible()
  await expect(page.getByText('南街店')).toBeVisible()
  pageErrors.length = 0
})
