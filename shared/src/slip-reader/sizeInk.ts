/** Divides the ink of M1 XL2 into sizes and their pieces. */

import { around, type Mark } from './ink'
import { compareWithInk } from './letterShapes'
import { lettersOf } from './raisedDigits'

export interface CountedInk {
  readonly word: string
  readonly ink: readonly Mark[]
  readonly pieces: readonly Mark[]
}

/** As they follow each other. */
const SIZES: readonly (readonly string[])[] = [
  ['S'],
  ['M'],
  ['L'],
  ['XL'],
  ['XXL', '2XL'],
  ['XXXL', '3XL'],
  ['4XL'],
  ['5XL'],
]
const MOST_DIGITS = 3
/** How little a letter may fit its ink. */
const LEAST = 0.01
/** Of its height. */
const WIDEST_DIGIT = 0.9
/** For a gap of a letter's height within a word or a number, as a logarithm. */
const GAP = 3
/** How many times as likely as any other way, as a logarithm. */
const CLEARLY = 2

interface Way {
  readonly likelihood: number
  readonly parts: readonly CountedInk[]
}

/** Undefined where the ink may be divided in several ways. */
export function divideSizes(
  marks: readonly Mark[],
  letterHeight: number,
): readonly CountedInk[] | undefined {
  const letters = lettersOf(marks, letterHeight)
  const gaps = letters.map((own, at) => {
    const before = letters[at - 1]
    return before ? Math.max(0, around(own).left - around(before).right) / letterHeight : 0
  })
  const inkOf = (from: number, to: number) => letters.slice(from, to).flat()
  const likelihoodWithin = (from: number, to: number) =>
    -GAP * gaps.slice(from + 1, to).reduce((sum, gap) => sum + gap, 0)
  const digits = letters.map((own) => {
    const fitOf = compareWithInk(own, letterHeight)
    const fit = Math.max(...[...'0123456789'].map(fitOf))
    const { left, right, top, bottom } = around(own)
    // Digits that touch look like none of them.
    const areSeveral = right - left > (bottom - top) * WIDEST_DIGIT
    return fit < LEAST && !areSeveral ? Number.NEGATIVE_INFINITY : Math.log(Math.max(LEAST, fit))
  })
  const known = new Map<string, readonly Way[]>()
  const divide = (from: number, rank: number): readonly Way[] => {
    if (from === letters.length) return [{ likelihood: 0, parts: [] }]
    const key = `${from} ${rank}`
    const before = known.get(key)
    if (before) return before
    const ways: Way[] = []
    for (const [own, words] of SIZES.entries()) {
      if (own < rank) continue
      for (const word of words) {
        const end = from + word.length
        if (end >= letters.length) continue
        const fit = compareWithInk(inkOf(from, end), letterHeight)(word)
        if (fit < LEAST) continue
        for (let to = end + 1; to <= Math.min(letters.length, end + MOST_DIGITS); to++) {
          const likelihood =
            Math.log(fit) +
            likelihoodWithin(from, end) +
            likelihoodWithin(end, to) +
            digits.slice(end, to).reduce((sum, digit) => sum + digit, 0)
          const part = { word, ink: inkOf(from, end), pieces: inkOf(end, to) }
          for (const rest of divide(to, own + 1)) {
            ways.push({
              likelihood: likelihood + rest.likelihood,
              parts: [part, ...rest.parts],
            })
          }
        }
      }
    }
    const best = ways.sort((a, b) => b.likelihood - a.likelihood).slice(0, 2)
    known.set(key, best)
    return best
  }
  const [best, next] = divide(0, 0)
  const isClear =
    best &&
    Number.isFinite(best.likelihood) &&
    (!next || best.likelihood - next.likelihood >= CLEARLY)
  return isClear ? best.parts : undefined
}
