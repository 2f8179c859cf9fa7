/** What a question without a language model is answered from. */

import type { Permission } from '@corvane/shared/records'
import type { AnswerTools } from '../../model'
import type { QueryRow } from '../../queryBooks'
import type { Period } from '../periods'

export interface Asked {
  readonly question: string
  readonly period: Period
  readonly tools: Pick<AnswerTools, 'show' | 'say'>
  /** `days` stands in the statement for the condition that a row is of the period. */
  rows<Row extends QueryRow>(
    statement: (days: string) => string,
    period?: Period,
  ): Promise<readonly Row[]>
}

export interface Topic {
  readonly name: string
  readonly words: RegExp
  /** "book.column" */
  readonly needs: readonly string[]
  /** What the user lacks when a column is missing. */
  readonly permission: Permission
  /** Of a question that names no time. */
  readonly usualDays: number
  answer(asked: Asked): Promise<void>
}
