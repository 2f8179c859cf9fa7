/** What is changed of one line. */

import { stepSize } from '../../words/specs'
import type { Change, ChangeWish, Goods, Specs } from '../wishes'
import { configure, configurePrice, patchCells, restoreBooks } from './configure'
import {
  askWhichCell,
  type CountedCell,
  cellsOf,
  comesIn,
  countHeld,
  findField,
  findKnown,
  heldCells,
  nameLine,
  specsOf,
} from './lines'
import { askOfFigure, countPieces, isLikely, ofEach, packRatioOf, priceEach } from './prices'
import { endDiscount } from './received'
import type { Answer, Doubt, Line, Screen } from './screen'
import { hasTool, invoke, isDoubt, setValue } from './screen'

type LineChange = Pick<ChangeWish, 'change' | 'specs' | 'from'> &
  Partial<Pick<ChangeWish, 'isAll' | 'isOne'>> & { readonly of?: Goods | undefined }

export function changeLine(line: Line, wish: LineChange, screen: Screen): Answer {
  const { specs, of, from, isOne = false } = wish
  const change = readMeant(line, wish.change, isOne, screen)
  if (isDoubt(change)) return change
  const { lineRef, collectionRef } = line
  const range = { collectionRef, target: { scope: 'lines', lineRefs: [lineRef] } }
  const isHeld = specs.length === 0 || heldCells(line, specs).length > 0
  if (!isHeld && /remove|price/.test(change.kind)) {
    return { question: `${nameLine(line)}没有这个颜色尺码` }
  }
  switch (change.kind) {
    case 'remove':
      return removeFrom(line, wish, screen)
    case 'restore':
      return [restoreBooks(line, specs[0] && heldCells(line, specs))]
    case 'fill':
      return [invoke('fillTransferQuantitiesFromStock', range)]
    case 'match': {
      const { goods, count } = change
      const productCode = goods.number ?? goods.name
      return [invoke('rematchOcrProduct', { lineRef, productCode, quantity: count?.quantity })]
    }
    case 'price':
      return changePrice(line, change, specs, screen)
    case 'swap':
      return swapCells(line, wish, change, screen)
    default:
      return changeCount(line, change, specs, screen) ?? askWhichCell(line, { of, from })
  }
}

/** "改成30": pieces on a stocktake, a size of trousers, or money. "原价" is what such goods usually cost. */
function readMeant(line: Line, change: Change, isOne: boolean, screen: Screen): Change | Doubt {
  const { price, cost, sizes } = findKnown(line, screen.shop) ?? {}
  if (change.kind === 'restore' && screen.isPriced) {
    const usual = screen.isBought ? cost : price
    const how = usual ? 'set' : 'percent'
    return { kind: 'price', how, value: usual ?? 0, role: 'price', isEach: true }
  }
  if (change.kind !== 'price' || !change.said) return change
  const { value, said } = change
  if (!screen.isBought && isLikely(value, line.unitPrice)) return change
  const size = sizes?.find((each) => each === `${value}`)
  if (size && screen.screenId === 'sales' && said.isFigure && (isOne || !said.unit)) {
    // "一条改29"
    const count = isOne ? ({ kind: 'count', quantity: 1 } as const) : undefined
    return { kind: 'swap', to: { colors: [], sizes: [size] }, count }
  }
  if (!said.isFigure || said.unit) return change
  const units = [...(size ? ['码'] : []), '件', ...(screen.isPriced ? ['元'] : [])]
  return askOfFigure(value, said.to, units)
}

function removeFrom(line: Line, { specs, of, from, isAll }: LineChange, screen: Screen): Answer {
  const held = heldCells(line, specs)
  // "M的不要了" may be one of two colours.
  const isOfColors = new Set(held.map((cell) => cell.axis1Value)).size > 1
  if (specs[0] && isOfColors && !of && !isAll) {
    return { question: '每个颜色都不要了？', words: ['都'], from }
  }
  const isCounted = screen.screenId === 'inventoryCheck' && specs.length > 0
  if (isCounted || held.length < (line.cells?.length ?? 0)) {
    const gone = held.map((cell) => ({ ...cell, quantity: 0 }))
    return recount(line, gone, screen)
  }
  const button = findField(line, 'delete', screen)
  const { lineRef, collectionRef } = line
  return button
    ? [{ op: 'tap', targetRef: button.targetRef }]
    : [invoke('removeLines', { collectionRef, lineRefs: [lineRef] })]
}

type Swap = Extract<Change, { readonly kind: 'swap' }>
type CountChange = Extract<Change, { readonly kind: 'set' | 'more' | 'less' }>

/** Nothing where it may be about several colours and sizes. */
function changeCount(line: Line, change: CountChange, specs: readonly Specs[], screen: Screen) {
  const { kind, count, isEach } = change
  const packRatio = packRatioOf(line, screen)
  const pieces = countPieces(count, packRatio)
  if (typeof pieces !== 'number') return pieces
  const held = heldCells(line, specs)
  const countAfter = (there = 0) =>
    kind === 'set' ? pieces : there + (kind === 'more' ? pieces : -pieces)
  const quantity = countAfter(line.quantity)
  const isKnown = kind === 'set' || held.length < 2
  const field = findField(line, 'qty', screen)
  if (field && isKnown && quantity >= 0 && specs.length === 0) {
    // The field may count boxes.
    const quantityPlan = { kind: 'set_single', quantity, unit: 'piece' }
    return packRatio ? [configure(line, { quantityPlan })] : [setValue(field.targetRef, quantity)]
  }
  const said = specs.length > 0 ? cellsOf(specs) : held
  // "L" is the 酒红L of the line, where it has no other in that size.
  const counted = said.map((each) => {
    const [cell, another] = heldCells(line, specsOf(each))
    const there = another ? Number.NaN : cell?.quantity
    return { ...each, ...(!another && cell), quantity: countAfter(there) }
  })
  const isClear = (isKnown && said.length === 1) || (said.length > 1 && isEach)
  const isThere = counted.every((each) => each.quantity >= 0)
  return isClear && isThere ? patchCells(line, counted) : undefined
}

/** As many as were said, or are there, become another colour or size: those of the only one that isn't, or all. */
function swapCells(line: Line, { specs, isAll }: LineChange, { to, count }: Swap, screen: Screen) {
  const right = heldCells(line, [to])
  const wrong = heldCells(line, specs).filter((cell) => !right.includes(cell))
  const [from, another] = wrong
  const [said = {}, more] = cellsOf([to])
  const axis2Value = stepSize(from?.axis2Value, said.axis2Value) || undefined
  const wanted = { ...said, axis2Value }
  if (!from) return { question: '已经是这个颜色尺码' }
  if (more || (another && (count || !isAll))) {
    return { question: '请说从哪个颜色尺码换成哪个' }
  }
  const known = findKnown(line, screen.shop)
  if (known && !screen.isBought && !comesIn(known, [wanted])) {
    return { question: `${nameLine(line)}没有这个颜色尺码` }
  }
  const swapped = count ? countPieces(count, packRatioOf(line, screen)) : from.quantity
  if (typeof swapped !== 'number') return swapped
  if (swapped > from.quantity) return { question: `${nameLine(line)}没有${swapped}件` }
  const moved = wrong.flatMap((cell) => {
    const { axis1Value = cell.axis1Value, axis2Value = cell.axis2Value } = wanted
    const quantity = another ? cell.quantity : swapped
    return [
      { ...cell, quantity: cell.quantity - quantity },
      { axis1Value, axis2Value, quantity },
    ]
  })
  const others = line.cells?.filter((cell) => !wrong.includes(cell)) ?? []
  const after = { ...line, cells: [...others, ...moved] }
  const counted = moved.map((cell) => ({ ...cell, quantity: countHeld(after, specsOf(cell)) ?? 0 }))
  return recount(line, counted, screen)
}

/** On a stocktake nobody counted what was taken for another: it is as it stands in the books. */
function recount(line: Line, cells: readonly CountedCell[], screen: Screen): Answer {
  const isStocktake = screen.screenId === 'inventoryCheck'
  const uncounted = cells.filter(({ quantity }) => isStocktake && quantity === 0)
  const counted = cells.filter((cell) => !uncounted.includes(cell))
  return [
    ...(uncounted.length > 0 ? [restoreBooks(line, uncounted)] : []),
    ...(counted.length > 0 ? patchCells(line, counted) : []),
  ]
}

type PriceChange = Extract<Change, { readonly kind: 'price' }>

function changePrice(line: Line, change: PriceChange, specs: readonly Specs[], screen: Screen) {
  if (change.role === 'retail' && screen.isBought && !line.isNewProductDraft) {
    return { question: '售价请在商品档案中改' }
  }
  // "裙子不打折"
  if (change.how === 'percent' && change.value === 0) return []
  const meant = findMeant(line, change, specs, screen)
  if (isDoubt(meant)) return meant
  if (!hasTool(screen, 'configureProductLine')) {
    const field = findField(line, 'price', screen)
    return field && change.how === 'set'
      ? [setValue(field.targetRef, meant.value)]
      : { question: '请直接说单价' }
  }
  const answer = configurePrice(line, cellsOf(specs), meant, screen)
  // "便宜十块", and then "九十九": of the only goods the last word holds.
  const isOnly = screen.lines.length === 1 && !screen.isBought
  const ended = isOnly && change.how === 'set' ? endDiscount(screen) : []
  return isDoubt(answer) ? answer : [...ended, ...answer]
}

/** "算一百七" of two is what both come to. What comes in boxes has the price of a box. */
function findMeant(line: Line, change: PriceChange, specs: readonly Specs[], screen: Screen) {
  const { how, value, role, unit: priced, said } = change
  const packRatio = packRatioOf(line, screen)
  if (how === 'percent') return change
  if (packRatio && !priced && how === 'delta') return { question: '每盒还是每件？请说上单位' }
  const unit = packRatio ? '盒' : undefined
  const held = (countHeld(line, specs) ?? 1) / (packRatio ?? 1)
  const now = { price: line.unitPrice, cost: line.unitPrice, packRatio }
  const prices = priceEach([said ?? ofEach(value, role, priced)], { held, unit }, now, screen)
  return isDoubt(prices) ? prices : { ...change, unit, value: prices[role] ?? value }
}
