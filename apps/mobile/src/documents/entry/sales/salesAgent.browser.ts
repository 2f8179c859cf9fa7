/*
 * Drives the sales screen in a real browser page by spoken sentences, held buttons and touches.
 * Each test opens a shop, speaks through the helpers and checks what the page shows, in two cases
 * also what reaches the server. Sentences build on each other within a test, because the assistant
 * goes on with the sale and the question that are open.
 */
import { expect, test } from '../../../../../../tools/browserTest'
import { choose, holdButton, say } from '../../../app/browserTests/assistantSteps'
import { leave } from '../../../app/browserTests/days/shopWork'
import { readSales } from '../../../app/browserTests/insidePage'
import { button, enterShop, openBusiness } from '../../../app/browserTests/signInSteps'
import { openShopWith } from '../../../app/browserTests/stockOnServer'
import { hearAlways } from '../../../voice/pretendSpeech'

test('a sentence fills the sale, asks where it is unclear, and leaves selling to the clerk', async ({
  page,
}) => {
  await openShopWith(page, 'A100')
  await button(page, '销售').click()

  await say(page, '销售助手', 'A100两件，每件便宜五块，备注写加急')
  // The phrase names none of the options, so the card has to stay open and say that it did not
  // understand. The touch that follows answers it and takes the hint away.
  await hearAlways(page, '就是这个')
  await holdButton(page, '口头回答')
  const unheard = page.getByText('没听清选哪一个')
  await expect(unheard).toBeVisible()
  await choose(page, 'A100')
  await expect(unheard).toBeHidden({ timeout: 1_000 })
  await expect(page.getByText('1款 · 2件')).toBeVisible()
  // The item sells at 99; five off each piece makes 94, and two of them 188.
  await expect(page.getByText('¥188').first()).toBeVisible()

  await say(page, '销售助手', '第一行改成五件')
  await expect(page.getByText('1款 · 5件')).toBeVisible()
  await say(page, '销售助手', '保存')
  const refusal = page.getByText('请您自己点保存')
  await expect(refusal).toBeVisible()
  // Reads the sales from the server's side: asked to save, the assistant has only pointed to the
  // button.
  expect(await readSales(page)).toEqual([])
  // It would cover what the next sentence asks.
  await say(page, '销售助手', '第一行改成六件')
  await expect(refusal).toBeHidden({ timeout: 1_000 })
  await expect(page.getByText('1款 · 6件')).toBeVisible()
})

test("money that is said with a regular's name is reckoned with her prices", async ({ page }) => {
  await openShopWith(page, 'A100')
  // The rows depend on their order. The first sells at 60, and the later ones reckon with that
  // price for the same customer: 3 × 60 = 180, less 100 owed is 80 paid, and half of it is 90. The
  // last starts from the other assistant without opening the sales screen.
  for (const [assistant, sentences, due, paid] of [
    ['销售助手', ['王芳A100一件60，付清'], '60', '60'],
    ['销售助手', ['王芳A100三件收170'], '170', '170'],
    ['销售助手', ['A100三件', '王芳的还欠100'], '180', '80'],
    ['语音开单', ['王芳A100三件付一半'], '180', '90'],
  ] as const) {
    const [goods, money] = sentences
    if (assistant === '销售助手') await button(page, '销售').click()
    await say(page, assistant, goods)
    await choose(page, '售价 ¥99')
    if (money) await say(page, '销售助手', money)
    await expect(page.getByTestId('sales-paid')).toHaveValue(paid)
    await expect(page.getByText('应收').locator('..')).toContainText(`¥${due}`)
    // With the sale, the server has the price that she paid.
    const pushed = page.waitForResponse(/sync\/push/)
    await button(page, '确认开单').click()
    await leave(page)
    await pushed
  }
})

test('what was agreed for three is due for no fewer, also while a quantity is being typed', async ({
  page,
}) => {
  await openShopWith(page, 'A100')
  await button(page, '销售').click()
  await say(page, '销售助手', 'A100三件')
  await choose(page, 'A100')
  await say(page, '销售助手', '一共250')
  const expectDue = (due: string) =>
    expect(page.getByText('应收').locator('..')).toContainText(`¥${due}`)
  await expectDue('250')
  const quantity = page.getByLabel('数量', { exact: true })
  await quantity.click()
  await quantity.press('1')
  await expectDue('99')
  await quantity.press('2')
  // Three pieces cost 297, so a total of 250 takes 47 off. Typing 1 leaves one piece at the full
  // 99, then 12 pieces give 1188 - 47 = 1141. After deleting the 2, adding goes through two pieces
  // at 198 back to three at 250.
  await expectDue('1141')
  await quantity.press('Backspace')
  await button(page, '增加数量').click()
  await expectDue('198')
  await button(page, '增加数量').click()
  await expectDue('250')
})

test('a line that is changed in words comes into sight', async ({ page }) => {
  await enterShop(page, await openBusiness(page))
  await button(page, '销售').click()
  // Six lines are enough to push the first one out of view, which is the precondition for the
  // check that changing it scrolls back.
  for (const code of ['K701', 'K702', 'K703', 'K704', 'K705', 'K706']) {
    await say(page, '销售助手', `${code}两件单价八十`)
    await expect(page.getByText(code, { exact: true })).toBeInViewport()
  }
  const firstLine = page.getByText('K701', { exact: true })
  await expect(firstLine).not.toBeInViewport()
  await say(page, '销售助手', '第一行改成五件')
  await expect(firstLine).toBeInViewport()
})

test('the assistant listens while its button is held', async ({ page }) => {
  await enterShop(page, await openBusiness(page))
  await hearAlways(page, 'K777两件单价八十')
  await button(page, '销售').click()
  await holdButton(page, '销售助手')
  await expect(page.getByText('1款 · 2件')).toBeVisible()
  await expect(page.getByText('¥160').first()).toBeVisible()
})

test('a question is answered by a touch, and aloud', async ({ page }) => {
  await enterShop(page, await openBusiness(page))
  await button(page, '销售').click()
  await say(page, '销售助手', 'K777两件单价八十')
  await say(page, '销售助手', '不对，三件')
  await choose(page, '改成三件')
  await expect(page.getByText('1款 · 3件')).toBeVisible()

  await say(page, '销售助手', '两件')
  // The bare number may mean two more or two in all, so a card asks. Adding to the three pieces
  // gives five.
  await expect(page.getByText('再加两件')).toBeVisible()
  await hearAlways(page, '再加')
  await holdButton(page, '口头回答')
  await expect(page.getByText('1款 · 5件')).toBeVisible()
})

test('what takes too long to understand can be given up', async ({ page }) => {
  await enterShop(page, await openBusiness(page))
  await button(page, '销售').click()
  // The handler neither fulfils nor continues the request, so it hangs until it is cancelled. It
  // applies once, which lets the next sentence through.
  await page.route('**/ai/chat', () => undefined, { times: 1 })
  await say(page, '销售助手', 'K777两件单价八十')
  await button(page, '取消').click()
  await say(page, '销售助手', 'K778两件单价八十')
  await expect(page.getByText('1款 · 2件')).toBeVisible()
  await expect(page.getByText('K777')).toHaveCount(0)
})
