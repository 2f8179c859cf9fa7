/** The clauses of a sentence: what was said in each, and which words of it nobody has understood. */

import { NUMBER, UNIT } from '../words/spokenNumbers'
import { isStory } from '../words/stories'
import type { SpokenWord } from '../words/vocabulary'
import type { Part, Reading } from './parts'
import { namesGoods } from './state'

const COUNT = new RegExp(NUMBER + UNIT)

export interface Clause {
  readonly text: string
  /** Nothing that has words in it is done. */
  readonly isUnclear: boolean
  /** "小发夹，不要了": what is said behind a name that nobody knows isn't about the goods before. */
  readonly isOfUnknown: boolean
  /** As they were said, with what stands between them. */
  readonly leftover: string
  readonly understood: string
  readonly isQuestion: boolean
  readonly isStory: boolean
}

export function readClauses({ words, leftovers, takenBack, parts }: Reading): readonly Clause[] {
  let isOfUnknown = false
  let before: readonly SpokenWord[] = []
  return splitClauses(words).map((clause, index) => {
    const isTold = isStory(clause) && !parts.some(({ clauses }) => clauses.has(index))
    const left = isTold ? [] : [...(leftovers[index] ?? [])].sort((a, b) => a.from - b.from)
    const text = textOf(clause)
    const isUnclear = left.length > 0 || takenBack.has(index)
    const first = left[0] ? clause.map(({ from }) => from).indexOf(left[0].from) : 0
    const last = clause.map(({ to }) => to).indexOf(left.at(-1)?.to ?? -1)
    const behind = clause.slice(last + 1).findIndex(({ kind }) => kind !== 'filler')
    const end = behind < 0 || last < 0 ? clause.length : last + 1 + behind
    // "有一件小了，换成L" and "有三个坏的不算，减掉": and nobody knows which, or that it is only some
    const isUncertain = leftovers[index - 1]?.some(({ text }) => COUNT.test(text)) === true
    const isNameless = isOfUnknown || isUncertain || endsInName(before)
    isOfUnknown = !namesGoods(clause) && isNameless
    before = isTold ? [] : clause
    return {
      text,
      isUnclear,
      isOfUnknown,
      leftover: isUnclear ? textOf(clause.slice(first, end)) : '',
      understood: isUnclear ? textOf([...clause.slice(0, first), ...clause.slice(end)]) : text,
      isQuestion: left.some(({ kind }) => kind === 'question'),
      isStory: isTold,
    }
  })
}

/** "再搭个围脖"; but 太贵了 is none. */
function endsInName(clause: readonly SpokenWord[]): boolean {
  const kinds = clause.map(({ kind }) => kind)
  const name = textOf(clause.slice(kinds.indexOf('unknown')))
  return kinds.at(-1) === 'unknown' && name.length > 1 && !namesGoods(clause)
}

export function splitClauses(words: readonly SpokenWord[]): readonly (readonly SpokenWord[])[] {
  const clauses: SpokenWord[][] = [[]]
  for (const word of words) {
    if (word.kind === 'pause') clauses.push([])
    else clauses.at(-1)?.push(word)
  }
  return clauses
}

/** As it was said, in whatever order its words were put since. */
export function textOf(words: readonly SpokenWord[]): string {
  return [...words]
    .sort((a, b) => a.from - b.from)
    .map(({ text }) => text)
    .join('')
    .trim()
}

/** Says what was understood and what wasn't. */
export function askAboutRest(
  clauses: readonly Clause[],
  withheld: readonly Part[],
): string | undefined {
  const unclear = clauses.filter(({ isUnclear }) => isUnclear)
  if (unclear.length === 0) return undefined
  const questions = unclear.filter(({ isQuestion }) => isQuestion)
  if (questions.length > 0) {
    return `${quote(questions.map(({ text }) => text))}请到“经营分析”里问`
  }
  const touched = new Set(withheld.flatMap((part) => [...part.clauses]))
  const waiting = clauses
    .filter((_, index) => touched.has(index))
    .map(({ understood }) => understood)
  const undone = quote(waiting.filter(Boolean))
  return `${quote(unclear.map(({ leftover }) => leftover))}没听懂${undone && `，${undone}还没有做`}，请换个说法`
}

function quote(texts: readonly string[]): string {
  return texts.map((text) => `“${text}”`).join('')
}
