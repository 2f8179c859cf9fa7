import { expect, test } from '../../../../../tools/browserTest'
import { button, expectSynced, openBusiness, signIn } from '../../app/browserTests/signInSteps'
import { stock } from '../../app/browserTests/stockOnServer'

test('without a microphone, a held button takes the sale in writing and opens it', async ({
  page,
}) => {
  const owner = await openBusiness(page)
  await stock(owner, 'T1003', 20)
  await signIn(page, owner)
  await expectSynced(page)
  await button(page, '语音开单').hover()
  await page.mouse.down()
  await expect(page.getByText('正在为“语音开单”输入')).toBeVisible()
  await page.mouse.up()
  await expect(page.getByLabel('指令')).toBeFocused()
  await page.keyboard.insertText('王芳 T1003 两件，备注写加急')
  await button(page, '执行').click()
  const card = page.getByTestId('screen-agent-decision-card-wrap')
  await card.getByText('T1003').last().click()
  await expect(page.getByText('1款 · 2件')).toBeVisible()
  await expect(page.getByRole('button', { name: /王芳/ })).toBeVisible()
  await expect(page.getByText('加急')).toBeVisible()
})

test('the voice button goes with the network and comes back with it', async ({ page, context }) => {
  await signIn(page, await openBusiness(page))
  await expectSynced(page)
  await expect(button(page, '语音开单')).toBeVisible()
  await context.setOffline(true)
  await expect(button(page, '语音开单')).toBeHidden()
  await context.setOffline(false)
  await expect(button(page, '语音开单')).toBeVisible()
})
