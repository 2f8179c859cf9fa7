/*
 * Times how long it takes to reprice a whole cart, once for a typed deal price and once for new
 * catalogue prices. Each run stamps the prices on all matrix lines, derives their unit prices and
 * amounts, and adds these up. The median run is reported against a target of 16 ms.
 */
import type { Measurement } from '../../../../tools/bench'
import { safeAdd } from '../../money/cents'
import {
  createMatrixSkuState,
  createSkuAllocation,
  type MatrixSkuState,
  type SkuState,
} from '../matrix/skuState'
import { applyCatalogPricesToMatrixSkuState, calculateCartItemLineAmount } from './cellPrices'
import { stampUniformDealPriceOnMatrix } from './dealPrice'
import { deriveLineUnitPrice } from './linePricing'

const LINES = 200
const COLORS = 5
const SIZES = 8
const RUNS = 60

/** A cart is priced anew at every keystroke in a price field: it must fit between two frames. */
export async function measure(): Promise<readonly Measurement[]> {
  // The cart is built before any clock starts, so building it is not part of the measured time.
  const cart = Array.from({ length: LINES }, (_, line) => matrixOfLine(line))
  // The price changes with each run, here from 19.90 to 20.49, so no run repeats the input of the
  // one before.
  return [
    measureRepricing('a typed price', cart, (skuState, run) =>
      stampUniformDealPriceOnMatrix(skuState, 19.9 + run / 100),
    ),
    measureRepricing('new catalogue prices', cart, (skuState, run) =>
      applyCatalogPricesToMatrixSkuState({
        skuState,
        kind: 'cost',
        skuPricesByBusinessId: {},
        productRetailPrice: 59,
        purchaseContext: { productCostPrice: 33.33333333 + run },
        stampRetailPrice: true,
      }),
    ),
  ]
}

function measureRepricing(
  cause: string,
  cart: readonly MatrixSkuState[],
  reprice: (skuState: SkuState, run: number) => SkuState,
): Measurement {
  const times = Array.from({ length: RUNS }, (_, run) => {
    const start = performance.now()
    const lines = cart.map((matrix) => {
      const skuState = reprice(matrix, run)
      const unitPrice = deriveLineUnitPrice({ skuState, specMode: 'multi' })
      return { unitPrice, amount: calculateCartItemLineAmount({ skuState, quantity: 0 }) }
    })
    const total = safeAdd(...lines.map((line) => line.amount))
    // Written as a negation so that a NaN total fails as well as zero.
    if (!(total > 0)) throw new Error('the cart has lost its prices')
    return performance.now() - start
  }).sort((a, b) => a - b)
  // The times are sorted by now. With 60 runs this takes index 30, the upper of the two middle
  // values.
  const median = times[RUNS / 2] ?? Number.NaN
  return {
    what: `${cause} for ${LINES} lines of ${COLORS} × ${SIZES} cells, ms`,
    value: median,
    wanted: 16,
    details: `slowest of ${RUNS} runs ${times.at(-1)?.toFixed(1)} ms`,
  }
}

function matrixOfLine(line: number): MatrixSkuState {
  // 5 and 8 share no factor, so the two remainders give 40 different pairs. With 4 and 8 the pairs
  // would repeat after 8 cells.
  const cells = Array.from({ length: COLORS * SIZES }, (_, index) => {
    const color = { id: `color-${index % COLORS}`, name: `颜色${index % COLORS}` }
    const size = { id: `size-${index % SIZES}`, name: `尺码${index % SIZES}` }
    return createSkuAllocation(color, size, 1 + ((line + index) % 12))
  })
  return createMatrixSkuState({
    policy: 'required',
    allocations: Object.fromEntries(cells.map((cell) => [cell.key, cell])),
  })
}
