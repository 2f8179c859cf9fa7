/** What stands there, colour by colour and size by size, and which of it somebody calls 白色那件. */

import type { Page } from '../page'
import { withoutKind } from '../words/corrections'
import { PIECES } from '../words/spokenNumbers'
import { readLine, wasCounted } from './counted'
import { findProduct, kindOf, linesOf, type ProductLine, readLabel } from './lines'

/**
 * One entry per colour and size of a line. `line` stays the very object from `linesOf`, since
 * `findPiles` looks it up by identity among the lines that a name finds.
 */
export interface Pile {
  readonly line: ProductLine
  readonly number: string
  /** Its number, colour and size. */
  readonly called: string
  readonly color: string
  readonly size: string
  readonly quantity: number
}

/** Of a stocktake, only what was counted. */
export function pilesOf(page: Page): readonly Pile[] {
  return linesOf(page).flatMap((line) => {
    const counts = readLine(line, page)
    // `counted` stays undefined where the page has no counted cells for the line, and then the
    // line's own cells are used. An empty list means that cells are there but none was counted,
    // and such a line yields no pile.
    const counted = counts?.cells
      ?.filter(wasCounted)
      .map(({ actualQuantity, ...cell }) => ({ ...cell, quantity: actualQuantity }))
    const quantity = counts?.actualQuantity ?? line.quantity ?? 0
    const cells = counted ?? line.cells ?? []
    const { number } = readLabel(line)
    if (cells.length === 0 && !counted) {
      return { line, number, called: number, color: '', size: '', quantity }
    }
    return cells.map(({ axis1Value: color, axis2Value: size, quantity: pieces }) => {
      return { line, number, called: number + color + size, color, size, quantity: pieces }
    })
  })
}

/** "白色那件" */
export const THAT_ONE = new RegExp(`[那这][${PIECES}]$`)

/** "白色那件", "M码的", "26013" and "白色衬衫": colours and sizes come before names. */
export function findPiles(name: string, piles: readonly Pile[], page: Page): readonly Pile[] {
  // The ending goes first, as the pattern holds only at the end: "白色的那件" becomes "白色的", then "白色".
  // Capitals let "m" meet "M".
  const said = name.replace(THAT_ONE, '').replaceAll('的', '').toUpperCase()
  if (said === '') return []
  const isOfSpec = ({ color, size }: Pile) =>
    [color, size, color + size].some((each) => withoutKind(each) === withoutKind(said))
  // A title of one character names goods only where `kindOf` knows it, or where it is the whole
  // number.
  const isOfName = (title: string, { line, number }: Pile) =>
    title === number ||
    ((title.length > 1 || kindOf(title) !== undefined) &&
      findProduct({ kind: 'product', name: title }, page).includes(line))
  // The empty colour tries the whole text as a name. "白色衬衫" then matches by "白色" and "白衬衫" by "白",
  // each leaving "衬衫" to be found.
  const isOf = (pile: Pile) =>
    ['', pile.color, pile.color.replace(/色$/, '')].some(
      (color) => said.startsWith(color) && isOfName(said.slice(color.length), pile),
    )
  const own = piles.filter(isOfSpec)
  return own.length > 0 ? own : piles.filter(isOf)
}

export function sumOf(piles: readonly Pile[]): number {
  return piles.reduce((sum, { quantity }) => sum + quantity, 0)
}
