/** Another price of a line. */

import type { Change, Specs } from '../wishes'
import { configurePrice, targetOf } from './configure'
import { cellsOf, findField, heldCells, type Line, nameLine, readLabel } from './lines'
import { askOfFigure, isLikely } from './prices'
import { type Answer, hasTool, isBought, isDoubt, type Screen } from './screen'

export function changePrice(
  line: Line,
  change: Extract<Change, { readonly kind: 'price' }>,
  specs: readonly Specs[],
  screen: Screen,
): Answer {
  if (change.how === 'delta' && !change.isEach && line.quantity !== 1) {
    return { question: `每件便宜${Math.abs(change.value)}元，还是一共？请说“每件”或“一共”` }
  }
  if (isLowered(line, change, screen)) return ALREADY_LOWERED
  if (specs.length > 0 && heldCells(line, specs).length === 0) {
    return { question: `${nameLine(line)}没有这个颜色尺码` }
  }
  const { figure, value } = change
  const isPrice = isLikely(value, line.unitPrice) && !isBought(screen)
  if (figure && !isPrice) return askOfFigure(value, figure.to, screen)
  const field = findField(line, 'price', screen.page)
  // "便宜十块", and then "一共九十九": the last word holds.
  const lowered = screen.page.operables.find(
    ({ targetRef, value: yuan }) => targetRef.endsWith('/discount') && Number(yuan) > 0,
  )
  const isOnly = screen.page.context.productLines?.length === 1
  const reset =
    lowered && isOnly && change.how === 'set'
      ? [{ op: 'setValue', targetRef: lowered.targetRef, value: 0 } as const]
      : []
  if (!hasTool(screen, 'configureProductLine')) {
    return field && change.how === 'set'
      ? [{ op: 'setValue', targetRef: field.targetRef, value: change.value }]
      : { question: '请直接说单价' }
  }
  const answer = configurePrice(targetOf(line), cellsOf(specs), change, screen)
  return isDoubt(answer) ? answer : [...reset, ...answer]
}

export const ALREADY_LOWERED = { question: '已经便宜过了，请直接说单价' }

/** "打八折", and later "打九折": nobody knows of which price. */
export function isLowered(line: Line, change: Change, screen: Screen): boolean {
  const { number } = readLabel(line)
  const known = screen.shop.products.find((product) => number !== '' && product.number === number)
  const isPercent = change.kind === 'price' && change.how === 'percent' && !isBought(screen)
  return isPercent && (line.unitPrice ?? Number.POSITIVE_INFINITY) < (known?.price ?? 0)
}
