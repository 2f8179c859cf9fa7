/** Drives a conversation: loads and keeps it, asks the assistant and follows the answer. The screen only draws. */

import type { AskAssistant } from '../agent/run/askAssistant'
import {
  type AnalyticsChatAction,
  type AnalyticsChatState,
  type AnalyticsStateMessage,
  analyticsChatReducer,
  createInitialAnalyticsChatState,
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
  remove(conversationId: string): Promise<void>
}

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
  /** Asks the last question again. */
  retry(): Promise<void>
  stop(): void
  clear(): Promise<void>
}

export function createAnalyticsSession(parts: SessionParts): AnalyticsSession {
  const { storage, askAssistant, newId, now, describeError } = parts
  const listeners = new Set<() => void>()
  const unsaved = new Map<string, AnalyticsStateMessage>()
  let state = createInitialAnalyticsChatState()
  let failure: string | undefined
  let request: AbortController | undefined

  const notify = () => {
    for (const listener of listeners) listener()
  }
  const dispatch = (action: AnalyticsChatAction) => {
    state = analyticsChatReducer(state, action)
    notify()
  }
  const fail = (message: string) => {
    failure = message
    notify()
  }
  const save = async (message: AnalyticsStateMessage) => {
    try {
      await storage.save(state.conversationId, message)
      unsaved.delete(message.id)
    } catch {
      unsaved.set(message.id, message)
      dispatch({ type: 'PERSIST_FAIL', messageId: message.id })
    }
  }

  async function follow(sessionId: string, messageId: string, signal: AbortSignal) {
    let isDone = false
    try {
      const messages = recentHistory(state.requestHistory).map((entry) => ({ ...entry }))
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
      if (signal.aborted) return
      dispatch({ type: 'STREAM_ERROR', sessionId, message: describeError(error) })
    }
    const { stream } = state
    if (signal.aborted || stream?.sessionId !== sessionId) return
    const { text, cards, errorMessage } = stream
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
    if (!isDone) fail('回答未完成')
    await save(assistantMessage)
  }

  async function ask(question: string) {
    const text = question.trim()
    if (text === '') return
    request?.abort()
    const asked = new AbortController()
    request = asked
    failure = undefined
    if (!state.conversationId) state = { ...state, conversationId: newId() }
    const requestTurn = { type: 'user_text_turn', text } as const
    const userMessage = { id: newId(), role: 'user', text, requestTurn, createdAt: now() } as const
    const [sessionId, messageId] = [newId(), newId()]
    dispatch({ type: 'SUBMIT_TURN', userMessage, requestTurn, sessionId, messageId })
    for (const message of [...unsaved.values(), userMessage]) await save(message)
    await follow(sessionId, messageId, asked.signal)
  }

  const stop = () => {
    request?.abort()
    if (state.stream) dispatch({ type: 'ABORT', sessionId: state.stream.sessionId })
  }

  return {
    getState: () => state,
    getFailure: () => failure,
    subscribe(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    async load() {
      dispatch({ type: 'HYDRATE_START' })
      try {
        const { conversationId = '', messages = [] } = (await storage.load()) ?? {}
        const requestHistory = rebuildRequestHistory(messages)
        dispatch({ type: 'HYDRATE_OK', conversationId, messages, requestHistory })
      } catch {
        dispatch({ type: 'HYDRATE_FAIL', message: '对话加载失败' })
      }
    },
    ask,
    async retry() {
      const last = state.messages.filter(({ role }) => role === 'user').at(-1)
      if (last) await ask(last.text)
    },
    stop,
    async clear() {
      const { conversationId } = state
      stop()
      failure = undefined
      unsaved.clear()
      if (conversationId) await storage.remove(conversationId)
      dispatch({ type: 'CLEAR' })
    },
  }
}
