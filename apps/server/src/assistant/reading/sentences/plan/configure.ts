/** Writes a change of one line: of all its colours and sizes, or of those that were said. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import type { Change, PriceRole } from '../wishes'
import type { Cell, CountedCell } from './lines'
import { isPack } from './prices'
import { type Answer, invoke, type Line, type Screen } from './screen'

/** A line of the screen, or goods that the same sentence brings there. */
interface Target {
  readonly lineRef?: string
  readonly targetIdentity?: string | undefined
  readonly collectionRef?: string | undefined
}

type PriceChange = Omit<Extract<Change, { readonly kind: 'price' }>, 'kind' | 'isEach' | 'said'>

export function configure(target: Target, plan: object): ScreenAgentStep {
  const { lineRef, targetIdentity, collectionRef } = target
  return invoke('configureProductLine', { lineRef, targetIdentity, collectionRef, ...plan })
}

/** How many there are from now on of these colours and sizes. */
export function patchCells(line: Line, cells: readonly CountedCell[]): readonly ScreenAgentStep[] {
  return [configure(line, { quantityPlan: countCells(cells) })]
}

export function countCells(cells: readonly CountedCell[]) {
  const counted = cells.map(({ quantity, ...cell }) => ({ ...nameCell(cell), quantity }))
  return { kind: 'patch_cells', cells: counted, unit: 'piece' }
}

export function restoreBooks({ collectionRef, lineRef }: Line, cells?: readonly Cell[]) {
  const target = { scope: 'lines', lineRefs: [lineRef] }
  const named = cells?.map(nameCell)
  return invoke('restoreInventoryCheckBookQuantities', { collectionRef, target, cells: named })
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
  const named = nameRole(role, screen)
  if (!named) return { question: '这里不改这个价格' }
  const price = { kind: how, value }
  const priced = cells.map((cell) => ({ ...nameCell(cell), price }))
  const scope = priced.length > 0 ? { scope: 'cells', cells: priced } : { scope: 'all', price }
  return [configure(target, { pricingPlan: [{ role: named, ...nameUnit(unit), ...scope }] })]
}

export function nameCell({ axis1Value, axis2Value }: Cell): Cell {
  return { ...(axis1Value && { axis1Value }), ...(axis2Value && { axis2Value }) }
}

function nameRole(role: PriceRole, screen: Screen): string | undefined {
  if (!screen.isPriced) return undefined
  if (screen.isBought) return role === 'retail' ? 'archiveRetail' : 'purchaseCost'
  return role === 'cost' ? undefined : 'saleDeal'
}
