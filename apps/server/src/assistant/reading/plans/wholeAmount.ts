/** What all goods of the screen come to: "两件两百", with one piece on each of two lines, and "全部两百". */

import type { Page } from '../page'
import type { Group } from '../parts/parts'
import { denominationOf } from '../pieces'
import { readAmount } from '../settled/knownAmount'
import { askWhetherTotal } from './amountMeaning'
import { amountOf, countPieces, isLowered } from './held'
import type { ProductLine } from './lines'

/** Nothing where each of them, or none, is priced. A text asks. */
export function readWholeAmount(
  { deed, isAdded, count, specs, total, prices: { price } }: Group,
  lines: readonly ProductLine[],
  page: Page,
): number | string | undefined {
  // "再来两件，三百", where two stand: these are others.
  if (deed === 'more' || deed === 'less' || isAdded) return undefined
  const pieces = countPieces(lines)
  if (specs.length > 0 || (count && count.quantity !== pieces)) return undefined
  if (total !== undefined) return total
  if (price?.kind !== 'set') return undefined
  const { value: amount, mayBeTotal, unit = '件' } = price
  const known = amountOf(lines) / pieces
  const meant = mayBeTotal ? readAmount({ amount, pieces, known }) : 'each'
  // "便宜十块", then "99": the ten aren't taken off once more.
  const isOnly = lines.length === 1 && denominationOf(unit) === 'piece'
  if (meant === 'each' && isOnly && isLowered(page)) return amount * pieces
  if (!mayBeTotal) return undefined
  if (meant === 'inAll') return amount
  return meant === 'unclear' && !count ? askWhetherTotal(amount) : undefined
}
