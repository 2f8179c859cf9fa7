/** "再来一件，一共两百五": whether the new pieces cost as much, or all that stand on the screen then. */

import { safeAdd } from '@corvane/shared/money'
import { countGoods, countSaid } from '../cells'
import type { Page } from '../page'
import type { GoodsPart, Group, Part } from '../parts/parts'
import { isLikelyPrice, readAmount } from '../settled/knownAmount'
import type { ProductWords } from '../words/words'
import { isBought } from './change'
import { amountOf, countPieces, hasTotal, isLowered, readPayable } from './held'
import { linesOf } from './lines'

/** The amount leaves the goods where it fits all of them better, or where no price of a piece makes it. */
export function payTogether(
  parts: readonly Part[],
  page: Page,
  products: readonly ProductWords[],
): readonly Part[] {
  const [goods, another] = parts.filter((part) => part.kind === 'goods')
  if (!goods || another || !hasTotal(page)) return parts
  const named = goods.of?.kind === 'product' ? goods.of.number : undefined
  const product = products.find(({ number }) => number !== '' && number === named)
  const known = isBought(page) ? product?.cost : product?.price
  const unpriced = goods.groups.map(({ total: _total, ...group }) => ({ ...group, prices: {} }))
  const counted = countGoods({ ...goods, groups: unpriced })
  const said = countSaid({ ...goods, groups: unpriced })
  const added = typeof said === 'string' ? 0 : said
  const isSplit = typeof counted !== 'string' && counted.cells.length > 1
  const total = readTotal(goods, isSplit ? added : 0, known)
  if (total === undefined) return parts
  const held = linesOf(page)
  const [amount, pieces] = [amountOf(held), countPieces(held)]
  const price = (known ?? amount / pieces) * (added || 1)
  const isOfAll =
    goods.groups.some(isMore) &&
    pieces > 0 &&
    !isLikelyPrice(total, price) &&
    isLikelyPrice(total, amount + price)
  const settle = (yuan: number, groups: readonly Group[]): readonly Part[] => [
    ...parts.map((part): Part => (part === goods ? { ...goods, groups: [...groups] } : part)),
    { kind: 'settles', what: 'total', yuan, clauses: goods.clauses },
  ]
  if (isOfAll) return settle(total, unpriced)
  const isUneven = added > 0 && !Number.isInteger((total * 100) / added)
  if (!isUneven) return parts
  if (held.length === 0 && known !== undefined && total <= known * added) {
    return settle(total, unpriced)
  }
  // A single colour and size is rounded as a whole.
  if (!isSplit) return parts
  const value = Math.ceil((total * 100) / added) / 100
  const priced = unpriced.map((group) => ({
    ...group,
    prices: { price: { kind: 'set', value } as const },
  }))
  return settle(safeAdd(readPayable(page), total), priced)
}

/** Where nothing can be taken off the whole document, or its only goods are to cost a little more, their price changes. */
export function priceOnlyLine<Of extends Part>(
  part: Of,
  goods: readonly GoodsPart[],
  page: Page,
): Of | GoodsPart {
  const [line, another] = linesOf(page)
  if (part.kind !== 'settles' || part.what !== 'total' || !line || another) return part
  const { clauses, yuan: total } = part
  const amount = amountOf([line])
  const isAlone = goods.length === 0 && !isLowered(page)
  const isDearer = isAlone && total > amount && isLikelyPrice(total, amount)
  if (hasTotal(page) && !isDearer) return part
  return { kind: 'goods', clauses, groups: [{ deed: 'add', specs: [], prices: {}, total }] }
}

/** "一共八百", and "S M L各四件八百" where nobody pays as much for one */
function readTotal(
  { groups }: GoodsPart,
  pieces: number,
  known: number | undefined,
): number | undefined {
  const total = groups.find((group) => group.total !== undefined)?.total
  const [price, another] = groups.flatMap(({ prices }) => Object.values(prices))
  const isUnclear = price?.kind === 'set' && price.mayBeTotal && !another
  if (total !== undefined || !isUnclear || pieces === 0) return total
  return readAmount({ amount: price.value, pieces, known }) === 'inAll' ? price.value : undefined
}

function isMore({ deed, isAdded, says }: Group): boolean {
  return deed === 'more' || isAdded === true || says === 'alike'
}
