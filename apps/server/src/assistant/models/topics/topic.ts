/** What a question without a language model is answered from. */

import type { Permission } from '@corvane/shared/records'
import type { AnswerTools } from '../../model'
import type { QueryRow } from '../../queryBooks'
import type { Period } from '../../reading/questions/days'
import type { FilterKind, FilterWord, Notion } from '../../reading/questions/questionWords'

export interface Asked {
  readonly period: Period
  readonly notions: readonly Notion[]
  readonly filters: readonly FilterWord[]
  readonly tools: Pick<AnswerTools, 'show' | 'say'>
  /** Whose figures they are, ahead of a title: "东街分店裤子". */
  readonly about: string
  /** `where` stands in the statement for the condition that a row of this book is of the period, and meant. */
  rows<Row extends QueryRow>(
    book: BookName,
    statement: (where: string) => string,
    period?: Period,
  ): Promise<readonly Row[]>
  /** The same without the days. */
  meant(book: BookName): string
}

export type BookName =
  'sales' | 'sold_goods' | 'purchases' | 'money' | 'customer_debts' | 'supplier_debts' | 'stock'

export interface Topic {
  readonly name: string
  /** All of them are said. */
  readonly notions: readonly Notion[]
  /** What may be said beside them. Anything else is another question. */
  readonly also: readonly Notion[]
  /** What the figures can be narrowed down to. */
  readonly filters: readonly FilterKind[]
  /** "book.column" */
  readonly needs: readonly string[]
  /** What the user lacks when a column is missing. */
  readonly permission: Permission
  /** Of a question that names no time; nothing where the figures are those of now. */
  readonly usualDays: number | undefined
  answer(asked: Asked): Promise<void>
}
