/** Revenue, cost and gross profit of each product. The margin is a plain ratio, not a percentage. */

import { safeAdd, safeDivide, safeSubtract } from '../../money/cents'
import { ownValue } from '../../sync/rows/ownValue'
import { resolveLineTotalCost } from '../goods/lineCost'

export interface GrossProfitLine {
  readonly productBusinessId: string
  /** "exchange_return": goods taken back in an exchange; every other line is goods sold. */
  readonly detailType: string
  /**
   * Given without a sign for goods taken back as well; calculateGrossProfit turns amount, cost and
   * quantity of such lines.
   */
  readonly amount: number
  readonly quantity: number
  readonly totalCost: number | null
  readonly unitCost: number | null
}

export interface ProductProfit {
  readonly productBusinessId: string
  readonly revenue: number
  readonly cogs: number
  readonly quantity: number
  readonly grossProfit: number
  /**
   * Rounded to four decimals, and 0 unless revenue is above 0. So 0 can also mean that there is no
   * margin to state.
   */
  readonly grossMargin: number
}

export interface GrossProfitResult {
  readonly totalRevenue: number
  readonly totalCogs: number
  readonly totalGrossProfit: number
  readonly totalGrossMargin: number
  readonly totalQuantity: number
  readonly byProduct: Readonly<Record<string, ProductProfit>>
}

type SumsBySku = Readonly<Record<string, number>>

interface Sums {
  readonly revenue: number
  readonly cogs: number
  readonly quantity: number
}

/**
 * Lines are first summed by product, and the totals are then taken from those sums, so the
 * products always add up to the totals.
 */
export function calculateGrossProfit(lines: readonly GrossProfitLine[]): GrossProfitResult {
  const sums = new Map<string, Sums>()
  for (const line of lines) {
    // One sign for all three figures: a line of 40 that cost 24 takes 40 off revenue and 24 off
    // cost, which lowers the profit by 16.
    const sign = line.detailType === 'exchange_return' ? -1 : 1
    addTo(sums, line.productBusinessId, {
      revenue: sign * line.amount,
      cogs: sign * resolveLineTotalCost(line),
      quantity: sign * line.quantity,
    })
  }
  const total = [...sums.values()].reduce(add, NOTHING)
  // The overall margin comes from the summed revenue and cost. Averaging the products' margins
  // would weigh a small product like a large one.
  const { grossProfit, grossMargin } = profitOf(total)
  return {
    totalRevenue: total.revenue,
    totalCogs: total.cogs,
    totalGrossProfit: grossProfit,
    totalGrossMargin: grossMargin,
    totalQuantity: total.quantity,
    byProduct: productProfits(sums),
  }
}

/** Folds sums that a query already took for each SKU; a SKU of no known product is left out. */
export function aggregateProfitByProductBusinessId(input: {
  readonly revenueBySku: SumsBySku
  readonly quantityBySku: SumsBySku
  readonly cogsBySku: SumsBySku
  readonly skuToProductBusinessId: Readonly<Record<string, string | null | undefined>>
}): Readonly<Record<string, ProductProfit>> {
  const { revenueBySku, quantityBySku, cogsBySku, skuToProductBusinessId } = input
  // The union of the three key sets, so a SKU with a cost but no sales still counts, and one found
  // in several sums is visited once.
  const skuIds = new Set([revenueBySku, quantityBySku, cogsBySku].flatMap(Object.keys))
  const sums = new Map<string, Sums>()
  for (const skuId of skuIds) {
    const productId = ownValue(skuToProductBusinessId, skuId)
    // Covers a SKU that is not in the map as well as one mapped to null or an empty string.
    if (!productId) continue
    addTo(sums, productId, {
      revenue: ownValue(revenueBySku, skuId) ?? 0,
      cogs: ownValue(cogsBySku, skuId) ?? 0,
      quantity: ownValue(quantityBySku, skuId) ?? 0,
    })
  }
  return productProfits(sums)
}

/**
 * Shared as the starting point of every sum, which works because add returns a new object and
 * never changes its arguments.
 */
const NOTHING: Sums = { revenue: 0, cogs: 0, quantity: 0 }

function addTo(sums: Map<string, Sums>, productId: string, addition: Sums): void {
  sums.set(productId, add(sums.get(productId) ?? NOTHING, addition))
}

/** Money is added in whole cents; quantities keep their third decimal. */
function add(a: Sums, b: Sums): Sums {
  return {
    revenue: safeAdd(a.revenue, b.revenue),
    cogs: safeAdd(a.cogs, b.cogs),
    quantity: a.quantity + b.quantity,
  }
}

function productProfits(sums: ReadonlyMap<string, Sums>): Readonly<Record<string, ProductProfit>> {
  return Object.fromEntries(
    [...sums].map(([productBusinessId, sum]) => [
      productBusinessId,
      { productBusinessId, ...sum, ...profitOf(sum) },
    ]),
  )
}

function profitOf({ revenue, cogs }: Sums) {
  const grossProfit = safeSubtract(revenue, cogs)
  // Zero revenue can't be divided by, and negative revenue would flip the sign: a profit of 50 on
  // revenue of -10 would read as a margin of -5.
  return { grossProfit, grossMargin: revenue > 0 ? safeDivide(grossProfit, revenue, 4) : 0 }
}
