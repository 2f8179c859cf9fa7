/** What the goods that stand there cost with the prices of a plan. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import { calculateAdjustedUnitPrice } from '@corvane/shared/catalog'
import { isPlainRecord } from '@corvane/shared/records'
import type { CellName } from '../pieces'
import { heldCells, specsOf } from './held'
import type { ProductLine } from './lines'

/**
 * One colour and size with its price. Only `unitPrice` changes while the steps are gone through.
 */
export interface Pile {
  readonly line: ProductLine
  readonly cell: CellName & { readonly quantity: number }
  unitPrice: number
}

export function priceAfter(
  lines: readonly ProductLine[],
  steps: readonly ScreenAgentStep[],
): readonly Pile[] {
  const piles = lines.flatMap((line): readonly Pile[] => {
    // A line without cells becomes one pile of its whole quantity, so that it can be priced like
    // the others.
    const cells = line.cells?.length ? line.cells : [{ quantity: line.quantity ?? 0 }]
    const { unitPrice = 0 } = line
    return cells.map((cell) => ({ line, cell, unitPrice }))
  })
  const priceAt = (price: unknown, isMeant: (pile: Pile) => boolean) => {
    // A price without a number, such as a markup, or of another kind leaves the piles as they are.
    const { kind, value } = isPlainRecord(price) ? price : {}
    if (typeof value !== 'number' || (kind !== 'set' && kind !== 'delta' && kind !== 'percent'))
      return
    for (const pile of piles.filter(isMeant)) {
      // Each change starts from the result of the one before, so the order of the steps counts.
      // Where no price comes out, it is 0.
      pile.unitPrice = calculateAdjustedUnitPrice(pile.unitPrice, kind, value) ?? 0
    }
  }
  for (const step of steps) {
    if (step.op !== 'invoke') continue
    const { lineRef, target, operation: kind, value, pricingPlan } = step.args
    const { lineRefs } = isPlainRecord(target) ? target : {}
    // Without a list of lines, the change holds for every pile.
    priceAt({ kind, value }, ({ line }) => {
      return Array.isArray(lineRefs) ? lineRefs.includes(line.lineRef) : true
    })
    for (const plan of Array.isArray(pricingPlan) ? pricingPlan : []) {
      // The price of the whole line comes first, so that a cell's own price is applied on top of
      // it.
      priceAt(plan.price, ({ line }) => line.lineRef === lineRef)
      for (const { price, ...name } of plan.cells ?? []) {
        priceAt(price, ({ line, cell }) => {
          return (
            line.lineRef === lineRef && heldCells(line, [specsOf(name)]).some((one) => one === cell)
          )
        })
      }
    }
  }
  return piles
}
