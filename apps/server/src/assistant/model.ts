/** Whoever answers questions and understands sentences: rules that are written here, or a language model. */

import type { ScreenAgentRequestPayload } from '@corvane/shared/ai'
import type { Book } from './books'
import type { AssistantCard } from './cardTools'
import type { QueryRow } from './queryBooks'
import type { FindWords } from './reading/words/words'

/** More than a minute of speech. */
export const LONGEST_SENTENCE = 500
export const TOO_LONG = '说得太长了，请分几次说'

export interface ChatTurn {
  readonly role: 'user' | 'assistant'
  readonly text: string
}

export interface Question {
  /** The conversation, the question last. */
  readonly turns: readonly ChatTurn[]
  readonly now: Date
  /** Aborted when the asker has gone. */
  readonly signal: AbortSignal
}

/** All that an answer can do. It sees the business through them alone. */
export interface AnswerTools {
  /** What the asker may read, with documents since that time or of the last year. */
  books(since?: Date): readonly Book[]
  /** In PostgreSQL's SQL, over the books as tables. Only for statements that are written in this code. */
  queryOwn<Row extends QueryRow>(statement: string, since: Date): Promise<readonly Row[]>
  /** For statements that a model wrote. Rejects with a `QueryRefusal` for it to read. */
  queryForeign(statement: string): Promise<readonly QueryRow[]>
  /** Which names of the business occur in a question. */
  readonly findWords: FindWords
  /** The sales of colleagues are kept from the asker. */
  readonly seesOwnSalesOnly: boolean
  /** Each shop where the asker works, the present one first, in the rights that he has there. */
  shops(): Promise<readonly ShopAnswerTools[]>
  show(card: AssistantCard): void
  say(text: string): void
}

export interface ShopAnswerTools {
  readonly name: string
  readonly tools: AnswerTools
}

/** What is to be done on a screen. */
export interface ScreenWish {
  readonly screenId: ScreenAgentRequestPayload['screenId']
  readonly snapshot: ScreenAgentRequestPayload['snapshot']
  /** What the user said, as the device has tidied it. */
  readonly text: string
  /** What was said before, by both. */
  readonly history?: readonly ChatTurn[] | undefined
  /** Why the last answer was not taken. */
  readonly refusal?: string | undefined
  /** Which names of the business occur in what was said. */
  readonly findWords: FindWords
  /** Aborted when nobody waits for the answer any more. */
  readonly signal?: AbortSignal | undefined
}

export interface AssistantModel {
  /** Answers as it likes: whoever asks checks it before anything is done. */
  planScreen(wish: ScreenWish): Promise<unknown>
  answer(question: Question, tools: AnswerTools): Promise<void>
}
