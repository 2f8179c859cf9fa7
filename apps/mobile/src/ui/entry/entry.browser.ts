import type { Locator, Page } from '@playwright/test'
import { COMPUTER, expect, test } from '../../../../../tools/browserTest'

test.beforeEach(async ({ page }) => {
  await page.goto('/#/gallery')
  await page.reload()
  await page.getByRole('button', { name: '开单' }).click()
})

test('the bar that is being typed in rests on the keyboard, the others stay where they are', async ({
  page,
}) => {
  const KEYBOARD_TOP = 420
  const search = page.getByRole('textbox', { name: '搜索商品' })
  const remark = page.getByRole('textbox', { name: '单据备注' })
  await search.focus()
  await coverPage(page, KEYBOARD_TOP)
  await expect.poll(() => bottomOf(search)).toBeLessThan(KEYBOARD_TOP)
  expect(await bottomOf(search)).toBeGreaterThan(KEYBOARD_TOP - 20)
  expect(await bottomOf(remark)).toBeGreaterThan(KEYBOARD_TOP)

  await remark.focus()
  await expect.poll(() => bottomOf(remark)).toBeLessThan(KEYBOARD_TOP)
  await expect.poll(() => bottomOf(search)).toBeGreaterThan(KEYBOARD_TOP)
})

test('a strip lower than the footer, as with a keyboard at the device, moves no search bar down', async ({
  page,
}) => {
  const search = page.getByRole('textbox', { name: '搜索商品' })
  const before = await bottomOf(search)
  await search.focus()
  await coverPage(page, 700)
  await page.evaluate(() => new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn))))
  expect(await bottomOf(search)).toBe(before)
})

test('in a wide window the lines have its height, and the bars stand beside them', async ({
  page,
}) => {
  await page.setViewportSize(COMPUTER)
  const bars = COMPUTER.width - 440
  // They move there once the window has its size.
  const search = page.getByRole('textbox', { name: '搜索商品' })
  await expect.poll(() => left(search)).toBeGreaterThan(bars)
  expect(await left(page.getByText('A1024'))).toBeLessThan(bars)
  expect(await left(page.getByRole('button', { name: '确认开单' }))).toBeGreaterThan(bars)
})

test('in a window that is wider than the lines they stand in one column and scroll under a mouse beside it', async ({
  page,
}) => {
  const width = 1180
  await page.setViewportSize({ width, height: 800 })
  const line = page.getByText('A1024')
  await expect.poll(() => left(line)).toBeGreaterThan((width - 960) / 2)
  const top = (await line.boundingBox())?.y ?? 0
  await page.mouse.move(40, 400)
  await page.mouse.wheel(0, 100)
  await expect.poll(async () => (await line.boundingBox())?.y).toBeLessThan(top)
})

/** As a phone's browser does: it lays the keyboard over the page. */
async function coverPage(page: Page, keyboardTop: number): Promise<void> {
  await page.evaluate((height) => {
    Object.defineProperty(window.visualViewport, 'height', { value: height, configurable: true })
    window.visualViewport?.dispatchEvent(new Event('resize'))
  }, keyboardTop)
}

/** No number while the page is drawn anew. */
async function left(element: Locator): Promise<number> {
  return (await element.boundingBox())?.x ?? Number.NaN
}

async function bottomOf(element: Locator): Promise<number> {
  const box = await element.boundingBox()
  return box ? box.y + box.height : Number.NaN
}
