/*
 * Speaks to the assistants of the stocktake and the transfer in a real page, and checks the
 * figures they leave on the screen.
 */
import { expect, test } from '../../../../../../tools/browserTest'
import { choose, say } from '../../../app/browserTests/assistantSteps'
import { button, enterShop, openBusiness } from '../../../app/browserTests/signInSteps'
import { stock } from '../../../app/browserTests/stockOnServer'

test('goods are counted, and sent to another shop, from sentences', async ({ page }) => {
  const owner = await openBusiness(page)
  await owner.ask('POST', 'system/shops', { name: '南街店' })
  await owner.ask('POST', 'system/shops', { name: '东门店' })
  await stock(owner, { code: 'B200' })
  await enterShop(page, owner)

  await button(page, '库存盘点').click()
  await say(page, '盘点助手', 'B200十八件，备注写二楼')
  await choose(page, 'B200')
  // The shop holds 20, so 18 counted is 2 short; going back to the book makes the difference 0.
  await expect(page.getByText('差异 -2件')).toBeVisible()
  await say(page, '盘点助手', '第一行恢复账面')
  await expect(page.getByText('差异 0件')).toBeVisible()
  await button(page, '返回').click()

  await button(page, '库存调拨').click()
  await say(page, '调拨助手', '调到东门店，B200一件')
  await choose(page, 'B200')
  await expect(button(page, '选择调入门店，当前：东门店')).toBeVisible()
  await say(page, '调拨助手', '按库存填数量')
  // The proposal alone changes nothing: the line keeps its one piece until the user picks the
  // card, and only then takes all 20.
  await expect(page.getByText('1件', { exact: true })).toBeVisible()
  await choose(page, '按库存填写 1 款商品')
  await expect(page.getByText('20件', { exact: true })).toBeVisible()
})
