import { expect, test } from '../../../../../tools/browserTest'
import { button, expectHome } from '../browserTests/signInSteps'
import { openShopWith } from '../browserTests/stockOnServer'

test('a reload just as a dialog opens leaves the user in the application, and Back where it leads', async ({
  page,
}) => {
  await openShopWith(page, 'A100')
  await button(page, '销售').click()
  const openDialog = () => button(page, '取单').click()
  await openDialog()
  await expect(page.getByText('客户下单')).toBeVisible()
  await page.goBack()
  await expect(page.getByText('客户下单')).toBeHidden()

  const devTools = await page.context().newCDPSession(page)
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: 6 })
  await button(page, '取单').hover()
  await page.mouse.down()
  await Promise.all([page.mouse.up(), page.reload()])
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
  await expectHome(page)
  await button(page, '销售').click()
  await expect(button(page, '取单')).toBeVisible()
  await page.goBack()
  await expectHome(page)
  // Over what was open before the reload, and out.
  await page.goBack()
  await expect(page).toHaveURL('about:blank')
})
