/** Drives a conversation: loads and keeps it, asks the assistant and follows the answer. The screen only draws. */

import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import type { DecisionReply } from '../agent/decision/replies'
import type { AskAssistant } from '../agent/run/askAssistant'
import { decisionReplyToTurn } from '../agent/run/messages'
import { createListeners } from '../platform/listeners'
import {
  type AnalyticsChatAction,
  type AnalyticsChatState,
  type AnalyticsStateMessage,
  analyticsChatReducer,
  createInitialAnalyticsChatState,
  type RequestTurn,
  selectPendingBlockingCard,
} from './chatState'
import { buildAssistantRequestHistoryEntry, rebuildRequestHistory, recentHistory } from './history'

export interface StoredConversation {
  readonly conversationId: string
  readonly messages: readonly AnalyticsStateMessage[]
}

export interface ConversationStorage {
  /** The newest; nothing before the first question. */
  load(): Promise<StoredConversation | undefined>
  save(conversationId: string, message: AnalyticsStateMessage): Promise<void>
  removeMessages(ids: readonly string[]): Promise<void>
  remove(conversationId: string): Promise<void>
}

/**
 * Everything from outside comes in here, ids and clock included, so a session can run without a
 * device or network.
 */
export interface SessionParts {
  readonly storage: ConversationStorage
  readonly askAssistant: AskAssistant
  readonly newId: () => string
  readonly now: () => number
  /** What the user reads after a failed request. */
  readonly describeError: (error: unknown) => string
}

export interface AnalyticsSession {
  getState(): AnalyticsChatState
  /** Why the last question has no answer, or only a part of one. */
  getFailure(): string | undefined
  subscribe(listener: () => void): () => void
  load(): Promise<void>
  ask(question: string): Promise<void>
  /** Answers a card that asks something. */
  reply(reply: DecisionReply): Promise<void>
  /** Asks the last question again, in its place. */
  retry(): Promise<void>
  stop(): void
  clear(): Promise<void>
}

/**
 * The state lives in this closure and changes through the reducer, apart from the conversation id
 * that submit puts in. One request counts at a time: an older one may still run, but its signal is
 * aborted and its session id no longer matches.
 */
export function createAnalyticsSession(parts: SessionParts): AnalyticsSession {
  const { storage, askAssistant, newId, now, describeError } = parts
  const listeners = createListeners()
  // Messages still to be written, in the order they were said. A question enters before its first
  // attempt, an answer when its attempt has failed.
  const unsaved = new Map<string, AnalyticsStateMessage>()
  let state = createInitialAnalyticsChatState()
  let failure: string | undefined
  let request: AbortController | undefined

  // The new state is in place before the listeners are told, so one that calls getState at once
  // reads the new one.
  const dispatch = (action: AnalyticsChatAction) => {
    state = analyticsChatReducer(state, action)
    listeners.tell()
  }
  const fail = (message: string) => {
    failure = message
    listeners.tell()
  }
  // A failing storage doesn't make this reject: the message is marked and waits for the next
  // submit, and the conversation goes on without the disk.
  const save = async (message: AnalyticsStateMessage) => {
    try {
      await storage.save(state.conversationId, message)
      unsaved.delete(message.id)
    } catch {
      unsaved.set(message.id, message)
      dispatch({ type: 'PERSIST_FAIL', messageId: message.id })
    }
  }

  // Follows one answer from request to saved message. Events go into the stream under this
  // session's id, and the message is built from the stream at the end, so a replaced or stopped
  // request leaves no trace.
  async function follow(sessionId: string, messageId: string, signal: AbortSignal) {
    // A stream may just end when the connection breaks. Without 'done' the answer counts as
    // incomplete, even if text has come.
    let isDone = false
    try {
      // Read after SUBMIT_TURN, so the question itself is the last entry.
      const messages = recentHistory(state).map((entry) => ({ ...entry }))
      const { conversationId } = state
      const question = { conversationId, target: 'analytics', messages } as const
      for await (const event of askAssistant(question, signal)) {
        if (event.type === 'text') dispatch({ type: 'STREAM_DELTA', sessionId, delta: event.delta })
        if (event.type === 'card')
          dispatch({ type: 'STREAM_ARTIFACT', sessionId, card: event.card })
        if (event.type === 'error') {
          dispatch({ type: 'STREAM_ERROR', sessionId, message: event.message })
        }
        if (event.type === 'done') isDone = true
      }
    } catch (error) {
      // After an abort the error is merely the request being cut off, which the user need not
      // read.
      if (signal.aborted) return
      dispatch({ type: 'STREAM_ERROR', sessionId, message: describeError(error) })
    }
    const { stream } = state
    // The loop can also end quietly after an abort, or another question may have opened its own
    // stream meanwhile. Without this check the old answer would be added to the wrong place.
    if (signal.aborted || stream?.sessionId !== sessionId) return
    const { text, cards, errorMessage } = stream
    // Neither words nor cards: no message is made, and the reason is shown, or a general one if
    // none came. Where something did come, it is kept as the answer even after an error.
    if (text.trim() === '' && cards.length === 0) {
      dispatch({ type: 'ABORT', sessionId })
      return fail(errorMessage ?? '没有收到回答')
    }
    const assistantMessage = {
      id: messageId,
      role: 'assistant',
      text,
      cards,
      createdAt: now(),
    } as const
    const requestHistoryEntry = buildAssistantRequestHistoryEntry(text, cards)
    dispatch({ type: 'STREAM_DONE', sessionId, assistantMessage, requestHistoryEntry })
    await save(assistantMessage)
    // Saving takes time, and a new question asked meanwhile has cleared the failure; the second
    // look at the signal keeps this one from setting it again.
    if (!isDone && !signal.aborted) fail('回答未完成')
  }

  async function submit(userMessage: AnalyticsStateMessage, requestTurn: RequestTurn) {
    // Aborted before the new turn is dispatched, so the earlier request sees its signal when it
    // next checks.
    request?.abort()
    const asked = new AbortController()
    request = asked
    failure = undefined
    // The id is made with the first question, before anything is saved under it. Setting it needs
    // no notice of its own, as the dispatch below tells the listeners.
    if (!state.conversationId) state = { ...state, conversationId: newId() }
    const [sessionId, messageId] = [newId(), newId()]
    // Who asks something else has no use for a card that still waits.
    const clearBlockingCardId = selectPendingBlockingCard(state)?.cardId
    const turn = { userMessage, requestTurn, clearBlockingCardId }
    dispatch({ type: 'SUBMIT_TURN', ...turn, sessionId, messageId })
    // Goes through a copy, since save changes the map, and one by one, to keep the order. The
    // question goes out after these attempts, whether or not they succeeded.
    for (const message of [...unsaved.values()]) await save(message)
    await follow(sessionId, messageId, asked.signal)
  }

  function say(text: string, requestTurn: RequestTurn): Promise<void> {
    const userMessage = { id: newId(), role: 'user', text, requestTurn, createdAt: now() } as const
    // submit writes what waits here, so a new message must be entered first. A retry skips this
    // step, because its question is either stored or still waiting.
    unsaved.set(userMessage.id, userMessage)
    return submit(userMessage, requestTurn)
  }

  const stop = () => {
    // The dispatch doesn't wait for the request to notice the abort: the input is free at once.
    // Without a stream there is nothing to end.
    request?.abort()
    if (state.stream) dispatch({ type: 'ABORT', sessionId: state.stream.sessionId })
  }

  return {
    getState: () => state,
    getFailure: () => failure,
    subscribe: listeners.subscribe,
    async load() {
      dispatch({ type: 'HYDRATE_START' })
      try {
        // Nothing stored gives an empty conversation without an id; submit makes one with the
        // first question.
        const { conversationId = '', messages = [] } = (await storage.load()) ?? {}
        const requestHistory = rebuildRequestHistory(messages)
        dispatch({ type: 'HYDRATE_OK', conversationId, messages, requestHistory })
      } catch {
        dispatch({ type: 'HYDRATE_FAIL', message: '对话加载失败' })
      }
    },
    async ask(question) {
      const text = question.trim()
      if (text !== '') await say(text, { type: 'user_text_turn', text })
    },
    reply: (reply) => say(describeReply(reply), decisionReplyToTurn(reply)),
    async retry() {
      const { conversationId, messages } = state
      // The last question is found by role, so it makes no difference whether an answer, a partial
      // one or none follows it.
      const question = messages.filter(({ role }) => role === 'user').at(-1)
      if (!question?.requestTurn) return
      const place = messages.indexOf(question)
      // What came of the answer gives way to the new one.
      const ids = messages.slice(place + 1).map(({ id }) => id)
      // Otherwise submit would write the discarded answer after all.
      for (const id of ids) unsaved.delete(id)
      // Comes before the state changes: if the storage refuses, the old answer stays on the screen
      // and nothing is asked.
      await storage.removeMessages(ids)
      const kept = messages.slice(0, place)
      const requestHistory = rebuildRequestHistory(kept)
      // The question is cut off as well, because SUBMIT_TURN adds it again; left in, it would
      // stand twice.
      dispatch({ type: 'HYDRATE_OK', conversationId, messages: kept, requestHistory })
      // The same message with its old id and time, so a retry hours later still belongs to the
      // talk it was asked in.
      await submit(question, question.requestTurn)
    },
    stop,
    async clear() {
      const { conversationId } = state
      // The running answer is ended before the rows are removed, and the waiting messages are
      // forgotten, so that no later question writes them into the next conversation.
      stop()
      failure = undefined
      unsaved.clear()
      if (conversationId) await storage.remove(conversationId)
      dispatch({ type: 'CLEAR' })
    },
  }
}

/** As the user's own words in the conversation. */
function describeReply(reply: DecisionReply): string {
  if (reply.decisionMode === 'confirm') return '确认'
  // One label for a choice, several for resolved items, joined by '、' into one line.
  const labels =
    reply.decisionMode === 'select'
      ? [reply.selectedLabel]
      : reply.resolvedItems.map(({ selectedLabel = '' }) => selectedLabel)
  return labels.map(formatIdentifierCodeForDisplay).join('、')
}
