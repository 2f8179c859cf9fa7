/**
 * "黑色M两件，不对，是L": what stands behind the correction takes the place of the last of its kind, word by word. Where
 * nothing stands before it, it is about what stands on the screen: "不对，是L" is "改成L".
 */

import type { Spoken } from './wishes'

type Words = readonly Spoken[]

const NAMING = 'this goods place color size number role pieces'.split(' ')

export function correct(words: Words): Words {
  const at = words.findIndex(({ kind }) => kind === 'correction')
  const correction = words[at]
  if (!correction) return words
  const before = words.slice(0, at)
  const behind = words.slice(at + 1)
  // "那两条27看错了"
  const counts = before.filter(({ kind }) => kind === 'count' && correction.text.includes('错'))
  const named = before.filter((word) => !counts.includes(word))
  const isNamed = named.length > 0 && named.every(({ kind }) => NAMING.includes(kind))
  const told = skipWrong(behind)
  const [said = [], ...more] = splitAtPause(told)
  // "是L不是M": what was said holds.
  if (correction.text === '不是' && told === behind && behind.findIndex(isTelling) !== 0) {
    return before.length === 0 ? words : [...before, ...more.flat()]
  }
  // "换27，不对，换28"
  const deeds = before.flatMap(({ kind, text }) => (kind === 'deed' ? text : []))
  const right = said.filter((word) => !isRight(word) && !deeds.includes(word.text))
  const rest = more.flat()
  const set = { ...correction, kind: 'deed', deed: 'set' } as const
  // "M数错了，是五件"
  if (isNamed && right.length > 0) return [...named, ...counts, set, ...right, ...rest]
  if (before.every(({ kind }) => kind === 'pause')) {
    // "再来一件", and then "不对，两件": two more, or two in all?
    const isOpen = told === behind && said.every(({ kind }) => kind === 'count')
    const deed = right.find((word) => word.kind === 'deed')?.deed
    // "再来两件", and then "不对，再来三件": five more, or three?
    if (deed === 'more' || deed === 'less' || (isOpen && rest.length > 0)) return words
    if (isOpen || deed !== undefined) return [...said, ...rest]
    // "不对，S是三条", "不对，28四条，29六条"
    const changed = said.flatMap((word, at) => {
      const isOfNamed = word.kind === 'count' && NAMING.includes(said[at - 1]?.kind ?? '')
      return word.kind === 'is' ? set : isRight(word) ? [] : isOfNamed ? [set, word] : word
    })
    return [...(changed.includes(set) ? changed : [set, ...right]), ...rest]
  }
  const corrected = replaceLast(before, right)
  return corrected ? [...corrected, ...rest] : words
}

/** "不是M，是L" and "不是M，L" are "不对，是L". */
function skipWrong(words: Words): Words {
  const tell = (some: Words) =>
    some.flatMap((word) => (isTelling(word) ? [] : word.kind.replace('number', 'count'))).join()
  const at = words.findIndex(isTelling)
  const [right = []] = splitAtPause(words.slice(at + 1))
  return at > 0 && tell(words.slice(0, at)) === tell(right) ? words.slice(at) : words
}

function isTelling(word: Spoken): boolean {
  return word.kind === 'pause' || isRight(word)
}

/** Nothing where a word has nothing that it could replace, or two would replace the same. */
function replaceLast(words: Words, right: Words): Words | undefined {
  const wrong = right.map(({ kind }) => words.map((word) => word.kind).lastIndexOf(kind))
  const isClear = right.length > 0 && !wrong.includes(-1) && new Set(wrong).size === wrong.length
  return isClear ? words.map((word, index) => right[wrong.indexOf(index)] ?? word) : undefined
}

/** The clause behind the correction, and then all that follows, with the pauses ahead. */
function splitAtPause(words: Words): readonly Words[] {
  const start = words.findIndex(({ kind }) => kind !== 'pause')
  const said = words.slice(start)
  const end = said.findIndex(({ kind }) => kind === 'pause')
  return end < 0 ? [said] : [said.slice(0, end), said.slice(end)]
}

/** Says what it should be: "不对，要L", "不对，是L". */
function isRight(word: Spoken): boolean {
  return word.kind === 'is' || (word.kind === 'deed' && /add|set/.test(word.deed))
}
