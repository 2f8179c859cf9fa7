/** What goods leave unsaid, where the goods before them say it. */

import type { GoodsWish, Price, Wish } from '../wishes'
import type { Spoken } from '../word'
import { findLines, readLabel, specsOf } from './lines'
import { isPriced, type Screen } from './screen'

/** "再来一件白色" is of the goods before. */
export function completeGoods(wishes: readonly Wish[], screen: Screen): readonly Wish[] {
  const isExchange = screen.screenId === 'salesReturnExchange'
  let before = isExchange ? findBroughtBack(screen) : undefined
  let way: GoodsWish['deed']
  return wishes.map((wish, index) => {
    if (wish.kind !== 'goods') return wish
    const next = wishes.slice(index + 1).find((each) => each.kind === 'goods')
    // "换成26026和26014" takes both.
    const deed = isExchange ? (wayOf(wish, next, before) ?? way) : wish.deed
    way = deed
    const told = { ...wish, deed }
    const whole =
      deed === 'out' && before?.deed === 'back' ? swap(told, before) : follow(told, before)
    before = isPriced(screen) ? whole : countFigures(whole)
    return before
  })
}

/** "26005酒红S换M", "拿26005换26006" and "来换26005酒红S，换M" give back what they name first. */
function wayOf({ deed }: GoodsWish, next: GoodsWish | undefined, before: GoodsWish | undefined) {
  const isFirst = next?.deed === 'out' && (deed !== 'out' || (!next.of && !before))
  if (isFirst || deed === 'back') return 'back'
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
  return { ...wish, sum, of: back.of, before: specs && { ...specs, first: undefined } }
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
  const groups = [{ specs: specsOf(cell), count, isApart: false, prices: [] }]
  const of = { kind: 'goods', ...readLabel(line), ...place } as const
  return { kind: 'goods', from: 0, to: 0, deed: 'back', of, isNew: false, groups, prices: [] }
}

/** "S三M四L五", and "手提包六": where nothing has a price, numbers are pieces. */
function countFigures(wish: GoodsWish): GoodsWish {
  const groups = wish.groups.map((group) => {
    const count = group.count ?? findFigure(group.prices)
    return count === group.count ? group : { ...group, count, prices: [] }
  })
  const sum = wish.sum ?? findFigure(wish.prices)
  return { ...wish, groups, sum, prices: sum === wish.sum ? wish.prices : [] }
}

function findFigure([price, another]: readonly Price[]): Spoken<'count'> | undefined {
  if (!price?.isFigure || another) return undefined
  const { yuan: quantity, from, to } = price
  return { kind: 'count', quantity, unit: '件', text: `${quantity}`, from, to }
}
