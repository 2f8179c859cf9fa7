/*
 * Tries the list of the gallery in a real browser, where wheel, focus and Tab act on elements that
 * are reused from row to row. The tests look for blank stretches, for a focus that outlives its
 * row, for the order of Tab and for new lines that stay out of sight.
 */
import { expect, test } from '../../../../../tools/browserTest'

test.beforeEach(async ({ page }) => {
  await page.goto('/#/gallery')
  // Going to an address that differs only after the # loads nothing; the reload does.
  await page.reload()
  await page.getByRole('button', { name: '列表' }).click()
})

test('ten thousand lines scroll without gaps', async ({ page }) => {
  // The wheel turns whatever lies under the mouse, so it must be over the list first.
  await page.mouse.move(60, 500)
  let gaps = 0
  for (let turn = 0; turn < 60; turn++) {
    // How soon the list has drawn ahead depends on the machine.
    await page.waitForFunction(isDrawnAhead)
    await page.mouse.wheel(0, 200)
    if (await page.evaluate(isBlankInNextFrame)) gaps += 1
  }
  expect(gaps).toBe(0)
  // After 12,000 pixels the first line must be out of the page, not merely out of sight.
  await expect(page.getByText('A00001')).toHaveCount(0)
})

test('what is typed after a line has scrolled away reaches no other product', async ({ page }) => {
  await page.getByLabel('A00003 数量').click()
  await page.mouse.move(60, 500)
  await page.mouse.wheel(0, 3000)
  await expect(page.getByLabel('A00040 数量')).toBeVisible()
  // ReusedRow blurs the field before its views show another product.
  await expect(page.locator('input:focus')).toHaveCount(0)
})

test('Tab goes from line to line also after scrolling', async ({ page }) => {
  await page.mouse.move(60, 500)
  for (let turn = 0; turn < 15; turn++) {
    await page.mouse.wheel(0, 200)
    // Called for the wait of one frame; the answer isn't used.
    await page.evaluate(isBlankInNextFrame)
  }
  // The focus itself makes ReusedRow sort the rows, before the first Tab.
  await page.getByLabel('A00040 数量').focus()
  for (const next of ['A00041', 'A00042', 'A00043']) {
    await page.keyboard.press('Tab')
    await expect(page.getByLabel(`${next} 数量`)).toBeFocused()
  }
})

test('a new line far down comes into view, twice in a row', async ({ page }) => {
  await page.getByRole('button', { name: '新增' }).click()
  await expect(page.getByText('A10001')).toBeInViewport()
  await page.getByRole('button', { name: '新增' }).click()
  await expect(page.getByText('A10002')).toBeInViewport()
})

function isDrawnAhead(): boolean {
  const fields = [...document.querySelectorAll('input')]
  return fields.some((field) => field.getBoundingClientRect().top > innerHeight + 100)
}

/** Two points, as one of them may lie between two rows. */
async function isBlankInNextFrame(): Promise<boolean> {
  await new Promise(requestAnimationFrame)
  const texts = [500, 512].map((top) => document.elementFromPoint(60, top)?.textContent ?? '')
  // In a gap the point meets a container, whose text is empty or that of many rows joined; a short
  // text belongs to a row.
  return !texts.some((text) => text.length > 0 && text.length < 60)
}
