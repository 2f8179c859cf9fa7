/** What is changed of one line. */

import { stepSize } from '../../words/specs'
import { sizesOf } from '../cursor'
import type { Change, ChangeWish, PriceChange, Specs, Swap } from '../wishes'
import { configure, configurePrice, countByBooks, countCells } from './configure'
import type { CountedCell } from './lines'
import { askWhichCell, cellsOf, countHeld, findKnown, heldCells, isIn, specsOf } from './lines'
import {
  askOfFigure,
  countPieces,
  isLikely,
  ONE_PRICE,
  ofEach,
  piecesIn,
  priceOfOne,
  shownUnit,
  usualPrice,
} from './prices'
import type { Answer, Doubt, Line, Screen } from './screen'
import { hasFlaw, hasTool, hasWord, invoke, isDoubt, planEach, setValue, textOf } from './screen'

type LineChange = Partial<ChangeWish> & Pick<ChangeWish, 'change' | 'specs' | 'from'>

export function changeLine(line: Line, wish: LineChange, screen: Screen): Answer {
  const { specs, of: [of] = [], from, isOne = false } = wish
  const change = readMeant(line, wish.change, isOne, screen)
  if (isDoubt(change)) return change
  switch (change.kind) {
    case 'remove':
      return removeFrom(line, wish, screen)
    case 'restore':
    case 'fill':
      return [countByBooks(change.kind, line, specs[0] && heldCells(line, specs))]
    case 'match': {
      const { goods, count: { quantity } = {} } = change
      const meant = { productCode: goods.number ?? goods.name, quantity }
      return [invoke('rematchOcrProduct', { lineRef: line.lineRef, ...meant })]
    }
    case 'price':
      return changePrice(line, wish, change, screen)
    case 'swap':
      return swapCells(line, wish, change, screen)
    default:
      return changeCount(line, change, specs, screen) ?? askWhichCell(line, { of, from })
  }
}

/** "改成30": pieces on a stocktake, a size of trousers, or money. "原价" is what such goods usually cost. */
function readMeant(line: Line, change: Change, isOne: boolean, screen: Screen): Change | Doubt {
  const { price, cost, sizes, deals = [] } = findKnown(line, screen.shop) ?? {}
  const usual = screen.isBought ? cost : (deals[0]?.price ?? price)
  if (change.kind === 'restore' && screen.isPriced && usual)
    return { kind: 'price', how: 'set', value: usual, role: 'price' }
  if (change.kind !== 'price' || !change.said) return change
  const { value, said } = change
  if (!screen.isBought && isLikely(value, line.unitPrice)) return change
  const size = sizes?.find((each) => each === `${value}`)
  if (size && screen.screenId === 'sales' && said.isFigure) {
    // "一条改29"
    const count = isOne ? ({ kind: 'count', quantity: 1 } as const) : undefined
    return { kind: 'swap', to: { colors: [], sizes: [size] }, count }
  }
  return said.isFigure && !said.unit ? askOfFigure(value, said.to) : change
}

/** A slip has fields for what other screens have tools for. */
function findField({ lineRef }: Line, part: 'price' | 'qty' | 'delete', { page }: Screen) {
  const fields = page.operables.filter((each) => each.lineRef === lineRef)
  return fields.find(({ targetRef }) => targetRef.endsWith(`/${part}`))
}

function removeFrom(line: Line, { specs }: LineChange, screen: Screen): Answer {
  const held = heldCells(line, specs)
  const gone = held.map((cell) => ({ ...cell, quantity: 0 }))
  if (held.length < (line.cells?.length ?? 0)) return recount(line, gone, screen)
  const button = findField(line, 'delete', screen)
  if (button) return [{ op: 'tap', targetRef: button.targetRef }]
  return [invoke('removeLines', { collectionRef: line.collectionRef, lineRefs: [line.lineRef] })]
}

type CountChange = Extract<Change, { readonly kind: 'set' | 'more' | 'less' }>

/** Nothing where it may be about several colours and sizes. */
function changeCount(line: Line, change: CountChange, specs: readonly Specs[], screen: Screen) {
  const { kind, count, isEach } = change
  const { packRatio } = line
  const pieces = countPieces(count, packRatio, screen)
  if (typeof pieces !== 'number') return pieces
  const countAfter = (there = 0) =>
    kind === 'set' ? pieces : there + (kind === 'more' ? pieces : -pieces)
  // The last piece takes its line with it, unless somebody has counted that there is none.
  const isGone = kind === 'less' && countAfter(countHeld(line, specs)) === 0
  if (isGone && screen.screenId !== 'inventoryCheck')
    return removeFrom(line, { specs, change, from: 0 }, screen)
  const field = findField(line, 'qty', screen)
  // Of a slip only the field tells how many there are.
  const quantity = countAfter(line.quantity ?? Number(field?.value))
  // "黑色M两件", and then "不对，黑色L两件": the only ones that stand there were wrong.
  const [to] = specs
  const [wrong, another] = heldCells(line, [])
  const isMore = kind !== 'set' || heldCells(line, specs)[0] || /也/.test(textOf(screen))
  if (hasWord(screen, 'correction') && !isMore && to && wrong && !another) {
    const counted = { ...line, cells: [{ ...wrong, quantity: pieces }] }
    return changeLine(counted, { specs: [], change: { kind: 'swap', to }, from: 0 }, screen)
  }
  if (field && !specs[0]) {
    // The field may count boxes.
    const quantityPlan = { kind: 'set_single', quantity, unit: 'piece' }
    return packRatio ? [configure(line, { quantityPlan })] : [setValue(field.targetRef, quantity)]
  }
  const said = specs[0] ? cellsOf(specs) : heldCells(line, [])
  // "L" is the 酒红L of the line, where it has no other in that size.
  const counted = said.flatMap((each) => {
    const [cell, another] = heldCells(line, specsOf(each))
    const quantity = countAfter(cell?.quantity)
    // "XL改为零" of pink ones would be none in any colour.
    const isAny = pieces === 0 && !cell?.quantity && !(each.axis1Value && each.axis2Value)
    return another || isAny || quantity < 0 ? [] : { ...each, ...cell, quantity }
  })
  const isClear = (said.length === 1 || isEach) && counted.length === said.length
  return isClear ? [configure(line, { quantityPlan: countCells(counted) })] : undefined
}

function swapCells(line: Line, wish: LineChange, swap: Swap, screen: Screen): Answer {
  const moved = moveCells(line, wish, swap, screen)
  if (isDoubt(moved)) return moved
  const after = { ...line, cells: [...(line.cells ?? []), ...moved] }
  const counted = moved
    .filter((cell, at) => moved.findIndex((one) => isIn(one, cell)) === at)
    .map((cell) => ({ ...cell, quantity: countHeld(after, specsOf(cell)) ?? 0 }))
  // "26011黑色M算八十", and then "换L", without another price: it holds for the one in its place.
  const sizes = sizesOf(screen.words, screen)
  const isPriced = screen.words.some(
    (word) => /yuan|number|percent/.test(word.kind) && !sizes.includes(word.text),
  )
  const isNew = (cell: CountedCell) => !heldCells(line, specsOf(cell))[0]
  const brought = isPriced || !line.isPriceSaid ? [] : moved.filter(isNew)
  if (new Set(brought.map(({ unitPrice }) => unitPrice)).size > 1) return ONE_PRICE
  const agreed = brought.filter((cell) => {
    const usual = usualPrice(findKnown(line, screen.shop), screen, cell)
    return (cell.unitPrice ?? usual) !== usual
  })
  const priced = agreed.map(({ unitPrice: value = 0, ...cell }) =>
    configurePrice(line, [cell], { kind: 'price', how: 'set', value, role: 'price' }, screen),
  )
  return planEach([recount(line, counted, screen), ...priced], (answer) => answer)
}

/** As many as were said, or are there, become another colour or size: those of the only one that isn't, or all. */
function moveCells(
  line: Line,
  wish: LineChange,
  { to, count, more: next }: Swap,
  screen: Screen,
): NonNullable<Line['cells']> | Doubt {
  const { specs, isAll } = wish
  const [said = {}, more] = cellsOf([to])
  const wrong = heldCells(line, specs).filter((cell) => !isIn(cell, said))
  const [from, another] = wrong
  if (!from) return { question: '已经是这个颜色尺码' }
  if (more || (another && (count || !isAll))) return { question: '请说从哪个颜色尺码换成哪个' }
  const wanted = { ...said, axis2Value: stepSize(from.axis2Value, said.axis2Value) || undefined }
  const swapped = count ? countPieces(count, line.packRatio, screen) : from.quantity
  if (typeof swapped !== 'number') return swapped
  const moved = wrong.flatMap((cell) => {
    const { axis1Value = cell.axis1Value, axis2Value = cell.axis2Value } = wanted
    const quantity = another ? cell.quantity : swapped
    return [
      { ...cell, quantity: -quantity },
      { ...cell, axis1Value, axis2Value, quantity },
    ]
  })
  const others = next ? moveCells(line, wish, next, screen) : []
  return isDoubt(others) ? others : [...moved, ...others]
}

/** On a stocktake nobody counted what was taken for another: it is as it stands in the books. */
function recount(line: Line, cells: readonly CountedCell[], screen: Screen): Answer {
  const isStocktake = screen.screenId === 'inventoryCheck'
  const uncounted = cells.filter(({ quantity }) => isStocktake && quantity === 0)
  const counted = cells.filter((cell) => !uncounted.includes(cell))
  return [
    ...(uncounted.length > 0 ? [countByBooks('restore', line, uncounted)] : []),
    ...(counted.length > 0 ? [configure(line, { quantityPlan: countCells(counted) })] : []),
  ]
}

export function askIfEach({ from, isOne }: Pick<ChangeWish, 'from' | 'isOne'>): Doubt {
  return { question: '每件都便宜？', words: ['都'], from, to: from + (isOne ? 2 : 0) }
}

/** "算一百七" of two is what both come to, "都八十" what each costs. What comes in boxes has the price of a box. */
function changePrice(line: Line, wish: LineChange, told: PriceChange, screen: Screen) {
  const { how, value, role, unit: priced, said } = told
  const isFlawed = hasFlaw(screen)
  const isOfSome = isFlawed && !wish.isAll && !screen.isBought
  if (isOfSome && (countHeld(line, wish.specs) ?? 1) > 1) return askIfEach(wish)
  // "L送她", and later "一件八十": a gift stays one.
  const there = heldCells(line, wish.specs)
  const paid = there.filter(({ unitPrice }) => unitPrice !== 0)
  const own = paid[0] ? paid : there
  // A gift, and what is off a flawed piece, is only of what stands there: more of these goods costs what it costs.
  const isOwn = isFlawed || value === 0 || own.length < there.length
  const specs = isOwn && own[0] ? own.flatMap(specsOf) : wish.specs
  const { packRatio } = line
  const unit = shownUnit(line, specs)
  const held = (countHeld(line, specs) ?? 1) / piecesIn(unit, packRatio)
  const deals = [{ price: line.unitPrice ?? 0 }]
  const now = { ...findKnown(line, screen.shop), packRatio, deals }
  // "涨五块" is of a piece.
  const price =
    (!wish.isAll && said) || ofEach(value, role, priced ?? (how === 'delta' ? '件' : undefined))
  const meant = how === 'percent' ? value : priceOfOne(price, { held, unit }, now, screen)
  if (typeof meant !== 'number') return meant
  const isSlip = !hasTool(screen, 'configureProductLine')
  const field = isSlip && how === 'set' && findField(line, 'price', screen)
  if (field) return [setValue(field.targetRef, meant)]
  return configurePrice(line, cellsOf(specs), { ...told, unit, value: meant }, screen)
}
