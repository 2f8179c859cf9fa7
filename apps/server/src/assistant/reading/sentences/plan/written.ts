/** What steps would write of goods, their counts and prices, whatever each tool calls them. */

import { parseScreenAgentLineRef, type ScreenAgentStep } from '@corvane/shared/ai'
import { calculateAdjustedUnitPrice } from '@corvane/shared/catalog'
import { safeDivide, safeSubtract, withoutOddChange } from '@corvane/shared/money'
import { isPlainRecord, type PlainRecord } from '@corvane/shared/records'
import type { ProductWords } from '../../words/words'
import { LISTS } from './exchange'
import { amountOf, comesIn, findKnown, findNamed, isIn, isMeant, readLabel } from './lines'
import { ONE_PRICE, piecesIn, usualPrice } from './prices'
import { type Doubt, findControl, type Screen } from './screen'

/** A slip has a field for each price and count. */
export function readArgs(step: ScreenAgentStep): PlainRecord {
  if (step.op === 'invoke') return { isAdded: step.toolName.startsWith('add'), ...step.args }
  const lineRef = parseScreenAgentLineRef(step.targetRef)
  const field = step.targetRef.endsWith('/price') ? 'unitPrice' : 'quantity'
  return { lineRef, [field]: 'value' in step ? Number(step.value) : undefined }
}

/** Whatever a tool calls a price, and what it makes of the one before. */
function readChange({ role, price, ...part }: PlainRecord, packRatio?: number) {
  const { salePrice, unitPrice = salePrice, costPrice: said = unitPrice } = part
  const { kind, operation = kind, value = said } = isPlainRecord(price) ? price : part
  if (role === 'archiveRetail' || value === undefined) return undefined
  const how = operation === 'percent' || operation === 'delta' ? operation : 'set'
  const pieces = how === 'percent' ? 1 : piecesIn(`${part.unit}`, packRatio)
  const yuan = safeDivide(Number(value), pieces, 8)
  return { how, apply: (before: number) => calculateAdjustedUnitPrice(before, how, yuan) ?? before }
}

/** On the line that a step names, or on its list. */
const isAt = ({ lineRef, collectionRef }: PlainRecord, one: Stock) =>
  lineRef ? one.lineRef === lineRef : one.collectionRef === collectionRef

/** What a step brings, or the goods that it changes. */
function findGoods(args: PlainRecord, stocks: Stock[], screen: Screen): readonly ProductWords[] {
  const { productCode, productName, retailPrice = 0 } = args
  const said = args.targetIdentity ?? productCode ?? productName
  // New goods say themselves for how much they are sold.
  const added = { ...readLabel({ label: `${said}` }), price: Number(retailPrice) }
  if (said) return [findNamed(said, screen.shop) ?? added]
  return stocks.flatMap((one) => (isAt(args, one) ? one.goods : []))
}

/** What a step says of each colour and size, or of all of them together. */
function readCells(args: PlainRecord): readonly PlainRecord[] {
  const { matrixQuantities, quantityPlan, pricingPlan, cells = matrixQuantities, ...whole } = args
  const plans = [quantityPlan ?? pricingPlan].flat().filter(isPlainRecord)
  if (plans[0]) return plans.flatMap((plan) => readCells({ ...whole, ...plan }))
  const said = Array.isArray(cells) ? cells.filter(isPlainRecord) : [{}]
  return said.map((cell) => ({ ...whole, ...cell }))
}

/** What goods cost that stand there, and not what others are brought for. */
export function setsPrice(step: ScreenAgentStep): boolean {
  return readCells(readArgs(step)).some((part) => !part.isAdded && readChange(part)?.how === 'set')
}

/** Goods in one colour and size, as the steps leave them. */
export interface Stock extends PlainRecord {
  readonly goods: ProductWords
  readonly quantity: number
  readonly unitPrice: number
  readonly before: Record<'quantity' | 'unitPrice', number>
  /** What the steps wrote of it, if only what it was: 'price', 'quantity'. */
  readonly written: readonly string[]
}

/** Of lines, or of all that stand there. */
export const REMOVAL = /delete"|removeLines|clearCart|clearCollection/
/** Of goods that are brought, counted or priced. */
const CHANGE = /"toolName":"(?!resolve|remove|clear)|\/(?:price|qty)"/

export function foresee(steps: readonly ScreenAgentStep[], screen: Screen): readonly Stock[] {
  const removals = steps.map((step) => JSON.stringify(step)).filter((told) => REMOVAL.test(told))
  let stocks = screen.lines.flatMap(({ cells = [], quantity = 0, ...line }) => {
    const { lineRef, collectionRef = 'Cart' } = line
    const isGone = removals.some(
      (told) => told.includes(lineRef) || (told.includes('clear') && told.includes(collectionRef)),
    )
    const goods = findKnown(line, screen.shop) ?? readLabel(line)
    return (cells[0] ? cells : [{ quantity, unitPrice: line.unitPrice }]).map((cell): Stock => {
      const { unitPrice = line.unitPrice ?? usualPrice(goods, screen, cell) } = cell
      const before = { quantity: cell.quantity, unitPrice }
      const left = isGone ? { quantity: 0, written: ['quantity'] } : { written: [] }
      return { ...line, ...cell, unitPrice, before, goods, ...left }
    })
  })
  const changes = steps.filter((step) => CHANGE.test(JSON.stringify(step)))
  // The same goods may stand on two lines.
  for (const args of changes.map(readArgs))
    for (const goods of new Set(findGoods(args, stocks, screen)))
      for (const part of readCells({ ...args, isOfAll: readChange(args) !== undefined }))
        stocks = write(stocks, goods, part, screen)
  return stocks
}

function write(stocks: Stock[], goods: ProductWords, part: PlainRecord, screen: Screen): Stock[] {
  const { isAdded, quantity } = part
  const isThere = (one: Stock) => isAt(part, one) && isMeant(one.goods, { kind: 'goods', ...goods })
  const isSaid = (one: Stock) => isThere(one) && isIn(one, part)
  const change = readChange(part, goods.packRatio)
  const priceOf = (price: number) => change?.apply(price) ?? price
  const pieces = Number(quantity ?? 1) * piecesIn(`${part.unit}`, goods.packRatio)
  if (isAdded || (quantity !== undefined && !stocks.some(isSaid))) {
    // It costs what was said of all others, but for a gift.
    const isAlike = (one: Stock) => isThere(one) && one.unitPrice !== 0
    const held = stocks.filter((one) => isAlike(one) && (!one.isAdded || one.isOfAll))
    const alike = held.find((one) => isIn(one, part)) ?? held[0]
    const { unitPrice = usualPrice(goods, screen, part) } = alike ?? {}
    const added = { quantity: pieces, unitPrice: priceOf(unitPrice), written: ['quantity'] }
    return [...stocks, { ...part, goods, before: { quantity: 0, unitPrice }, ...added }]
  }
  return stocks.map((one) => {
    if (!isSaid(one)) return one
    const counted = quantity === undefined ? one.quantity : pieces
    const written = [...one.written, change ? 'price' : 'quantity']
    return { ...one, quantity: counted, unitPrice: priceOf(one.unitPrice), written }
  })
}

/** Of an exchange the difference: less than nothing is paid back. */
function dueOf(stocks: readonly Stock[]): number {
  const back = stocks.filter((one) => one.collectionRef === LISTS.back)
  return safeSubtract(amountOf(stocks), 2 * amountOf(back))
}

/** What was taken off the document by then. */
export function readLetOff(screen: Screen): number {
  return Number((findControl(screen, '/discount') ?? findControl(screen, '/letOff'))?.value ?? 0)
}

/** What is left to pay; below 0 the shop pays. */
export function dueAfter(steps: readonly ScreenAgentStep[], screen: Screen): number {
  const fields = steps.flatMap((step) => ('value' in step ? step : []))
  const find = (end: string) => fields.find(({ targetRef }) => targetRef.endsWith(end))?.value
  const off = Number(find('/discount') ?? readLetOff(screen))
  const sum = dueOf(foresee(steps, screen))
  const due = sum < 0 ? sum : Math.max(0, safeSubtract(sum, off))
  const isRounded = steps.some((step) => step.op === 'tap' && step.targetRef.endsWith('/roundOff'))
  return Number(find('/total') ?? (isRounded ? withoutOddChange(due) : due))
}

export const ASK_FOR_ONE: Doubt = { question: '客户、付款方式和金额请各说一个' }

/** What one part of a sentence would spoil for another: each is planned for the screen before all of them. */
export function findConflict(steps: readonly ScreenAgentStep[], screen: Screen): Doubt | undefined {
  const settled = steps.flatMap((step) => {
    const name = step.op === 'invoke' ? step.toolName : step.targetRef
    const field = name.replace(/(?<=paymentMethod).*/, '')
    return /^resolve|\//.test(name) ? field : []
  })
  if (new Set(settled).size < settled.length) return ASK_FOR_ONE
  const stocks = screen.isForm ? [] : foresee(steps, screen)
  const added = screen.screenId === 'inventoryCheck' ? stocks.filter((one) => one.isAdded) : []
  const isTwice =
    stocks.some(({ written }) => new Set(written).size < written.length) ||
    added.some((one) =>
      added.some((other) => other !== one && other.goods === one.goods && isIn(other, one)),
    )
  // "少退一件，换L": nobody says how many are exchanged then.
  const changed = stocks.filter(({ written }) => written.includes('quantity'))
  const isOf = (list: unknown) => (one: Stock) => one.collectionRef === list
  const isRecounted = changed.filter(isOf(LISTS.back)).some((one) => one.before.quantity > 0)
  if (isTwice || (isRecounted && changed.some(isOf(LISTS.out))))
    return { question: '同一件商品改几处，请分几句说' }
  // "三双袜子，再送一双": a later price would hold for those before, too.
  const isOther = (one: Stock) => (other: Stock) =>
    one.goods === other.goods &&
    isOf(one.collectionRef)(other) &&
    isIn(one, other) &&
    one.unitPrice !== other.unitPrice
  const left = stocks.filter(({ quantity }) => quantity > 0)
  // "差价退她", where she has to pay, and "差价补了" and "收30", where she gets some back
  const due = dueOf(left)
  const wrong = due > 0 ? /\/refunded$/ : /\/collected$|^收/
  const isWrong = screen.words.some(
    (word) => 'field' in word && (wrong.test(`${word.field}`) || wrong.test(word.text)),
  )
  if (due !== 0 && isWrong && settled.some((field) => /payInFull|paidAmount/.test(field)))
    return { question: `现在应${due > 0 ? '补' : '退'}${Math.abs(due)}元，请说哪款商品多少钱` }
  // "换灰色" of a shirt that comes in no grey; of goods that are added the device asks.
  const isMissing = (one: Stock) => !one.isAdded && one.written[0] && !comesIn(one.goods, [one])
  const missing = screen.isBought ? undefined : left.find(isMissing)?.goods
  if (missing) return { question: `${missing.number}${missing.name}没有这个颜色尺码` }
  return left.some((one) => left.some(isOther(one))) ? ONE_PRICE : undefined
}
