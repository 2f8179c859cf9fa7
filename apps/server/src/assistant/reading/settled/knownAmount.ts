/** Whether an amount is what a piece costs or what all of them cost together, by the price that is known. */

import { sumLineAmounts } from '@corvane/shared/money'
import type { Page } from '../page'

/** Of the known price: goods are cleared at little more than half of it, and seldom sold for more. */
const LEAST = 0.5
const MOST = 1.3
/** Yuan for a piece of clothing that the shop doesn't know yet. */
const LEAST_PRICE = 15

interface SpokenAmount {
  readonly amount: number
  readonly pieces: number
  /** Yuan for a piece, as far as anybody knows. */
  readonly known: number | undefined
}

/** The reading that fits the known price holds. Of goods without one, people name the price of a piece. */
export function readAmount({ amount, pieces, known }: SpokenAmount): 'each' | 'inAll' | 'unclear' {
  if (amount === known || amount === 0) return 'each'
  // "再来一件，八百", of goods that cost two hundred: all of them may be meant.
  if (pieces === 1) return known && amount > 2 * known ? 'unclear' : 'each'
  if (!known) return amount / pieces < LEAST_PRICE ? 'each' : 'unclear'
  const [isOfEach, isOfAll] = [isLikelyPrice(amount, known), isLikelyPrice(amount / pieces, known)]
  if (isOfEach === isOfAll) return 'unclear'
  return isOfEach ? 'each' : 'inAll'
}

export function isLikelyPrice(price: number, known: number): boolean {
  return price > known * LEAST && price <= known * MOST
}

interface SpokenFigure {
  readonly figure: number
  /** How many stand there. */
  readonly pieces: number
  readonly known: number | undefined
}

/** "改七十", of two that cost eighty each, and "改十". Of other figures nobody knows. */
export function readFigure({ figure, pieces, known }: SpokenFigure): 'price' | 'count' | undefined {
  const isPrice = known !== undefined && isLikelyPrice(figure, known)
  const isCount = Number.isInteger(figure) && figure <= MOST_TIMES * pieces
  if (isPrice === isCount) return undefined
  return isPrice ? 'price' : 'count'
}

/** Nobody puts one more zero to what he sells. */
const MOST_TIMES = 5

export function isPriced({ context }: Page): boolean {
  return context.productLines?.some(({ unitPrice }) => unitPrice !== undefined) === true
}

/** "三件700", where goods on the screen cost 239: no new product that is called 700. */
export function isLikelyAmount(amount: number, { context }: Page): boolean {
  const { productLines = [] } = context
  const held = productLines.map(({ unitPrice = 0, quantity = 0 }) => ({ unitPrice, quantity }))
  const amounts = [...held.map((line) => [line]), held].map(sumLineAmounts)
  const prices = [...held.map(({ unitPrice }) => unitPrice), ...amounts]
  return prices.some((price) => isLikelyPrice(amount, price))
}
