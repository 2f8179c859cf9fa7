/*
 * Drives the layout page of the gallery in a real browser and resizes the window to see when the
 * pane beside the list comes and goes.
 */
import { COMPUTER, expect, test } from '../../../../../tools/browserTest'

test('a window too narrow for the details forgets what was chosen', async ({ page }) => {
  await page.setViewportSize(COMPUTER)
  await page.goto('/#/gallery')
  await page.reload()
  await page.getByRole('button', { name: '布局' }).click()
  const emptyPane = page.getByText('请选择一项')
  await page.getByText('王府井百货').click()
  await expect(emptyPane).toBeHidden()
  await page.setViewportSize({ width: 700, height: 800 })
  await expect(page.getByText('王府井百货')).toHaveCount(1)
  // Widening again is the proof: had the choice merely been hidden, its detail would return in
  // place of the empty pane.
  await page.setViewportSize(COMPUTER)
  await expect(emptyPane).toBeVisible()
})

test('a window that was opened low shows both once it is enlarged', async ({ page }) => {
  // The width stays that of a computer, so the low height alone keeps the pane away.
  await page.setViewportSize({ ...COMPUTER, height: 500 })
  await page.goto('/#/gallery')
  await page.reload()
  await page.getByRole('button', { name: '布局' }).click()
  await expect(page.getByText('王府井百货')).toBeVisible()
  await expect(page.getByText('请选择一项')).toBeHidden()
  await page.setViewportSize(COMPUTER)
  await expect(page.getByText('请选择一项')).toBeVisible()
})
