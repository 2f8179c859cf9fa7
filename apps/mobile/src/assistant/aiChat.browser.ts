/*
 * Walks one page through the assistant: an owner and a clerk each record a sale, then the clerk
 * asks by tapping a suggestion and by typing. The first two questions are not intercepted, while
 * later answers are scripted so that cards have known content. The steps build on each other: the
 * count of two answers holds because exactly two questions came before it.
 */
import { AI_STREAM_HEADER, AI_STREAM_PROTOCOL_VERSION } from '@corvane/shared/ai'
import { parseSystemRole } from '@corvane/shared/records'
import type { Page } from '@playwright/test'
import { expect, test } from '../../../../tools/browserTest'
import { callerOf, makeSale, pushOf } from '../../../server/src/sync/testRows'
import { openScreen } from '../app/browserTests/insidePage'
import {
  enterShop,
  joinBusiness,
  type Member,
  newPhone,
  openBusiness,
} from '../app/browserTests/signInSteps'

/**
 * Dates the sale now, so that a question about today finds it.
 */
async function sellToday({ user, ask }: Member, billNo: string, total: number): Promise<void> {
  const sale = makeSale(callerOf(user), { billNo, total, at: Date.now() })
  await ask('POST', 'sync/push', pushOf(sale))
}

/** As a language model answers that first has to ask. */
async function answerWith(page: Page, ...events: readonly object[]): Promise<void> {
  // One JSON object a line with a done event last, as the client splits the answer at newlines.
  const lines = [...events, { type: 'done' }].map((event) => `${JSON.stringify(event)}\n`)
  const headers = { [AI_STREAM_HEADER]: AI_STREAM_PROTOCOL_VERSION }
  const answer = { headers, contentType: 'application/x-ndjson', body: lines.join('') }
  await page.route('**/ai/chat', (route) => route.fulfill(answer), { times: 1 })
}

test('the assistant answers what it offers to answer, with what the asker may see', async ({
  page,
}) => {
  const owner = await openBusiness(page)
  // The role covers sales and the assistant but names no permission for purchase prices; the
  // refusal expected further down rests on that.
  const role = await owner.ask('POST', 'system/roles', {
    name: '导购',
    permissions: ['sales.view', 'sales.create', 'reports.sales.view', 'assistant.use'],
  })
  const roleId = parseSystemRole({ success: true, data: role }).id
  const phone = newPhone()
  const shopRoles = [{ shopId: owner.user.shopId, roleId, isDefault: true }]
  await owner.ask('POST', 'system/staff', { phone, name: '小美', shopRoles })
  const clerk = await joinBusiness(page, phone, 'login')
  await sellToday(owner, 'SO-1', 700)
  await sellToday(clerk, 'SO-2', 88)

  await enterShop(page, clerk)
  await openScreen(page, 'AiChat')
  await page.getByText('今天卖了多少？').click()
  const answers = page.getByTestId('analytics-chat-message-assistant')
  // The sales were 700 and 88, and the clerk is shown 88. A sum of ¥788 would not match, since the
  // sign has to stand right before 88.
  await expect(answers).toContainText('净销售额¥88')
  const question = page.getByPlaceholder('问问经营情况')
  await question.fill('本月的进价是多少')
  await question.press('Enter')
  await expect(answers.last()).toContainText('不在您的权限内')

  // Who comes back finds the conversation.
  await page.goBack()
  // The answers must first be gone, or the count of two below would not show that they were
  // brought back.
  await expect(answers).toHaveCount(0)
  await openScreen(page, 'AiChat')
  await expect(answers).toHaveCount(2)

  const items = [
    { id: 'a', label: '王芳批发' },
    { id: 'b', label: '王芳零售' },
  ]
  const payload = { mode: 'select', items }
  const card = { kind: 'card', cardType: 'decision', cardId: 'which', title: '哪一位？', payload }
  // The route has to stand before the question is sent. It serves one request, so the reply to the
  // choice gets a route of its own.
  await answerWith(page, { type: 'card', card: { ...card, interactionMode: 'blocking' } })
  await question.fill('王芳买了多少')
  await question.press('Enter')
  const choice = page.getByText('王芳零售')
  await expect(choice).toBeVisible()
  await answerWith(page, { type: 'text', delta: '买了3件' })
  await choice.click()
  await expect(answers.last()).toContainText('买了3件')
  await expect(page.getByText('王芳批发')).toHaveCount(0)

  const columns = [{ key: 'place', label: '名次' }]
  // Thirty rows make a long answer; a chat that jumped to its end could leave the first row out of
  // view.
  const rows = Array.from({ length: 30 }, (_, index) => ({ place: `第${index + 1}名` }))
  const list = { ...card, cardType: 'list', cardId: 'best', title: '畅销款' }
  const shown = { interactionMode: 'non_blocking', payload: { variant: 'rows', columns, rows } }
  await answerWith(page, { type: 'card', card: { ...list, ...shown } })
  await question.fill('畅销款')
  await question.press('Enter')
  await expect(page.getByText('第1名', { exact: true })).toBeInViewport()
})
