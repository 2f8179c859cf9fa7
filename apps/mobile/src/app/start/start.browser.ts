import { COMPUTER, expect, PHONE, test } from '../../../../../tools/browserTest'

test('a second tab is told that the first has the data, and takes over once it is closed', async ({
  page,
  context,
}) => {
  await expect(page.getByText('密码登录')).toBeVisible()
  const second = await context.newPage()
  await second.goto('/')
  await expect(second.getByText('另一个标签页正在使用数据')).toBeVisible()
  await page.close()
  await second.getByRole('button', { name: '重试' }).click()
  await expect(second.getByText('密码登录')).toBeVisible()
})

test('a browser that keeps no files says so', async ({ page }) => {
  await page.addInitScript(() => {
    StorageManager.prototype.getDirectory = () =>
      Promise.reject(new DOMException('Not in a private window', 'SecurityError'))
  })
  await page.reload()
  await expect(page.getByText('此浏览器无法保存数据')).toBeVisible()
})

for (const size of [PHONE, COMPUTER]) {
  test(`nothing is wider than a window of ${size.width}`, async ({ page }) => {
    await page.setViewportSize(size)
    await expect(page.getByText('密码登录')).toBeVisible()
    const contentWidth = await page.evaluate(() => document.documentElement.scrollWidth)
    expect(contentWidth).toBe(size.width)
  })
}
