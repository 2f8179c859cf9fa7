/** Other counts of a line: none of some, fewer, or those of one colour in another. */

import type { Change, ChangeWish, Specs } from '../wishes'
import { configure, patchCells, restoreBooks, targetOf } from './configure'
import {
  type CountedCell,
  cellsOf,
  comesIn,
  countHeld,
  findCells,
  findField,
  findKnown,
  heldCells,
  type Line,
  nameLine,
  specsOf,
} from './lines'
import { countPieces, packRatioOf } from './packs'
import { type Answer, invoke, isBought, type Screen } from './screen'

/**
 * Works out the new counts of a line's colours and sizes and turns them into steps, or into a
 * question where the words don't settle it. Removal and swapping both end in recount, which treats
 * a zero on a stocktake apart from other counts, while changeCount writes its result directly. A
 * whole line is removed by its delete button if the page has one, and otherwise by a tool. With
 * specs on a stocktake the line stays, even if they cover all its cells.
 */
export function removeFrom(line: Line, specs: readonly Specs[], screen: Screen): Answer {
  const held = heldCells(line, specs)
  if (specs.length > 0 && held.length === 0) {
    return { question: `${nameLine(line)}没有这个颜色尺码` }
  }
  const isStocktake = screen.screenId === 'inventoryCheck' && specs.length > 0
  if (isStocktake || held.length < (line.cells?.length ?? 0)) {
    const gone = held.map((cell) => ({ ...cell, quantity: 0 }))
    return recount(line, gone, screen)
  }
  const button = findField(line, 'delete', screen.page)
  const { lineRef, collectionRef } = line
  return button
    ? [{ op: 'tap', targetRef: button.targetRef }]
    : [invoke('removeLines', { collectionRef, lineRefs: [lineRef] })]
}

type CountChange = Extract<Change, { readonly kind: 'set' | 'more' | 'less' }>

/** Nothing where it may be about several colours and sizes. */
export function changeCount(
  line: Line,
  { kind, count, isEach }: CountChange,
  specs: readonly Specs[],
  screen: Screen,
): Answer | undefined {
  const packRatio = packRatioOf(line, screen)
  const pieces = countPieces(count, packRatio)
  // What isn't a number is a question about the count, and goes back as it is.
  if (typeof pieces !== 'number') return pieces
  const held = heldCells(line, specs)
  const [cell, another] = held
  const isOfLine = !cell && specs.length === 0
  // Several held cells have no single count to start from, so this stays undefined. More or fewer
  // then can't be worked out, but a set count still can.
  const before = isOfLine ? line.quantity : another ? undefined : cell?.quantity
  const change = kind === 'more' ? pieces : -pieces
  // Fewer by 2 from 5 gives 3. Fewer by 6 gives -1, which both ways below refuse, while 0 is let
  // through.
  const quantity = kind === 'set' ? pieces : (before ?? 0) + change
  const isKnown = kind === 'set' || before !== undefined
  const field = findField(line, 'qty', screen.page)
  if (field && isKnown && quantity >= 0 && specs.length === 0) {
    // The field may count boxes.
    const quantityPlan = { kind: 'set_single', quantity, unit: 'piece' }
    // With 12 in a box, 24 pieces typed into a field of boxes would be 288, so the count goes in
    // with its unit.
    return packRatio
      ? [configure(targetOf(line), { quantityPlan })]
      : [{ op: 'setValue', targetRef: field.targetRef, value: quantity }]
  }
  const said = specs.length > 0 ? findCells(line, specs) : held
  // Of twenty colours and sizes that there could be, those are meant that stand there.
  const isClear = isKnown && quantity >= 0 && (said.length === 1 || (said.length > 1 && isEach))
  const counted = said.map((each) => ({ ...each, quantity }))
  // Undefined leaves it to the caller to ask which cell is meant.
  return isClear ? patchCells(line, counted) : undefined
}

/** As many as were said, or are there, become another colour or size: those of the only one that isn't, or all. */
export function swapCells(
  line: Line,
  { specs, isAll }: Pick<ChangeWish, 'specs' | 'isAll'>,
  { to, count }: Extract<Change, { readonly kind: 'swap' }>,
  screen: Screen,
): Answer {
  const right = heldCells(line, [to])
  // Cells that are already as wanted drop out, so with black M and black L there, "L" moves only
  // the M.
  const wrong = heldCells(line, specs).filter((cell) => !right.includes(cell))
  const [from, another] = wrong
  const [wanted, more] = cellsOf([to])
  if (!from) return { question: '已经是这个颜色尺码' }
  // Several cells may move only if all were meant and no count was said, since a count wouldn't
  // tell how many to take from which.
  if (!wanted || more || (another && (count || !isAll))) {
    return { question: '请说从哪个颜色尺码换成哪个' }
  }
  const known = findKnown(line, screen.shop)
  if (known && !isBought(screen) && !comesIn(known, [wanted])) {
    return { question: `${nameLine(line)}没有这个颜色尺码` }
  }
  const swapped = count ? countPieces(count, packRatioOf(line, screen)) : from.quantity
  if (typeof swapped !== 'number') return swapped
  if (swapped > from.quantity) return { question: `${nameLine(line)}没有${swapped}件` }
  const moved = wrong.flatMap((cell) => {
    // What wasn't said stays as it was: black M with only L said becomes black L.
    const { axis1Value = cell.axis1Value, axis2Value = cell.axis2Value } = wanted
    const quantity = another ? cell.quantity : swapped
    return [
      { ...cell, quantity: cell.quantity - quantity },
      { axis1Value, axis2Value, quantity },
    ]
  })
  // Cells already as wanted stay among these, so that their pieces are counted in with those that
  // arrive.
  const others = line.cells?.filter((cell) => !wrong.includes(cell)) ?? []
  const after = { ...line, cells: [...others, ...moved] }
  // Counts are summed over the line after the move. Of 3 M and 1 L, moving 2 leaves 1 M, and L
  // stands there twice, as 1 and 2, so it is set to 3 rather than 2.
  const counted = moved.map((cell) => ({ ...cell, quantity: countHeld(after, specsOf(cell)) ?? 0 }))
  return recount(line, counted, screen)
}

/** On a stocktake nobody counted what was taken for another: it is as it stands in the books. */
function recount(line: Line, cells: readonly CountedCell[], screen: Screen): Answer {
  const isStocktake = screen.screenId === 'inventoryCheck'
  // Empty on other screens, where a zero is written like any other count. On a stocktake, moving
  // all 3 M to L sends M back to the books and writes 3 for L.
  const uncounted = cells.filter(({ quantity }) => isStocktake && quantity === 0)
  const counted = cells.filter((cell) => !uncounted.includes(cell))
  return [
    ...(uncounted.length > 0 ? [restoreBooks(line, uncounted)] : []),
    ...(counted.length > 0 ? patchCells(line, counted) : []),
  ]
}
