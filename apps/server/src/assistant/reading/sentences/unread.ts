/** What is told of a sentence that holds words which no form takes. */

import type { Token } from '../words/tokens'
import type { Word } from './word'

type Heard = readonly Token<Word>[]

export interface Unread {
  readonly said: string
  /** What could be done without the clauses that hold it. */
  readonly rest?: string | undefined
}

/** What nobody may lose by a touch. */
const UNDERSTOOD = 'goods color size partner control credit count number yuan percent'.split(' ')
/** "先别拿", "是退的", "不用补钱": without it the rest says the opposite. */
const TURNING = /[不没别未无非退还借送换]/

export function tellUnread(words: Heard, heard: Heard, text: string): Unread {
  const isRead = ({ from }: Heard[number]) => words.every((word) => word.from !== from)
  const clauses = splitClauses(heard)
  const write = (some: readonly Heard[]) =>
    some.map((clause) => text.slice(clause.at(0)?.from, clause.at(-1)?.to)).join('，')
  const unread = clauses.filter((clause) => !clause.every(isRead))
  const read = clauses.filter((clause) => clause.every(isRead))
  const isUnknown = words.every(({ kind }) => kind === 'unknown')
  const told = words.map(({ from, to }) => text.slice(from, to)).join('…')
  // Without its goods a sentence says something else: of "王姐拿26029，记账" nobody wants 记账.
  const isWhole = tell(read, ['goods']) && !tell(unread, UNDERSTOOD) && !TURNING.test(write(unread))
  return { said: isUnknown ? told : write(unread), rest: isWhole ? write(read) : undefined }
}

function tell(clauses: readonly Heard[], kinds: readonly string[]): boolean {
  return clauses.flat().some(({ kind }) => kinds.includes(kind))
}

function splitClauses(words: Heard): readonly Heard[] {
  const end = words.findIndex(({ kind }) => kind === 'pause')
  if (end < 0) return words.length > 0 ? [words] : []
  return [...(end > 0 ? [words.slice(0, end)] : []), ...splitClauses(words.slice(end + 1))]
}
