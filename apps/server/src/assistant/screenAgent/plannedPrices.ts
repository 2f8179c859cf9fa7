/** What steps would make of prices, whoever planned them and whatever their tools call a price. */

import { parseScreenAgentLineRef, type ScreenAgentStep } from '@corvane/shared/ai'
import { centsToYuan, lineAmount, safeAdd, toCents } from '@corvane/shared/money'
import { isPlainRecord, type PlainRecord } from '@corvane/shared/records'
import { findKnown, findLines, readLabel } from '../reading/sentences/plan/lines'
import { isPack } from '../reading/sentences/plan/packs'
import { usualPrice } from '../reading/sentences/plan/prices'
import type { Screen } from '../reading/sentences/plan/screen'
import { type ProductWords, readProductCode } from '../reading/words/words'

export interface PlannedPrice {
  readonly goods: Goods
  /** As it was said. */
  readonly value: number
  /** Yuan for a piece, from then on. */
  readonly each: number
}

interface Goods extends ProductWords {
  /** What a piece costs before. */
  readonly before: number
}

export function findPrices(step: ScreenAgentStep, screen: Screen): readonly PlannedPrice[] {
  const args = readArgs(step)
  const changes = readChanges(args)
  return (changes.length > 0 ? findGoods(args, screen) : []).flatMap((goods) =>
    changes.map(({ how, value, unit }) => {
      const ofPiece = value / piecesIn(unit, goods)
      const changed = how === 'percent' ? goods.before * (1 + value / 100) : goods.before + ofPiece
      return { goods, value, each: centsToYuan(toCents(how === 'set' ? ofPiece : changed)) }
    }),
  )
}

/** What stands there and what the steps bring come to. */
export function sumUp(steps: readonly ScreenAgentStep[], screen: Screen): number {
  const listed = findLines(undefined, screen.page, undefined)
  return safeAdd(
    ...listed.map(({ unitPrice = 0, quantity = 0 }) => lineAmount(unitPrice, quantity)),
    ...steps.map((step) => amountOf(readArgs(step), screen)),
  )
}

function amountOf({ matrixQuantities, ...args }: PlainRecord, screen: Screen): number {
  const [goods] = nameOf(args) && !args.targetIdentity ? findGoods(args, screen) : []
  if (!goods) return 0
  const cells = Array.isArray(matrixQuantities) ? matrixQuantities.filter(isPlainRecord) : [args]
  const amounts = cells.map((cell) => {
    const [price] = [...readChanges(cell), ...readChanges(args)]
    const each = price?.value ?? goods.before * piecesIn(`${args.unit}`, goods)
    return lineAmount(each, Number(cell.quantity ?? 1))
  })
  return safeAdd(...amounts)
}

function piecesIn(unit: string, { packRatio = 1 }: ProductWords): number {
  return unit === 'pack' || isPack(unit) ? packRatio : 1
}

/** A slip has a field for each price. */
function readArgs(step: ScreenAgentStep): PlainRecord {
  if (step.op === 'invoke') return step.args
  const lineRef = parseScreenAgentLineRef(step.targetRef)
  const isPrice = step.op === 'setValue' && step.targetRef.endsWith('/price')
  return isPrice ? { lineRef, unitPrice: Number(step.value) } : {}
}

interface Change {
  readonly how: unknown
  readonly value: number
  readonly unit: string
}

/** Of all colours and sizes, or of some. What goods are sold for is no price of the document that buys them. */
function readChanges(part: unknown, around = ''): readonly Change[] {
  if (Array.isArray(part)) return part.flatMap((each) => readChanges(each, around))
  if (!isPlainRecord(part) || part.role === 'archiveRetail') return []
  const { kind, operation: how = kind, value, unit: own } = part
  const unit = typeof own === 'string' ? own : around
  // Gifts and 三折 are as cheap as they were said.
  const isPlain = how === 'percent' && (value === -100 || Number(value) >= -70)
  if (typeof value === 'number') return isPlain ? [] : [{ how, value, unit }]
  return Object.entries(part).flatMap(([field, said]) =>
    typeof said === 'number' && /^(?:sale|unit|cost)Price$/.test(field)
      ? { how: 'set', value: said, unit }
      : readChanges(said, unit),
  )
}

function nameOf({ productCode, productName, targetIdentity }: PlainRecord): unknown {
  return targetIdentity ?? productCode ?? productName
}

/** Those of the lines that are meant, or what the step brings. */
function findGoods(args: PlainRecord, screen: Screen): readonly Goods[] {
  const { shop, page } = screen
  const named = nameOf(args)
  if (typeof named === 'string') {
    const known = shop.products.find(({ number, name }) =>
      [number + name, number || name].includes(named),
    )
    // New goods say themselves for how much they are sold.
    const price = typeof args.retailPrice === 'number' ? args.retailPrice : undefined
    const goods = known ?? { ...readProductCode(named), price }
    return [{ ...goods, before: usualPrice(goods, screen) }]
  }
  const { lineRef, target, collectionRef } = args
  const refs = isPlainRecord(target) ? target.lineRefs : [lineRef]
  return findLines(undefined, page, undefined).flatMap((line) => {
    const isMeant = Array.isArray(refs)
      ? refs.includes(line.lineRef)
      : line.collectionRef === collectionRef
    const goods = findKnown(line, shop) ?? readLabel(line)
    return isMeant ? { ...goods, before: line.unitPrice ?? usualPrice(goods, screen) } : []
  })
}
