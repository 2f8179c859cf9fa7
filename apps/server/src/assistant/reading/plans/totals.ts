/** "再来一件，一共两百五": whether the new pieces cost as much, or all that stand on the screen then. */

import { countSaid } from '../cells'
import { isLikelyPrice } from '../knownAmount'
import type { Page } from '../page'
import type { GoodsPart, Group, Part } from '../parts'
import type { ProductWords } from '../words'
import { amountOf, countPieces } from './held'
import { linesOf } from './lines'

/** The amount leaves the goods where it fits all of them better. */
export function payTogether(
  parts: readonly Part[],
  page: Page,
  products: readonly ProductWords[],
): readonly Part[] {
  const [goods, another] = parts.filter((part) => part.kind === 'goods')
  const total = goods?.groups.find((group) => group.total !== undefined)?.total
  const hasTotal = page.operables.some(({ targetRef }) => targetRef.endsWith('/total'))
  if (!goods || another || total === undefined || !hasTotal) return parts
  const held = linesOf(page)
  const isUneven = held.length === 0 && !isShareable(total, goods)
  if (!isUneven && !goods.groups.some(isMore)) return parts
  const [amount, pieces] = [amountOf(held), countPieces(held)]
  const named = goods.of?.kind === 'product' ? goods.of.number : undefined
  const known = products.find(({ number }) => number !== '' && number === named)?.price
  const added = goods.groups.reduce((sum, { count }) => sum + (count?.quantity ?? 0), 0)
  const price = (known ?? amount / pieces) * (added || 1)
  const isOfAll = pieces > 0 && !isLikelyPrice(total, price) && isLikelyPrice(total, amount + price)
  if (!isUneven && !isOfAll) return parts
  const groups = goods.groups.map(({ total: _total, ...group }) => group)
  const { clauses } = goods
  return [
    ...parts.map(
      (part): Part => (part === goods ? ({ ...goods, groups } satisfies GoodsPart) : part),
    ),
    { kind: 'settles', what: 'total', yuan: total, clauses },
  ]
}

function isMore({ deed, isAdded, says }: Group): boolean {
  return deed === 'more' || isAdded === true || says === 'alike'
}

/** Of "三件一共七百" no price of a piece makes it. */
function isShareable(total: number, goods: GoodsPart): boolean {
  const pieces = countSaid({
    ...goods,
    groups: goods.groups.map((each) => ({ ...each, prices: {} })),
  })
  return typeof pieces === 'string' || pieces === 0 || Number.isInteger((total * 100) / pieces)
}
