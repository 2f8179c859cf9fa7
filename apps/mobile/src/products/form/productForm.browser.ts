import type { Page } from '@playwright/test'
import { expect, test } from '../../../../../tools/browserTest'
import { button, expectSynced, field, register } from '../../app/account/signInSteps'
import { find, openScreen } from '../../app/insidePage'

test('a newcomer enters a shirt in two colours and three sizes, and changes it afterwards', async ({
  page,
}) => {
  await register(page)
  await openScreen(page, 'ProductCreateEdit')
  await field(page, '款号').fill('A100')
  await page.getByRole('tab', { name: '多规格' }).click()
  await choose(page, '颜色', '红 蓝')
  await choose(page, '尺码', 's m l')
  await field(page, '进价').fill('30')
  await expect(field(page, '售价')).toHaveValue('30')
  await fillStock(page, '10')
  await page.getByRole('radio', { name: '蓝' }).click()
  await field(page, '蓝·S·进价').fill('70')
  await fillStock(page, '5')
  await expect(page.getByText('45 件')).toBeVisible()
  await button(page, '创建商品').click()
  await expect(field(page, '款号')).toBeHidden()

  const shirt = await findProduct(page, 'A100')
  await openScreen(page, 'ProductCreateEdit', { productBusinessId: shirt })
  await expect(field(page, '款号')).toHaveValue('A100')
  await expect(page.getByText('45 件 · 盘点')).toBeVisible()
  await page.getByRole('radio', { name: '蓝' }).click()
  await expect(field(page, '蓝·S·进价')).toHaveValue('70')
  await expect(field(page, '蓝·S·售价')).toHaveValue('70')
  await choose(page, '颜色', '绿')
  await field(page, '售价').fill('66')
  await page.getByRole('button', { name: '返回' }).click()
  await button(page, '继续填写').click()
  await button(page, '保存修改').click()
  await expect(field(page, '款号')).toBeHidden()

  await openScreen(page, 'ProductCreateEdit', { productBusinessId: shirt })
  await page.getByRole('radio', { name: '绿' }).click()
  await expect(field(page, '绿·M·售价')).toHaveValue('66')
  await page.getByRole('radio', { name: '蓝' }).click()
  await expect(field(page, '蓝·S·售价')).toHaveValue('70')
  await button(page, '返回').click()
  await expectSynced(page)
})

/** On the screen that asks for them. */
async function choose(page: Page, axis: '颜色' | '尺码', names: string): Promise<void> {
  await button(page, `添加${axis}`).click()
  await field(page, `新建${axis}`).fill(names)
  await page.getByRole('button', { name: /^完成/ }).click()
}

/** Of all sizes of the colour. */
async function fillStock(page: Page, quantity: string): Promise<void> {
  await button(page, '批量填写期初库存').click()
  await page.keyboard.type(quantity)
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
