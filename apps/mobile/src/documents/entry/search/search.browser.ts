import { expect, test } from '../../../../../../tools/browserTest'
import { scan } from '../../../app/browserTests/scan'
import { button, enterShop, openBusiness } from '../../../app/browserTests/signInSteps'
import { openShopWith, stock } from '../../../app/browserTests/stockOnServer'

test('Enter puts the only hit on a sale once, also when it comes before the hit is shown', async ({
  page,
}) => {
  await openShopWith(page, 'A100__T恤')
  await button(page, '销售').click()
  const search = page.getByPlaceholder('输入款号搜索...')
  await search.fill('a100')
  await page.keyboard.press('Enter')
  await page.keyboard.press('Enter')
  await expect(page.getByText('1款')).toBeVisible()
  await expect(search).toHaveValue('')
  await expect(page.getByRole('textbox', { name: '数量' })).toHaveCount(1)

  // From the field, the keyboard goes on to what it has found.
  await search.fill('a100白')
  await expect(page.getByText('售价 ¥99')).toBeVisible()
  await expect(page.getByText('新建商品')).toBeHidden()
  const hit = page.getByTestId('product-search-results').getByRole('button', { name: 'A100' })
  for (let presses = 0; presses < 4; presses++) {
    if (await hit.first().evaluate((element) => element === document.activeElement)) break
    await page.keyboard.press('Tab')
  }
  await expect(hit.first()).toBeFocused()
})

test('what is scanned beside the search field is sold without a click', async ({ page }) => {
  const owner = await openBusiness(page)
  await stock(owner, { code: 'W3' }, { code: 'W30', barcode: '6901234567892' })
  await enterShop(page, owner)
  await button(page, '销售').click()
  await expect(page.getByText('还没有商品')).toBeVisible()
  // Each comes before the last one is found.
  for (const code of ['w3', '6901234567892', 'w3']) await scan(page, code)
  await expect(page.getByText('2款 · 3件')).toBeVisible()
  const success = page.getByRole('dialog', { name: '开单成功' })
  await button(page, '确认开单').press('Enter')
  await expect(success).toBeVisible()
  // The next customer doesn't wait for the dialog.
  await scan(page, 'w3')
  await expect(success).toBeHidden()
  await expect(page.getByText('1款 · 1件')).toBeVisible()
  await button(page, '确认开单').press('Enter')
  await expect(success).toBeVisible()
  await page.keyboard.press('Enter')
  await expect(success).toBeHidden()
  await expect(page.getByText('还没有商品')).toBeVisible()

  // What somebody typed before is no part of a code, unless all of it is typed by hand.
  await page.keyboard.type('qwertyui', { delay: 60 })
  await page.waitForTimeout(400)
  await scan(page, 'w3')
  await expect(page.getByText('1款 · 1件')).toBeVisible()
  await page.keyboard.type('w3', { delay: 400 })
  await page.keyboard.press('Enter')
  await expect(page.getByText('1款 · 2件')).toBeVisible()

  await scan(page, 'w99')
  await expect(button(page, '新建商品「w99」')).toBeVisible()
  await scan(page, 'w3')
  await expect(page.getByText('1款 · 3件')).toBeVisible()
})

test('a number that is typed stays when goods are scanned behind it', async ({ page }) => {
  const owner = await openBusiness(page)
  await stock(owner, { code: '26011', barcode: '6901234567892' }, { code: 'C300' })
  await enterShop(page, owner)
  await button(page, '销售').click()
  await expect(page.getByText('还没有商品')).toBeVisible()
  await scan(page, '26011')
  const quantity = page.getByRole('textbox', { name: '数量', exact: true }).last()
  await quantity.click()
  await page.keyboard.type('12')
  await expect(quantity).toHaveValue('12')
  // Nobody takes up a scanner sooner.
  await page.waitForTimeout(300)
  await scan(page, '26011')
  await expect(quantity).toHaveValue('13')
  await quantity.click()
  await scan(page, '6901234567892', 150)
  await expect(quantity).toHaveValue('14')
  await quantity.blur()
  await quantity.click()
  // No hand is faster.
  await page.keyboard.type('118', { delay: 60 })
  // The other hand may hold the scanner already.
  for (const end of ['Enter', 'Tab']) {
    await page.keyboard.press(end)
    await scan(page, '26011')
  }
  await expect(page.getByText('1款 · 120件')).toBeVisible()

  await page.getByText('散户').click()
  await page.getByText('王芳').click()
  await button(page, '实收全额').click()
  const paid = page.getByTestId('sales-paid')
  await expect(paid).toHaveValue('11880')
  await paid.click()
  await scan(page, 'C300')
  await expect(page.getByText('2款 · 121件')).toBeVisible()
  await expect(paid).toHaveValue('11979')

  // What asks something isn't passed over.
  await page.getByRole('button', { name: /^优惠/ }).click()
  const discount = page.getByRole('dialog').getByRole('textbox')
  await discount.fill('5')
  await scan(page, 'C300')
  const notice = page.getByText('条码 C300 没有读入')
  await expect(notice).toBeVisible()
  await expect(discount).toHaveValue('5')
  await page.keyboard.press('Escape')
  await expect(notice).toBeHidden()

  // Nor is it left unsaid there: this question lies above the page and all that is drawn on it.
  await button(page, '确认开单').click()
  await expect(page.getByRole('alertdialog')).toContainText('库存不足')
  const unnoticed = await page.screenshot()
  await scan(page, 'C300')
  await expect(notice).toBeVisible()
  await expect.poll(() => page.screenshot()).not.toEqual(unnoticed)
})

test('while the product that a barcode stands for is added, nothing else can be chosen or closed', async ({
  page,
}) => {
  await page.goto('/#/gallery')
  await page.reload()
  await page.getByRole('button', { name: '搜商品' }).click()
  await page.getByRole('button', { name: '一个条码' }).click()
  const question = page.getByRole('dialog', { name: '该条码对应多个商品，请选择' })
  await question.getByTestId('barcode-disambiguation-select-a').click()
  await expect(question.getByRole('button', { name: '跳过' })).toBeDisabled()
  await expect(question.getByTestId('barcode-disambiguation-select-c')).toBeDisabled()
  await page.keyboard.press('Escape')
  await expect(question).toBeVisible()
  await expect(question).toBeHidden()
  await expect(page.getByText('选了 6901234567892 a')).toBeVisible()

  await page.getByRole('button', { name: '两个条码' }).click()
  await page.getByRole('button', { name: '跳过' }).click()
  await expect(page.getByRole('dialog')).toBeHidden()
})
