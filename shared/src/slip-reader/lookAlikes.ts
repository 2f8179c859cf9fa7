/** One hand writes its digits alike: of two that look the same and were read as different ones, one is misread. */

import type { Mark } from './ink'
import { measureLetter } from './letterFeatures'
import { judge, LETTERS } from './letterShapes'
import { lettersOf } from './raisedDigits'
import type { SlipCell } from './slipGrid'

/** How far apart the features of two letters are that look the same. */
const ALIKE = 3
const FEWEST_ALIKE = 2
/** How many times as likely as any letter the first digit of all codes has to be, as a logarithm. */
const CLEARLY = 2.5
const HARDLY = 1e-4

export interface WrittenCell {
  readonly cell: SlipCell | undefined
  /** What its marks say, where it is but a part of the cell. */
  readonly text?: string
  readonly marks: readonly Mark[]
  /** Of one size or colour among several. */
  readonly isShare: boolean
}

interface Digit {
  readonly cell: SlipCell
  readonly read: string
  readonly shape: Float32Array
}

/** The cells with a digit whose like was mostly read as another one on the same slip. */
export function findDisputed(
  cells: readonly WrittenCell[],
  letterHeight: number,
): ReadonlySet<SlipCell | undefined> {
  const digits = cells.flatMap((own) => digitsOf(own, letterHeight))
  const isMisread = (own: Digit) => {
    const alike = digits.filter((other) => other !== own && isAlike(own, other))
    // What was hard to read itself confirms none: of twos with a loop, most may seem threes.
    const agreeing = alike.filter(
      ({ cell, read }) => read === own.read && !cell.isGuess && !cell.isDoubtful,
    )
    return alike.filter(({ read }) => read !== own.read).length > agreeing.length
  }
  return new Set(
    digits.filter((own) => !own.cell.isGuess && isMisread(own)).map(({ cell }) => cell),
  )
}

/** The guesses of which each digit looks like several others, all read as the same. */
export function findConfirmed(
  cells: readonly WrittenCell[],
  letterHeight: number,
): ReadonlySet<SlipCell | undefined> {
  const guesses = cells.filter(({ cell }) => cell?.isGuess)
  const digits = cells
    .filter(({ cell }) => !cell?.isGuess && !cell?.isDoubtful)
    .flatMap((own) => digitsOf(own, letterHeight))
    // A stroke that stands alone may be a slash.
    .filter(({ read, cell }) => read !== '1' || /\d\d/.test(cell.text))
  const isConfirmed = (own: Digit) => {
    const alike = digits.filter((other) => isAlike(own, other))
    return alike.length >= FEWEST_ALIKE && alike.every(({ read }) => read === own.read)
  }
  // Who strikes out what wasn't bought leaves no blanks beside it.
  const strokes = guesses.filter(({ cell, isShare }) => isShare && cell?.text === '1')
  const blanks = cells.filter(({ cell, isShare }) => isShare && !cell)
  const mayBeNone = (own: WrittenCell) => strokes.includes(own) && blanks.length < strokes.length
  const confirmed = guesses.filter((own) => {
    const read = digitsOf(own, letterHeight)
    return read.length > 0 && read.every(isConfirmed) && !mayBeNone(own)
  })
  return new Set(confirmed.map(({ cell }) => cell))
}

/**
 * A G that looks like a 6 does so in every code of a slip, and none differs from the others: whether the digit with which
 * all begin may as well be a letter.
 */
export function mayBeginWithLetter(codes: readonly WrittenCell[], letterHeight: number): boolean {
  const written = codes.filter(({ cell }) => /\d{2}/.test(cell?.text ?? ''))
  const [first = '', ...others] = new Set(written.map(({ cell }) => cell?.text[0] ?? ''))
  if (others.length > 0 || !/\d/.test(first)) return false
  const shares = written.flatMap(({ cell, marks }) => {
    const inks = lettersOf(marks, letterHeight)
    const isApart = inks.length === cell?.text.replace(/[^A-Z\d]/g, '').length
    return isApart ? inks.slice(0, 1).map(judge) : []
  })
  const likelihoods = [...LETTERS].map(
    (_, kind) =>
      shares.reduce((sum, own) => sum + Math.log((own[kind] ?? 0) + HARDLY), 0) / shares.length,
  )
  return Math.max(...likelihoods.slice(10)) > (likelihoods[Number(first)] ?? 0) - CLEARLY
}

/** Where each letter has its own ink; behind the strokes of a colour, the last one. */
function digitsOf(
  { cell, text = cell?.text ?? '', marks }: WrittenCell,
  letterHeight: number,
): readonly Digit[] {
  if (!cell) return []
  const inks = lettersOf(marks, letterHeight)
  const letters = [...text.replace(/[^\p{L}\d]/gu, '')]
  const isOfWords = /\p{Script=Han}/u.test(text)
  if (!isOfWords && letters.length !== inks.length) return []
  return letters.slice(isOfWords ? -1 : 0).flatMap((read, at) => {
    const ink = inks.at(isOfWords ? -1 : at)
    return ink && /\d/.test(read) ? [{ cell, read, shape: measureLetter(ink) }] : []
  })
}

/** Each digit is compared with all others: a long slip has many. */
function isAlike({ shape }: Digit, other: Digit): boolean {
  let squares = 0
  for (let at = 0; at < shape.length && squares < ALIKE ** 2; at++) {
    squares += ((shape[at] ?? 0) - (other.shape[at] ?? 0)) ** 2
  }
  return squares < ALIKE ** 2
}
