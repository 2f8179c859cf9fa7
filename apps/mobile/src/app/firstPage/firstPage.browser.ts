import type { Page } from '@playwright/test'
import { COMPUTER, expect, PHONE, test } from '../../../../../tools/browserTest'

const openings = (page: Page, count: number) => page.getByText(`${count} 条打开记录`)

test('rows survive a reload', async ({ page }) => {
  for (const count of [1, 2, 3]) {
    await expect(openings(page, count)).toBeVisible()
    await page.reload()
  }
})

test('a second tab is told that the first has the database, and takes over once it is closed', async ({
  page,
  context,
}) => {
  await expect(openings(page, 1)).toBeVisible()
  const second = await context.newPage()
  await second.goto('/')
  await expect(second.getByText('另一个标签页正在使用数据')).toBeVisible()
  await page.close()
  await second.getByRole('button', { name: '重试' }).click()
  await expect(openings(second, 2)).toBeVisible()
})

test('a browser that keeps no files says so', async ({ page }) => {
  await page.addInitScript(() => {
    StorageManager.prototype.getDirectory = () =>
      Promise.reject(new DOMException('Not in a private window', 'SecurityError'))
  })
  await page.reload()
  await expect(page.getByText('此浏览器无法保存数据')).toBeVisible()
})

test('records are deleted only after a yes', async ({ page }) => {
  const clear = page.getByRole('button', { name: '清空记录' })
  await clear.click()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('alertdialog')).toBeHidden()
  await expect(openings(page, 1)).toBeVisible()
  await clear.click()
  await page.getByRole('button', { name: '清空', exact: true }).click()
  await expect(openings(page, 0)).toBeVisible()
})

test('the device offers what the application needs, and its network is followed', async ({
  page,
  context,
}) => {
  await expect(openings(page, 1)).toBeVisible()
  await expect(page.getByText('正常')).toHaveCount(3)
  await expect(page.getByText('已连接')).toBeVisible()
  await context.setOffline(true)
  await expect(page.getByText('未连接，可继续使用')).toBeVisible()
})

for (const size of [PHONE, COMPUTER]) {
  test(`nothing is wider than a window of ${size.width}`, async ({ page }) => {
    await page.setViewportSize(size)
    await expect(openings(page, 1)).toBeVisible()
    const contentWidth = await page.evaluate(() => document.documentElement.scrollWidth)
    expect(contentWidth).toBe(size.width)
  })
}
