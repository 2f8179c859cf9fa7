/** Writes a change of one line: of all its colours and sizes, or of those that were said. */

import { calculateAdjustedUnitPrice } from '@corvane/shared/catalog'
import { safeDivide } from '@corvane/shared/money'
import type { ProductWords } from '../../words/words'
import type { Heard, PriceChange } from '../wishes'
import { type Cell, type CountedCell, findNamed } from './lines'
import { isPack } from './prices'
import { type Answer, invoke, type Screen, textOf } from './screen'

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
  change: PriceChange,
  screen: Screen,
): Answer {
  const { how, value, role, unit } = change
  const sold = role === 'cost' ? undefined : 'saleDeal'
  const bought = role === 'retail' ? 'archiveRetail' : 'purchaseCost'
  const named = screen.isPriced && (screen.isBought ? bought : sold)
  if (!named) return { question: '这里不改这个价格' }
  const known = target.targetIdentity && findNamed(target.targetIdentity, screen.shop)
  const asked = known ? askOfTag(known, change, screen) : undefined
  if (asked || (known && how === 'percent' && value === 0)) return asked ?? []
  const price = { kind: how, value }
  const priced = cells.map((cell) => ({ ...nameCell(cell), price }))
  const scope = priced.length > 0 ? { scope: 'cells', cells: priced } : { scope: 'all', price }
  return [configure(target, { pricingPlan: [{ role: named, ...nameUnit(unit), ...scope }] })]
}

/** "打九折" and "每件便宜十块" of goods that are only just named: off what she pays, or off the price on the tag? */
function askOfTag(known: ProductWords, { how, value }: PriceChange, screen: Screen) {
  const { price: tag, deals = [] } = known
  const [deal] = screen.isBought ? [] : deals
  if (!deal || !tag || how === 'set' || deal.price === tag) return undefined
  const choices = [tag, deal.price].map((yuan) => {
    return `每件${safeDivide(calculateAdjustedUnitPrice(yuan, how, value) ?? 0, 1)}元`
  })
  const { words } = screen
  const isSaid = (word: Heard) =>
    'value' in word && Math.abs(Number(word.value)) === Math.abs(value)
  const { from = 0, to = from } = words.filter(isSaid).at(-1) ?? {}
  const ahead = textOf(screen, 0, from).replace(/(?:每.|[都再打少让降减]|便宜)*$/, '')
  const isOnly = words.filter(({ kind }) => kind === 'goods').length === 1
  const question = `${choices.join('，还是')}？`
  return { question, words: isOnly ? choices : [], from: ahead.length, to }
}

export function nameCell({ axis1Value, axis2Value }: Cell): Cell {
  return { ...(axis1Value && { axis1Value }), ...(axis2Value && { axis2Value }) }
}
