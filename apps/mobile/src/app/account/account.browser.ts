import { expect, test } from '../../../../../tools/browserTest'
import { button, register, signIn, signOut } from './signInSteps'

test('who registers stays signed in, and comes back with the password', async ({
  page,
  pageErrors,
}) => {
  const account = await register(page)
  await page.reload()
  await expect(page.getByText('数据已同步')).toBeVisible()
  await button(page, '退出登录').click()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('alertdialog')).toBeHidden()
  await signOut(page)

  await signIn(page, { ...account, password: 'wrong-password-1' })
  await expect(page.getByRole('alert')).toHaveText('用户名或密码错误')
  expect(pageErrors.splice(0)).toEqual([expect.stringContaining('401')])
  await signIn(page, account)
  await expect(page.getByText('数据已同步')).toBeVisible()
})

test('without a network the shop opens all the same, and synchronises by itself later', async ({
  page,
  context,
  pageErrors,
}) => {
  await register(page)
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null)
  await context.setOffline(true)
  await page.reload()
  await expect(page.getByText('当前离线')).toBeVisible()
  await context.setOffline(false)
  await expect(page.getByText('数据已同步')).toBeVisible()
  // The browser reports every request that found no network.
  pageErrors.length = 0
})
