import { expect, test } from '../../../../../tools/browserTest'
import { register } from '../account/signInSteps'

test('who changes the shop stays in the new one, also after a restart', async ({ page }) => {
  const { phone, password } = await register(page)
  const post = async (path: string, data: object, headers = {}) =>
    (await page.request.post(`/api/${path}`, { data, headers })).json()
  const signedIn = await post('auth/login', { username: phone, password })
  const headers = { authorization: `Bearer ${signedIn.data.token}` }
  expect(await post('system/shops', { name: '南街店' }, headers)).toMatchObject({ success: true })

  await page.reload()
  const newShop = page.getByRole('radio', { name: '南街店' })
  await page.getByRole('button', { name: '立即同步' }).click()
  await newShop.click()
  await expect(newShop).toBeChecked()
  const heartbeat = page.waitForRequest(/session\/status/)
  await page.reload()
  expect((await heartbeat).headers()['x-shop-id']).not.toBe(signedIn.data.user.shopId)
  await expect(newShop).toBeChecked()
})
