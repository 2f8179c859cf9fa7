/**
 * Tells letters by the shape of their ink. It knows single letters only, but errs elsewhere than the model, which reads
 * whole lines: where both say the same, it is so.
 */

import { around } from './ink'
import { cutInk, type Inked, measureLetter } from './letterFeatures'
import { LETTER_WEIGHTS } from './letterWeights'
import { groupStacked } from './raisedDigits'

/** I and O are written like 1 and 0. */
export const LETTERS = '0123456789ABCDEFGHJKLMNPQRSTUVWXYZ'
/** Crossed out, or several that touch. */
const NONE = LETTERS.length

/** Of the height of a text: letters that touch are cut at such steps. */
const STEP = 0.1
/** In steps. */
const WIDEST = 11

/**
 * Tells of a text, from 0 to 1, how well the ink fits the letter that fits it least. Letters that touch are cut where they
 * fit best, or at the first cuts where they fit well `enough`: to try them all takes long. From the place `digitsFrom` on,
 * a digit is compared with digits only.
 */
export function compareWithInk(
  marks: readonly Inked[],
  letterHeight: number,
  { enough = 1, digitsFrom = 1 } = {},
): (text: string) => number {
  const groups = groupLetters(marks, letterHeight).map((own) =>
    compareGroup(own, letterHeight, { enough, digitsFrom }),
  )
  return (text) => {
    const letters = [...text.replace(/[^A-Z\d]/g, '')]
    // How well the marks so far fit the first letters.
    let best: readonly number[] = [1]
    for (const [place, fit] of groups.entries()) {
      const next: number[] = []
      // Each of those behind it has a letter at least.
      const last = letters.length - (groups.length - place - 1)
      for (const [start, before] of best.entries()) {
        if (!before) continue
        for (let end = start + 1; end <= last; end++) {
          next[end] = Math.max(next[end] ?? 0, Math.min(before, fit(letters, start, end)))
        }
      }
      best = next
    }
    return best[letters.length] ?? 0
  }
}

function groupLetters(marks: readonly Inked[], letterHeight: number) {
  return groupStacked(marks).filter((own) => {
    const { top, bottom } = around(own)
    // The dash of a code is wide, but low.
    return bottom - top > letterHeight / 2
  })
}

/** Of marks that touch: how well they fit the letters from `start` up to `end`. */
function compareGroup(
  group: readonly Inked[],
  letterHeight: number,
  { enough, digitsFrom }: { readonly enough: number; readonly digitsFrom: number },
) {
  const { left, right, top, bottom } = around(group)
  const step = Math.max(bottom - top, letterHeight / 2) * STEP
  const steps = Math.max(1, Math.round((right - left) / step))
  const cutAt = (place: number) => left + ((right - left) * place) / steps
  const known = new Map<string, readonly number[]>()
  const sharesOf = (from: number, to: number) => {
    const key = `${from} ${to}`
    const before = known.get(key)
    if (before) return before
    const part = group
      .flatMap((mark) => (from === 0 ? mark : cutInk(mark, cutAt(from))[1]))
      .flatMap((mark) => (to === steps ? mark : cutInk(mark, cutAt(to))[0]))
    const own = part.length > 0 ? judge(part) : []
    known.set(key, own)
    return own
  }
  return (letters: readonly string[], start: number, end: number): number => {
    const fits = new Map<string, number>()
    const fitBehind = (place: number, from: number): number => {
      if (place === end) return Number(from === steps)
      const key = `${place} ${from}`
      const before = fits.get(key)
      if (before !== undefined) return before
      const isLast = place === end - 1
      const isAlone = isLast && place === start
      let best = 0
      const usual = from + (steps - from) / (end - place)
      for (const to of isLast ? [steps] : cutsAround(usual, from, steps)) {
        if (best >= enough) break
        if (to - from > WIDEST && !isAlone) continue
        const own = shareOf(letters[place] ?? '', place >= digitsFrom, sharesOf(from, to))
        if (own > best) best = Math.max(best, Math.min(own, fitBehind(place + 1, to)))
      }
      fits.set(key, best)
      return best
    }
    return fitBehind(start, 0)
  }
}

/** All between two places, the nearest first. */
function cutsAround(usual: number, from: number, to: number): readonly number[] {
  return Array.from({ length: Math.max(0, to - from - 1) }, (_, at) => from + 1 + at).sort(
    (a, b) => Math.abs(a - usual) - Math.abs(b - usual),
  )
}

/** Among those that may stand there: behind the first letter of a code, digits. */
function shareOf(letter: string, isOfDigits: boolean, shares: readonly number[]): number {
  const isDigit = /\d/.test(letter) && isOfDigits
  const others = shares.filter((_, kind) => !isDigit || kind < 10 || kind === NONE)
  const sum = others.reduce((all, own) => all + own, 0)
  return sum > 0 ? (shares[LETTERS.indexOf(letter)] ?? 0) / sum : 0
}

type Weights = Readonly<Record<keyof typeof LETTER_WEIGHTS, Float32Array>>
let unpacked: Weights | undefined

/** Only who reads a slip needs them. */
function unpackWeights(): Weights {
  const { toHidden, hidden, toLetters, letters } = LETTER_WEIGHTS
  return {
    toHidden: decode(toHidden),
    hidden: decode(hidden),
    toLetters: decode(toLetters),
    letters: decode(letters),
  }
}

/** How likely the ink is each of the letters, or none. */
export function judge(marks: readonly Inked[]): readonly number[] {
  unpacked ??= unpackWeights()
  const { toHidden, hidden, toLetters, letters } = unpacked
  const seen = layer(measureLetter(marks), toHidden, hidden).map((value) => Math.max(0, value))
  const told = layer(seen, toLetters, letters)
  const most = Math.max(...told)
  const shares = Array.from(told, (value) => Math.exp(value - most))
  const sum = shares.reduce((all, own) => all + own, 0)
  return shares.map((own) => own / sum)
}

/** What the input, weighted, comes to. */
export function layer(
  input: Float32Array,
  weights: Float32Array,
  start: Float32Array,
): Float32Array {
  const output = start.slice()
  for (const [row, value] of input.entries()) {
    if (value === 0) continue
    for (let place = 0; place < output.length; place++) {
      output[place] = (output[place] ?? 0) + value * (weights[row * output.length + place] ?? 0)
    }
  }
  return output
}

function decode({ scale, values }: { readonly scale: number; readonly values: string }) {
  return Float32Array.from(atob(values), (byte) => ((byte.charCodeAt(0) << 24) >> 24) * scale)
}
