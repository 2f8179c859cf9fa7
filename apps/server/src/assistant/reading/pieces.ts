/** Goods as they were counted and priced: by the piece, where the sentence says how many a box holds. */

import { PIECE_PRICE_SCALE } from '@corvane/shared/catalog'
import { safeDivide } from '@corvane/shared/money'
import type { GoodsPart, PriceChange } from './parts/parts'
import { PACKS } from './words/spokenNumbers'
import type { PriceRole } from './words/vocabulary'

export interface CellName {
  readonly axis1Value?: string
  readonly axis2Value?: string
}

export type Prices = Readonly<Partial<Record<PriceRole, PriceChange>>>

export interface CountedCell extends CellName {
  readonly quantity?: number | undefined
  readonly prices: Prices
}

export interface CountedGoods {
  /** Of goods without colours and sizes. */
  readonly quantity?: number | undefined
  readonly unit?: string | undefined
  readonly cells: readonly CountedCell[]
  /** What all of them cost. */
  readonly prices: Prices
}

const DOZEN = 12

/** "一打" are twelve pieces of whatever there is, unless the sentence says otherwise. */
export function countDozens(part: GoodsPart): GoodsPart {
  const isDozen = (unit: string | undefined) => unit === '打' && part.packs?.unitName !== '打'
  const groups = part.groups.map((group) => {
    const { count, prices } = group
    const { price } = prices
    const isOfDozen = price?.kind === 'set' && isDozen(price.unit)
    const value = isOfDozen ? safeDivide(price.value, DOZEN, PIECE_PRICE_SCALE) : 0
    return {
      ...group,
      ...(isOfDozen && { prices: { ...prices, price: { ...price, unit: '件', value } } }),
      ...(isDozen(count?.unit) &&
        count && { count: { unit: '件', quantity: count.quantity * DOZEN } }),
    }
  })
  return { ...part, groups }
}

/**
 * "两盒，一盒十二件，一件三十": nobody else knows how many a box of new goods holds. A text asks what is left unclear.
 */
export function countInPieces(
  { unit: counted, quantity, cells, prices }: CountedGoods,
  packs: GoodsPart['packs'],
): CountedGoods | string {
  const sizeOf = (unit: string) =>
    isPack(unit) ? (unit === packs?.unitName ? packs.ratio : undefined) : 1
  /** Nothing for a box of which only the shop knows what it holds. */
  const held = counted ? sizeOf(counted) : 1
  const piecesPerPrice = ({ unit = counted }: { readonly unit?: string | undefined }) => {
    if (unit === counted) return held ?? 1
    return held && unit ? sizeOf(unit) : undefined
  }
  const all = [prices, ...cells.map((cell) => cell.prices)].flatMap((each) => Object.values(each))
  const isUnclear = (price: PriceChange) =>
    price.kind === 'set' && piecesPerPrice(price) === undefined
  if (all.some(isUnclear)) return `请说每${counted ?? '件'}多少钱`
  const perPiece = (price: PriceChange): PriceChange => {
    if (price.kind !== 'set') return price
    const pieces = piecesPerPrice(price) ?? 1
    return { kind: 'set', value: safeDivide(price.value, pieces, PIECE_PRICE_SCALE) }
  }
  const priceEach = (named: Prices): Prices =>
    Object.fromEntries(Object.entries(named).map(([role, price]) => [role, perPiece(price)]))
  const count = (packed: number | undefined) => packed && packed * (held ?? 1)
  return {
    unit: held && held > 1 ? '件' : counted,
    quantity: count(quantity),
    cells: cells.map((cell) => ({
      ...cell,
      quantity: count(cell.quantity),
      prices: priceEach(cell.prices),
    })),
    prices: priceEach(prices),
  }
}

/** "两件一百一件": nobody wonders any more whether both cost a hundred. */
export function priceOfEach(price: PriceChange): PriceChange {
  if (price.kind === 'markup') return price
  const { mayBeTotal: _mayBeTotal, ...each } = price
  return each
}

/** A box holds several, a piece is one. */
function isPack(unit: string): boolean {
  return PACKS.includes(unit)
}

/** As the screen names what is counted. */
export function denominationOf(unit: string): 'pack' | 'piece' {
  return isPack(unit) ? 'pack' : 'piece'
}
