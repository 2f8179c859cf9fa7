/** What steps would make of prices and totals is compared with what is usual before any is done, whoever planned them. */

import { parseScreenAgentLineRef, type ScreenAgentStep } from '@corvane/shared/ai'
import { centsToYuan, lineAmount, safeAdd, safeSubtract, toCents } from '@corvane/shared/money'
import { isPlainRecord, type PlainRecord } from '@corvane/shared/records'
import type { ScreenWish } from '../model'
import { findKnown, findLines, readLabel } from '../reading/sentences/plan/lines'
import { piecesIn } from '../reading/sentences/plan/packs'
import { FREE, usualPrice } from '../reading/sentences/plan/prices'
import { isBought, type Screen } from '../reading/sentences/plan/screen'
import { readScreen, SAY_AGAIN } from '../reading/sentences/planSentence'
import { type ProductWords, readProductCode } from '../reading/words/words'

/** Behind a sentence it confirms what was asked about, and nothing else. */
const CONFIRMATION = /，没错：[^（）]*/g

export function withoutConfirmation(spoken: string): string {
  return spoken.replace(CONFIRMATION, '')
}

export async function askIfUnusual(
  steps: readonly ScreenAgentStep[],
  wish: ScreenWish,
  spoken: string,
) {
  const screen = await readScreen(wish)
  const found = steps.flatMap((step) => [
    ...comparePrices(readArgs(step), screen),
    ...compareCounts(readArgs(step), screen),
    ...compareTotal(step, steps, screen),
  ])
  const tell = (part: keyof Unusual) => [...new Set(found.map((each) => each[part]))].join('、')
  const confirmation = `，没错：${tell('now')}`
  if (found.length === 0 || spoken.match(CONFIRMATION)?.[0] === confirmation) return undefined
  const title = `${tell('usually')}，请确认：${tell('now')}？`
  const items = [screen.text + confirmation, SAY_AGAIN].map((label) => ({ id: label, label }))
  return { result: 'decision', decision: { mode: 'select', title, items } }
}

interface Unusual {
  readonly usually: string
  readonly now: string
}

function comparePrices(args: PlainRecord, screen: Screen): readonly Unusual[] {
  const changes = readChanges(args)
  const goods = changes.length > 0 ? findGoods(args, screen) : []
  return goods.flatMap((each) => changes.flatMap((change) => comparePrice(each, change, screen)))
}

/** Of what a piece usually costs. Socks may cost anything. */
const LEAST = 0.35
const MOST = 3
const TRIFLE = 10
/** 三折 */
const LEAST_PERCENT = -70

function comparePrice(goods: Goods, change: Change, screen: Screen): readonly Unusual[] {
  const { number, name, price: retail = 0, cost, sizes = [], before } = goods
  const { how, value } = change
  const usual = usualPrice(goods, screen) || before
  const each = priceAfter(change, goods)
  const isCost = isBought(screen) && retail > 0
  const most = isCost ? retail : usual * MOST
  const isFar = usual > 0 && (each < usual * LEAST || each > most)
  // "30一条", of trousers that come in 30
  const isSize = how === 'set' && sizes.includes(`${value}`) && !/[价元块每]/.test(screen.text)
  // "打八折", and later "打九折": nobody knows of which price.
  const isLowered = how === 'percent' && !isBought(screen) && before < usual
  const isPlain = how === 'percent' && (value === FREE || (value >= LEAST_PERCENT && !isLowered))
  const isUnusual = isSize || isLowered || (isFar && Math.abs(each - usual) >= TRIFLE)
  // Less than nothing the screen refuses.
  if (isPlain || !isUnusual || each < 0) return []
  const isOfRetail = isCost && (each > retail || cost === undefined)
  const usually = isOfRetail ? `售价${retail}元` : `平时${usual}元`
  return [{ usually: (number || name) + usually, now: `每件${each}元` }]
}

/** Of a piece. */
function priceAfter({ how, value, unit }: Change, { before, packRatio }: Goods): number {
  const said = value / piecesIn(unit, packRatio)
  const changed = how === 'percent' ? before * (1 + value / 100) : before + said
  return centsToYuan(toCents(how === 'set' ? said : changed))
}

/** "282条" may be two in 28. */
const MANY = 200

function compareCounts(args: PlainRecord, screen: Screen): readonly Unusual[] {
  const most = Math.max(...readCells(args).map(({ quantity }) => Number(quantity ?? 1)))
  const [goods] = most >= MANY ? findGoods(args, screen) : []
  return goods?.sizes?.length ? [{ usually: `${goods.number}不常有这么多`, now: `${most}件` }] : []
}

function readCells({ matrixQuantities, ...args }: PlainRecord): readonly PlainRecord[] {
  return Array.isArray(matrixQuantities) ? matrixQuantities.filter(isPlainRecord) : [args]
}

/** Of what the goods come to: nobody lets off more than half of it unasked. */
const LEAST_TAKEN = 0.5
/** Yuan */
const LARGEST_NOTE = 100

function compareTotal(
  step: ScreenAgentStep,
  steps: readonly ScreenAgentStep[],
  screen: Screen,
): readonly Unusual[] {
  const field = /(?:discount|total|paidAmount)$/.exec(
    'targetRef' in step ? step.targetRef : '',
  )?.[0]
  if (!field || step.op !== 'setValue') return []
  const listed = findLines(undefined, screen.page, undefined)
  const sum = safeAdd(
    ...listed.map(({ unitPrice = 0, quantity = 0 }) => lineAmount(unitPrice, quantity)),
    ...steps.map((each) => amountOf(readArgs(each), screen)),
  )
  const value = Number(step.value)
  const taken = field === 'discount' ? safeSubtract(sum, value) : value
  // A part may be paid, and old debts with it; a higher discount the screen refuses.
  const isUnusual =
    field === 'paidAmount'
      ? sum > 0 && taken > sum * MOST && taken - sum > LARGEST_NOTE
      : taken >= 0 && taken < sum * LEAST_TAKEN
  return isUnusual
    ? [{ usually: `现在合计${sum}元`, now: `一共${isBought(screen) ? '付' : '收'}${taken}元` }]
    : []
}

/** Of goods that a step brings. */
function amountOf(args: PlainRecord, screen: Screen): number {
  const { productCode, productName, unit } = args
  const [goods] = productCode || productName ? findGoods(args, screen) : []
  const [price] = readChanges(args)
  const quantity = safeAdd(...readCells(args).map((cell) => Number(cell.quantity ?? 1)))
  const usual = (goods?.before ?? 0) * piecesIn(`${unit}`, goods?.packRatio)
  return goods ? lineAmount(price?.value ?? usual, quantity) : 0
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

/** Whatever a tool calls a price, of all colours and sizes or of some. */
function readChanges(part: unknown, around = ''): readonly Change[] {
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

interface Goods extends ProductWords {
  /** What a piece costs now. */
  readonly before: number
}

/** What a step brings, or the lines that it changes. */
function findGoods(args: PlainRecord, screen: Screen): readonly Goods[] {
  const { productCode, productName, targetIdentity = productCode ?? productName } = args
  const { lineRef, collectionRef, retailPrice } = args
  if (targetIdentity) {
    const known = screen.shop.products.find(({ number, name }) =>
      [number + name, number || name].includes(`${targetIdentity}`),
    )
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
