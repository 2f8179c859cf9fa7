/*
 * Takes photographed slips through the app in a real browser, from the picture to the finished
 * purchase. Each test opens a business of its own with one supplier, stocks what the shop should
 * know, and chooses a drawn slip as its picture. What the screen then counts as matched, new or
 * waiting follows from that stock, so stock and slip must be changed together.
 */
import type { Page } from '@playwright/test'
import { expect, test } from '../../../../../tools/browserTest'
import { photographSlip } from '../../../../server/src/ocr/testSlip'
import { choose, say } from '../../app/browserTests/assistantSteps'
import { choosePicture } from '../../app/browserTests/choosePicture'
import { button, enterShop, field, openBusiness } from '../../app/browserTests/signInSteps'
import { addSupplier, stock } from '../../app/browserTests/stockOnServer'
import { READING_MS } from '../scan/pretendCamera'

interface Known {
  readonly code: string
  readonly costPrice: number
}

/** From a supplier, by somebody whose shop knows these products. */
async function beginPurchase(page: Page, ...known: readonly Known[]): Promise<void> {
  // The products are stocked before the shop is entered. With none given, the goods on the slip
  // come out as new.
  const owner = await openBusiness(page)
  await addSupplier(owner, '华美服饰')
  await stock(owner, ...known)
  await enterShop(page, owner)
  await button(page, '进货').click()
  await page.getByText('华美服饰').click()
}

test('a photographed slip is checked and bought, each product once', async ({ page }) => {
  // K1008 has the price that the slip names, W330 is known at 40 but written at 45, and T8806
  // isn't known at all. 2001 costs the same 39.5 that T8806 is written with.
  await beginPurchase(
    page,
    { code: 'K1008__卫衣', costPrice: 58 },
    { code: 'W330__长裤', costPrice: 40 },
    { code: '2001__短袖', costPrice: 39.5 },
  )

  await button(page, '拍进货单').click()
  const slip = await photographSlip([
    ['款号', '名称', '数量', '单价', '金额'],
    ['K1008', '卫衣', '10', '58', '580'],
    ['W330', '长裤', '4', '45', '180'],
    ['T8806', '短袖', '6', '39.5', '237'],
  ])
  await choosePicture(page, '从相册选择', slip)

  await expect(page.getByText('匹配 1')).toBeVisible({ timeout: READING_MS })
  await expect(page.getByText('新品 1')).toBeVisible()
  await expect(page.getByText('1 条待确认')).toBeVisible()
  await expect(button(page, '加入进货单')).toBeDisabled()
  await expect(field(page, 'AI识别商品')).toHaveValue('W330/长裤')
  await button(page, '确认补单').click()
  // This must reach T8806, though it stands third on the photo: it was the one new product, and
  // the count can't come to 3 unless it takes 2001. That fits CATEGORY_ORDER, which puts W330, in
  // need of attention, first, then the new T8806, then K1008.
  await say(page, '进货助手', '第二行是2001')
  await choose(page, '2001')
  await expect(page.getByText('匹配 3')).toBeVisible()
  await button(page, '加入进货单').click()
  await expect(page.getByText('3款 · 20件')).toBeVisible()
  await button(page, '确认进货').click()
  // 580 + 180 + 237 = 997.
  await expect(page.getByRole('dialog')).toContainText(/进货成功.*¥997/)
})

test('a slip of two pages is bought as one', async ({ page }) => {
  await beginPurchase(page)

  await button(page, '拍进货单').click()
  const header = ['款号', '名称', '颜色', '数量', '单价', '金额']
  const first = await photographSlip([
    header,
    ['K1008', '卫衣', '红色', '10', '58', '580'],
    ['W330', '长裤', '蓝色', '4', '45', '180'],
    ['', '共2页', '', '', '', ''],
  ])
  // The first line has neither number nor name: it carries on W330 from the page before, in black.
  // So there are 3 products, with 10 + 4 + 3 + 6 = 23 pieces for 580 + 180 + 135 + 237 = 1132,
  // just as the last line says.
  const second = await photographSlip([
    header,
    ['', '', '黑色', '3', '45', '135'],
    ['T8806', '短袖', '白色', '6', '39.5', '237'],
    ['总计', '', '', '23', '', '1132'],
  ])
  await choosePicture(page, '从相册选择', first)
  await expect(page.getByText('还有下一页吗')).toBeVisible({ timeout: READING_MS })
  await choosePicture(page, '从相册选择', second)

  await expect(page.getByText('新品 3')).toBeVisible({ timeout: READING_MS })
  await expect(page.getByText('请留意')).toBeHidden()
  await button(page, '加入进货单').click()
  await expect(page.getByText('3款 · 23件')).toBeVisible()
  await button(page, '确认进货').click()
  await expect(page.getByRole('dialog')).toContainText(/进货成功.*¥1,?132/)
})

test('what could hardly be read stands at the card of its goods', async ({ page }) => {
  await beginPurchase(page)

  await button(page, '拍进货单').click()
  // Without a column of amounts, no product of quantity and price can settle whether 895 is right.
  const slip = await photographSlip([
    ['款号', '名称', '数量', '单价'],
    ['K1008', '卫衣', '10', '58'],
    ['W330', '长裤', '4', '45'],
    ['T8806', '短袖', '6', '895'],
  ])
  await choosePicture(page, '从相册选择', slip)

  await expect(page.getByText('单价 895 可能看错了，请核对')).toBeVisible({
    timeout: READING_MS,
  })
})
