/** Another price of a line. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import type { Change, Specs } from '../wishes'
import { configurePrice, targetOf } from './configure'
import { cellsOf, findField, findKnown, heldCells, type Line, nameLine } from './lines'
import { askOfFigure, isLikely } from './prices'
import { type Answer, hasTool, isBought, isDoubt, type Screen } from './screen'

type PriceChange = Extract<Change, { readonly kind: 'price' }>

export function changePrice(
  line: Line,
  change: PriceChange,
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
  if (!hasTool(screen, 'configureProductLine')) {
    const field = findField(line, 'price', screen.page)
    return field && change.how === 'set'
      ? [{ op: 'setValue', targetRef: field.targetRef, value: change.value }]
      : { question: '请直接说单价' }
  }
  const answer = configurePrice(targetOf(line), cellsOf(specs), change, screen)
  return isDoubt(answer) ? answer : [...forgetDiscount(change, screen), ...answer]
}

/** "便宜十块", and then "九十九": of the only goods the last word holds. */
function forgetDiscount({ how }: PriceChange, screen: Screen): readonly ScreenAgentStep[] {
  const { operables, context } = screen.page
  const isOnly = context.productLines?.length === 1 && how === 'set' && !isBought(screen)
  return operables
    .filter(
      ({ targetRef, value }) => isOnly && targetRef.endsWith('/discount') && Number(value) > 0,
    )
    .map(({ targetRef }) => ({ op: 'setValue', targetRef, value: 0 }))
}

export const ALREADY_LOWERED = { question: '已经便宜过了，请直接说单价' }

/** "打八折", and later "打九折": nobody knows of which price. */
export function isLowered(line: Line, change: Change, screen: Screen): boolean {
  const { price = 0 } = findKnown(line, screen.shop) ?? {}
  const isPercent = change.kind === 'price' && change.how === 'percent' && !isBought(screen)
  return isPercent && (line.unitPrice ?? price) < price
}
