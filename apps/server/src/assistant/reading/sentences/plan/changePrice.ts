/** Another price of a line. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import type { Change, Price, Specs } from '../wishes'
import { configurePrice, targetOf } from './configure'
import { cellsOf, countHeld, findField, findKnown, heldCells, type Line, nameLine } from './lines'
import { packRatioOf } from './packs'
import { askOfFigure, isLikely, ofEach, priceEach } from './prices'
import { lowerTo } from './received'
import {
  type Answer,
  type Doubt,
  findControl,
  hasTool,
  isBought,
  isDoubt,
  type Screen,
} from './screen'

type PriceChange = Extract<Change, { readonly kind: 'price' }>

export function changePrice(
  line: Line,
  change: PriceChange,
  specs: readonly Specs[],
  screen: Screen,
): Answer {
  // A delta without "each" is clear only for exactly one piece: ten yuan off three pieces may mean
  // 10 or 30 in all. An unknown quantity asks, too.
  if (change.how === 'delta' && !change.isEach && line.quantity !== 1) {
    return { question: `每件${Math.abs(change.value)}元，还是一共？请说“每件”或“一共”` }
  }
  if (isLowered(line, change, screen)) return ALREADY_LOWERED
  // "裙子不打折"
  if (change.how === 'percent' && change.value === 0) return []
  // Colours and sizes that were said must stand in this line. If none does, ask here, before a
  // price is worked out for cells that the line lacks.
  if (specs.length > 0 && heldCells(line, specs).length === 0) {
    return { question: `${nameLine(line)}没有这个颜色尺码` }
  }
  const meant = findMeant(line, change, specs, screen)
  if (isDoubt(meant)) {
    // An amount said as money may be meant for the whole receipt, but that is tried only where
    // this is the sole line and no colour or size was named. If lowerTo gives nothing, the
    // question from findMeant stands.
    const isOfAll = screen.page.context.productLines?.length === 1 && specs.length === 0
    const isMoney = change.said?.isFigure === false
    return (isOfAll && isMoney && lowerTo(change.value, [line], screen)) || meant
  }
  // Without the tool only the plain price field is left, and it takes a finished unit price. A
  // delta or a percentage has to ask.
  if (!hasTool(screen, 'configureProductLine')) {
    const field = findField(line, 'price', screen.page)
    return field && change.how === 'set'
      ? [{ op: 'setValue', targetRef: field.targetRef, value: meant.value }]
      : { question: '请直接说单价' }
  }
  const answer = configurePrice(targetOf(line), cellsOf(specs), meant, screen)
  return isDoubt(answer) ? answer : [...forgetDiscount(change, screen), ...answer]
}

/** "算一百七" of two is what both come to. What comes in boxes has the price of a box. */
function findMeant(
  line: Line,
  change: PriceChange,
  specs: readonly Specs[],
  screen: Screen,
): PriceChange | Doubt {
  // A percentage is returned untouched, as it is the same share of a box or a piece. Otherwise
  // held is in the unit that gets the price: 24 pieces at 12 to a box are 2 boxes, so a total is
  // shared by 2, not 24.
  const { how, value, role, unit: priced, said } = change
  const { unitPrice } = line
  const packRatio = packRatioOf(line, screen)
  if (how === 'percent') return change
  if (packRatio && !priced && how === 'delta') return { question: '每盒还是每件？请说上单位' }
  if (said && isPerhapsCount(said, unitPrice, screen)) return askOfFigure(value, said.to, screen)
  const unit = packRatio ? '盒' : undefined
  const held = (countHeld(line, specs) ?? 1) / (packRatio ?? 1)
  const known = { price: unitPrice, cost: unitPrice, packRatio }
  const prices = priceEach([said ?? ofEach(value, role, priced)], { held, unit }, known, screen)
  return isDoubt(prices) ? prices : { ...change, unit, value: prices[role] ?? value }
}

/** "改成六十", of ten pairs at twelve yuan */
function isPerhapsCount({ isFigure, yuan }: Price, usual = 0, screen: Screen): boolean {
  return isFigure && (isBought(screen) || !isLikely(yuan, usual))
}

/** "便宜十块", and then "九十九": of the only goods the last word holds. */
function forgetDiscount({ how }: PriceChange, screen: Screen): readonly ScreenAgentStep[] {
  // A price that is set replaces an earlier discount, so a 10 in that field goes to 0 beside the
  // new 99. With several lines the discount may belong to the others and stays.
  const field = findControl(screen, '/discount')
  const isOnly = screen.page.context.productLines?.length === 1 && !isBought(screen)
  return isOnly && how === 'set' && field && Number(field.value) > 0
    ? [{ op: 'setValue', targetRef: field.targetRef, value: 0 }]
    : []
}

export const ALREADY_LOWERED = { question: '已经便宜过了，请直接说单价' }

/** "打八折", and later "打九折": nobody knows of which price. */
export function isLowered(line: Line, change: Change, screen: Screen): boolean {
  // Goods the shop has no price for count as 0, so they never seem lowered, and a line without its
  // own price stands at the shop's. With 100 in the shop and 80 on the line, 九折 could mean 90 or
  // 72.
  const { price = 0 } = findKnown(line, screen.shop) ?? {}
  const isPercent = change.kind === 'price' && change.how === 'percent' && !isBought(screen)
  return isPercent && (line.unitPrice ?? price) < price
}
