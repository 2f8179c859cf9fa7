/** What steps would write of goods, their counts and prices, whatever each tool calls them. */

import { parseScreenAgentLineRef, type ScreenAgentStep } from '@corvane/shared/ai'
import { centsToYuan, lineAmount, safeAdd, toCents } from '@corvane/shared/money'
import { isPlainRecord, type PlainRecord } from '@corvane/shared/records'
import { type ProductWords, readProductCode } from '../../words/words'
import { findKnown, findNamed, readLabel } from './lines'
import { ONE_PRICE, piecesIn, usualPrice } from './prices'
import { amountOf } from './received'
import type { Doubt, Screen } from './screen'

/** A slip has a field for each price and count. */
export function readArgs(step: ScreenAgentStep): PlainRecord {
  if (step.op === 'invoke') return { isAdded: step.toolName.startsWith('add'), ...step.args }
  const lineRef = parseScreenAgentLineRef(step.targetRef)
  const isPrice = step.op === 'setValue' && step.targetRef.endsWith('/price')
  return { lineRef, ...(isPrice && { pricingPlan: { kind: 'set', value: Number(step.value) } }) }
}

export type Change = { readonly how: unknown; readonly value: number; readonly unit: string }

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

/** With what a piece costs now. */
export type Goods = ProductWords & { readonly before: number }

/** What a step brings, or the lines that it changes. */
export function findGoods(args: PlainRecord, screen: Screen): readonly Goods[] {
  const { lineRef, collectionRef, productCode, productName, retailPrice = 0 } = args
  const said = args.targetIdentity ?? productCode ?? productName
  if (said) {
    // New goods say themselves for how much they are sold.
    const added = { ...readProductCode(`${said}`), price: Number(retailPrice) }
    const goods = findNamed(said, screen.shop) ?? added
    return [{ ...goods, before: usualPrice(goods, screen) }]
  }
  return screen.lines.flatMap((line) => {
    const isMeant = lineRef ? line.lineRef === lineRef : line.collectionRef === collectionRef
    const goods = findKnown(line, screen.shop) ?? readLabel(line)
    return isMeant ? { ...goods, before: line.unitPrice ?? usualPrice(goods, screen) } : []
  })
}

export function priceAfter({ how, value, unit }: Change, { before, packRatio }: Goods): number {
  const said = value / piecesIn(unit, packRatio)
  const changed = how === 'percent' ? before * (1 + value / 100) : before + said
  return centsToYuan(toCents(how === 'set' ? said : changed))
}

export function readCells({ matrixQuantities, quantityPlan, ...args }: PlainRecord) {
  const cells = matrixQuantities ?? (isPlainRecord(quantityPlan) ? quantityPlan.cells : undefined)
  return Array.isArray(cells) ? cells.filter(isPlainRecord) : [args]
}

/** What all goods come to, with those that the steps add. */
export function sumUp(steps: readonly ScreenAgentStep[], screen: Screen): number {
  const added = steps.map(readArgs).flatMap((args) => {
    const [goods] = args.isAdded ? findGoods(args, screen) : []
    if (!goods) return []
    const usual = { value: goods.before * piecesIn(`${args.unit}`, goods.packRatio) }
    return readCells(args).map((cell) => {
      const [{ value } = usual] = readChanges([cell, args])
      return lineAmount(value, Number(cell.quantity ?? 1))
    })
  })
  return safeAdd(amountOf(screen.lines), ...added)
}

/** What one part of a sentence would spoil for another: each is planned for the screen before all of them. */
export function findConflict(steps: readonly ScreenAgentStep[], screen: Screen): Doubt | undefined {
  const settled = steps.flatMap((step) => {
    const name = step.op === 'invoke' ? step.toolName : step.targetRef
    return /^resolve|\//.test(name) ? name.replace(/(?<=paymentMethod).*/, '') : []
  })
  if (new Set(settled).size < settled.length) return { question: '客户和付款方式请各说一个' }
  const parts = steps.map(readArgs)
  // "少退一件，换L": nobody says how many are exchanged then.
  const lists = parts.map((args) => (args.quantityPlan ? 'recounted' : args.collectionRef))
  const isExchanged = lists.includes('recounted') && lists.includes('salesExchangeOut')
  const counted = parts.flatMap((args) => findCounted(args, screen))
  // What isn't said may be any.
  const isSame = (one: PlainRecord, other: PlainRecord) =>
    ['goods', 'axis1Value', 'axis2Value'].every(
      (part) => (one[part] ?? other[part]) === (other[part] ?? one[part]),
    )
  const twice = counted.find((one, at) => counted.slice(at + 1).some((other) => isSame(one, other)))
  if (isExchanged || twice?.lineRef) return { question: '同一件商品改几处，请分几句说' }
  // "三双袜子，再送一双": a later price would hold for those before, too.
  return twice && readChanges(parts.slice(1)).length > 0 ? ONE_PRICE : undefined
}

/** Goods, or some colours and sizes of them. */
function findCounted(args: PlainRecord, screen: Screen) {
  const { lineRef, isAdded, pricingPlan, openingStockPlan } = args
  const [added] = isAdded ? findGoods(args, screen) : []
  const goods = lineRef ?? (added && (added.number || added.name))
  if (!goods || pricingPlan || openingStockPlan) return []
  return readCells(args).map((cell) => ({ ...cell, goods, lineRef }))
}
