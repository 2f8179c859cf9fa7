/** What all goods of the screen come to: "两件两百", with one piece on each of two lines, and "全部两百". */

import { sumLineAmounts } from '@corvane/shared/money'
import { readAmount } from '../knownAmount'
import type { Group } from '../parts'
import { askWhetherTotal } from './amountMeaning'
import type { ProductLine } from './lines'

/** Nothing where each of them, or none, is priced. A text asks. */
export function readWholeAmount(
  { count, specs, total, prices: { price } }: Group,
  lines: readonly ProductLine[],
): number | string | undefined {
  const held = lines.map(({ quantity = 0, unitPrice = 0 }) => ({ quantity, unitPrice }))
  const pieces = held.reduce((sum, { quantity }) => sum + quantity, 0)
  if (specs.length > 0 || (count && count.quantity !== pieces)) return undefined
  if (total !== undefined) return total
  if (price?.kind !== 'set' || !price.mayBeTotal) return undefined
  const { value: amount } = price
  const meant = readAmount({ amount, pieces, known: sumLineAmounts(held) / pieces })
  if (meant === 'inAll') return amount
  return meant === 'unclear' && !count ? askWhetherTotal(amount) : undefined
}
