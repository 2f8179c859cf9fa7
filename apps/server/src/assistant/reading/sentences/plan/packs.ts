/** Goods in boxes: only the shop knows how many pairs are in one. */

import { PACKS } from '../../words/spokenNumbers'
import type { ProductWords } from '../../words/words'
import type { CountWord } from '../word'
import type { Doubt } from './screen'

/** "两盒零三双", in pairs */
export function countLoose(sum: CountWord, known: ProductWords | undefined): CountWord | Doubt {
  const { kind, quantity, unit, loose } = sum
  if (!loose) return sum
  return known?.packRatio
    ? { kind, quantity: quantity * known.packRatio + loose.quantity, unit: loose.unit }
    : { question: `一${unit}有几${loose.unit}？请直接说一共几${loose.unit}` }
}

/** What a box usually costs, where goods are counted in boxes. */
export function priceUnit(known: ProductWords, unit = '件'): ProductWords {
  const { price, cost, packRatio } = known
  if (!PACKS.includes(unit)) return known
  const times = (yuan: number | undefined) => yuan && packRatio && yuan * packRatio
  return { ...known, price: times(price), cost: times(cost) }
}

/** A price for a pair of what was counted in boxes. */
export function isOtherPack(priced: string | undefined, counted = '件'): boolean {
  const isPacked = [priced ?? '', counted].some((unit) => unit !== '' && PACKS.includes(unit))
  return priced !== undefined && priced !== counted && isPacked
}
