import { generateId } from '@corvane/shared/catalog'
import type { Page } from '@playwright/test'
import { expect, test } from '../../../../../../tools/browserTest'
import { callerOf, makeProduct, makeRow, makeSku } from '../../../../../server/src/sync/testRows'
import { say } from '../../../app/browserTests/assistantSteps'
import { chooseSpecs } from '../../../app/browserTests/chooseSpecs'
import { storeRows } from '../../../app/browserTests/insidePage'
import {
  button,
  enterShop,
  field,
  type Member,
  openBusiness,
} from '../../../app/browserTests/signInSteps'
import { hearAlways, speakInto } from '../../../voice/pretendSpeech'

/** A supplier, and a belt that he sells. */
async function openStock(page: Page, { user }: Member): Promise<void> {
  const caller = callerOf(user)
  const supplier = makeRow(caller, { name: '王记服饰', phone: '13900000001' })
  const belt = makeProduct(caller, {
    code: 'B200',
    specMode: 'single',
    costPrice: 40,
    retailPrice: 89,
  })
  const sku = makeSku(caller, belt, { sku: 'B200', costPrice: 40, retailPrice: 89 })
  const link = makeRow(caller, {
    businessId: generateId(),
    sequence: 1,
    eventType: 'created',
    isLatest: true,
    eventId: generateId(),
    productBusinessId: belt.businessId,
    supplierId: supplier.id,
    supplierPrice: 35,
  })
  await storeRows(page, {
    suppliers: [supplier],
    products: [belt],
    product_skus: [sku],
    product_suppliers: [link],
  })
}

async function beginPurchase(page: Page): Promise<void> {
  const owner = await openBusiness(page)
  await enterShop(page, owner)
  await openStock(page, owner)
  await button(page, '进货').click()
  await page.getByText('王记服饰').click()
  await expect(button(page, '选择供应商，当前：王记服饰')).toBeVisible()
}

test('goods come in from a supplier at his price, and what isn’t paid is owed to him', async ({
  page,
}) => {
  await beginPurchase(page)
  await page.getByTestId('product-input-bar').fill('b2')
  await page.getByText('B200').click()
  await expect(page.getByLabel('单价')).toHaveValue('35')
  await page.getByTestId('purchase-paid').fill('12.5')
  // What is typed is stored in the pauses.
  await page.waitForTimeout(500)
  await page.reload()
  await button(page, '进货').click()
  const paid = page.getByTestId('purchase-paid')
  await hearAlways(page, '二十')
  await page.evaluate(`SpeechRecognition.prototype.stop = function () {
    globalThis.recognise = () => this.onend()
  }`)
  await speakInto(page, paid)
  await button(page, '确认进货').click()
  await expect(page.getByText('进货成功')).toBeVisible()
  await expect(page.getByText('¥35')).toBeVisible()
  // Somebody else's purchase is next.
  await page.evaluate('recognise()')
  await button(page, '再来一单').click()
  await expect(page.getByText('还没有进货商品')).toBeVisible()
  await expect(paid).toHaveValue('')
  await page.getByRole('button', { name: /^选择供应商/ }).click()
  await expect(page.getByText('¥22.5')).toBeVisible()
})

test('a new product is in stock, at its cost, once its first pieces are bought', async ({
  page,
}) => {
  await beginPurchase(page)
  await button(page, '加新品').click()
  await field(page, '款号').fill('N200')
  await page.getByRole('tab', { name: '多规格' }).click()
  await chooseSpecs(page, '颜色', '红 蓝')
  await chooseSpecs(page, '尺码', 'S M')
  await button(page, '保存并返回进货单').click()
  await button(page, '增加红·M·数量').click()
  await button(page, '确认进货').click()
  await expect(page.getByRole('alertdialog')).toContainText('[N200] 以下规格未填写进价')
  await button(page, '返回修改').click()
  await field(page, '单价').fill('30')
  await button(page, '确认进货').click()
  await expect(page.getByRole('dialog', { name: '进货成功' })).toContainText('¥30')
  await button(page, '再来一单').click()
  await page.getByTestId('product-input-bar').fill('n2')
  const found = page.getByTestId('product-search-results')
  await expect(found).toContainText('进价 ¥30')
  await expect(found).toContainText('库存 1')
})

test('a new style is bought from a sentence, and in stock once the user has confirmed', async ({
  page,
}) => {
  await beginPurchase(page)
  await say(page, '进货助手', 'K305红黑SM各两件进价三十')
  await expect(page.getByText('已添加新商品：K305（红/黑 × S/M，各 2 件）')).toBeVisible()
  await expect(page.getByText('1款 · 8件')).toBeVisible()
  await say(page, '进货助手', '进价都加一块，实付一百')
  await expect(page.getByTestId('purchase-paid')).toHaveValue('100')
  await button(page, '确认进货').click()
  await expect(page.getByRole('dialog', { name: '进货成功' })).toContainText('¥248')
  await button(page, '再来一单').click()
  await page.getByTestId('product-input-bar').fill('k305')
  await expect(page.getByTestId('product-search-results')).toContainText('库存 8')
})
