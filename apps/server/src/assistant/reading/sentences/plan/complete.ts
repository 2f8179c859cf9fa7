/** What goods leave unsaid, where the goods before them say it. */

import type { GoodsWish, Wish } from '../wishes'
import { countFigures } from './figures'
import { findLines, readLabel, specsOf } from './lines'
import { isPriced, type Screen } from './screen'
import { pricesOf } from './together'

/** "再来一件白色" is of the goods before. */
export function completeGoods(wishes: readonly Wish[], screen: Screen): readonly Wish[] {
  const isExchange = screen.screenId === 'salesReturnExchange'
  let before = isExchange ? findBroughtBack(screen) : undefined
  return wishes.map((wish, index) => {
    if (wish.kind !== 'goods') return wish
    const next = wishes.slice(index + 1).find((each) => each.kind === 'goods')
    const deed = isExchange ? wayOf(wish, next) : wish.deed
    const told = { ...wish, deed }
    const whole =
      deed === 'out' && before?.deed === 'back' ? swap(told, before) : follow(told, before)
    before = isPriced(screen) ? whole : countFigures(whole)
    return before
  })
}

/** "26005酒红S换M" and "拿26005换26006" give back what they name first. */
function wayOf({ deed }: GoodsWish, next: GoodsWish | undefined) {
  if (deed === 'back' || deed === 'out') return deed
  if (next?.deed === 'out') return 'back'
  return deed === 'add' ? 'out' : deed
}

function follow(wish: GoodsWish, before: GoodsWish | undefined): GoodsWish {
  return wish.of ? wish : { ...wish, of: before?.of, before: lastSpecs(before) }
}

/** Who brings back two in S takes as many, and in the same colour. */
function swap(wish: GoodsWish, back: GoodsWish): GoodsWish {
  const isCounted = wish.sum || wish.groups.some(({ count }) => count)
  const sum = isCounted ? wish.sum : (back.sum ?? back.groups.at(-1)?.count)
  const specs = lastSpecs(back)
  if (wish.of) return { ...wish, sum }
  // Whoever paid eighty for the M owes nothing for the L.
  const prices = pricesOf(wish).length > 0 ? wish.prices : pricesOf(back)
  return { ...wish, sum, prices, of: back.of, before: specs && { ...specs, first: undefined } }
}

function lastSpecs(wish: GoodsWish | undefined) {
  return wish?.groups.at(-1)?.specs.at(-1)
}

/** "换M", after one piece was given back and nothing taken for it yet */
function findBroughtBack({ page }: Screen): GoodsWish | undefined {
  const [line, another] = findLines(undefined, page, undefined)
  const [cell, more] = line?.cells ?? []
  const isOne = cell && !another && !more && line?.collectionRef === 'salesExchangeReturn'
  if (!isOne) return undefined
  const place = { text: '', from: 0, to: 0 }
  const count = { kind: 'count', quantity: cell.quantity, unit: '件', ...place } as const
  const group = { specs: specsOf(cell), count, isApart: false, prices: [] }
  const of = { kind: 'goods', ...readLabel(line), ...place } as const
  const price = {
    role: 'price',
    yuan: line.unitPrice ?? 0,
    of: 'each',
    isFigure: false,
    ...place,
  } as const
  const prices = line.unitPrice === undefined ? [] : [price]
  return { kind: 'goods', from: 0, to: 0, deed: 'back', of, isNew: false, groups: [group], prices }
}
