/** What the shop pays or asks for goods, as far as the user may know it. */

import type { KnownGoods } from './amountMeaning'
import { isBought } from './change'
import type { Context } from './context'

export function findPrices(number: string | undefined, { page, products }: Context): KnownGoods {
  const named = number ? products.find((product) => product.number === number) : undefined
  return { price: isBought(page) ? named?.cost : named?.price, packRatio: named?.packRatio }
}
