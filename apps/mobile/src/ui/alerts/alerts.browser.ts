import { expect, test } from '../../../../../tools/browserTest'
import { find } from '../../app/browserTests/insidePage'

test.beforeEach(async ({ page }) => {
  await page.goto('/#/gallery')
  await page.reload()
  await page.getByRole('button', { name: '弹窗' }).click()
})

test('of many suppliers each can be chosen, and to choose none stays in sight', async ({
  page,
}) => {
  const open = page.getByRole('button', { name: '很多供应商' })
  const alert = page.getByRole('alertdialog', { name: '选择供应商' })
  await open.press('Enter')
  await expect(alert.getByRole('button').first()).toHaveText('白马服装城 A 座 1108 (默认)')
  await expect(alert.getByRole('button', { name: '取消' })).toBeInViewport()
  await alert.getByRole('button', { name: '杭州四季青 12 号档口' }).click()
  await expect(alert).toBeHidden()
  await expect(page.getByText('第 14 家')).toBeVisible()

  await open.press('Enter')
  await page.keyboard.press('Escape')
  await expect(page.getByText('没有选择')).toBeVisible()
  await expect(open).toBeFocused()
})

test('Enter, with which a scanner ends each code, answers nothing; a tap outside gives up', async ({
  page,
}) => {
  const alert = page.getByRole('alertdialog', { name: '删除商品？' })
  await page.getByRole('button', { name: '两个按钮' }).click()
  await expect(alert).toHaveAccessibleDescription(/^删除后/)
  await page.keyboard.type('6901234567892')
  await page.keyboard.press('Enter')
  await expect(alert).toBeVisible()
  await page.keyboard.press('Tab')
  await expect(alert.getByRole('button', { name: '取消' })).toBeFocused()
  await page.mouse.click(5, 5)
  await expect(alert).toBeHidden()
  await expect(page.getByText('取消', { exact: true })).toBeVisible()
})

test('a number is typed on below an alert that comes by itself, and over after any other', async ({
  page,
}) => {
  await page.getByRole('button', { name: '开单' }).click()
  const quantity = page.getByLabel('A1024 数量')
  const alert = page.getByRole('alertdialog', { name: '打印成功' })
  const alerts = await find<typeof import('../../platform/alert')>(page, 'showAlert')
  const finishPrinting = async () => {
    await alerts.evaluate(({ showAlert }) => void showAlert({ title: '打印成功' }))
    await expect(alert).toBeVisible()
  }
  await quantity.click()
  await finishPrinting()
  await alert.getByRole('button').click()
  await page.keyboard.type('12')
  await expect(quantity).toHaveValue('12')
  await finishPrinting()
  await page.keyboard.type('5')
  await alert.getByRole('button').click()
  await page.keyboard.type('0')
  await expect(quantity).toHaveValue('1250')
  await finishPrinting()
  await page.keyboard.press('Escape')
  await expect(alert).toBeHidden()
})
