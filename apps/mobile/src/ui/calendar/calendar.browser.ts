import { expect, test } from '../../../../../tools/browserTest'
import { pretendToday } from '../../../../../tools/pretendToday'

test('one chooses days of one’s own, by hand or by arrow keys, and never one that is still to come', async ({
  page,
}) => {
  await pretendToday(page, new Date(2024, 2, 5, 12))
  await page.goto('/#/gallery')
  await page.reload()
  await page.getByRole('button', { name: '选择' }).click()
  await page.getByRole('tab', { name: '上月' }).click()
  await page.getByRole('tab', { name: '自定义' }).click()
  await expect(page.getByText('2024-02-01 00:00 到 2024-02-29 23:59')).toBeVisible()

  await page.getByRole('button', { name: /^开始日期/ }).click()
  await page.getByRole('button', { name: '下个月' }).click()
  await expect(page.getByRole('button', { name: '2024-03-06' })).toBeDisabled()
  await page.getByRole('button', { name: '2024-03-02' }).click()
  await page.keyboard.press('ArrowUp')
  await expect(page.getByRole('button', { name: '2024-02-24' })).toBeFocused()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('2024-02-24 00:00 到 2024-02-29 23:59')).toBeVisible()
})

test('today becomes another day at midnight, under whoever looks at it', async ({ page }) => {
  await pretendToday(page, new Date(2024, 1, 28, 23, 59, 50))
  await page.goto('/#/gallery')
  await page.reload()
  await page.getByRole('button', { name: '选择' }).click()
  await expect(page.getByText('2024-02-28 00:00 到 2024-02-28 23:59')).toBeVisible()
  await expect(page.getByText('2024-02-29 00:00 到 2024-02-29 23:59')).toBeVisible({
    timeout: 15_000,
  })
})
