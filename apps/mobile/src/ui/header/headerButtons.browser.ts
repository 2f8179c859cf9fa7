import { expect, test } from '../../../../../tools/browserTest'

test.beforeEach(async ({ page }) => {
  await page.goto('/#/gallery')
  await page.reload()
  await page.getByRole('button', { name: '页眉' }).click()
})

test('a button that is blocked offline still answers, also to a thumb that lands beside it', async ({
  page,
}) => {
  await page.getByRole('button', { name: '离线', exact: true }).click()
  const blocked = page.getByRole('button', { name: '加新品（离线不可用）' })
  await expect(blocked).toHaveAccessibleDescription('当前不可新建，点击查看原因')
  await blocked.click({ position: { x: 18, y: 37 }, force: true })
  await expect(page.getByText('点击了加新品')).toBeVisible()
})

test('the jump opens the past documents of the kind being entered', async ({ page }) => {
  await page.getByRole('button', { name: '历史记录' }).click()
  await expect(page.getByText('标签：purchase')).toBeVisible()
})
