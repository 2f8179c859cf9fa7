import { expect, test } from '../../../../../tools/browserTest'

test.beforeEach(async ({ page }) => {
  await page.goto('/#/gallery')
  await page.reload()
  await page.getByRole('button', { name: '列表' }).click()
})

test('ten thousand lines scroll without gaps', async ({ page }) => {
  const middle = { x: 60, y: 500 }
  await page.mouse.move(middle.x, middle.y)
  const seen = page.evaluate(watchRows, middle)
  for (let turn = 0; turn < 40; turn++) await page.mouse.wheel(0, 150)
  const { frames, blank, last } = await seen
  expect(frames).toBeGreaterThan(10)
  expect(blank).toBe(0)
  expect(last).toBeGreaterThan(50)
})

test('a new line far down comes into view, twice in a row', async ({ page }) => {
  await page.getByRole('button', { name: '新增' }).click()
  await expect(page.getByText('A10001')).toBeInViewport()
  await page.getByRole('button', { name: '新增' }).click()
  await expect(page.getByText('A10002')).toBeInViewport()
})
