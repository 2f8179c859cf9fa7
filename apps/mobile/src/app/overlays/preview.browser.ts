/*
 * Opens three coloured pictures in a real browser and goes through them by button and by key, then
 * closes the preview with Escape and expects the sign-in button again. At the last picture the
 * button for the next one must be gone.
 */
import { expect, test } from '../../../../../tools/browserTest'
import { openPreview } from '../browserTests/insidePage'
import { button } from '../browserTests/signInSteps'

test('who has no finger to swipe with sees every picture too', async ({ page }) => {
  await expect(button(page, '登录')).toBeVisible()
  await openPreview(page, ['red', 'blue', 'green'].map(pictureOf))
  const shown = (color: string) => page.locator(`img[src="${pictureOf(color)}"]`)
  await expect(shown('red')).toBeInViewport()
  await button(page, '下一张').click()
  await expect(shown('blue')).toBeInViewport()
  await page.keyboard.press('ArrowRight')
  await expect(shown('green')).toBeInViewport()
  await expect(button(page, '下一张')).toBeHidden()
  await page.keyboard.press('Escape')
  await expect(button(page, '登录')).toBeInViewport()
})

function pictureOf(color: string): string {
  // Encoding turns the double quotes into %22, so the address fits inside the quoted selector
  // above.
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><rect width="9" height="9" fill="${color}"/></svg>`
  return `data:image/svg+xml,${encodeURIComponent(picture)}`
}
