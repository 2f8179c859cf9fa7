import { expect, test } from '../../../../../tools/browserTest'

test.beforeEach(async ({ page }) => {
  await page.goto('/#/gallery')
  await page.reload()
  await page.getByRole('button', { name: '弹窗' }).click()
})

test('Back closes the topmost dialog only, and the focus returns to where it came from', async ({
  page,
}) => {
  const product = page.getByRole('dialog', { name: '删除商品' })
  const stock = page.getByRole('dialog', { name: '还有库存 12 件' })
  const opener = page.getByRole('button', { name: '居中' })
  await opener.focus()
  await page.keyboard.press('Enter')
  await expect(product).toBeFocused()
  await product.getByRole('button', { name: '删除' }).click()
  await expect(stock).toBeFocused()

  await page.keyboard.press('Escape')
  await expect(stock).toBeHidden()
  await expect(product).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(product).toBeHidden()
  await expect(opener).toBeFocused()
})

test('a document keeps its date unless the user turns the wheel, which never goes past today', async ({
  page,
}) => {
  const open = page.getByRole('button', { name: '备注' })
  const confirm = page.getByRole('button', { name: '确定' })
  await open.click()
  await expect(page.getByRole('option', { name: '31日', selected: true })).toBeInViewport()
  await confirm.click()
  await expect(page.getByText('备注 加急 2024-01-31', { exact: true })).toBeVisible()

  await open.click()
  await page.getByRole('option', { name: '2月', exact: true }).click()
  await expect(page.getByRole('option', { name: '29日', selected: true })).toBeInViewport()
  await confirm.click()
  await expect(page.getByText('备注 加急 2024-02-29 已选日期')).toBeVisible()

  await page.clock.setFixedTime(new Date(2024, 2, 15))
  await open.click()
  await page.getByRole('option', { name: '3月', exact: true }).click()
  await expect(page.getByRole('option', { name: '15日', selected: true })).toBeInViewport()
  await page.getByRole('listbox', { name: '月' }).press('ArrowDown')
  await expect(page.getByRole('option', { name: '3月', selected: true })).toBeInViewport()
})

test('a discount of nothing is 0', async ({ page }) => {
  await page.getByRole('button', { name: '优惠' }).click()
  await expect(page.getByRole('textbox', { name: '优惠金额' })).toBeFocused()
  await page.keyboard.press('Backspace')
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('优惠 0', { exact: true })).toBeVisible()
})
