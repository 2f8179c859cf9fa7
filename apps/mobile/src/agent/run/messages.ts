/** Between the assistant's answer and the screen: what the conversation keeps, and what is shown or run. */

import {
  type AiCardAction,
  type AiChatMessage,
  buildDecisionCancelledAssistantContent,
  buildScreenAgentStepsMessage,
  type CardReplyTurn,
  isScreenAgentAction,
  SCREEN_AGENT_INTERRUPTED_ERROR,
  type ScreenAgentAction,
  type ScreenAgentAppliedEffect,
  type ScreenAgentScreenId,
  type ScreenAgentStep,
  type ScreenAgentStepsOutcome,
} from '@corvane/shared/ai'
import { isPlainRecord } from '@corvane/shared/records'
import { buildSelectReply, type DecisionReply, readDecision } from '../decision/replies'
import { STOCK_PROPOSAL_CARD_ID } from '../decision/stockProposal'
import type { LocalDecision } from '../tools/results'
import { formatScreenAgentError } from './errorTexts'
import { ScreenAgentTelemetry } from './telemetry'

export type DispatchResult =
  | { readonly ok: true; readonly kind: 'decision' | 'executed' }
  | { readonly ok: false; readonly error: string }

export interface StreamActionContext {
  readonly appendMessage: (message: AiChatMessage) => void
  readonly presentDecision: (card: AiCardAction) => void
  readonly continueSingleDecision: (reply: DecisionReply) => Promise<DispatchResult>
  readonly executeSteps: (action: ScreenAgentAction) => Promise<DispatchResult>
  readonly onError?: ((text: string) => void) | undefined
}

export const CANCELLED_PARTIAL_FLASH_LABEL = '已改购物车，其余步骤已取消'

/**
 * Sorts an action of unknown shape. A decision card is remembered, then answered at once if it has
 * a single option, or else presented. A plan has its open questions remembered before its steps
 * run, and the result of the steps is the result of the whole. Anything else is refused as
 * unsupported_action.
 */
export async function handlePendingStreamAction(
  action: unknown,
  context: StreamActionContext,
): Promise<DispatchResult> {
  const { appendMessage, onError } = context
  if (isDecisionCard(action)) {
    appendMessage(decisionActionToAssistantMessage(action))
    const reply = replyToOnlyOption(action)
    // The card is in the conversation by now, so the reply doesn't stand there without its
    // question.
    if (reply) return context.continueSingleDecision(reply)
    context.presentDecision(action)
    return { ok: true, kind: 'decision' }
  }
  if (!isScreenAgentAction(action)) {
    reportScreenAgentError(onError, 'unsupported_action')
    return { ok: false, error: 'unsupported_action' }
  }
  const { pending, steps } = action
  if (pending.length > 0) {
    appendMessage(
      assistantMessage({ screenAgentPendingGroups: pending, screenAgentCompiledSteps: steps }),
    )
    // hearPlan passes no onError for a plan with steps, so from there the questions are told here
    // only when nothing is to be run.
    onError?.(pending.map(({ question }) => question).join('；'))
  }
  // A plan that only asks counts as executed, so the caller goes on listening.
  return steps.length === 0 ? { ok: true, kind: 'executed' } : context.executeSteps(action)
}

export function decisionActionToAssistantMessage({
  cardId,
  title,
  payload,
}: AiCardAction): AiChatMessage {
  // Only the copy for the conversation loses its figures; the card that is presented keeps them.
  const decision = cardId === STOCK_PROPOSAL_CARD_ID ? withoutFigures(payload) : payload
  return assistantMessage({ result: 'decision', ...(title && { title }), decision })
}

export function decisionCancelledAssistantMessage(): AiChatMessage {
  return { role: 'assistant', content: buildDecisionCancelledAssistantContent() }
}

export function stepsToAssistantMessage(
  steps: readonly ScreenAgentStep[],
  outcome: ScreenAgentStepsOutcome,
): AiChatMessage {
  return assistantMessage(buildScreenAgentStepsMessage(steps, outcome))
}

export interface CancelledRun {
  readonly steps: readonly ScreenAgentStep[]
  readonly failedAt: number
  readonly applied: readonly ScreenAgentAppliedEffect[]
}

export function writeStepsCancelledOutcome(
  screenId: ScreenAgentScreenId,
  appendMessage: (message: AiChatMessage) => void,
  flash: (message: string) => void,
  { steps, failedAt, applied }: CancelledRun,
): void {
  const outcome = { status: 'cancelled', failedAt, error: SCREEN_AGENT_INTERRUPTED_ERROR } as const
  appendMessage(stepsToAssistantMessage(steps, { ...outcome, applied }))
  ScreenAgentTelemetry.emit('steps_executed', {
    screenId,
    stepCount: steps.length,
    ...outcome,
    appliedCount: applied.length,
  })
  // The veil over the screen is still closing; the flash comes after it.
  if (applied.length > 0) {
    // A run cancelled before its first effect flashes nothing, as no change is left behind to tell
    // of.
    queueMicrotask(() => flash(CANCELLED_PARTIAL_FLASH_LABEL))
  }
}

/** The record holds these fields only, in the order in which the assistant reads them. */
export function decisionReplyToTurn(reply: DecisionReply): CardReplyTurn {
  // The turn is built field by field, so a new field of DecisionReply stays out of the record
  // until it is added here.
  const { cardId, intent } = reply
  const turn = {
    type: 'card_reply_turn',
    cardId,
    cardType: 'decision',
    replyType: 'decision',
    intent,
  } as const
  // There is no default: a mode without a case would leave the function without a return value,
  // which its return type doesn't allow.
  switch (reply.decisionMode) {
    case 'select': {
      const { decisionMode, selectedId, selectedLabel } = reply
      const selectedOptionIds = [...reply.selectedOptionIds]
      return { ...turn, decisionMode, selectedId, selectedLabel, selectedOptionIds }
    }
    case 'resolve': {
      const { decisionMode } = reply
      const resolvedItems = [...reply.resolvedItems]
      const selectedOptionIds = [...reply.selectedOptionIds]
      return { ...turn, decisionMode, resolvedItems, selectedOptionIds }
    }
    case 'confirm':
      return { ...turn, decisionMode: 'confirm', confirmed: reply.confirmed }
  }
}

/** What its options carry for the tool stays on the device. */
export function localDecisionToCard({ toolName, title, options }: LocalDecision): AiCardAction {
  // Fields that are undefined are dropped as well, so an option that has nothing beyond its id and
  // label gives an item with just these two keys.
  const items = options.map(
    ({ id, label, resolvedParams: _params, continuation: _continuation, ...shown }) => ({
      id,
      label,
      ...Object.fromEntries(Object.entries(shown).filter(([, value]) => value !== undefined)),
    }),
  )
  // The tool 'removeLines' gives the id 'screen_agent_local_removeLines', so two cards of the same
  // tool share one id. The prefix may be declared further down because it is read only when the
  // function runs.
  return decisionCard(`${LOCAL_CARD_PREFIX}${toolName}`, title, { mode: 'select', items })
}

export function decisionCard(
  cardId: string,
  title: string,
  payload: AiCardAction['payload'],
): AiCardAction {
  return {
    kind: 'card',
    cardType: 'decision',
    cardId,
    title,
    interactionMode: 'blocking',
    payload,
  }
}

/**
 * The telemetry and the result carry the raw code, while the user reads the text made from it.
 */
export function failStream(
  screenId: ScreenAgentScreenId,
  error: string,
  onError?: (text: string) => void,
): DispatchResult {
  ScreenAgentTelemetry.emit('stream_error', { screenId, error })
  reportScreenAgentError(onError, error)
  return { ok: false, error }
}

export function reportScreenAgentError(
  onError: ((text: string) => void) | undefined,
  error: string,
): void {
  // Without a listener nothing is told, so the caller still has to return the error.
  onError?.(formatScreenAgentError(error))
}

const LOCAL_CARD_PREFIX = 'screen_agent_local_'

function isDecisionCard(action: unknown): action is AiCardAction {
  if (!isPlainRecord(action) || action.kind !== 'card') return false
  const { cardType, cardId, payload } = action
  // The fields are checked before the payload is read. A card that fails here is not presented; it
  // goes on to the check for a plan.
  if (cardType !== 'decision' || typeof cardId !== 'string') return false
  return isPlainRecord(payload) && readDecision({ payload }) !== undefined
}

function replyToOnlyOption(card: AiCardAction): DecisionReply | undefined {
  const decision = readDecision(card)
  // A card to confirm is never answered in the user's place, even though it offers a single yes.
  if (decision?.mode !== 'select') return undefined
  // Two items are enough to see whether the first is alone. An empty list gives no reply either,
  // and its card is presented.
  const [option, another] = decision.items
  return option && !another ? buildSelectReply(card.cardId, option) : undefined
}

/** How much a shop has of each SKU is nothing for the conversation. */
function withoutFigures(payload: AiCardAction['payload']) {
  const decision = readDecision({ payload })
  if (decision?.mode !== 'select') return payload
  // The id and label still tell which options there were, so a later reply can be matched to one
  // of them.
  return { ...payload, items: decision.items.map(({ id, label }) => ({ id, label })) }
}

function assistantMessage(content: object): AiChatMessage {
  // The content is a string, so objects are written as JSON, which leaves out keys whose value is
  // undefined.
  return { role: 'assistant', content: JSON.stringify(content) }
}
