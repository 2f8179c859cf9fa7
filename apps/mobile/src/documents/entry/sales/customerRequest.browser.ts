import { expect, test } from '../../../../../../tools/browserTest'
import { button, hire } from '../../../app/browserTests/signInSteps'
import { openShopWith } from '../../../app/browserTests/stockOnServer'

test('a request belongs to the till that has it in its cart, and is done with once the server can be told of its sale', async ({
  page,
  pageErrors,
}) => {
  const owner = await openShopWith(page, 'A100')
  const colleague = await hire(page, owner)
  const data = { phone: owner.phone }
  expect((await page.request.post('/trial-customer-order', { data })).ok()).toBe(true)
  await button(page, '销售').click()
  const take = async () => {
    await button(page, '取单').click()
    await page.getByText('客户下单', { exact: true }).click()
    const claim = page.waitForResponse(/claim$/)
    await page.getByText('王芳 · 1款 · ¥99').dblclick()
    return new URL((await claim).url()).pathname.replace('/api/', '')
  }
  const claim = await take()
  await expect(page.getByText('1款 · 1件')).toBeVisible()
  await take()
  await button(page, '直接替换').click()
  await expect(button(page, '取单')).toBeVisible()
  await expect(page.getByText('1款 · 1件')).toBeVisible()
  await expect(colleague.ask('POST', claim, { deviceId: 'tablet' })).rejects.toThrow(
    'CUSTOMER_ORDER_ALREADY_CLAIMED',
  )

  await page.context().setOffline(true)
  await button(page, '确认开单').click()
  await expect(page.getByText('开单成功')).toBeVisible()
  const report = page.waitForResponse(/complete$/)
  await page.context().setOffline(false)
  expect((await report).ok()).toBe(true)
  // The browser reports every request that found no network.
  pageErrors.length = 0
})
