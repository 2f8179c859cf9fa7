/** What a piece of the goods costs, whether their price was said of each or of all: "十件六百五". */

import { PIECE_PRICE_SCALE } from '@corvane/shared/catalog'
import { safeDivide } from '@corvane/shared/money'
import { countSaid, sharePrices } from '../cells'
import type { GoodsPart, Group, PriceChange } from '../parts/parts'
import { denominationOf, priceOfEach } from '../pieces'
import { readAmount } from '../settled/knownAmount'

export interface KnownGoods {
  /** Yuan for a piece. */
  readonly price: number | undefined
  /** Pieces in a box. */
  readonly packRatio?: number | undefined
  /** How many pieces stand on the screen, where the sentence counts none. */
  readonly countHeld?: (group: Group) => number | undefined
}

/** The goods with what a piece of them costs. A text asks. */
export function settleAmounts(part: GoodsPart, known: KnownGoods): GoodsPart | string {
  const groups = sharePrices(part.groups)
  const total = groups.find((group) => group.total !== undefined)?.total
  const isPriced = groups.some(({ prices }) => (prices.price ?? prices.cost)?.kind === 'set')
  if (total !== undefined && !isPriced) {
    const pieces = countPieces(part, groups, known)
    if (typeof pieces === 'string') return pieces
    // "再来一件，一共一百三", and "衬衫一共四百五" of one that costs 159: others are meant, too.
    const isMore = known.countHeld && groups.some(({ deed }) => deed === 'more')
    const isTooMuch = known.price !== undefined && total / pieces > 2 * known.price
    if (isMore || isTooMuch) return `一共${total}元包括哪些商品？`
    const price = divide({ kind: 'set', value: total }, pieces)
    const priced = groups.map(({ total: _total, ...group }) => priceAt(group, price))
    return { ...part, groups: priced }
  }
  const settled: Group[] = []
  for (const group of groups) {
    const { price } = group.prices
    if (price?.kind !== 'set' || !price.mayBeTotal) {
      settled.push(group)
      continue
    }
    // One amount behind several counts is about all of them.
    const alike = groups.filter(({ prices }) => prices.price === price)
    const pieces = countPieces(part, alike, known)
    if (typeof pieces === 'string') return pieces
    const isBoxed = group.count && denominationOf(group.count.unit) === 'pack'
    const { value: amount } = price
    const meant = readAmount({ amount, pieces, known: isBoxed ? priceOfBox(known) : known.price })
    if (meant === 'unclear') return askWhetherTotal(amount)
    settled.push(priceAt(group, divide(price, meant === 'inAll' ? pieces : 1)))
  }
  return { ...part, groups: settled }
}

function priceOfBox({ price, packRatio }: KnownGoods): number | undefined {
  return price && packRatio && price * packRatio
}

/** "每件" and "一共" answer it. */
export function askWhetherTotal(yuan: number): string {
  return `${yuan}元，每件还是一共？`
}

function countPieces(
  part: GoodsPart,
  groups: readonly Group[],
  { countHeld = () => 0 }: KnownGoods,
): number | string {
  const counted = groups.map((group) => ({ ...group, prices: {} }))
  const said = countSaid({ ...part, groups: counted })
  const held = groups.reduce((sum, group) => sum + (countHeld(group) ?? 0), 0)
  // "少拿一条，三百二" is what the others cost.
  const isLess = typeof said === 'number' && groups.every(({ deed }) => deed === 'less')
  return (isLess ? Math.max(0, held - said) : said) || held || 1
}

function divide(price: PriceChange, pieces: number): PriceChange {
  const each = priceOfEach(price)
  return each.kind === 'markup' || pieces === 1
    ? each
    : { ...each, value: safeDivide(each.value, pieces, PIECE_PRICE_SCALE) }
}

function priceAt(group: Group, price: PriceChange): Group {
  return { ...group, prices: { ...group.prices, price } }
}
