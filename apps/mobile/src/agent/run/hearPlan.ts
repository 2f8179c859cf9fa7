/** Listens to the assistant's answer to one turn, and has what it plans carried out while it speaks. */

import {
  type AiCardAction,
  type AiChatMessage,
  SCREEN_AGENT_INTERRUPTED_ERROR,
  type ScreenAgentAction,
} from '@corvane/shared/ai'
import { ERROR_CODES } from '@corvane/shared/records'
import { untilCartsAreWritten } from '../../cart/ui/stores/writtenCarts'
import { createLogger } from '../../log/logger'
import { isApiClientError } from '../../services/network/apiError'
import type { DecisionReply } from '../decision/replies'
import type { AgentScreen } from './agentScreen'
import type { AskAssistant } from './askAssistant'
import { inTime } from './inTime'
import { type DispatchResult, failStream, handlePendingStreamAction } from './messages'

interface Listener {
  readonly screen: AgentScreen
  /** The document in which it was said. */
  readonly resourceKey: string
  readonly stop: AbortController
  readonly remember: (message: AiChatMessage) => void
  readonly execute: (planned: ScreenAgentAction) => Promise<DispatchResult>
  readonly notify: (message: string) => void
}

/** What the assistant wants to know before it goes on. */
export interface AskedBack {
  readonly ok: true
  card?: AiCardAction
  reply?: DecisionReply | undefined
}

const log = createLogger('AssistantPlan')

/**
 * Events are handled one at a time: the next is not read before the steps of the last have been
 * carried out. The first failure ends the listening and is returned. Otherwise the card or reply
 * met on the way comes back in asked, where a later one replaces an earlier one.
 */
export async function hearPlan(
  ask: () => ReturnType<AskAssistant>,
  { screen, resourceKey, stop, remember, execute, notify }: Listener,
): Promise<AskedBack | Extract<DispatchResult, { readonly ok: false }>> {
  const { screenId } = screen
  const fail = (reason: string) => failStream(screenId, reason, notify)
  const asked: AskedBack = { ok: true }
  let isDone = false
  try {
    // The patience of inTime runs only while an event is awaited, so slow steps don't use it up.
    for await (const event of inTime(ask())) {
      if (event.type === 'error') return fail('request_failed')
      if (event.type === 'done') isDone = true
      if (event.type !== 'screenAgent' && event.type !== 'card') continue
      await untilCartsAreWritten()
      // Compared after the wait, not before: the document may change meanwhile, and the plan must
      // not land in another one.
      if (screen.getResourceKey() !== resourceKey) return fail('document_changed')
      const action = event.type === 'card' ? event.card : event.action
      // What is left to ask is told with what was done.
      const isTold = event.type === 'screenAgent' && event.action.steps.length > 0
      const result = await handlePendingStreamAction(action, {
        appendMessage: remember,
        presentDecision: (card) => {
          // The card is only kept here; showing it is left to the caller, once the stream has
          // ended.
          asked.card = card
        },
        continueSingleDecision: async (reply) => {
          asked.reply = reply
          return { ok: true, kind: 'decision' }
        },
        executeSteps: execute,
        onError: isTold ? undefined : notify,
      })
      if (!result.ok) return result
    }
  } catch (error) {
    if (stop.signal.aborted) return { ok: false, error: SCREEN_AGENT_INTERRUPTED_ERROR }
    // This must follow the check above, or each error would pass for an interruption. It is needed
    // because inTime gives up without closing its source.
    stop.abort()
    log.warn('the assistant could not be asked', { error })
    const isOutdated =
      isApiClientError(error) && error.code === ERROR_CODES.SCREEN_AGENT_PROTOCOL_OUTDATED
    return fail(isOutdated ? 'protocol_outdated' : 'request_failed')
  }
  // A stream that ends without 'done' was cut off, and that is a failure even if its steps have
  // been carried out.
  return isDone ? asked : fail('stream_interrupted')
}
