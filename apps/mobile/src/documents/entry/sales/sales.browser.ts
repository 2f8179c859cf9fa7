/*
 * Plays a clerk at the sales counter in a real browser, from the first search to the finished
 * order. Most tests start from a shop that stocks A100 at ¥99 and work through the visible labels.
 * What they expect is read from the screen, from the sales in the page's own books and from the
 * server's answers to a push. Reloads in between show what is kept outside the memory of the page.
 */
import type { Page } from '@playwright/test'
import { expect, test } from '../../../../../../tools/browserTest'
import { choose, say } from '../../../app/browserTests/assistantSteps'
import { readSales } from '../../../app/browserTests/insidePage'
import { button, enterShop, type Member, openBusiness } from '../../../app/browserTests/signInSteps'
import { openShopWith } from '../../../app/browserTests/stockOnServer'

async function openCounter(page: Page): Promise<Member> {
  const owner = await openShopWith(page, 'A100')
  await button(page, '销售').click()
  return owner
}

const search = (page: Page) => page.getByPlaceholder('输入款号搜索...')
/**
 * Counts what this device has written, so it also answers while the network is off.
 */
const inTheBooks = async (page: Page) => (await readSales(page)).length

test('a sale is in the cart or in the books, never in both and never lost', async ({
  page,
  pageErrors,
}) => {
  await openCounter(page)
  await search(page).fill('A100')
  await page.getByText('售价 ¥99').click()
  await expect(page.getByText('1款 · 1件')).toBeVisible()

  await page.reload()
  await button(page, '销售').click()
  await expect(page.getByText('1款 · 1件')).toBeVisible()
  // As the impatient do.
  await button(page, '确认开单').dblclick()
  await expect(page.getByRole('dialog')).toContainText(/开单成功.*¥99.*单据号：SO-/)

  await page.reload()
  await button(page, '销售').click()
  await expect(page.getByText('还没有商品')).toBeVisible()
  // One sale after the double click: the second tap wrote nothing.
  expect(await inTheBooks(page)).toBe(1)

  await page.context().setOffline(true)
  await search(page).fill('A100')
  await page.getByText('售价 ¥99').click()
  await button(page, '确认开单').click()
  await button(page, '再来一单').click()
  // The sale is in the books before the server can have heard of it.
  expect(await inTheBooks(page)).toBe(2)
  // The wait has to begin before the network is back, or the push could be over before anybody
  // listens.
  const pushed = page.waitForResponse(/sync\/push/)
  await page.context().setOffline(false)
  expect(await (await pushed).json()).toMatchObject({ data: { conflicts: [] } })
  // The browser reports every request that found no network.
  pageErrors.length = 0
})

test('a parked sale comes back after a restart, and leaves the list with its order', async ({
  page,
}) => {
  // Listens from the moment it is called. It is therefore called before the tap that causes the
  // push, and awaited after it.
  const nextPush = async () => {
    const push = await page.waitForResponse(/sync\/push/)
    return (await push.json()).data.conflicts
  }
  await openCounter(page)
  await search(page).fill('A100')
  await page.getByText('售价 ¥99').click()
  await button(page, '取单').click()
  const parked = nextPush()
  await button(page, '挂起当前销售单').click()
  expect(await parked).toEqual([])
  await page.reload()
  await button(page, '销售').click()
  await button(page, '取单(1)').click()
  await page.getByText('散户 · 1款 · ¥99').click()
  const sold = nextPush()
  await button(page, '确认开单').click()
  await button(page, '再来一单').click()
  expect(await sold).toEqual([])
  // The button showed (1) while the sale was parked. Bringing it back into the cart leaves it on
  // the list; the finished order takes it off.
  await expect(button(page, '取单')).toBeVisible()
})

test('a new shop sells what it has not entered yet, and has it in the catalogue then', async ({
  page,
}) => {
  await enterShop(page, await openBusiness(page))
  await button(page, '销售').click()
  await button(page, '加新品').click()
  await page.getByRole('textbox', { name: '款号', exact: true }).fill('首件')
  await page.getByRole('textbox', { name: '售价', exact: true }).fill('128')
  await button(page, '保存并返回销售单').click()
  await button(page, '确认开单').click()
  // Nobody has chosen a printer yet.
  await button(page, '打印小票').click()
  await button(page, '打印机设置').click()
  await expect(button(page, '使用这台打印机')).toBeVisible()
  await button(page, '返回').click()
  await search(page).fill('首件')
  // No stock was entered for the new goods and one piece was sold, which leaves -1. That the
  // search finds them shows that the order put them into the catalogue.
  await expect(page.getByText('库存 -1')).toBeVisible()
})

test("a customer's request becomes a sale once, and the customer's debt", async ({ page }) => {
  const owner = await openCounter(page)
  const data = { phone: owner.phone }
  expect((await page.request.post('/trial-customer-order', { data })).ok()).toBe(true)
  const openRequests = async () => {
    await button(page, '取单').click()
    await page.getByText('客户下单', { exact: true }).click()
  }
  await openRequests()
  await page.getByText('王芳 · 1款 · ¥99').click()
  // Nothing was entered as paid, so the sale shows a debt.
  await expect(page.getByText('欠')).toBeVisible()
  await button(page, '确认开单').click()
  await button(page, '再来一单').click()
  await openRequests()
  // The request has left the list, so it can't be sold from there again, and the books hold
  // exactly one sale for it.
  await expect(page.getByText('没有客户下单')).toBeVisible()
  expect(await inTheBooks(page)).toBe(1)
})

/**
 * The name of the button ends with the current amount, as in 优惠 20, so only its beginning is
 * matched.
 */
const discountOn = (page: Page) => page.getByRole('button', { name: /^优惠/ })
async function giveDiscount(page: Page, yuan: string): Promise<void> {
  await discountOn(page).click()
  await page.getByRole('dialog').getByRole('textbox').fill(yuan)
  await page.keyboard.press('Enter')
}

test('what was paid comes back, and nothing of a sale reaches the next one', async ({ page }) => {
  await openCounter(page)
  const discount = discountOn(page)
  const give = (yuan: string) => giveDiscount(page, yuan)
  await search(page).fill('A100')
  await page.getByText('售价 ¥99').click()
  await give('20')
  await expect(page.getByText('¥79')).toBeVisible()
  // A scanner types, too, and the button of the discount has the focus.
  await page.keyboard.type('6901234567892')
  await page.keyboard.press('Enter')
  await expect(page.getByText('条码 6901234567892 没有读入')).toBeVisible()
  // The same digits typed into the dialog close it but are not taken as a discount: it stays at
  // 20.
  await give('6901234567892')
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(discount).toHaveAccessibleName('优惠 20')
  // With its only line gone the sale starts afresh, and the discount of 20 must not wait for the
  // next goods.
  await button(page, '删除商品').click()
  await expect(discount).toHaveAccessibleName('优惠 0')

  await search(page).fill('A100')
  await page.getByText('售价 ¥99').click()
  const price = page.getByRole('textbox', { name: '单价' })
  // The comma separates thousands: the amount due is 1288.
  await price.fill('1,288')
  await expect(page.getByText('应收').locator('..')).toContainText('¥1288')
  await price.fill('88')
  await give('20')
  await button(page, '确认开单').click()
  // 88 less the discount of 20. The return further down must offer these 68, not the price of 88.
  await expect(page.getByRole('dialog')).toContainText('散户 · 实收 ¥68')
  await button(page, '再来一单').click()
  await button(page, '历史记录').click()
  const [billNo = ''] = await readSales(page)
  await page.getByTestId(`document-center-row-sales-${billNo}`).click()
  await button(page, '退换货').click()
  await expect(page.getByText('应退').locator('..')).toContainText('¥68')
  await button(page, '确认提交').click()
  await expect(page.getByRole('dialog')).toContainText(/¥68.*实退金额/)
})

test('what was agreed for three holds again for three, and a discount that is typed for fewer, too', async ({
  page,
}) => {
  await openCounter(page)
  await say(page, '销售助手', 'A100三件')
  await choose(page, 'A100')
  await say(page, '销售助手', '一共250')
  const expectDue = (yuan: string) =>
    expect(page.getByText('应收').locator('..')).toContainText(`¥${yuan}`)
  // Three at ¥99 would be 297; the agreed total replaces that. With two pieces the plain price
  // counts again, 2 × 99 = 198.
  await expectDue('250')

  await button(page, '减少数量').click()
  await expectDue('198')
  await button(page, '取单').click()
  await button(page, '挂起当前销售单').click()
  await expect(page.getByText('还没有商品')).toBeVisible()
  await page.reload()
  await button(page, '销售').click()
  await button(page, '取单(1)').click()
  await page.getByText('散户 · 1款 · ¥198').click()
  await expectDue('198')
  // The agreement was parked along with the two pieces, so the third brings back 250 even after
  // the reload.
  await button(page, '增加数量').click()
  await expectDue('250')

  await page.getByRole('button', { name: /^选择客户/ }).click()
  await page.getByText('王芳').last().click()
  await button(page, '减少数量').click()
  await page.getByTestId('sales-paid').fill('100')
  await button(page, '增加数量').click()
  // Neither another customer nor an amount paid while there were two pieces undoes the agreement.
  await expectDue('250')

  await giveDiscount(page, '20')
  await button(page, '减少数量').click()
  // The discount was typed while there were three pieces and still counts for two: 198 - 20 = 178.
  await expectDue('178')
})

test('what was paid outlives the slips of a clerk', async ({ page }) => {
  await openCounter(page)
  // Within this test the name hides the imported step of the assistant: here it picks a customer.
  const choose = async (name: string) => {
    await page.getByRole('button', { name: /^选择客户/ }).click()
    await page.getByText(name).last().click()
  }
  const add = async () => {
    await search(page).fill('A100')
    await page.getByText('售价 ¥99').click()
  }
  const paid = page.getByTestId('sales-paid')
  await choose('王芳')
  await add()
  await paid.fill('50')
  await choose('散户')
  // The field is hidden for 散户, but its amount is kept for when the customer is chosen again.
  await expect(paid).toBeHidden()
  await choose('王芳')
  await expect(paid).toHaveValue('50')
  await button(page, '删除商品').click()
  await add()
  await expect(page.getByText('1款 · 1件')).toBeVisible()
  await page.reload()
  await button(page, '销售').click()
  await expect(paid).toHaveValue('50')
  // 99 - 50: the payment has outlived the change of customer, the deleted line and the reload.
  await expect(page.getByText('欠', { exact: true }).locator('..')).toContainText('¥49')
  await button(page, '确认开单').click()
  await expect(page.getByRole('dialog')).toContainText('王芳 · 实收 ¥50（微信） · 欠 ¥49')
})

test('what a customer has paid in advance covers what her sales leave open', async ({ page }) => {
  await openShopWith(page, 'A100')
  await button(page, '客户').click()
  await page.getByRole('button', { name: /王芳/ }).click()
  await page.getByRole('tab', { name: /^看钱/ }).click()
  await button(page, '收款').click()
  await page.getByTestId('settlement-amount').fill('150')
  await button(page, '确认收款').click()
  await button(page, '完成').click()
  await page.reload()
  await button(page, '销售').click()
  // The 150 paid in advance are used up in order, so the rounds depend on each other. The first
  // sale takes 99 and leaves 51; the second takes these 51 and leaves 48 to pay; the third finds
  // nothing and is owed in full.
  for (const [word, yuan, settled, pays] of [
    ['冲减账款', '¥99', '实收 ¥0 · 冲减账款 ¥99', false],
    ['欠', '¥48', '实收 ¥48（微信） · 冲减账款 ¥51', true],
    ['欠', '¥99', '实收 ¥0 · 欠 ¥99', false],
  ] as const) {
    // This also shows that the sale before has let go of its customer: the counter is back at 散户.
    await page.getByText('散户').click()
    await page.getByText('王芳').last().click()
    await search(page).fill('A100')
    await page.getByText('售价 ¥99').click()
    await expect(page.getByText(word, { exact: true }).locator('..')).toContainText(yuan)
    if (pays) await button(page, '实收全额').click()
    await button(page, '确认开单').click()
    // The bill number has to follow directly, so a further part, such as a debt after 冲减账款 ¥99,
    // would fail here.
    await expect(page.getByRole('dialog')).toContainText(`王芳 · ${settled}单据号`)
    await button(page, '再来一单').click()
  }
})

test('the buttons beside the total stay under the finger while a field takes a lower figure', async ({
  page,
}) => {
  await openCounter(page)
  await page.getByText('散户').click()
  await page.getByText('王芳').click()
  await search(page).fill('A100')
  await page.getByText('售价 ¥99').click()
  const paid = page.getByTestId('sales-paid')
  // Both rounds end at 25: first one piece whose price falls from 59 to 25, then two pieces at 25
  // of which one is left.
  for (const [name, before, lower, yuan] of [
    ['单价', '59', '25', '25'],
    ['数量', '2', '1', '25'],
  ] as const) {
    const figure = page.getByRole('textbox', { name })
    await figure.fill(before)
    // Emptied in each round: the 25 of the first would otherwise pass for the result of the
    // second.
    await paid.fill('')
    await figure.fill(lower)
    await expect(page.getByText('应收').locator('..')).toContainText(`¥${yuan}`)
    // The press takes the focus from the field and the release comes 80 ms later. If leaving the
    // field moved the button in between, the release would miss it and there would be no click.
    await button(page, '实收全额').click({ delay: 80 })
    await expect(paid).toHaveValue(yuan)
  }
  // It is refused, and nothing of that moves what lies beside the total.
  await paid.fill('')
  await page.getByRole('textbox', { name: '数量' }).fill('0')
  await button(page, '挂单').click({ delay: 80 })
  await expect(button(page, '挂起当前销售单')).toBeVisible()
})
