/*
 * Holds the voice button in a browser: once to take a whole sale in writing, and once to see the
 * button follow the network.
 */
import { expect, test } from '../../../../../tools/browserTest'
import { holdButton } from '../../app/browserTests/assistantSteps'
import { button, enterShop, openBusiness } from '../../app/browserTests/signInSteps'
import { openShopWith } from '../../app/browserTests/stockOnServer'

test('without a microphone, a held button takes the sale in writing and opens it', async ({
  page,
}) => {
  await openShopWith(page, 'T1003')
  await holdButton(page, '语音开单')
  await expect(page.getByLabel('指令')).toBeFocused()
  await page.keyboard.insertText('客户王芳，T1003 两件，备注写加急')
  await button(page, '执行').click()
  // The goods are asked back even though their number was written in full, so the sale opens only
  // after this choice. The rest of the sentence must survive it: two pieces, the customer and the
  // remark.
  const card = page.getByTestId('screen-agent-decision-card-wrap')
  await card.getByText('T1003', { exact: true }).click()
  await expect(page.getByText('1款 · 2件')).toBeVisible()
  await expect(page.getByRole('button', { name: /王芳/ })).toBeVisible()
  await expect(page.getByText('加急')).toBeVisible()
})

test('the voice button goes with the network and comes back with it', async ({ page, context }) => {
  await enterShop(page, await openBusiness(page))
  // Seen first, or the check for hidden could pass before the button was ever drawn.
  await expect(button(page, '语音开单')).toBeVisible()
  await context.setOffline(true)
  await expect(button(page, '语音开单')).toBeHidden()
  await context.setOffline(false)
  await expect(button(page, '语音开单')).toBeVisible()
})
