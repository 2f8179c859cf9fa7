/*
 * Runs two browser profiles on one account: the office changes the password while the till is
 * offline with a new sale. Back online, the till must hear that its session is over, be refused
 * with the old password, get in with the new one and still deliver the sale. Then the office signs
 * out and sets another password through the form for a forgotten one.
 */
import { signCodeRequest } from '../../../../../apps/server/src/accounts/codeByHand'
import { openBrowserProfile } from '../../../../../tools/browserProfile'
import { expect, test } from '../../../../../tools/browserTest'
import { readSales, sell } from '../browserTests/insidePage'
import {
  button,
  enterShop,
  expectSynced,
  field,
  joinBusiness,
  newPhone,
  signIn,
  signOut,
  synchronise,
} from '../browserTests/signInSteps'

test('a new password ends the session of another device, which loses no sale by it', async ({
  ownServer: { start, dataFolder },
}) => {
  const { url } = await start()
  const [office, till] = await Promise.all([openBrowserProfile(url), openBrowserProfile(url)])
  const [desk, counter] = await Promise.all([office.openPage(), till.openPage()])
  const account = await joinBusiness(desk, newPhone(), 'register')
  await Promise.all([enterShop(desk, account), enterShop(counter, account)])
  const choosePassword = async (page: typeof desk, password: string) => {
    // By SMS there is one a minute.
    const answer = await page.request.post(await signCodeRequest(dataFolder), { data: account })
    await field(page, '验证码').fill((await answer.json()).data.code)
    await field(page, '新密码').fill(password)
    await field(page, '新密码').press('Enter')
  }
  // The till goes offline before it sells, so the sale is still waiting there when the password
  // changes.
  await till.context.setOffline(true)
  await sell(counter, 'XS1')

  await button(desk, '设置').click()
  await desk.getByRole('button', { name: '修改密码' }).click()
  await choosePassword(desk, 'skirt2027')
  await expect(desk.getByText('密码已修改')).toBeVisible()
  await desk.goBack()
  await synchronise(desk)

  await till.context.setOffline(false)
  const ended = counter.getByRole('alertdialog', { name: '登录已失效' })
  // The till has to reach the server again before it can learn that its session is over, hence the
  // longer wait.
  await ended.getByRole('button').click({ timeout: 60_000 })
  await signIn(counter, account)
  await expect(counter.getByRole('alert')).toHaveText('用户名或密码错误')
  await enterShop(counter, { ...account, password: 'skirt2027' })
  // Polled, because the sale has to travel from the till by way of the server to the desk.
  await expect.poll(() => readSales(desk)).toEqual(['XS1'])

  await signOut(desk)
  await button(desk, '忘记密码？').click()
  await field(desk, '手机号').fill(account.phone)
  await choosePassword(desk, 'coat2028')
  await expectSynced(desk)
  await Promise.all([office.close(), till.close()])
})
