/** What steps would write of goods, their counts and prices, whatever each tool calls them. */

import { parseScreenAgentLineRef, type ScreenAgentStep } from '@corvane/shared/ai'
import { centsToYuan, lineAmount, safeAdd, toCents } from '@corvane/shared/money'
import { isPlainRecord, type PlainRecord } from '@corvane/shared/records'
import { findKnown, findLines, findNamed, readLabel } from '../reading/sentences/plan/lines'
import { piecesIn } from '../reading/sentences/plan/packs'
import { usualPrice } from '../reading/sentences/plan/prices'
import type { Screen } from '../reading/sentences/plan/screen'
import { type ProductWords, readProductCode } from '../reading/words/words'

/** A slip has a field for each price. */
export function readArgs(step: ScreenAgentStep): PlainRecord {
  if (step.op === 'invoke') return step.args
  const lineRef = parseScreenAgentLineRef(step.targetRef)
  const isPrice = step.op === 'setValue' && step.targetRef.endsWith('/price')
  return isPrice ? { lineRef, unitPrice: Number(step.value) } : {}
}

export interface Change {
  readonly how: unknown
  readonly value: number
  readonly unit: string
}

/** Whatever a tool calls a price, of all colours and sizes or of some. */
export function readChanges(part: unknown, around = ''): readonly Change[] {
  if (Array.isArray(part)) return part.flatMap((each) => readChanges(each, around))
  if (!isPlainRecord(part) || part.role === 'archiveRetail') return []
  const { kind, operation: how = kind, value, unit: own = around } = part
  const unit = own === 'pack' ? '盒' : `${own}`
  if (typeof value === 'number') return [{ how, value, unit }]
  return Object.entries(part).flatMap(([field, said]) =>
    typeof said === 'number' && /^(?:sale|unit|cost)Price$/.test(field)
      ? { how: 'set', value: said, unit }
      : readChanges(said, unit),
  )
}

export interface Goods extends ProductWords {
  /** What a piece costs now. */
  readonly before: number
}

/** What a step brings, or the lines that it changes. */
export function findGoods(args: PlainRecord, screen: Screen): readonly Goods[] {
  const { productCode, productName, targetIdentity = productCode ?? productName } = args
  const { lineRef, collectionRef, retailPrice } = args
  if (targetIdentity) {
    const known = findNamed(targetIdentity, screen.shop)
    // New goods say themselves for how much they are sold.
    const price = Number(retailPrice ?? 0)
    const goods = known ?? { ...readProductCode(`${targetIdentity}`), price }
    return [{ ...goods, before: usualPrice(goods, screen) }]
  }
  return findLines(undefined, screen.page, undefined).flatMap((line) => {
    const isMeant = lineRef ? line.lineRef === lineRef : line.collectionRef === collectionRef
    const goods = findKnown(line, screen.shop) ?? readLabel(line)
    return isMeant ? { ...goods, before: line.unitPrice ?? usualPrice(goods, screen) } : []
  })
}

/** Of a piece. */
export function priceAfter({ how, value, unit }: Change, { before, packRatio }: Goods): number {
  const said = value / piecesIn(unit, packRatio)
  const changed = how === 'percent' ? before * (1 + value / 100) : before + said
  return centsToYuan(toCents(how === 'set' ? said : changed))
}

export function readCells({ matrixQuantities, ...args }: PlainRecord): readonly PlainRecord[] {
  return Array.isArray(matrixQuantities) ? matrixQuantities.filter(isPlainRecord) : [args]
}

/** Of goods that a step brings. */
export function amountOfStep(args: PlainRecord, screen: Screen): number {
  const { unit, productCode, productName, quantity: count, matrixQuantities = count } = args
  const isAdded = (productCode ?? productName ?? matrixQuantities) !== undefined
  const [goods] = isAdded ? findGoods(args, screen) : []
  const [price] = readChanges(args)
  const quantity = safeAdd(...readCells(args).map((cell) => Number(cell.quantity ?? 1)))
  const usual = (goods?.before ?? 0) * piecesIn(`${unit}`, goods?.packRatio)
  return goods ? lineAmount(price?.value ?? usual, quantity) : 0
}
