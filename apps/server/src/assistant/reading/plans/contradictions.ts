/** Plans that say two things of the same goods or payment: one half of the sentence would be lost. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import { isPlainRecord } from '@corvane/shared/records'
import { isDeed } from '../parts/state'
import type { SpokenWord } from '../words/vocabulary'

/**
 * Each step is first judged by itself, then the steps are held against one another. Only the last
 * two checks need the spoken clauses, because there the same steps may be right or wrong depending
 * on how it was said.
 */
export function contradictsItself(
  clauses: readonly (readonly SpokenWord[])[],
  steps: readonly ScreenAgentStep[],
): boolean {
  return (
    steps.some(isContradictory) ||
    isPaidTwice(steps) ||
    isSetAndAdded(clauses, steps) ||
    isPartlyNamed(clauses, steps)
  )
}

/** Of one colour and size, a plan says only once how many there are, and what each costs. */
function isContradictory(step: ScreenAgentStep): boolean {
  if (step.op !== 'invoke') return false
  const { quantityPlan, pricingPlan } = step.args
  // The counts stand in either of two arguments; a quantityPlan that is a record wins, even if it
  // has no cells.
  const counted = isPlainRecord(quantityPlan)
    ? listOf(quantityPlan.cells)
    : listOf(step.args.matrixQuantities)
  const priced = listOf(pricingPlan).flatMap(({ role, cells, price }) => {
    const isSet = isPlainRecord(price) ? price.kind === 'set' : true
    // A set price without cells holds for the whole product and becomes one entry with no colour
    // or size. A price of another kind without cells yields no entry, so it can't clash with a
    // price of one cell.
    const named = cells === undefined && isSet ? [{}] : listOf(cells)
    return named.map((cell): Readonly<Record<string, unknown>> => ({ ...cell, role }))
  })
  // "裤子收两百，29改成30": the one in 30 would cost what it did.
  const whole = priced.find(({ axis1Value, axis2Value }) => !axis1Value && !axis2Value)
  // Cells set to 0 are going away and need no price.
  const left = counted.filter(({ quantity }) => quantity !== 0)
  const isPricedAgain = left.every((cell) => {
    return priced.some(({ axis1Value, axis2Value }) => {
      return axis1Value === cell.axis1Value && axis2Value === cell.axis2Value
    })
  })
  // With a price for the whole and counts left in L and M, prices of their own for both leave the
  // first price nothing to hold for; with one for L only, it still holds for M. The length is
  // checked because every() is true of an empty list.
  if (whole && left.length > 0 && isPricedAgain) return true
  return [counted, priced].some((cells) => {
    const names = cells.map(({ axis1Value, axis2Value, role }) =>
      JSON.stringify([axis1Value, axis2Value, role]),
    )
    // Two entries for 黑 and L make one name, and 1 < 2, even if their numbers agree. The role
    // keeps prices of different roles apart.
    return new Set(names).size < names.length
  })
}

/** "裙子的钱给了，包的下回给" is neither all nor nothing. */
function isPaidTwice(steps: readonly ScreenAgentStep[]): boolean {
  const isInFull = steps.some((step) => step.op === 'tap' && step.targetRef.endsWith('/payInFull'))
  return (
    isInFull &&
    steps.some((step) => step.op === 'setValue' && step.targetRef.endsWith('/paidAmount'))
  )
}

/** "26019和26022各一件，都要粉色L": not only the second. */
function isPartlyNamed(
  clauses: readonly (readonly SpokenWord[])[],
  steps: readonly ScreenAgentStep[],
): boolean {
  const isOfAll = clauses.some((clause) => {
    const kinds = clause.map(({ kind }) => kind)
    return kinds.includes('all') && (kinds.includes('color') || kinds.includes('size'))
  })
  const added = steps.flatMap((step) =>
    step.op === 'invoke' && step.args.productCode !== undefined
      ? [listOf(step.args.matrixQuantities).length]
      : [],
  )
  // One code without cells beside one with a cell gives [0, 1], which is refused; [1, 1] and [0,
  // 0] pass.
  return isOfAll && added.includes(0) && added.some((cells) => cells > 0)
}

/** "白色补两件凑十件": two more, or ten in all, but not both. */
function isSetAndAdded(
  clauses: readonly (readonly SpokenWord[])[],
  steps: readonly ScreenAgentStep[],
): boolean {
  // "米色改豆绿，再加一件" says one after the other; "墨绿照着来，29的四条" doesn't.
  const isInTurn = clauses.every((clause) => {
    const counts = clause.filter(({ kind }) => kind === 'count').length
    const isMore = clause.some((word) => isDeed(word, 'add', 'more'))
    return counts === 0 || (counts === 1 && isMore)
  })
  // Where each clause has no count, or a single one with its own deed of adding, the same cell may
  // be both set and added.
  if (isInTurn) return false
  const cellsOf = (some: readonly ScreenAgentStep[]) =>
    some.flatMap((step) => {
      const { lineRef, quantityPlan, matrixQuantities } = step.op === 'invoke' ? step.args : {}
      const cells = isPlainRecord(quantityPlan) ? quantityPlan.cells : matrixQuantities
      return listOf(cells).map((cell) => {
        // The lineRef is part of the key, so the same colour and size on another line is no clash.
        return JSON.stringify([lineRef, cell.axis1Value, cell.axis2Value])
      })
    })
  const set = cellsOf(steps.filter(changesLine))
  return cellsOf(steps.filter((step) => !changesLine(step))).some((cell) => set.includes(cell))
}

function listOf(value: unknown): readonly Readonly<Record<string, unknown>>[] {
  // Arguments are unknown values: what is no list counts as empty, and entries that aren't records
  // are dropped.
  return Array.isArray(value) ? value.filter(isPlainRecord) : []
}

export function changesLine(step: ScreenAgentStep): boolean {
  return step.op === 'invoke' && step.toolName === 'configureProductLine'
}
