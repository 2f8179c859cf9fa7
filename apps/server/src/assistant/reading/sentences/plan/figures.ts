/*
 * Turns a lone bare figure among the prices into a count of pieces, for each group and for the
 * wish as a whole, and empties those prices so that it isn't read twice.
 */
import type { GoodsWish, Price } from '../wishes'
import type { Spoken } from '../word'

/** "S三M四L五", and "手提包六": where nothing has a price, numbers are pieces. */
export function countFigures(wish: GoodsWish): GoodsWish {
  const groups = wish.groups.map((group) => {
    const count = group.count ?? findFigure(group.prices)
    return count === group.count ? group : { ...group, count, prices: [] }
  })
  const sum = wish.sum ?? findFigure(wish.prices)
  return { ...wish, groups, sum, prices: sum === wish.sum ? wish.prices : [] }
}

function findFigure([price, another]: readonly Price[]): Spoken<'count'> | undefined {
  // Two prices, or one that isn't a bare figure, stay prices.
  if (!price?.isFigure || another) return undefined
  const { yuan: quantity, from, to } = price
  return { kind: 'count', quantity, unit: '件', text: `${quantity}`, from, to }
}
