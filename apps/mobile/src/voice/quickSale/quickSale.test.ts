/*
 * Runs QuickSale against an assistant that gives prepared answers, one for each request, and keeps
 * the bodies it was asked with. The tests call hear, answer and drop as the screen would, then
 * look at the view, the requests and whether a sale was opened.
 */
import type { AiChatBody, AssistantEvent } from '@corvane/shared/ai'
import { registerVoicePurposes } from '@corvane/shared/recognition'
import { beforeAll, expect, it, vi } from 'vitest'
import { buildResolveReply } from '../../agent/decision/replies'
import { QuickSale } from './quickSale'

beforeAll(registerVoicePurposes)

const CARD = {
  kind: 'card',
  cardType: 'decision',
  cardId: 'resolver_sales_productLines',
  title: '找到多个相似商品，请选择',
  interactionMode: 'blocking',
  payload: {},
} as const
const OPENED: AssistantEvent = {
  type: 'navigate',
  action: {
    kind: 'navigate',
    screen: 'Sales',
    params: { initialItems: [{ productBusinessId: 'p1', quantity: 2 }], initialCustomerId: 'c1' },
  },
}

function openHome(...answers: AssistantEvent[]) {
  const asked: AiChatBody[] = []
  const openSale = vi.fn()
  const sale = new QuickSale({
    ask: async function* (body) {
      asked.push(body)
      // Once the answers are used up the stream ends without an event, which QuickSale reports as
      // a failure.
      const answer = answers.shift()
      if (answer) yield answer
    },
    newId: () => 'talk',
    readAsrEvent: () => undefined,
    openSale,
  })
  return { sale, asked, openSale, view: () => sale.view.getState() }
}

it('opens the sale with what was said, once it is clear which goods were meant', async () => {
  const { sale, asked, openSale, view } = openHome({ type: 'card', card: CARD }, OPENED)
  await sale.hear('王五 T1003 两件')
  expect(view()).toMatchObject({ isThinking: false, card: CARD })
  await sale.answer(buildResolveReply(CARD.cardId, [], {}))
  // The assistant gets the whole talk again with the reply: the same conversation, the first
  // sentence and then the turn for the card.
  expect(asked[1]).toMatchObject({
    target: 'sales',
    conversationId: 'talk',
    messages: [{ turn: { text: '王五 T1003 两件' } }, { turn: { cardId: CARD.cardId } }],
  })
  expect(openSale).toHaveBeenCalledWith(
    expect.objectContaining({ source: 'ai', items: [{ productBusinessId: 'p1', quantity: 2 }] }),
  )
  expect(view()).toEqual({ isThinking: false })
})

it('says that nothing was found where a card would offer nothing', async () => {
  // No item here has the status 'multiple', so there is nothing to choose from, and the title of
  // the card becomes the notice.
  const item = { itemId: 'l1', keyword: '2001', quantity: 2, status: 'not_found' }
  const payload = { mode: 'resolve', items: [item] }
  const title = '没找到这件商品，请重新说一次'
  const { sale, view } = openHome({ type: 'card', card: { ...CARD, title, payload } })
  await sale.hear('2001两件')
  expect(view()).toEqual({ isThinking: false, notice: { message: title } })
})

it('ignores a sigh, and says so when nobody answers', async () => {
  const { sale, asked, view } = openHome()
  // Nothing is left of this after normalisation, so no request goes out; the next sentence does go
  // out and meets an assistant without answers.
  await sale.hear('嗯……')
  expect(asked).toEqual([])
  await sale.hear('T1003两件')
  expect(view().notice?.message).toBe('语音助手暂时连不上，请稍后再试')
})

it('opens nothing after its card or its screen was closed', async () => {
  const { sale, openSale, view } = openHome(OPENED)
  // Not awaited yet: the request is already under way when drop aborts it, so the answer that
  // follows finds its signal aborted and is thrown away.
  const heard = sale.hear('T1003两件')
  sale.drop()
  await heard
  expect(openSale).not.toHaveBeenCalled()
  expect(view()).toEqual({ isThinking: false })
})
