import { expect, test } from '../../../../../tools/browserTest'
import { pretendToday } from '../../../../../tools/pretendToday'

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

  await pretendToday(page, new Date(2024, 2, 15))
  await open.click()
  await page.getByRole('option', { name: '3月', exact: true }).click()
  await expect(page.getByRole('option', { name: '15日', selected: true })).toBeInViewport()
  await page.getByRole('listbox', { name: '月' }).press('ArrowDown')
  await expect(page.getByRole('option', { name: '3月', selected: true })).toBeInViewport()
})

test('a discount of nothing is 0, and one that is given up changes nothing', async ({ page }) => {
  const open = page.getByRole('button', { name: '优惠' })
  const amount = page.getByRole('textbox', { name: '优惠金额' })
  await open.click()
  await amount.fill('99')
  await amount.press('Escape')
  await expect(amount).toBeHidden()
  await expect(page.getByText('优惠 12.5', { exact: true })).toBeVisible()

  await open.click()
  await expect(amount).toBeFocused()
  await page.keyboard.press('Backspace')
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('优惠 0', { exact: true })).toBeVisible()
})

test("the buttons stay above the keyboard that a phone's browser lays over the page", async ({
  page,
}) => {
  const KEYBOARD_TOP = 400
  await page.getByRole('button', { name: '优惠' }).click()
  await page.evaluate((height) => {
    Object.defineProperty(window.visualViewport, 'height', { value: height })
    window.visualViewport?.dispatchEvent(new Event('resize'))
  }, KEYBOARD_TOP)
  const bottomOf = async (name: string) => {
    const box = await page.getByRole('button', { name, exact: true }).boundingBox()
    return box ? box.y + box.height : Number.NaN
  }
  await expect.poll(() => bottomOf('确定')).toBeLessThan(KEYBOARD_TOP)
  await expect(page.getByRole('textbox', { name: '优惠金额' })).toBeInViewport()
})

test('a dialog of 500 customers draws only those in sight, below a search field that stays', async ({
  page,
}) => {
  await page.getByRole('button', { name: '500 位客户' }).click()
  const dialog = page.getByRole('dialog', { name: '选择客户' })
  const search = dialog.getByRole('textbox')
  await expect(dialog.getByText('客户 1', { exact: true })).toBeVisible()
  expect(await dialog.getByText(/^客户 \d+$/).count()).toBeLessThan(60)
  await dialog.hover()
  for (let turn = 0; turn < 30; turn++) await page.mouse.wheel(0, 400)
  await expect(dialog.getByText('客户 1', { exact: true })).toHaveCount(0)
  await expect(search).toBeInViewport()
  await search.fill('499')
  await expect(dialog.getByText('客户 499')).toBeInViewport()
})
