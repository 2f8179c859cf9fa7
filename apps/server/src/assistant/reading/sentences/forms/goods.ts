/** goods = [verb] ["新款"] [count] [specs] [product] [verb] body */

import type { Cursor } from '../cursor'
import { ofEach } from '../plan/prices'
import type { Goods, GoodsWish, GoodsWord } from '../wishes'
import { readPrice } from './amounts'
import { readBody } from './body'
import { type IsSize, readCountAhead, readCounted, readSpecs } from './groups'

/** Whether these goods come in a size that is a number; without goods, whether any do. */
export type SizesOf = (goods: GoodsWord | undefined) => IsSize

export function readGoods(c: Cursor, sizesOf: SizesOf): GoodsWish | undefined {
  const from = c.next?.from ?? 0
  const { isAtClause, isAtStart } = c
  const verb = readVerb(c)
  let verbAt = { verbFrom: from, saidFrom: c.next?.from ?? from }
  const isNew = c.take('new') !== undefined
  if (isNew) c.take('pause')
  // "送一双袜子"
  const isGift = c.take('gift') !== undefined
  // "两件M一件L"
  const counted = c.attempt(() => {
    const group = readCountAhead(c, sizesOf(undefined))
    return c.next?.kind === 'goods' || c.next?.kind === 'this' ? undefined : group
  })
  const ahead = counted ? undefined : c.take('count')
  const specs = counted?.specs ?? readSpecs(c, sizesOf(undefined))
  const of = readProduct(c)
  // "黑色M的26011换L" brings them back.
  const isSwapped = specs.length > 0 && c.next?.kind === 'deed' && c.next.deed === 'out'
  const verbFrom = c.next?.from ?? from
  const deed = verb ?? (isSwapped ? undefined : readVerb(c))
  if (!verb && deed) verbAt = { verbFrom, saidFrom: c.next?.from ?? verbFrom }
  // What names no goods stands alone, but for "26005酒红S换M"; what names no colours either is all that was said.
  const isClear = isAtStart || (isAtClause && (deed === 'more' || specs.length > 0))
  if (!of && deed !== 'out' && !isClear) return undefined
  const isSize = sizesOf(of?.kind === 'goods' ? of : undefined)
  const described =
    counted ?? (specs.length > 0 ? readCounted(c, isSize, { specs, isApart: false }) : undefined)
  const body = readBody(c, isSize, {
    ahead,
    described,
    isNamed: of !== undefined,
    isGiven: deed === 'out',
  })
  if (!body) return undefined
  const { sum, groups, prices } = body
  if (!of && !sum && groups.length + prices.length === 0) return undefined
  const [ofGroup] = groups.flatMap((group) => group.deed ?? [])
  // "26005酒红S退掉", "26005酒红S一件，退货"
  const late = c.attempt(() => {
    const isApart = c.take('pause') !== undefined
    // "三件全退", "黑色M和灰色M都退"
    c.take('all')
    const said = c.takeDeed('add', 'back')
    return isApart && !c.isAtEnd ? undefined : said
  })
  // "一条退掉，五十五块"
  const price = late && c.attempt(() => c.take('pause') && readPrice(c, true))
  return {
    kind: 'goods',
    from,
    ...verbAt,
    // "要把26009退掉"
    deed: isGift ? 'more' : late === 'back' ? late : (deed ?? late ?? ofGroup),
    of,
    isNew,
    ...body,
    prices: [...(isGift ? [ofEach(0, 'price')] : []), ...prices, ...(price ? [price] : [])],
  }
}

/** "再加", "要再来", and "再退", which says first of all which way the goods go. */
function readVerb(c: Cursor) {
  // "两件M都换成L"; "换灰的，都要L" is about the grey ones.
  const isOfOthers = c.isAtClause && !c.isAtStart
  c.attempt(() => !isOfOthers && c.take('all') && c.next?.kind === 'deed' && c.next.deed === 'out')
  const verbs = [c.takeDeed('more'), c.takeDeed('add', 'back', 'out'), c.takeDeed('more')]
  const [way] = verbs.filter((verb) => verb === 'back' || verb === 'out')
  return way ?? (verbs.includes('more') ? 'more' : verbs[1])
}

/** "26014", "第二行", and one product with number and name: "26014手提包", "两件衬衫，26012白色S". */
export function readProduct(c: Cursor): Goods | undefined {
  // What it says, the screen and the sentence before it know.
  c.take('this')
  const said = c.take('goods') ?? c.take('place')
  if (said?.kind !== 'goods' || (said.number && said.name)) return said
  const more = c.attempt(() => {
    c.take('pause')
    return c.take('goods', ({ number, name }) => (said.number ? !number : !name))
  })
  if (!more) return said
  const [number, name] = [said.number ?? more.number, said.name ?? more.name]
  return { ...said, number, name, text: said.text + more.text, to: more.to }
}
