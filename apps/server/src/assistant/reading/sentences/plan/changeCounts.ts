/** Other counts of a line: none of some, fewer, or those of one colour in another. */

import type { Change, Specs } from '../wishes'
import { patchCells } from './configure'
import { cellsOf, findCells, findField, findKnown, heldCells, type Line, nameLine } from './lines'
import { type Answer, invoke, isBought, type Screen } from './screen'

export function removeFrom(line: Line, specs: readonly Specs[], { page }: Screen): Answer {
  const held = heldCells(line, specs)
  if (specs.length > 0 && held.length === 0) {
    return { question: `${nameLine(line)}没有这个颜色尺码` }
  }
  if (held.length < (line.cells?.length ?? 0)) {
    return patchCells(
      line,
      held.map((cell) => ({ ...cell, quantity: 0 })),
    )
  }
  const button = findField(line, 'delete', page)
  const { lineRef, collectionRef } = line
  return button
    ? [{ op: 'tap', targetRef: button.targetRef }]
    : [invoke('removeLines', { collectionRef, lineRefs: [lineRef] })]
}

type CountChange = Extract<Change, { readonly kind: 'set' | 'less' }>

/** Nothing where it may be about several colours and sizes. */
export function changeCount(
  line: Line,
  { kind, count, isEach }: CountChange,
  specs: readonly Specs[],
  { page }: Screen,
): Answer | undefined {
  const held = heldCells(line, specs)
  const [cell, another] = held
  const before = cell ? (another ? undefined : cell.quantity) : line.quantity
  const quantity = kind === 'set' ? count.quantity : (before ?? 0) - count.quantity
  const isKnown = kind === 'set' || before !== undefined
  const field = findField(line, 'qty', page)
  if (field && isKnown && quantity >= 0 && specs.length === 0) {
    return [{ op: 'setValue', targetRef: field.targetRef, value: quantity }]
  }
  const said = specs.length > 0 ? findCells(line, specs) : held
  // Of twenty colours and sizes that there could be, those are meant that stand there.
  const isClear = isKnown && quantity >= 0 && (said.length === 1 || (said.length > 1 && isEach))
  return isClear
    ? patchCells(
        line,
        said.map((each) => ({ ...each, quantity })),
      )
    : undefined
}

/** As many as were said, or are there in the one colour and size, go over to the other. */
export function swapCells(
  line: Line,
  specs: readonly Specs[],
  { to, count }: Extract<Change, { readonly kind: 'swap' }>,
  screen: Screen,
): Answer {
  const [from, another] = heldCells(line, specs)
  const [wanted, more] = cellsOf([to])
  if (!from || another || !wanted || more) return { question: '请说从哪个颜色尺码换成哪个' }
  const { axis1Value = from.axis1Value, axis2Value = from.axis2Value } = wanted
  if (heldCells({ ...line, cells: [from] }, [to]).length > 0) {
    return { question: '已经是这个颜色尺码' }
  }
  const known = findKnown(line, screen.shop)
  const isMissing = (names: readonly string[] | undefined, name: string | undefined) =>
    !isBought(screen) && name !== undefined && names?.includes(name) === false
  if (isMissing(known?.colors, wanted.axis1Value) || isMissing(known?.sizes, wanted.axis2Value)) {
    return { question: `${nameLine(line)}没有这个颜色尺码` }
  }
  const there = line.cells?.find(
    (cell) => cell.axis1Value === axis1Value && cell.axis2Value === axis2Value,
  )
  const { quantity: swapped = from.quantity } = count ?? {}
  if (swapped > from.quantity) return { question: `${nameLine(line)}没有${swapped}件` }
  return patchCells(line, [
    { ...from, quantity: from.quantity - swapped },
    { axis1Value, axis2Value, quantity: (there?.quantity ?? 0) + swapped },
  ])
}
