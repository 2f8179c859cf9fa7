/*
 * Takes the reducer by hand through one exchange: a question, two streamed cards that both ask,
 * the finished answer and the reply to the second card. After each step the selector says which
 * card holds the input. The helpers use one session id throughout, because the reducer drops
 * stream actions of any other.
 */
import type { AiCardAction } from '@corvane/shared/ai'
import { expect, test } from 'vitest'
import {
  type AnalyticsChatState,
  analyticsChatReducer,
  createInitialAnalyticsChatState,
  selectActiveBlockingCard,
} from './chatState'

const asking = (cardId: string): AiCardAction => ({
  kind: 'card',
  cardType: 'decision',
  cardId,
  title: '哪一位？',
  interactionMode: 'blocking',
  payload: { mode: 'select', items: [{ id: 'c1', label: '王芳' }] },
})

const submit = (state: AnalyticsChatState, clearBlockingCardId?: string) =>
  analyticsChatReducer(state, {
    type: 'SUBMIT_TURN',
    userMessage: { id: 'u', role: 'user', text: '王芳', createdAt: 1 },
    requestTurn: { type: 'user_text_turn', text: '王芳' },
    sessionId: 's',
    messageId: 'm',
    clearBlockingCardId,
  })

const answerWith = (state: AnalyticsChatState, cards: readonly AiCardAction[]) =>
  analyticsChatReducer(state, {
    type: 'STREAM_DONE',
    sessionId: 's',
    assistantMessage: { id: 'm', role: 'assistant', text: '', createdAt: 2, cards },
    requestHistoryEntry: null,
  })

test('the last card that asks holds the input until it is answered, and no older one takes its place', () => {
  const [first, second] = [asking('a'), asking('b')]
  let state = submit(createInitialAnalyticsChatState())
  for (const card of [first, second]) {
    state = analyticsChatReducer(state, { type: 'STREAM_ARTIFACT', sessionId: 's', card })
  }
  expect(selectActiveBlockingCard(state)).toBe(second)
  state = answerWith(state, [first, second])
  expect(selectActiveBlockingCard(state)).toBe(second)

  // Sending a turn that clears 'b' puts that id among the dismissed ones.
  state = submit(state, 'b')
  expect(selectActiveBlockingCard(state)).toBeNull()
  // The same answer comes last once more: 'b' is picked, found dismissed, and the result is null
  // rather than 'a'.
  expect(selectActiveBlockingCard(answerWith(state, [first, second]))).toBeNull()
})
