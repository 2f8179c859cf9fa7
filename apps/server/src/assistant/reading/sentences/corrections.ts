/**
 * "黑色M两件，不对，是L": what stands behind the correction takes the place of the last of its kind, word by word. Where
 * nothing stands before it, it is about what stands on the screen: "不对，是L" is "改成L".
 */

import type { Spoken, Word } from './word'

const CORRECTED: readonly Word['kind'][] = [
  'goods',
  'color',
  'size',
  'count',
  'number',
  'yuan',
  'percent',
  'partner',
]

const NAMING: readonly Word['kind'][] = ['this', 'goods', 'place', 'color', 'size']

export function correct(words: readonly Spoken[]): readonly Spoken[] {
  const at = words.findIndex(({ kind }) => kind === 'correction')
  const correction = words[at]
  if (!correction) return words
  const before = words.slice(0, at)
  // "M是四件，刚才数错了"
  if (at > 0 && at === words.length - 1) return before
  const isNamed = before.length > 0 && before.every(({ kind }) => NAMING.includes(kind))
  const [said = [], ...more] = splitAtPause(skipWrong(words.slice(at + 1)))
  const right = said.filter((word) => word.kind !== 'is' && !isAdding(word))
  const rest = more.flat()
  const set = { ...correction, kind: 'deed', deed: 'set' } as const
  // "M数错了，是五件"
  if (isNamed && right.length > 0) return [...before, set, ...right, ...rest]
  if (before.every(({ kind }) => kind === 'pause')) {
    // "不对，S是三条"
    const is = said.findIndex(({ kind }) => kind === 'is')
    const isTold = is > 0 && said.slice(0, is).every(({ kind }) => NAMING.includes(kind))
    if (isTold) return [...said.slice(0, is), set, ...said.slice(is + 1), ...rest]
    // "再来一件", and then "不对，两件": two more, or two in all?
    const isOpen = said.every(({ kind }) => kind === 'count')
    const deed = right.find((word) => word.kind === 'deed')?.deed
    // "再来两件", and then "不对，再来三件": five more, or three?
    if (deed === 'more' || deed === 'less') return words
    return isOpen || deed !== undefined ? [...said, ...rest] : [set, ...right, ...rest]
  }
  const corrected = replaceLast(before, right)
  return corrected ? [...corrected, ...rest] : words
}

/** "不是M，是L" is "不对，是L". */
function skipWrong(words: readonly Spoken[]): readonly Spoken[] {
  const tell = (some: readonly Spoken[]) =>
    some.flatMap(({ kind }) => (kind === 'pause' ? [] : kind)).join()
  const at = words.findIndex(({ kind }) => kind === 'is')
  const [right = []] = splitAtPause(words.slice(at + 1))
  return at > 0 && tell(words.slice(0, at)) === tell(right) ? words.slice(at) : words
}

/** Nothing where a word has nothing that it could replace, or two would replace the same. */
function replaceLast(
  words: readonly Spoken[],
  right: readonly Spoken[],
): readonly Spoken[] | undefined {
  const wrong = right.map(({ kind }) =>
    CORRECTED.includes(kind) ? words.map((word) => word.kind).lastIndexOf(kind) : -1,
  )
  const isClear = right.length > 0 && !wrong.includes(-1) && new Set(wrong).size === wrong.length
  return isClear ? words.map((word, index) => right[wrong.indexOf(index)] ?? word) : undefined
}

/** The clause behind the correction, and then all that follows, with the pauses ahead. */
function splitAtPause(words: readonly Spoken[]): readonly (readonly Spoken[])[] {
  const start = words.findIndex(({ kind }) => kind !== 'pause')
  if (start < 0) return []
  const said = words.slice(start)
  const end = said.findIndex(({ kind }) => kind === 'pause')
  return end < 0 ? [said] : [said.slice(0, end), said.slice(end)]
}

/** "不对，要L" */
function isAdding(word: Spoken): boolean {
  return word.kind === 'deed' && word.deed === 'add'
}
