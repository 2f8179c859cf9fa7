/** Whoever answers questions about the business: rules that are written here, or a language model. */

import type { Book } from './books'
import type { DisplayCard } from './cardTools'
import type { QueryRow } from './queryBooks'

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
  show(card: DisplayCard): void
  say(text: string): void
}

export interface AssistantModel {
  answer(question: Question, tools: AnswerTools): Promise<void>
}
