import { COMPUTER, expect, PHONE, test } from '../../../../../tools/browserTest'
import { keepDatabaseBusy, openInside } from '../insidePage'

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

test('a page that is reloaded while it works with its data opens again', async ({ page }) => {
  await openInside(page)
  await expect(page.getByText('密码登录')).toBeVisible()
  await keepDatabaseBusy(page)
  await page.reload()
  await expect(page.getByText('密码登录')).toBeVisible()
})

test('a first start that was broken off does not keep the next from opening', async ({
  browser,
  app,
}) => {
  const context = await browser.newContext({ baseURL: app.url })
  const page = await context.newPage()
  await page.goto('/health')
  await page.evaluate(async () => {
    const storage = await navigator.storage.getDirectory()
    const folder = await storage.getDirectoryHandle('expo-sqlite', { create: true })
    await folder.getFileHandle('first', { create: true })
  })
  await page.goto('/')
  await expect(page.getByText('密码登录')).toBeVisible()
  await context.close()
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
