/*
 * Drives the document list in a real browser, to prove that it keeps its place. Sales are written
 * straight into the page's storage, the list is scrolled far down, and the position of one card is
 * noted. That position must hold after a document was opened while new sales came in, and after a
 * change of tabs. At the end, the history opened from an expense form must leave the entered
 * amount alone.
 */
import type { Page } from '@playwright/test'
import { expect, test } from '../../../../../tools/browserTest'
import { openScreen, readUser, storeRows } from '../../app/browserTests/insidePage'
import { button, enterShop, field, openBusiness } from '../../app/browserTests/signInSteps'

const HOUR = 3_600_000

/** One sale an hour, the first of them now. */
async function addSales(page: Page, first: number, count: number): Promise<void> {
  // The rows need the user's own tenant and shop, so this works only after the shop was entered.
  const { id: createdBy, tenantId, shopId } = await readUser(page)
  // A negative first gives dates ahead of now: -3 with a count of 3 makes SO--3 to SO--1, three
  // hours to one hour in the future and so newer than SO-0.
  const sales = Array.from({ length: count }, (_, index) => ({
    id: crypto.randomUUID(),
    tenantId,
    shopId,
    createdBy,
    billNo: `SO-${first + index}`,
    billDate: Date.now() - (first + index) * HOUR,
    customerName: `客户${first + index}`,
    status: 'confirmed',
    isLatest: true,
    _status: 'synced',
  }))
  await storeRows(page, { sales_orders: sales })
}

async function findCardInSight(page: Page) {
  const cards = await page.getByTestId(/^document-center-row-sales/).evaluateAll((elements) =>
    elements.map((element) => ({
      id: element.getAttribute('data-testid') ?? '',
      top: element.getBoundingClientRect().top,
    })),
  )
  // A card whose top lies well within the window, so that a shift either way can be measured and
  // the click lands on it.
  const inSight = cards.find(({ top }) => top > 150 && top < 450)
  if (!inSight) throw new Error('No document is in sight')
  return inSight
}

test('who comes back from a document finds the list where it was, also when others sold meanwhile', async ({
  page,
}) => {
  await enterShop(page, await openBusiness(page))
  await addSales(page, 0, 160)
  await button(page, '单据').click()
  const cardOf = (number: number) => page.getByTestId(`document-center-row-sales-SO-${number}`)
  await expect(cardOf(0)).toBeVisible()
  await cardOf(0).hover()
  // Up to 21,000 pixels in all, with pauses in which the list can draw further rows.
  for (let turn = 0; turn < 14; turn++) {
    await page.mouse.wheel(0, 1500)
    await page.waitForTimeout(100)
  }
  // The list takes a moment to notice where it was left.
  await page.waitForTimeout(600)
  const before = await findCardInSight(page)
  const card = page.getByTestId(before.id)
  // Polls, since the list may still move after it appears. A card that isn't drawn counts as being
  // at 0, which can't pass, because the noted top is above 150.
  const hasKeptItsPlace = () =>
    expect
      .poll(async () => Math.abs(((await card.boundingBox())?.y ?? 0) - before.top))
      .toBeLessThan(4)

  await card.click()
  await expect(page.getByRole('heading', { name: '销售单详情' })).toBeVisible()
  // Three newer sales come in above the card, so returning to the old scroll offset alone would
  // show it in another place.
  await addSales(page, -3, 3)
  await page.goBack()
  await hasKeptItsPlace()

  await page.getByRole('tab', { name: '进货' }).click()
  await expect(page.getByText('暂无单据')).toBeVisible()
  await page.getByRole('tab', { name: '全部' }).click()
  await hasKeptItsPlace()

  // Past documents of one kind open on top, and what is being entered stays below.
  await openScreen(page, 'ExpenseCreate')
  await field(page, '支出金额').fill('25')
  await button(page, '历史记录').click()
  await expect(page.getByRole('tab', { name: '费用', selected: true })).toBeVisible()
  // The first step back leaves the history, the second tries to leave the form, which offers to
  // continue.
  await page.goBack()
  await page.goBack()
  await button(page, '继续填写').click()
  await expect(field(page, '支出金额')).toHaveValue('25')
})
