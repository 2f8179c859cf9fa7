/*
 * Works the panel in which a line is split into colours and sizes: adding them, filling cells and
 * whole columns, switching packs, renaming, counting stock. The tests open the panel first and
 * then follow a typed value from its cell or heading to the amount, total or difference shown.
 * Several leave the value in its field on purpose, to see that it still counts and for the right
 * colour.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, test } from '../../../../../../tools/browserTest'
import { typeIntoHeading } from '../../../app/browserTests/typeIntoHeading'

// The reload starts the app anew, so that no cell filled by one test is met by the next.
test.beforeEach(async ({ page }) => {
  await page.goto('/#/gallery')
  await page.reload()
  await page.getByRole('button', { name: '购物车' }).click()
})

test('a line without colours counts them once some are chosen, and keeps both counts', async ({
  page,
}) => {
  const line = lineOf(page, 'A1024')
  await openPanel(line)
  // The panel starts with no cells, so the amount is ¥0 although the line had two pieces.
  await expect(line.getByText('¥0', { exact: true })).toBeVisible()

  // Leaving the choice without an answer changes nothing, and the button works again.
  await line.getByRole('button', { name: '添加颜色' }).click()
  // Going back unmounts the picker, which then answers null.
  await page.getByRole('button', { name: '返回' }).click()
  await choose(page, line, '颜色', '红')
  await choose(page, line, '尺码', 'S')
  await line.getByRole('textbox', { name: '红·S·数量' }).fill('3')
  await line.getByRole('textbox', { name: '红·S·数量' }).press('Enter')
  // Three pieces at 89. Closing the panel brings back the earlier two at ¥178 and opening it the
  // three again, so neither count overwrites the other.
  await expect(line.getByText('¥267')).toBeVisible()
  const toggle = line.getByRole('button', { name: '细化' })
  await toggle.click()
  await expect(line.getByText('¥178')).toBeVisible()
  await toggle.click()
  await expect(line.getByText('¥267')).toBeVisible()
})

test('a heading fills its column for the chosen colour, and half a price fills nothing', async ({
  page,
}) => {
  const line = lineOf(page, 'C2201')
  await openPanel(line)
  const heading = line.getByRole('button', { name: '批量填写售价' })
  const fill = async (text: string) => {
    await typeIntoHeading(heading, text)
    await page.keyboard.press('Enter')
    // The heading can be found as a button again only once its field has closed, so the next fill
    // waits for that.
    await expect(heading).toBeVisible()
  }
  await fill('25')
  await expect(line.getByRole('textbox', { name: '黑·M·售价' })).toHaveValue('25')
  await expect(line.getByRole('textbox', { name: '黑·L·售价' })).toHaveValue('25')
  // '1e3' would be a number to JavaScript, but it does not count as a price here, and the cells
  // keep 25.
  await fill('1e3')
  await expect(line.getByRole('textbox', { name: '黑·M·售价' })).toHaveValue('25')

  // What stands in a heading belongs to the colour for which it was typed.
  await typeIntoHeading(heading, '30')
  await line.getByRole('radio', { name: '驼' }).click()
  // The 30 was typed while black was chosen. Changing the colour hands it to the black cells, and
  // 驼 keeps its own 250.
  await expect(line.getByRole('textbox', { name: '驼·M·售价' })).toHaveValue('250')
  await line.getByRole('radio', { name: '黑' }).click()
  await expect(line.getByRole('textbox', { name: '黑·L·售价' })).toHaveValue('30')

  const price = line.getByRole('textbox', { name: '黑·M·售价' })
  await price.fill('1.2.3')
  await price.blur()
  await expect(price).toHaveValue('30')
  await price.fill('')
  await price.blur()
  // Neither an unreadable price nor an empty field changes the cell on leaving it.
  await expect(price).toHaveValue('30')
})

test('the document is written with what still stands in a cell; steps go on from it', async ({
  page,
}) => {
  const line = lineOf(page, 'C2201')
  await openPanel(line)
  const quantity = line.getByRole('textbox', { name: '黑·M·数量' })
  await quantity.fill('7')
  await line.getByRole('button', { name: '增加黑·M·数量' }).dblclick()
  // The steps go on from the typed 7 and not from the 2 of before: two taps make 9, and one more
  // for every size makes 10.
  await expect(quantity).toHaveValue('9')
  await line.getByRole('button', { name: '每个尺码加一' }).click()
  await expect(quantity).toHaveValue('10')
  const submit = page.getByRole('button', { name: '确认开单' })
  await submit.click()
  // parseInt stops at the first character that is no digit, so only the pieces are read and the
  // amount is left out.
  const written = Number.parseInt((await page.getByText(/^\d+件 ¥/).textContent()) ?? '', 10)
  await quantity.fill('20')
  // Without leaving the field, as a spoken command does.
  await submit.evaluate((button) => (button as HTMLElement).click())
  // The cell went from 10 to 20, so the document has ten pieces more.
  await expect(page.getByText(`${written + 10}件`)).toBeVisible()
})

test('Enter leads from size to size, and the line counts every key', async ({ page }) => {
  const line = lineOf(page, 'C2201')
  await openPanel(line)
  await line.getByRole('textbox', { name: '黑·M·数量' }).click()
  await page.keyboard.type('7')
  await page.keyboard.press('Enter')
  await expect(line.getByRole('textbox', { name: '黑·L·数量' })).toBeFocused()
  await page.keyboard.type('5')
  // Black has 7 and 5, and 驼 adds its 1. The 5 counts although its field has not been left.
  await expect(line.getByText('13', { exact: true })).toBeVisible()
})

test('the cells of a line in packs are filled in packs', async ({ page }) => {
  const line = lineOf(page, 'S3050')
  await openPanel(line)
  await line.getByRole('button', { name: '按个，点按改为按包' }).click()
  // Five pieces in packs of five are one pack.
  await expect(line.getByRole('textbox', { name: '白·S·数量' })).toHaveValue('1')
  for (const [heading, typed] of [
    ['售价（/包）', '500'],
    ['数量（包）', '2'],
  ] as const) {
    await typeIntoHeading(line.getByRole('button', { name: `批量填写${heading}` }), typed)
    await page.keyboard.press('Enter')
  }
  // Two sizes of 2 packs at 500 each make ¥2000. By the piece, the same cells read 10 pieces at
  // 100.
  await expect(line.getByText('¥2000')).toBeVisible()
  await line.getByRole('button', { name: '按包，点按改为按个' }).click()
  await expect(line.getByRole('textbox', { name: '白·M·数量' })).toHaveValue('10')
  await expect(line.getByRole('textbox', { name: '白·M·售价' })).toHaveValue('100')
})

test('a colour with quantities asks before it goes', async ({ page }) => {
  const line = lineOf(page, 'C2201')
  await openPanel(line)
  await line.getByRole('button', { name: '删除颜色' }).click()
  // Black holds three pieces, so the button only asks, and cancelling keeps the colour.
  await page.getByRole('button', { name: '取消' }).press('Enter')
  await expect(line.getByRole('radio', { name: '黑' })).toBeVisible()
  await line.getByRole('button', { name: '重命名颜色' }).click()
  // 驼 is already a colour of this line, so the name is refused while it is being typed; a name of
  // its own can be saved.
  await page.getByRole('textbox', { name: '名称' }).fill('驼')
  await expect(page.getByText('已有同名的颜色')).toBeVisible()
  await page.getByRole('textbox', { name: '名称' }).fill('墨黑')
  await page.getByRole('button', { name: '保存' }).click()
  await expect(line.getByRole('radio', { name: '墨黑' })).toBeVisible()
})

test('a count shows at once how it differs from the books, to those who may see them', async ({
  page,
}) => {
  await page.getByRole('radio', { name: '盘点' }).click()
  const line = lineOf(page, 'C2201')
  await openPanel(line)
  await line.getByRole('textbox', { name: '黑·M·实际' }).fill('9')
  await line.getByRole('textbox', { name: '黑·L·实际' }).focus()
  // The books hold 6 of black M, and 9 were counted. For A1024 it is 15 against 12.
  await expect(line.getByText('+3', { exact: true })).toBeVisible()
  const shirt = lineOf(page, 'A1024')
  await shirt.getByRole('textbox', { name: '实际' }).fill('15')
  await expect(shirt.getByText('+3', { exact: true })).toBeVisible()
  await page.getByTestId('gallery-situation').getByRole('button', { name: '权限' }).click()
  await expect(line.getByText('****')).toHaveCount(6)
  // The difference has to go along with the stock figure: from 15 counted and +3 anyone could work
  // out the 12.
  await expect(shirt.getByText(/12|\+3/)).toHaveCount(0)
})

/**
 * Some lines start with their panel open, as C2201 does, and a click would close it. So it clicks
 * only where the toggle says it is closed.
 */
async function openPanel(line: Locator): Promise<void> {
  const toggle = line.getByRole('button', { name: '细化' })
  if ((await toggle.getAttribute('aria-expanded')) === 'false') await toggle.click()
}

/**
 * Goes to the picker and back to the cart. The name matches as a part of the label: 'S' finds one
 * size, but 'L' would find XL as well, and the click would fail.
 */
async function choose(page: Page, line: Locator, axis: string, name: string): Promise<void> {
  await line.getByRole('button', { name: `添加${axis}` }).click()
  await page.getByRole('checkbox', { name }).click()
  await page.getByRole('button', { name: '确定' }).click()
}

function lineOf(page: Page, productCode: string): Locator {
  return page.getByRole('listitem').filter({ hasText: productCode })
}
