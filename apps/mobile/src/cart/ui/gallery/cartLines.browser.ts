/*
 * Works the demo cart in a browser as a user would: typing prices and quantities, stepping,
 * switching packs, scrolling, deleting. Each test opens the gallery anew and finds its line by
 * product code, so the expected figures follow from the demo goods. Most of them turn on the
 * moment between typing into a field and leaving it.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, test } from '../../../../../../tools/browserTest'

// Going to an address that differs only in its hash does not load the page again, so the reload
// gives each test freshly filled carts.
test.beforeEach(async ({ page }) => {
  await page.goto('/#/gallery')
  await page.reload()
  await page.getByRole('button', { name: '购物车' }).click()
})

// Two pieces at 89 make ¥178, which '12.' leaves alone, while '12.5' makes ¥25 before the field is
// left. Leaving it with '1.2.3' brings back 89, the price from before the edit, not the 12.5 that
// counted in between.
test('a price counts as it is typed; half of one, or none, changes nothing', async ({ page }) => {
  const line = lineOf(page, 'A1024')
  const price = line.getByRole('textbox', { name: '单价' })
  await price.fill('12.')
  await expect(line.getByText('¥178')).toBeVisible()
  await price.fill('12.5')
  await expect(line.getByText('¥25', { exact: true })).toBeVisible()
  await price.fill('1.2.3')
  await price.blur()
  await expect(price).toHaveValue('89')

  // A look into the field of several prices leaves all of them.
  const coat = lineOf(page, 'C2201')
  const range = coat.getByRole('textbox', { name: '单价' })
  await range.focus()
  await expect(range).toHaveValue('')
  await range.blur()
  await expect(range).toHaveValue('250-268')
  await range.fill('200')
  await range.blur()
  // One price typed over the range holds for all four coats: 4 × 200.
  await expect(coat.getByText('¥800')).toBeVisible()
})

test('who types at once into the next field loses no digit, however busy the page is', async ({
  page,
}) => {
  const price = lineOf(page, 'A1024').getByRole('textbox', { name: '单价' })
  // The listener must stand before the field is focused, or the message could pass unheard. It
  // tells that the focus is in the field and the busy second has begun.
  const hasFocus = page.waitForEvent('console')
  const isBusy = price.evaluate((field) => {
    field.focus()
    console.log('focused')
    const end = performance.now() + 1_000
    while (performance.now() < end);
  })
  await hasFocus
  // The keys are sent while the loop still blocks the page. The result is 69 and not 8969: what is
  // typed replaces the old price.
  await Promise.all([isBusy, page.keyboard.type('69')])
  await expect(price).toHaveValue('69')
})

test('two quick taps step twice where the finger is, and go on from what was typed; an emptied field keeps it', async ({
  page,
}) => {
  const line = lineOf(page, '袜子 0618')
  const quantity = line.getByRole('textbox', { name: '数量' })
  const more = line.getByRole('button', { name: '增加数量' })
  await more.dblclick()
  // The line holds 24 pieces in packs of 12, so the field starts at 2 and two taps make 4.
  await expect(quantity).toHaveValue('4')
  await quantity.fill('7')
  await more.click()
  await expect(quantity).toHaveValue('8')
  await quantity.fill('')
  await quantity.blur()
  await expect(quantity).toHaveValue('8')
})

test('the document is written with the quantity that still stands in its field', async ({
  page,
}) => {
  await page.getByRole('radio', { name: '进货' }).click()
  const line = lineOf(page, 'A1024')
  const submit = page.getByRole('button', { name: '确认开单' })
  await submit.click()
  await expect(page.getByText(/^1241件/)).toBeVisible()
  await line.getByRole('textbox', { name: '进货数量' }).fill('30')
  // Without leaving the field, as a spoken command does.
  await submit.evaluate((button) => (button as HTMLElement).click())
  // The 2 pieces of A1024 became 30: 1241 - 2 + 30 = 1269.
  await expect(page.getByText(/^1269件/)).toBeVisible()
})

test('packs and pieces are two views of one line', async ({ page }) => {
  const line = lineOf(page, '袜子 0618')
  // A pack of 12 at 36 is 3 a piece, and 24 pieces at 3 make ¥72.
  await line.getByRole('textbox', { name: '单价' }).fill('36')
  await line.getByRole('button', { name: '按盒，点按改为按个' }).click()
  await expect(line.getByRole('textbox', { name: '数量' })).toHaveValue('24')
  await expect(line.getByRole('textbox', { name: '单价' })).toHaveValue('3')
  await expect(line.getByText('¥72')).toBeVisible()
})

test('a price that still stands in its field stays with its line when the list scrolls on', async ({
  page,
}) => {
  await page.getByRole('button', { name: '200 行' }).click()
  const price = (code: string) => lineOf(page, code).getByRole('textbox', { name: '单价' })
  await price('D1002').fill('77')
  // The list glides to where the line is edited, and the browser drops a turn of the wheel meanwhile.
  const isStill = async () => {
    const before = await price('D1002').boundingBox()
    await page.waitForTimeout(200)
    return (await price('D1002').boundingBox())?.y === before?.y
  }
  await expect.poll(isStill).toBe(true)
  await price('D1002').hover()
  // Far enough for D1055 to come into view, where the list may reuse the row views of the first
  // lines. The 77 must neither show up in another line nor be lost on the way back.
  await page.mouse.wheel(0, 7_000)
  await expect(price('D1055')).toHaveValue('89')
  await page.mouse.wheel(0, -7_000)
  await expect(price('D1002')).toHaveValue('77')
  await expect(price('D1003')).toHaveValue('89')
})

test('a line that is worked on stays in sight, also when others above it have gone', async ({
  page,
}) => {
  await page.getByRole('button', { name: '200 行' }).click()
  for (const code of ['D1000', 'D1001', 'D1002']) {
    await lineOf(page, code).getByRole('button', { name: '删除商品' }).click()
    await expect(lineOf(page, code)).toHaveCount(0)
  }
  await lineOf(page, 'D1006').getByRole('textbox', { name: '单价' }).click()
  const wayFromTop = async () => {
    const list = await page.getByRole('list').boundingBox()
    const line = await lineOf(page, 'D1006').boundingBox()
    return Math.round((line?.y ?? 0) - (list?.y ?? 0))
  }
  // With three lines gone, D1006 is the fourth. It has to come near the top of the list and, after
  // half a second more, still not have slid out above it.
  await expect.poll(wayFromTop).toBeLessThan(120)
  await page.waitForTimeout(500)
  expect(await wayFromTop()).toBeGreaterThan(0)
})

test('a line swept to the left can be deleted', async ({ page }) => {
  const line = lineOf(page, 'A1024')
  const box = await line.boundingBox()
  if (!box) throw new Error('the line is not drawn')
  const height = box.y + 12
  await page.mouse.move(box.x + 220, height)
  await page.mouse.down()
  // Moves 160 pixels to the left in eight steps of 20, so that the page sees a drag and not one
  // jump.
  await page.mouse.move(box.x + 60, height, { steps: 8 })
  await page.mouse.up()
  await line.getByText('删除', { exact: true }).click()
  await expect(line).toHaveCount(0)
})

/**
 * The code matches as a part of the line's text, and an action on more than one match fails, so a
 * code must single out one line.
 */
function lineOf(page: Page, productCode: string): Locator {
  return page.getByRole('listitem').filter({ hasText: productCode })
}
