/** The conversation with the assistant as it stands, and what each event makes of it. */

import {
  type AiCardAction,
  type CardReplyTurn,
  isBlockingCardAction,
  isDecisionCardAction,
  isRenderableAnalyticsArtifact,
  type UserTextTurn,
} from '@corvane/shared/ai'

export type RequestTurn = UserTextTurn | CardReplyTurn

export interface AnalyticsStateMessage {
  readonly id: string
  readonly role: 'user' | 'assistant'
  readonly text: string
  readonly createdAt: number
  readonly requestTurn?: RequestTurn | undefined
  readonly cards?: readonly AiCardAction[] | undefined
  /** Not saved yet. */
  readonly syncState?: 'pending' | undefined
}

/**
 * The user's side is kept as a structured turn, so a reply to a card still names that card; the
 * assistant's side is plain words.
 */
export type RequestHistoryEntry =
  | { readonly role: 'user'; readonly turn: RequestTurn }
  | { readonly role: 'assistant'; readonly content: string }

/**
 * The answer while it is coming in. It stands apart from the messages until STREAM_DONE, and its
 * session id decides which stream actions still count.
 */
export interface AnalyticsStreamState {
  readonly sessionId: string
  readonly messageId: string
  readonly text: string
  readonly cards: readonly AiCardAction[]
  readonly errorMessage: string | null
}

/**
 * recentHistory finds an index in the messages and cuts the request history with it, so both lists
 * must keep the same order and length: whoever adds a message must add its entry.
 */
export interface AnalyticsChatState {
  readonly phase: 'hydrating' | 'idle' | 'streaming' | 'failed'
  readonly conversationId: string
  readonly messages: readonly AnalyticsStateMessage[]
  readonly requestHistory: readonly RequestHistoryEntry[]
  readonly stream: AnalyticsStreamState | null
  readonly error: {
    readonly kind: 'hydration' | 'access_denied'
    readonly message: string
  } | null
  /**
   * Grows with turns that clear a card and is emptied by CLEAR. HYDRATE_OK leaves it alone, so a
   * card dismissed before a retry stays dismissed.
   */
  readonly dismissedBlockingCardIds: readonly string[]
}

export type AnalyticsChatAction =
  | { readonly type: 'HYDRATE_START' | 'CLEAR' }
  | ({ readonly type: 'HYDRATE_OK' } & Pick<
      AnalyticsChatState,
      'conversationId' | 'messages' | 'requestHistory'
    >)
  | { readonly type: 'HYDRATE_FAIL' | 'ACCESS_DENIED'; readonly message: string }
  | {
      readonly type: 'SUBMIT_TURN'
      readonly userMessage: AnalyticsStateMessage
      readonly requestTurn: RequestTurn
      readonly sessionId: string
      readonly messageId: string
      readonly clearBlockingCardId?: string | undefined
    }
  | { readonly type: 'PERSIST_FAIL'; readonly messageId: string }
  | StreamAction

/**
 * Each of these names its session, which lets the reducer tell a late event of an abandoned
 * request from one of the current answer.
 */
type StreamAction = { readonly sessionId: string } & (
  | { readonly type: 'STREAM_DELTA'; readonly delta: string }
  | { readonly type: 'STREAM_ARTIFACT'; readonly card: AiCardAction }
  | { readonly type: 'STREAM_ERROR'; readonly message: string }
  | {
      readonly type: 'STREAM_DONE'
      readonly assistantMessage: AnalyticsStateMessage
      readonly requestHistoryEntry: RequestHistoryEntry | null
    }
  | { readonly type: 'ABORT' }
)

export function createInitialAnalyticsChatState(): AnalyticsChatState {
  return {
    phase: 'hydrating',
    conversationId: '',
    messages: [],
    requestHistory: [],
    stream: null,
    error: null,
    dismissedBlockingCardIds: [],
  }
}

/** Gives back the very same state where an action doesn't apply, such as the end of an answer that was given up. */
export function analyticsChatReducer(
  state: AnalyticsChatState,
  action: AnalyticsChatAction,
): AnalyticsChatState {
  switch (action.type) {
    case 'HYDRATE_START':
      return { ...state, phase: 'hydrating', error: null }
    case 'HYDRATE_OK': {
      const { conversationId, messages, requestHistory } = action
      const loaded = { conversationId, messages, requestHistory }
      // Dropping the stream makes events of a request that still runs fall on deaf ears. A retry
      // comes through here too, with the messages cut back to those before the question.
      return { ...state, ...loaded, phase: 'idle', stream: null, error: null }
    }
    case 'HYDRATE_FAIL':
      return { ...state, phase: 'failed', error: { kind: 'hydration', message: action.message } }
    case 'ACCESS_DENIED':
      return {
        ...state,
        phase: 'failed',
        error: { kind: 'access_denied', message: action.message },
      }
    case 'SUBMIT_TURN': {
      // A stream still open is replaced, and its partial text and cards go with it. From here on
      // the new session id is the one that matches.
      const { userMessage, requestTurn, sessionId, messageId, clearBlockingCardId } = action
      return {
        ...state,
        phase: 'streaming',
        messages: [...state.messages, userMessage],
        requestHistory: [...state.requestHistory, { role: 'user', turn: requestTurn }],
        dismissedBlockingCardIds: clearBlockingCardId
          ? [...state.dismissedBlockingCardIds, clearBlockingCardId]
          : state.dismissedBlockingCardIds,
        stream: { sessionId, messageId, text: '', cards: [], errorMessage: null },
        error: null,
      }
    }
    // Marks the message and leaves the phase alone: a full disk must not interrupt the answer. An
    // id that isn't among the messages marks nothing.
    case 'PERSIST_FAIL':
      return {
        ...state,
        messages: state.messages.map((message) =>
          message.id === action.messageId ? { ...message, syncState: 'pending' } : message,
        ),
      }
    case 'CLEAR':
      // The initial state waits for loading; after clearing there is nothing to load, so the phase
      // goes straight to idle.
      return { ...createInitialAnalyticsChatState(), phase: 'idle' }
    default:
      // Without a stream the left side is undefined and can't equal a session id, so late events
      // give back the same state object.
      return state.stream?.sessionId === action.sessionId
        ? continueStream(state, state.stream, action)
        : state
  }
}

export function selectIsLoading({ phase }: AnalyticsChatState): boolean {
  return phase === 'streaming'
}

/** The card that holds the input: of the answer that is coming in, else of the last one. */
export function selectActiveBlockingCard(state: AnalyticsChatState): AiCardAction | null {
  // Of several streamed cards that ask, the last wins. While an answer streams, the last message
  // is the user's, so the fallback gives null until such a card arrives.
  const streamed = state.stream?.cards.filter(isBlockingCardAction).at(-1)
  return streamed ?? selectPendingBlockingCard(state)
}

export function selectPendingBlockingCard({
  messages,
  dismissedBlockingCardIds,
}: AnalyticsChatState): AiCardAction | null {
  // Only the very last message can hold the input. Once the user has said something after it, an
  // older question no longer blocks.
  const last = messages.at(-1)
  if (last?.role !== 'assistant') return null
  const card = last.cards
    ?.filter((action) => isBlockingCardAction(action) && shouldBlockChatInputForCard(action))
    .at(-1)
  // The dismissed ids are looked at after the last card has been picked. With 'a' and 'b' both
  // asking and 'b' dismissed, the result is null; filtering the dismissed ones first would bring
  // 'a' back.
  return card && !dismissedBlockingCardIds.includes(card.cardId) ? card : null
}

/** A card updated by a later one keeps its place. */
function upsertClientCard(
  cards: readonly AiCardAction[],
  card: AiCardAction,
): readonly AiCardAction[] {
  // Matched by card id: [a, b] followed by a new a gives [a, b] with the new a in front, and a new
  // c is added at the end. A card sent twice thus shows once.
  const isKnown = cards.some(({ cardId }) => cardId === card.cardId)
  return isKnown
    ? cards.map((known) => (known.cardId === card.cardId ? card : known))
    : [...cards, card]
}

/** One that can't be read could never be answered. */
function shouldBlockChatInputForCard(card: AiCardAction): boolean {
  // Without this check a card drawn as malformed would hold the input with nothing to answer on
  // it.
  return isDecisionCardAction(card) && isRenderableAnalyticsArtifact(card)
}

function continueStream(
  state: AnalyticsChatState,
  stream: AnalyticsStreamState,
  action: StreamAction,
): AnalyticsChatState {
  // Called with a stream whose session id already matches the action, so the cases need not check
  // it again.
  switch (action.type) {
    case 'STREAM_DELTA':
      return { ...state, stream: { ...stream, text: stream.text + action.delta } }
    case 'STREAM_ARTIFACT':
      return { ...state, stream: { ...stream, cards: upsertClientCard(stream.cards, action.card) } }
    case 'STREAM_ERROR':
      // An error doesn't end the stream: the phase stays, and what has come so far is kept. The
      // session ends it afterwards with STREAM_DONE or ABORT.
      return { ...state, stream: { ...stream, errorMessage: action.message } }
    case 'STREAM_DONE': {
      const { assistantMessage, requestHistoryEntry } = action
      // The message and its history entry are added in one step, and the stream goes in the same
      // step, so the answer isn't seen twice or missing in between.
      return {
        ...state,
        phase: 'idle',
        messages: [...state.messages, assistantMessage],
        requestHistory: requestHistoryEntry
          ? [...state.requestHistory, requestHistoryEntry]
          : state.requestHistory,
        stream: null,
      }
    }
    case 'ABORT':
      // What was streamed is lost, while the user's message and its history entry remain.
      return { ...state, phase: 'idle', stream: null }
  }
}
