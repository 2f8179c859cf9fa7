/*
 * Checks which conversation bodies the chat schema accepts, and what is left of them after
 * parsing. Refusals are compared as pairs of path and message; accepted bodies are compared with
 * the exact data that should remain.
 */
import { describe, expect, it } from 'vitest'
import { aiChatBodySchema } from './chat'

const messages = [{ role: 'user', turn: { type: 'user_text_turn', text: '卖两件K305' } }]
const screenAgent = {
  protocolVersion: 8,
  screenId: 'sales',
  snapshotId: 'sa1_fa1969c0',
  snapshot: { context: {}, operables: [], toolNames: [] },
}
/**
 * Gives undefined for a body that passes, since there is no error then.
 */
const faultsOf = (body: object) =>
  aiChatBodySchema
    .safeParse(body)
    .error?.issues.map(({ path, message }) => [path.join('.'), message])

describe('a conversation sent to the assistant', () => {
  // Expects exactly one fault per body. Screen data is required for the target 'screenAgent' and
  // refused for another target or none.
  it.each([
    [{ messages: [] }, ['messages', '至少需要一条消息']],
    [{ messages, target: 'screenAgent' }, ['screenAgent', 'screenAgent_required']],
    [{ messages, target: 'analytics', screenAgent }, ['screenAgent', 'screenAgent_not_allowed']],
    [{ messages, screenAgent }, ['screenAgent', 'screenAgent_not_allowed']],
  ])('is refused with its reason: %j', (body, fault) => {
    expect(faultsOf(body)).toEqual([fault])
  })

  it('carries the screen to the screen agent, which takes no unknown field', () => {
    expect(faultsOf({ messages, target: 'screenAgent', screenAgent })).toBeUndefined()
    const padded = { ...screenAgent, note: '' }
    // Only the number of faults is checked, not their wording. An unknown field is refused here,
    // while elsewhere in the body it is silently dropped.
    expect(faultsOf({ messages, target: 'screenAgent', screenAgent: padded })).toHaveLength(1)
  })

  it('keeps what the user settled on a card and drops what nobody asked for', () => {
    const item = { itemId: 'l1', selectedOptionId: 'p1', quantity: 2, unit: '盒' }
    const turn = {
      type: 'card_reply_turn',
      cardId: 'resolver_sales_productLines',
      cardType: 'decision',
      replyType: 'decision',
    }
    // Unknown fields sit at four levels: in the item, the turn, the message and the body. Each
    // must be gone after parsing.
    const padded = { ...turn, resolvedItems: [{ ...item, price: 1 }], note: '' }
    const body = { messages: [{ role: 'user', turn: padded, note: '' }], note: '' }
    expect(aiChatBodySchema.parse(body)).toEqual({
      messages: [{ role: 'user', turn: { ...turn, resolvedItems: [item] } }],
    })
  })
})
