/** The conversation as a device sends it to the assistant, and the cards that stream back. */

import { z } from 'zod'
import type { AiCardAction } from './clientActions'
import { decisionEntityTypeSchema, decisionResolvedKeySchema } from './decisionCard'
import { screenAgentRequestPayloadSchema } from './screenAgent/requestPayload'

export const AI_STREAM_PROTOCOL_VERSION = 'v2'
export const AI_STREAM_HEADER = 'x-corvane-ai-stream'

/**
 * May be absent, but a null is refused; an empty string passes.
 */
const optionalText = z.string().optional()

/**
 * The minimum counts characters, blanks included: '' is refused and ' ' goes through.
 */
const userTextTurnSchema = z.object({ type: z.literal('user_text_turn'), text: z.string().min(1) })

/**
 * The quantity has to arrive as a number: '2' as text fails the whole body. Its sign is not
 * checked, so 0 and -1 parse as well as 2.
 */
const resolvedItemSchema = z.object({
  itemId: z.string(),
  selectedOptionId: z.string(),
  selectedLabel: optionalText,
  quantity: z.number(),
  unit: optionalText,
  color: optionalText,
  size: optionalText,
  unitPrice: z.number().optional(),
})

/**
 * The fields up to `replyType` are required, the rest are not. Nothing here ties them to
 * `decisionMode`: a reply with 'confirm' and no `confirmed` still parses, so whoever reads the
 * turn has to check the field it relies on.
 */
const cardReplyTurnSchema = z.object({
  type: z.literal('card_reply_turn'),
  cardId: z.string(),
  cardType: z.string(),
  replyType: z.string(),
  decisionMode: z.enum(['select', 'resolve', 'confirm']).optional(),
  selectedId: optionalText,
  selectedLabel: optionalText,
  selectedOptionIds: z.array(z.string()).optional(),
  resolvedItems: z.array(resolvedItemSchema).optional(),
  confirmed: z.boolean().optional(),
  editedValues: z.record(z.string(), z.unknown()).optional(),
  intent: optionalText,
  entityType: decisionEntityTypeSchema.optional(),
  resolvedKey: decisionResolvedKeySchema.optional(),
})

/**
 * Devices write no system messages. One that arrives is the client's word and must never reach the
 * model as an instruction.
 */
const messageSchema = z.object({
  role: z.enum(['system', 'user', 'assistant']),
  content: z.union([z.string(), z.array(z.unknown())]).optional(),
  parts: z.array(z.unknown()).optional(),
  turn: z.union([userTextTurnSchema, cardReplyTurnSchema]).optional(),
  id: optionalText,
  createdAt: z.unknown().optional(),
})

export const aiChatBodySchema = z
  .object({
    conversationId: z.guid().optional(),
    /** The document that a spoken quick entry fills, or the assistant that answers. */
    target: z
      .enum([
        'sales',
        'purchaseReturn',
        'salesExchangeReturn',
        'salesExchangeOut',
        'analytics',
        'screenAgent',
      ])
      .optional(),
    screenAgent: screenAgentRequestPayloadSchema.optional(),
    messages: z.array(messageSchema).min(1, '至少需要一条消息'),
  })
  .superRefine(({ target, screenAgent }, context) => {
    // The custom issue sits on `screenAgent` in both cases, so the caller finds the fault at the
    // field to add or take away.
    const refuse = (message: string) =>
      context.addIssue({ code: 'custom', path: ['screenAgent'], message })
    if (target === 'screenAgent' && !screenAgent) refuse('screenAgent_required')
    // A missing `target` counts as another target here: a body with `screenAgent` and no target is
    // refused with screenAgent_not_allowed, while 'sales' without `screenAgent` passes.
    if (target !== 'screenAgent' && screenAgent) refuse('screenAgent_not_allowed')
  })

export type AiChatBody = z.infer<typeof aiChatBodySchema>
export type AiChatMessage = z.infer<typeof messageSchema>
export type UserTextTurn = z.infer<typeof userTextTurnSchema>
export type CardReplyTurn = z.infer<typeof cardReplyTurnSchema>

export function isBlockingCardAction(card: AiCardAction): boolean {
  return card.interactionMode === 'blocking'
}

export const isChartCardAction = hasCardType('chart')
export const isDecisionCardAction = hasCardType('decision')
export const isInsightCardAction = hasCardType('insight')
export const isListCardAction = hasCardType('list')
export const isMetricsCardAction = hasCardType('metrics')

/**
 * Returns a test bound to one card type. It is a function declaration, which is hoisted, so the
 * constants above can call it while the module loads; as a `const` arrow it would throw there.
 */
function hasCardType(cardType: string) {
  return (card: AiCardAction): boolean => card.cardType === cardType
}
