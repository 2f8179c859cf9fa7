import type { Page } from '@playwright/test'
import { expect, test } from '../../../../../tools/browserTest'
import { readSales, sell } from '../browserTests/insidePage'
import { openTill } from '../browserTests/openTill'
import {
  button,
  enterShop,
  field,
  hire,
  openBusiness,
  syncButton,
  synchronise,
} from '../browserTests/signInSteps'
import { stock } from '../browserTests/stockOnServer'

test("a shop that opens without a network sells, and the sale reaches a colleague's device by itself", async ({
  page,
  app,
}) => {
  const owner = await openBusiness(page)
  const clerk = await hire(page, owner)
  const { profile: till, page: counter } = await openTill(app.url, clerk)
  await till.context.setOffline(true)
  await counter.reload()
  await expect(syncButton(counter, '当前离线')).toBeVisible()
  await sell(counter, 'XS1')

  await enterShop(page, owner)
  // A shorter loss of the network waits for the next regular synchronisation.
  await page.waitForTimeout(3_000)
  await till.context.setOffline(false)
  // Sooner than the clock of either device would have it.
  await expect.poll(() => readSales(page), { timeout: 15_000 }).toEqual(['XS1'])
  await till.close()
})

test('what the last visit left unsent goes out as soon as the application is opened again', async ({
  page,
}) => {
  await enterShop(page, await openBusiness(page))
  await sell(page, 'XS1')
  const asked = page.waitForRequest(/sync\/pull/)
  const sent = page.waitForRequest(/sync\/push/)
  await page.reload()
  expect((await asked).postDataJSON()).toMatchObject({ reason: 'post_startup' })
  expect((await sent).postData()).toContain('XS1')
})

test('goods that a colleague sold without a network before they were counted are to be counted again', async ({
  page,
  app,
}) => {
  const owner = await openBusiness(page)
  await stock(owner, { code: 'B200', pieces: 6 })
  const { profile: till, page: counter } = await openTill(app.url, await hire(page, owner))
  await till.context.setOffline(true)
  await enter(counter, '销售', '数量', '2')
  await button(counter, '确认开单').click()
  await expect(counter.getByRole('dialog')).toContainText('开单成功')

  await enterShop(page, owner)
  await enter(page, '库存盘点', '实际', '4')
  await button(page, '提交盘点').click()
  await expect(page.getByRole('dialog', { name: '盘点已保存' })).toContainText('-2件')
  await button(page, '继续盘点').click()
  await button(page, '返回').click()
  await synchronise(page)
  await till.context.setOffline(false)
  const notice = page.getByRole('alertdialog')
  await expect(notice).toContainText(/请重新盘点\s*B200/, { timeout: 60_000 })
  await button(page, '知道了').click()
  await button(page, '库存盘点').click()
  await expect(field(page, '实际')).toHaveValue('2')
  await till.close()
})

async function enter(page: Page, screen: string, column: string, pieces: string): Promise<void> {
  await button(page, screen).click()
  await page.getByTestId('product-input-bar').fill('B200')
  await button(page, 'B200').click()
  await field(page, column).fill(pieces)
  await field(page, column).press('Enter')
}
