/** Goods in boxes: only the shop knows how many pairs are in one. */

import { PACKS } from '../../words/spokenNumbers'
import type { Known } from '../../words/words'
import type { CountWord } from '../wishes'
import { findKnown, type Line } from './lines'
import { type Doubt, hasTool, type Screen } from './screen'

/** Pieces in a box of what stands there. A slip counts as its supplier does. */
export function packRatioOf(line: Line, screen: Screen): number | undefined {
  const isSlip = !hasTool(screen, 'configureProductLine')
  return isSlip ? undefined : (line.packRatio ?? findKnown(line, screen.shop)?.packRatio)
}

export function isPack(unit = ''): boolean {
  return unit !== '' && PACKS.includes(unit)
}

/** What comes in no boxes is sold by the box. */
export function piecesIn(unit: string | undefined, packRatio = 1): number {
  return isPack(unit) ? packRatio : 1
}

/** "两盒零三双" are 23 pairs. */
export function countPieces(
  { quantity, unit, loose }: Pick<CountWord, 'quantity' | 'unit' | 'loose'>,
  packRatio: number | undefined,
): number | Doubt {
  if (packRatio && !unit) return { question: `${quantity}盒，还是${quantity}件？请说上单位` }
  return loose && !packRatio
    ? { question: `一${unit}有几${loose.unit}？请直接说一共几${loose.unit}` }
    : quantity * piecesIn(unit, packRatio) + (loose?.quantity ?? 0)
}

/** "两盒零三双", in pairs */
export function countLoose(sum: CountWord, known: Known): CountWord | Doubt {
  const { kind, loose } = sum
  if (!loose) return sum
  const quantity = countPieces(sum, known?.packRatio)
  return typeof quantity === 'number' ? { kind, quantity, unit: loose.unit } : quantity
}
