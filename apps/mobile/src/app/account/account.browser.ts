/*
 * Takes one account through registering, a reload, leaving, a wrong password and the right one,
 * while a listener gathers each token, code and password that the page sends. The run log is read
 * before the reload and again at the end, and neither reading may hold a gathered value.
 */
import { expect, test } from '../../../../../tools/browserTest'
import { readRunLog } from '../browserTests/insidePage'
import {
  button,
  enterShop,
  expectSynced,
  register,
  signIn,
  signOut,
} from '../browserTests/signInSteps'

test('who registers stays signed in, comes back with the password, and leaves no secret in the run log', async ({
  page,
  pageErrors,
}) => {
  const sent: string[] = []
  page.on('request', (request) => {
    const { authorization = '' } = request.headers()
    const { code = '', password = '' } = request.postDataJSON() ?? {}
    sent.push(authorization.replace('Bearer ', ''), code, password)
  })
  const account = await register(page)
  const logs = [await readRunLog(page)]
  await page.reload()
  await expectSynced(page)
  await button(page, '设置').click()
  await button(page, '退出登录').click()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('alertdialog')).toBeHidden()
  await page.goBack()
  await signOut(page)

  await signIn(page, { ...account, password: 'wrong-password-1' })
  await expect(page.getByRole('alert')).toHaveText('用户名或密码错误')
  // splice empties the list as it reads it, so the expected 401 isn't left in pageErrors.
  expect(pageErrors.splice(0)).toEqual([expect.stringContaining('401')])
  await enterShop(page, account)

  logs.push(await readRunLog(page))
  const secrets = [...new Set(sent)].filter(Boolean)
  // Two sessions, a code, and a password beside the wrong one.
  expect(secrets).toHaveLength(5)
  expect(logs.join()).toContain('login failed')
  // With its quotes, a short code isn't mistaken for digits inside a longer number.
  for (const secret of secrets) expect(logs.join()).not.toContain(`"${secret}"`)
})
