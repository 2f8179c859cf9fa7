/** What is told of a sentence that holds words which no form takes. */

import type { Token } from '../words/tokens'
import type { Word } from './word'

type Heard = readonly Token<Word>[]

export interface Unread {
  readonly unread: {
    readonly said: string
    /** What could be done without it: without the words, or without all that was said with them. */
    readonly rests: readonly string[]
  }
}

const NAMES: readonly Word['kind'][] = ['goods', 'color', 'size', 'partner', 'control']
/** What nobody may lose by a touch. */
const UNDERSTOOD: typeof NAMES = [...NAMES, 'count', 'number', 'yuan', 'percent']

export function tellUnread(words: Heard, heard: Heard, text: string): Unread {
  const isRead = ({ from }: Heard[number]) => words.every((word) => word.from !== from)
  const clauses = splitClauses(heard)
  const write = (some: readonly Heard[]) =>
    some.map((clause) => text.slice(clause.at(0)?.from, clause.at(-1)?.to)).join('，')
  const unread = clauses.filter((clause) => !clause.every(isRead))
  const read = clauses.filter((clause) => clause.every(isRead))
  // Without its goods a sentence says something else: of "王姐拿26029，记账" nobody wants 记账.
  const isWhole = tell(read, ['goods']) && !tell(unread, UNDERSTOOD)
  const isUnknown = words.every(({ kind }) => kind === 'unknown')
  // "又找到两件" is more than 两件, and "羊毛短裙" no 短裙.
  const isCut = heard.some(
    (word, index) => word.kind === 'goods' && !word.number && heard[index - 1]?.kind === 'unknown',
  )
  const isNamed = unread.every((clause) => tell([clause], NAMES))
  const told = words.map(({ from, to }) => text.slice(from, to)).join('…')
  return {
    unread: {
      said: isUnknown ? told : write(unread),
      rests: [
        ...(isWhole ? [write(read)] : []),
        ...(isUnknown && isNamed && !isCut ? [without(words, text)] : []),
      ].filter(Boolean),
    },
  }
}

function without(words: Heard, text: string): string {
  const ends = [...words.map(({ from }) => from), text.length]
  const starts = [0, ...words.map(({ to }) => to)]
  const parts = starts.map((start, index) => text.slice(start, ends[index]))
  return parts
    .join(' ')
    .replace(/\s*([，,。])[\s，,。]*/g, '$1')
    .replace(/^[，,\s]+|[，,\s]+$/g, '')
}

function tell(clauses: readonly Heard[], kinds: readonly Heard[number]['kind'][]): boolean {
  return clauses.flat().some(({ kind }) => kinds.includes(kind))
}

function splitClauses(words: Heard): readonly Heard[] {
  const end = words.findIndex(({ kind }) => kind === 'pause')
  if (end < 0) return words.length > 0 ? [words] : []
  return [...(end > 0 ? [words.slice(0, end)] : []), ...splitClauses(words.slice(end + 1))]
}
