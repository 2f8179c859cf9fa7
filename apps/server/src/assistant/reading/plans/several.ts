/** Several lines changed in one go: their prices and quantities, or that they go away. */

import type { ScreenAgentToolName } from '@corvane/shared/ai'
import { askWhetherEach } from '../cells'
import type { Page } from '../page'
import type { Group } from '../parts/parts'
import { denominationOf } from '../pieces'
import { type Answer, ask, hasTool, invokeOnList } from './answer'
import { findLineControl, linesOf, type ProductLine } from './lines'

/**
 * The order matters: changePrices takes the first of these that the page offers and passes over
 * the rest.
 */
const PRICE_TOOLS: readonly ScreenAgentToolName[] = [
  'changeSalePrices',
  'changeCostPrices',
  'changeDealPrices',
]

/** All lines where none is given. */
type Lines = readonly ProductLine[] | undefined

/**
 * Only undefined means all lines. An empty list still gives scope 'lines', with no refs in it, so
 * a caller that found nothing doesn't reach every line by accident.
 */
function rangeOf(lines: Lines) {
  return lines
    ? { scope: 'lines', lineRefs: lines.map(({ lineRef }) => lineRef) }
    : { scope: 'all' }
}

/** "全部便宜五块", "第一行打九折" */
export function changePrices({ prices }: Group, lines: Lines, page: Page): Answer | undefined {
  const toolName = PRICE_TOOLS.find((tool) => hasTool(page, tool))
  // A price wins over a cost. A cost alone counts only where the tool found is changeCostPrices;
  // with the other two it leaves price undefined, and the next line gives up.
  const price = prices.price ?? (toolName === 'changeCostPrices' ? prices.cost : undefined)
  if (!toolName || !price || price.kind === 'markup') return undefined
  const { kind: operation, value, unit } = price
  const priced = unit && { unit: denominationOf(unit) }
  return invokeOnList(page, toolName, { target: rangeOf(lines), operation, value, ...priced })
}

/** "第一行改成五件", "全部各改成两盒" */
export function setQuantities(group: Group, lines: Lines, page: Page): Answer | undefined {
  const { count, isEach } = group
  if (!count) return undefined
  const { quantity, unit } = count
  // These lines serve the check below and the single field at the end. The tool gets `lines`
  // itself, so that undefined still goes out as all.
  const meant = lines ?? linesOf(page)
  const isSplit = meant.some(({ specMode }) => specMode === 'multi')
  // One line with several specs is enough to ask, unless "each" was said.
  if (isSplit && !isEach) return ask(askWhetherEach(quantity))
  if (hasTool(page, 'setLineQuantities')) {
    // 'set_single' needs both named lines and no "each": "第一行改成五件" gives set_single with 5,
    // "全部各改成两盒" gives set_all with 2.
    const kind = lines && !isEach ? 'set_single' : 'set_all'
    const quantityPlan = { kind, quantity, unit: denominationOf(unit) }
    return invokeOnList(page, 'setLineQuantities', { target: rangeOf(lines), quantityPlan })
  }
  const [line, another] = meant
  // The field of a line counts in the unit that is shown, which need not be the one that was said.
  if (!line || another || hasTool(page, 'configureProductLine')) return undefined
  const control = findLineControl(line.lineRef, '/qty', page)
  return control && { step: { op: 'setValue', targetRef: control.targetRef, value: quantity } }
}

/** "删掉第三行", "衬衫不要了" */
export function removeLines(lines: readonly ProductLine[], page: Page): readonly Answer[] {
  const lineRefs = lines.map(({ lineRef }) => lineRef)
  // The tool takes all refs in one call. Without it each line gets its own tap, and a line with no
  // delete control drops out, so the list can come back empty.
  if (hasTool(page, 'removeLines')) return [invokeOnList(page, 'removeLines', { lineRefs })]
  const taps = lineRefs.map((lineRef) => findLineControl(lineRef, '/delete', page))
  return taps.flatMap((control) =>
    control ? [{ step: { op: 'tap', targetRef: control.targetRef } } as const] : [],
  )
}
