/*
 * Runs a real session against a storage and an assistant made of plain variables. A test sets the
 * events the next answer consists of, asks, and then looks at the state, at what was saved and at
 * the bodies that were sent. The clock is a variable too, since the time between messages decides
 * how much of the conversation goes along. Everything is reset and loaded anew before each test.
 */
import type { AiChatBody, AssistantEvent } from '@corvane/shared/ai'
import { beforeEach, expect, test } from 'vitest'
import { buildSelectReply } from '../agent/decision/replies'
import { type AnalyticsStateMessage, selectActiveBlockingCard } from './chatState'
import { type AnalyticsSession, createAnalyticsSession } from './session'

const card = {
  kind: 'card',
  cardType: 'metrics',
  cardId: 'c',
  title: ' 今天 ',
  interactionMode: 'non_blocking',
  payload: {},
} as const

let events: readonly AssistantEvent[]
let saved: AnalyticsStateMessage[]
let asked: AiChatBody[]
let disk: 'full' | 'well'
let session: AnalyticsSession
/**
 * One counter serves messages, sessions and the conversation, so no two share an id.
 */
let ids: number
let now: number

beforeEach(async () => {
  ;[events, saved, asked, disk, ids] = [[], [], [], 'well', 0]
  // The helper is declared further down; that works because this hook runs after the whole module
  // has been evaluated.
  now = at('23T09:00')
  session = createAnalyticsSession({
    storage: {
      // Nothing is stored, so each test begins idle, with no messages and no conversation id.
      load: async () => undefined,
      save: async (_, message) => {
        if (disk === 'full') throw new Error('disk full')
        saved.push(message)
      },
      removeMessages: async (ids) => {
        saved = saved.filter(({ id }) => !ids.includes(id))
      },
      remove: async () => {
        saved = []
      },
    },
    // Yields the events as they stand when the question goes out. Leaving out 'done' plays a
    // connection that broke, and the abort signal is ignored, so late events do arrive.
    async *askAssistant(body) {
      asked.push(body)
      yield* events
    },
    newId: () => String(++ids),
    now: () => now,
    describeError: String,
  })
  await session.load()
})

/**
 * The fixed offset makes these the same instants whatever time zone the tests run in.
 */
const at = (time: string) => Date.parse(`2026-12-${time}+08:00`)
const rolesAndTexts = () => session.getState().messages.map(({ role, text }) => `${role} ${text}`)

test('an answer is kept, and the next question brings it along', async () => {
  events = [{ type: 'text', delta: '卖了' }, { type: 'text', delta: '3件' }, { type: 'done' }]
  await session.ask(' 今天？ ')
  expect(rolesAndTexts()).toEqual(['user 今天？', 'assistant 卖了3件'])
  expect(saved).toHaveLength(2)
  // The same card comes twice; its id is known the second time, so one is left.
  events = [{ type: 'card', card }, { type: 'card', card }, { type: 'done' }]
  await session.ask('昨天？')
  expect(session.getState().messages.at(-1)?.cards).toHaveLength(1)
  await session.ask('前天？')
  // The user's entries carry a turn and no content, so their role stands in for them. The second
  // answer had no prose and is told by the trimmed title of its card.
  expect(asked.at(-1)?.messages.map(({ role, content }) => content ?? role)).toEqual([
    ...['user', '卖了3件', 'user', '[分析卡片] 今天', 'user'],
  ])
})

// The last number is how many entries are sent. After 9 minutes it is the old question, its answer
// and the new one. Ten hours or a clock an hour back exceed the pause of ten minutes, and 23:58 to
// 00:03 is short but crosses midnight: there the new question goes alone.
test.each([
  ['soon after', '23T09:00', '23T09:09', 3],
  ['in the evening', '23T09:00', '23T19:00', 1],
  ['on another day', '23T23:58', '24T00:03', 1],
  ['on a clock that was set back', '23T09:00', '23T08:00', 1],
])('a question %s brings along what belongs to it', async (_, first, then, sent) => {
  events = [{ type: 'text', delta: '3件' }, { type: 'done' }]
  now = at(first)
  await session.ask('昨天卖了多少')
  now = at(then)
  await session.ask('卖了多少钱')
  expect(asked.at(-1)?.messages).toHaveLength(sent)
  await session.ask('毛利呢')
  // No time has passed, so the talk goes on: the answer and this question add two.
  expect(asked.at(-1)?.messages).toHaveLength(sent + 2)
})

test('what came before the connection broke stays, and can be asked again', async () => {
  events = [{ type: 'text', delta: '卖了' }]
  await session.ask('今天？')
  expect(rolesAndTexts()).toEqual(['user 今天？', 'assistant 卖了'])
  expect(session.getFailure()).toBe('回答未完成')
  // This time nothing but an error comes, so there is no answer to keep and the error's own
  // message is shown.
  events = [{ type: 'error', message: '回答时出错' }]
  await session.retry()
  expect(session.getFailure()).toBe('回答时出错')
  expect(session.getState()).toMatchObject({ phase: 'idle', stream: null })
  events = [{ type: 'text', delta: '3件' }, { type: 'done' }]
  now = at('23T19:00')
  await session.retry()
  expect(rolesAndTexts()).toEqual(['user 今天？', 'assistant 3件'])
  // The question was saved once although it was sent three times, and the partial answer was
  // removed from storage by the retry.
  expect(saved.map(({ text }) => text)).toEqual(['今天？', '3件'])
  expect(asked.at(-1)?.messages).toHaveLength(1)
  await session.ask('毛利呢')
  // The answer is ten hours younger than its question, but it carries no turn and so doesn't begin
  // a new talk. Question, answer and this question are sent.
  expect(asked.at(-1)?.messages).toHaveLength(3)
})

test('a card that asks is answered with a turn that names it, and asks no more', async () => {
  const payload = { mode: 'select', items: [{ id: 'p1', label: 'K1__衬衫' }] }
  const question = { ...card, cardType: 'decision', interactionMode: 'blocking', payload } as const
  events = [{ type: 'card', card: question }, { type: 'done' }]
  await session.ask('衬衫卖了多少？')
  expect(selectActiveBlockingCard(session.getState())).toEqual(question)
  events = [{ type: 'text', delta: '3件' }, { type: 'done' }]
  // Far beyond the pause, yet all 3 entries go along below: a reply to a card doesn't begin a new
  // talk.
  now = at('23T19:00')
  await session.reply(buildSelectReply('c', payload.items[0] ?? { id: '', label: '' }))
  expect(selectActiveBlockingCard(session.getState())).toBeNull()
  // The label 'K1__衬衫' appears in the form meant for reading.
  expect(rolesAndTexts().slice(-2)).toEqual(['user K1/衬衫', 'assistant 3件'])
  expect(asked.at(-1)?.messages).toHaveLength(3)
  expect(asked.at(-1)?.messages.at(-1)?.turn).toMatchObject({
    type: 'card_reply_turn',
    cardId: 'c',
    selectedId: 'p1',
  })
})

test('a message that could not be saved is saved with the next one', async () => {
  events = [{ type: 'text', delta: '好' }, { type: 'done' }]
  disk = 'full'
  await session.ask('一')
  disk = 'well'
  await session.ask('二')
  // Question and answer of the full disk wait in the order they were said, and go out before the
  // second question.
  expect(saved.map(({ text }) => text)).toEqual(['一', '好', '二', '好'])
})

test('an answer that was stopped changes nothing any more', async () => {
  events = [{ type: 'text', delta: '迟到' }, { type: 'done' }]
  // Not awaited: the question is already in the state when the call returns, and the stop comes
  // before the first event. The late text then finds no stream to join.
  const answer = session.ask('今天？')
  session.stop()
  await answer
  expect(rolesAndTexts()).toEqual(['user 今天？'])
  await session.clear()
  expect(session.getState().messages).toEqual([])
})
