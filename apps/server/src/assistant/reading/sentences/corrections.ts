/**
 * "黑色M两件，不对，是L": what stands behind the correction takes the place of the last of its kind, word by word. Where
 * nothing stands before it, it is about what stands on the screen: "不对，是L" is "改成L".
 */

import { splitAtPauses } from './asides'
import type { Spoken } from './wishes'

type Words = readonly Spoken[]

const NAMING = 'this goods place color size number role pieces'.split(' ')

export function correct(words: Words): Words {
  const at = words.findIndex(({ kind }) => kind === 'correction')
  const correction = words[at]
  if (!correction) return words
  const behind = words.slice(at + 1)
  const told = correction.text.endsWith('不对') ? behind : skipWrong(behind)
  // "不是L，是XL" is "L不对，是XL".
  const gone = behind.slice(0, behind.length - told.length)
  const before = at > 0 ? words.slice(0, at) : gone.filter(({ kind }) => /color|size/.test(kind))
  const [said = [], ...more] = splitAtPauses(told).filter((clause) => clause.length > 0)
  const pause = { ...correction, kind: 'pause' } as const
  const rest = more.flatMap((clause) => [pause, ...clause])
  // "是L不是M": what was said holds.
  if (correction.text === '不是' && told === behind && behind.findIndex(isTelling) !== 0) {
    const others = said.filter(({ kind }) => before.every((word) => word.kind !== kind))
    return before.length === 0 ? words : [...before, pause, ...others, ...rest]
  }
  const right = said.filter((word) => !isRight(word))
  // "那两条27看错了"
  const counts = before.filter(({ kind }) => kind === 'count' && correction.text.includes('错'))
  const named = before.filter((word) => !counts.includes(word))
  if (right.length > 0 && named.every(({ kind }) => NAMING.includes(kind))) {
    const deed = right.find((word) => word.kind === 'deed')?.deed
    // "再来两件", and then "不对，再来三件": five more, or three?
    if (deed && /more|less|also/.test(deed)) return words
    // "再来一件", and then "不对，两件": two more, or two in all?
    const isOfMoney = /^(?:control|credit)$/.test(said[0]?.kind ?? '')
    const isOpen = told === behind && (isOfMoney || said.every(({ kind }) => kind === 'count'))
    if (!named[0] && (deed || isOpen)) return [...said, ...rest]
    // "M数错了，是五件", "不对，S是三条", "不对，28四条"
    const value = said.map(({ kind }) => /^(?:is|count)$/.test(kind)).lastIndexOf(true)
    const names = said.slice(0, Math.max(value, 0)).filter((word) => !isRight(word))
    const set = { ...correction, kind: 'deed', deed: 'set' } as const
    // "价格不对，是四十二", "数量不对，是十二"
    const { text } = correction
    const price = text.includes('价') && ({ ...correction, kind: 'role', role: 'price' } as const)
    const pieces = text.includes('数量') && ({ ...correction, kind: 'pieces' } as const)
    const about = price || pieces || []
    return [named, counts, names, about, set, right.slice(names.length), rest].flat()
  }
  const kinds = before.map(({ kind }) => kind)
  const wrong = right.map(({ kind }) => kinds.lastIndexOf(kind))
  // "黑色SML，S不对，是XL": the first S would stay.
  const [last] = before.slice(-1).filter(({ kind }) => kind !== 'pause')
  if (before.some((word) => word !== last && word.text === last?.text)) return words
  // A word may have nothing that it could replace, or two would replace the same.
  if (!right[0] || wrong.includes(-1) || new Set(wrong).size < wrong.length) return words
  // "26014六个不对五个26067三个": is it five of 26067?
  const isMixed = wrong.some((place, index) => place < (wrong[index - 1] ?? 0))
  if (isMixed && more[0]?.[0]?.kind === 'count') return words
  return [...before.map((word, index) => right[wrong.indexOf(index)] ?? word), ...rest]
}

/** "不是M，是L" and "不是M，L" are "不对，是L". */
function skipWrong(words: Words): Words {
  const at = words.findIndex(isTelling)
  const right = words.slice(at).find((word) => !isTelling(word))
  return at > 0 && right?.kind === words[0]?.kind ? words.slice(at) : words
}

function isTelling(word: Spoken): boolean {
  return word.kind === 'pause' || isRight(word)
}

/** Says what it should be: "不对，要L", "不对，是L". */
function isRight(word: Spoken): boolean {
  return word.kind === 'is' || (word.kind === 'deed' && /add|set/.test(word.deed))
}
