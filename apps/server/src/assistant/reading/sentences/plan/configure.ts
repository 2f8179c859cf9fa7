/** Writes a change of one line: of all its colours and sizes, or of those that were said. */

import type { PriceChange } from '../wishes'
import type { Cell, CountedCell } from './lines'
import { isPack } from './prices'
import { type Answer, invoke, type Screen } from './screen'

/** A line of the screen, or goods that the same sentence brings there. */
type Target = Partial<Record<'lineRef' | 'targetIdentity' | 'collectionRef', string | undefined>>

export function configure({ lineRef, targetIdentity, collectionRef }: Target, plan: object) {
  return invoke('configureProductLine', { lineRef, targetIdentity, collectionRef, ...plan })
}

export function countCells(cells: readonly CountedCell[]) {
  const counted = cells.map(({ quantity, ...cell }) => ({ ...nameCell(cell), quantity }))
  return { kind: 'patch_cells', cells: counted, unit: 'piece' }
}

/** As many as the books have, of all lines or of one. */
export function countByBooks(kind: 'fill' | 'restore', line: Target, said?: readonly Cell[]) {
  const { collectionRef, lineRef } = line
  const target = lineRef ? { scope: 'lines', lineRefs: [lineRef] } : { scope: 'all' }
  const tool =
    kind === 'fill' ? 'fillTransferQuantitiesFromStock' : 'restoreInventoryCheckBookQuantities'
  return invoke(tool, { collectionRef, target, cells: said?.map(nameCell) })
}

export function nameUnit(unit: string | undefined) {
  return unit && { unit: isPack(unit) ? 'pack' : 'piece' }
}

export function configurePrice(
  target: Target,
  cells: readonly Cell[],
  { how, value, role, unit }: PriceChange,
  screen: Screen,
): Answer {
  const sold = role === 'cost' ? undefined : 'saleDeal'
  const bought = role === 'retail' ? 'archiveRetail' : 'purchaseCost'
  const named = screen.isPriced && (screen.isBought ? bought : sold)
  if (!named) return { question: '这里不改这个价格' }
  // "价格不变" of goods that are only just named
  if (target.targetIdentity && how === 'percent' && value === 0) return []
  const price = { kind: how, value }
  const priced = cells.map((cell) => ({ ...nameCell(cell), price }))
  const scope = priced.length > 0 ? { scope: 'cells', cells: priced } : { scope: 'all', price }
  return [configure(target, { pricingPlan: [{ role: named, ...nameUnit(unit), ...scope }] })]
}

export function nameCell({ axis1Value, axis2Value }: Cell): Cell {
  return { ...(axis1Value && { axis1Value }), ...(axis2Value && { axis2Value }) }
}
