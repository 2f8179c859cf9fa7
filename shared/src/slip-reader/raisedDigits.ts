/** 39⁵ is 39.5: people write decimals small and high, and the model gives plain digits. */

import { around, type InkReader, UNREAD } from './ink'
import type { Box } from './sheet'

/** Of the height of the first digit: how far above its foot a raised one ends. */
const RAISED = 0.3
const HIGH = 0.4
const STROKE = 0.3
const SMALL = 0.8
/** Of that height: the right side of a digit that touches the one before it. */
const SIDE = 0.3

/** `marks` are those of the price, from left to right; digits that touch are one. */
export function putDecimalPoint(
  price: string,
  marks: readonly Box[],
  { letterHeight, findInk }: Pick<InkReader, 'letterHeight' | 'findInk'>,
): string {
  const digits = joinStacked(marks)
  const [first] = digits
  const last = digits.at(-1)
  if (!/^\d{2,}$/.test(price) || !first || !last) return price
  const height = first.bottom - first.top
  const isRaised = ({ top, bottom }: Box) =>
    first.bottom - bottom > height * RAISED && bottom - top < Math.min(height, letterHeight) * SMALL
  const raised = digits.filter(isRaised).length
  if (raised > 0) {
    const areLast = digits.slice(-raised).every(isRaised) && raised < price.length
    return areLast ? `${price.slice(0, -raised)}.${price.slice(-raised)}` : price
  }
  // The right side of a 4, a 7 or a 9 never reaches its foot.
  if (digits.length >= price.length || /[479]$/.test(price)) return price
  const side = findInk({ ...last, left: last.right - height * SIDE }).marks
  const { top, bottom } = around(side.length > 0 ? side : [last])
  // The upper stroke of a 5 reaches further than the rest of it.
  if (!isRaised({ ...last, top, bottom }) || bottom - top < height * STROKE) return price
  // Of others than a 5 the side alone says too little, and of one that hardly ends higher.
  const isHigh = first.bottom - bottom > height * HIGH
  return isHigh && price.endsWith('5') ? `${price.slice(0, -1)}.5` : UNREAD
}

/** The upper stroke of a 5 is often a mark of its own. */
export function joinStacked(marks: readonly Box[]): readonly Box[] {
  const digits: Box[] = []
  for (const mark of marks) {
    const last = digits.at(-1)
    const narrower = last && Math.min(last.right - last.left, mark.right - mark.left)
    if (last && narrower && last.right - mark.left > narrower / 2) {
      digits[digits.length - 1] = around([last, mark])
    } else digits.push(mark)
  }
  return digits
}
