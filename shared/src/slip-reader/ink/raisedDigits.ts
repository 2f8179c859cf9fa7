/** 39⁵ is 39.5: people write decimals small and high, and the model gives plain digits. */

import { median } from '../page/median'
import type { Box } from '../page/sheet'
import { around, type InkReader, UNREAD } from './ink'

/** Of the height of a digit: how far above the foot of the others a raised one ends. */
const RAISED = 0.3
const HARDLY_RAISED = 0.15
const HIGH = 0.4
const STROKE = 0.3
const SMALL = 0.8
/** Of that height: the right side of a digit that touches the one before it. */
const SIDE = 0.3
/** Of its height: how wide a one may be. */
const ONE = 0.4
/** Of the height of the higher one. */
const SIDE_BY_SIDE = 0.6

/** `marks` are those of the price, from left to right; digits that touch are one. */
export function putDecimalPoint(
  price: string,
  marks: readonly Box[],
  { findInk }: Pick<InkReader, 'findInk'>,
): string {
  const digits = joinStacked(marks)
  const last = digits.at(-1)
  if (!/^\d{2,}$/.test(price) || !last) return price
  // Single digits are written higher, lower or larger than the rest: a one mostly.
  const height = median(digits.map(({ top, bottom }) => bottom - top))
  const foot = median(digits.map(({ bottom }) => bottom))
  const isHigher = ({ bottom }: Box) => foot - bottom > height * RAISED
  const isRaised = (digit: Box) => isHigher(digit) && digit.bottom - digit.top < height * SMALL
  const raised = digits.filter(isRaised).length
  if (raised > 0) {
    const areLast = digits.slice(-raised).every(isRaised) && raised < price.length
    const decimals = price.slice(-raised)
    // Nobody writes a single nought behind the point.
    if (areLast && decimals === '0') return UNREAD
    return areLast ? `${price.slice(0, -raised)}.${decimals}` : price
  }
  // Raised but as large as the others, or small but hardly raised: ten times the price is worse than a question.
  const isSmall = last.bottom - last.top < height * SMALL
  if (foot - last.bottom > height * (isSmall ? HARDLY_RAISED : RAISED)) return UNREAD
  // Beside a 9 that reaches far down, even a low 2 looks like the foot of the line.
  const lowest = Math.max(...digits.map(({ bottom }) => bottom))
  const others = digits
    .slice(0, -1)
    .filter(({ left, right, top, bottom }) => right - left > (bottom - top) * ONE)
  const isTiny = others.length > 0 && others.every((digit) => sizeOf(last) < sizeOf(digit) * SMALL)
  if (isTiny && lowest - last.bottom > height * HARDLY_RAISED) return UNREAD
  // The right side of a 4, a 7 or a 9 never reaches its foot.
  if (digits.length >= price.length || /[479]$/.test(price)) return price
  const side = findInk({ ...last, left: last.right - height * SIDE }).marks
  const { top, bottom } = around(side.length > 0 ? side : [last])
  const [rise, size] = [foot - bottom, bottom - top]
  // The upper stroke of a 5 reaches further than the rest of it.
  const isPart = size < height * STROKE || size >= height * SMALL
  if (isPart || rise <= height * HARDLY_RAISED) return price
  // Of others than a 5 the side alone says too little, and of one that hardly ends higher.
  return rise > height * HIGH && price.endsWith('5') ? `${price.slice(0, -1)}.5` : UNREAD
}

function sizeOf({ left, right, top, bottom }: Box): number {
  return right - left + bottom - top
}

/** The upper stroke of a 5 is often a mark of its own. */
export function joinStacked(marks: readonly Box[]): readonly Box[] {
  return groupStacked(marks).map(around)
}

/** The marks of each letter. */
export function groupStacked<Own extends Box>(marks: readonly Own[]): readonly (readonly Own[])[] {
  const letters: Own[][] = []
  for (const mark of marks) {
    const group = letters.at(-1)
    const last = group && around(group)
    const narrower = last && Math.min(last.right - last.left, mark.right - mark.left)
    const isBeside = last !== undefined && standSideBySide(last, mark)
    if (group && narrower && !isBeside && last.right - mark.left > narrower / 2) group.push(mark)
    else letters.push([mark])
  }
  return letters
}

/** A one that leans over its neighbour is as high. */
function standSideBySide(a: Box, b: Box): boolean {
  const shared = Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top)
  return shared > Math.max(a.bottom - a.top, b.bottom - b.top) * SIDE_BY_SIDE
}
