/** Compares what a slip adds up with the goods that were read from it. */

import { formatCurrencyCompact } from '../../money/amountText'
import { safeAdd, sumLineAmounts } from '../../money/cents'
import { isSameSlipAmount } from './businessFields'
import { isTotal, type SlipFigures, type SlipLine } from './slipLines'

const DISCOUNT = /优惠|抹零|让利|折/

export interface CountedGoods {
  readonly quantity: number
  readonly unitPrice: number | undefined
}

interface GoodsTotal {
  readonly pieces: number
  readonly amount: number
}

export function countGoods(goods: readonly CountedGoods[]): GoodsTotal {
  return {
    pieces: goods.reduce((sum, { quantity }) => sum + quantity, 0),
    amount: sumLineAmounts(goods.map(({ quantity, unitPrice = 0 }) => ({ quantity, unitPrice }))),
  }
}

/** What the user has to compare; undefined when the slip agrees, or adds nothing up. */
export function findWrongTotal(
  lines: readonly SlipLine[],
  goods: GoodsTotal,
  returned: GoodsTotal,
): string | undefined {
  const totals = findTotals(lines)
  const [total] = totals
  if (!total || goods.pieces + returned.pieces === 0) return undefined
  const charges = lines.flatMap((line) => (line.kind === 'charge' ? [line] : []))
  const added = addUp(charges.filter(({ words }) => !DISCOUNT.test(words)))
  const taken = addUp(charges.filter(({ words }) => DISCOUNT.test(words)))
  // Suppliers count what went back, and what isn't goods, or leave it out.
  const agrees = (total: SlipFigures, kind: keyof SlipFigures) =>
    total[kind] === undefined ||
    [0, -returned[kind], returned[kind]].some((back) =>
      [0, added[kind] ?? 0].some((more) =>
        [0, -Math.abs(taken[kind] ?? 0)].some((less) =>
          isSameSlipAmount(safeAdd(goods[kind], back, more, less), total[kind] ?? 0),
        ),
      ),
    )
  if (totals.some((each) => agrees(each, 'pieces') && agrees(each, 'amount'))) return undefined
  const written = [
    ...(total.pieces === undefined ? [] : [`${total.pieces} 件`]),
    ...(total.amount === undefined ? [] : [formatCurrencyCompact(total.amount)]),
  ].join(' ')
  return `单据合计 ${written}，识别到 ${goods.pieces} 件 ${formatCurrencyCompact(goods.amount)}，请核对`
}

/** The last total, or what those of several pages come to; without any, what the sums in between come to. */
function findTotals(lines: readonly SlipLine[]): readonly SlipFigures[] {
  const sums = lines.flatMap((line) => (line.kind === 'sum' ? [line] : []))
  const totals = sums.flatMap((sum, place) => {
    if (!isTotal(sum.words)) return []
    // Its figures may stand a line higher.
    const figures = hasFigures(sum) ? sum : sums[place - 1]
    return figures && hasFigures(figures) ? [figures] : []
  })
  const last = totals.at(-1)
  if (last) return totals.length > 1 ? [last, addUp(totals)] : [last]
  const parts = sums.filter(hasFigures)
  return parts.length === 0 ? [] : [addUp(parts)]
}

function hasFigures({ pieces, amount }: SlipFigures): boolean {
  return pieces !== undefined || amount !== undefined
}

function addUp(figures: readonly SlipFigures[]): SlipFigures {
  const sumOf = (kind: keyof SlipFigures) => {
    const known = figures.flatMap((each) => each[kind] ?? [])
    return known.length === 0 ? undefined : safeAdd(...known)
  }
  return { pieces: sumOf('pieces'), amount: sumOf('amount') }
}
