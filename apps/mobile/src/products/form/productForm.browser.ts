import type { Page } from '@playwright/test'
import { expect, test } from '../../../../../tools/browserTest'
import { callerOf, makeRow } from '../../../../server/src/sync/testRows'
import { choosePicture } from '../../app/browserTests/choosePicture'
import { chooseSpecs } from '../../app/browserTests/chooseSpecs'
import { find, openScreen, readUser, storeRows } from '../../app/browserTests/insidePage'
import {
  button,
  enterShop,
  expectSynced,
  field,
  openBusiness,
  register,
} from '../../app/browserTests/signInSteps'
import { typeIntoHeading } from '../../app/browserTests/typeIntoHeading'

test('a newcomer enters a shirt in two colours and three sizes, and changes it afterwards', async ({
  page,
}) => {
  await register(page)
  await openScreen(page, 'ProductCreateEdit')
  await field(page, '款号').fill('A100')
  await page.getByRole('tab', { name: '多规格' }).click()
  await chooseSpecs(page, '颜色', '墨绿 蓝')
  await chooseSpecs(page, '尺码', 's m l')
  await field(page, '进价').fill('30')
  await expect(field(page, '售价')).toHaveValue('45')
  await fillStock(page, '10')
  await page.getByRole('radio', { name: '蓝' }).click()
  await field(page, '蓝·S·进价').fill('70')
  await fillStock(page, '6')
  await button(page, '每个尺码减一').click()
  await expect(page.getByText('45 件')).toBeVisible()
  // Browsers ask before they do what phones just do.
  page.once('dialog', (question) => question.accept())
  await page.reload()
  await expect(button(page, '销售')).toBeVisible()
  await openScreen(page, 'ProductCreateEdit')
  await expect(page.getByText('45 件')).toBeVisible()
  await addPicture(page)
  await button(page, '图片上传中…').click()
  await expect(field(page, '款号')).toBeHidden()
  await openScreen(page, 'ProductCreateEdit')
  await expect(field(page, '款号')).toHaveValue('')
  await button(page, '返回').click()

  const owner = await readUser(page)
  await storeRows(page, { suppliers: [makeRow(callerOf(owner), { name: '王记服饰' })] })
  const shirt = await findProduct(page, 'A100')
  await openScreen(page, 'ProductCreateEdit', { productBusinessId: shirt })
  await expect(field(page, '款号')).toHaveValue('A100')
  await expect(page.getByText('45 件 · 盘点')).toBeVisible()
  await expect(page.getByTestId('product-image-0')).toBeVisible()
  await expect(page.getByText('单独定价的规格不跟着变')).toBeVisible()
  await page.getByRole('radio', { name: '蓝' }).click()
  await expect(field(page, '蓝·S·进价')).toHaveValue('70')
  await expect(field(page, '蓝·S·售价')).toHaveValue('105')
  await chooseSpecs(page, '颜色', '绿')
  await field(page, '售价').fill('66')
  await page.keyboard.press('End')
  await page.goBack()
  await expect(page.getByRole('alertdialog').getByTestId('alert')).toBeFocused()
  await button(page, '继续填写').click()
  await button(page, '更多').click()
  await page.getByRole('button', { name: /^供应商/ }).click()
  await page.getByText('王记服饰').click()
  await expect(button(page, '移除王记服饰')).toBeVisible()
  await page.getByRole('button', { name: '返回' }).click()
  await button(page, '继续填写').click()
  await button(page, '保存修改').click()
  await expect(field(page, '款号')).toBeHidden()

  await openScreen(page, 'ProductCreateEdit', { productBusinessId: shirt })
  await page.getByRole('radio', { name: '绿', exact: true }).click()
  await expect(field(page, '绿·M·售价')).toHaveValue('66')
  await page.getByRole('radio', { name: '蓝' }).click()
  await expect(field(page, '蓝·S·售价')).toHaveValue('105')
  await button(page, '返回').click()
  await expectSynced(page)
})

test('a product that is first entered while it is sold has its price, and its stock less the sale', async ({
  page,
}) => {
  await enterShop(page, await openBusiness(page))
  await button(page, '销售').click()
  await page.getByPlaceholder('输入款号搜索...').fill('N100')
  await page.getByText('新建商品「N100」').click()
  await page.getByRole('tab', { name: '多规格' }).click()
  await chooseSpecs(page, '颜色', '红 蓝')
  await chooseSpecs(page, '尺码', 'S M')
  await field(page, '进价').fill('20')
  await field(page, '红·S·进价').fill('30')
  await fillStock(page, '5')
  await button(page, '保存并返回销售单').click()
  await expect(page.getByText('N100')).toHaveCount(1)
  await button(page, '增加红·S·数量').click()
  await expect(page.getByText('1款 · 1件')).toBeVisible()
  await button(page, '确认开单').click()
  await expect(page.getByRole('dialog')).toContainText(/开单成功.*¥45/)

  const productBusinessId = await findProduct(page, 'N100')
  await openScreen(page, 'ProductCreateEdit', { productBusinessId })
  await expect(page.getByText('9 件 · 盘点')).toBeVisible()
})

test('what a purchase buys of a new product stays when the product is described better', async ({
  page,
}) => {
  const owner = await openBusiness(page)
  await enterShop(page, owner)
  const caller = callerOf(owner.user)
  await storeRows(page, { suppliers: [makeRow(caller, { name: '王记服饰' })] })
  await button(page, '进货').click()
  await page.getByText('王记服饰').click()
  await page.getByTestId('product-input-bar').fill('N200')
  await page.getByText('新建商品「N200」').click()
  await field(page, '进价').fill('5')
  await button(page, '保存并返回进货单').click()
  await field(page, '进货数量').fill('30')
  await expect(page.getByText('¥150').first()).toBeVisible()

  await button(page, '编辑').click()
  await button(page, '更多').click()
  await field(page, '条码').fill('6901234567892')
  await button(page, '保存并返回进货单').click()
  await expect(page.getByText('N200')).toHaveCount(1)
  await expect(field(page, '进货数量')).toHaveValue('30')
})

/** It is still on its way to the server when the user goes on. */
async function addPicture(page: Page): Promise<void> {
  await page.route('**/upload-sessions/complete', async (route) => {
    await page.waitForTimeout(2000)
    await route.continue()
  })
  await button(page, '添加商品图片').click()
  await choosePicture(page, '从相册选择', PICTURE)
}

const PICTURE =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAIAAAACCAIAAAD91JpzAAAAFElEQVR4nGP8z8Dwn4GBgYGJAQoAHhgCAh6bSZoAAAAASUVORK5CYII='

/** Of all sizes of the colour. */
async function fillStock(page: Page, quantity: string): Promise<void> {
  await typeIntoHeading(button(page, '批量填写期初库存'), quantity)
  await page.keyboard.press('Enter')
}

async function findProduct(page: Page, code: string): Promise<string> {
  const instance = await find<typeof import('../../database/instance')>(page, 'getDatabase')
  return instance.evaluate(async ({ getDatabase }, wanted) => {
    const products = await getDatabase().get('products').query().fetch()
    const product = products.find((each) => each._getRaw('code') === wanted)
    return String(product?._getRaw('business_id'))
  }, code)
}
