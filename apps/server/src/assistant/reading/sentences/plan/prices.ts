/** What a piece costs, where somebody said what it costs or what all of them come to, and how many are in a box. */

import { safeDivide, toCents } from '@corvane/shared/money'
import type { PlainRecord } from '@corvane/shared/records'
import { PACKS } from '../../words/spokenNumbers'
import type { ProductWords } from '../../words/words'
import type { CountWord, Price, PriceRole, Specs } from '../wishes'
import { countHeld, isIn } from './lines'
import type { Doubt, Line, Screen } from './screen'

type Priced = Partial<ProductWords> | undefined
export type Prices = Readonly<Partial<Record<PriceRole, number>>>

/** How many were said, and how many stand there. */
type Pieces = Partial<Record<'said' | 'held', number | undefined>> & Pick<CountWord, 'unit'>

export function priceEach(said: readonly Price[], pieces: Pieces, known: Priced, screen: Screen) {
  const found: Partial<Record<PriceRole, number>> = {}
  for (const price of said) {
    const each = priceOfOne(price, pieces, known, screen)
    if (typeof each !== 'number') return each
    if ((found[price.role] ?? each) !== each) return { question: '价格请只说一个' }
    found[price.role] = each
  }
  return found
}

export function askOfWhich({ yuan, from }: Price): Doubt {
  return { question: `${yuan}元是哪几样的？`, words: ['都'], from }
}

export function listPrices(prices: Prices) {
  return (['price', 'cost', 'retail'] as const).flatMap((role) => {
    const value = prices[role]
    return value === undefined ? [] : [{ kind: 'price', how: 'set', value, role } as const]
  })
}

export function ofEach(yuan: number, role: PriceRole, unit?: string): Price {
  return { role, yuan, of: 'each', unit, isFigure: false, from: 0, to: 0 }
}

export const ASK_OF_LISTED: Doubt = { question: '列表中原有的商品也一起改吗？请分两句说' }

/** One colour and size has one price, be it on the screen or in the same sentence. */
export const ONE_PRICE: Doubt = { question: '同款的价格不同，请先加上，再说一共多少钱' }

/** Of what a piece usually costs: nobody gives away more than half of it unasked, or takes much more. */
const LEAST_LIKELY = 0.5
export const MOST_LIKELY = 1.2
/** Who buys many pays little. */
export const LEAST_SAID = 0.35
/** Of what stands there: "四十二" of goods at 40 are no pieces. */
export const CLOSE = 0.8
/** Of a retail price, where the cost isn't known. */
const USUAL_COST = 0.45

/** A customer pays the same for all colours and sizes, and a supplier has a price for each. */
export function usualPrice(known: Priced, { isBought }: Screen, cell: PlainRecord = {}): number {
  const { price = 0, cost = price * USUAL_COST, deals = [] } = known ?? {}
  const [deal = deals[0]] = isBought ? deals.filter((one) => isIn(one, cell)) : []
  return deal?.price ?? (isBought ? cost : price)
}

export function isLikely(price: number, usual = 0, least = LEAST_LIKELY): boolean {
  return price >= usual * least && price <= usual * MOST_LIKELY
}

/** "全部三百五" of goods for 199 and 159 is what they come to: nobody pays more for a piece than it costs. */
export function isTotalOf({ yuan, of }: Price, usual: readonly number[], screen: Screen): boolean {
  return !of && !screen.isBought && usual.some((each) => each > 0 && yuan > each)
}

export function askOfFigure(figure: number, from: number): Doubt {
  return { question: `${figure}件，还是${figure}元？`, words: ['件', '元'], from }
}

/** "200明天给" */
export function askIfOwed(yuan: number, from: number): Doubt {
  return { question: `${yuan}元是价格，还是没付的？`, words: ['一共', '还欠'], from }
}

export function priceOfOne(price: Price, counted: Pieces, known: Priced, screen: Screen) {
  const { yuan, of, unit: priced, isFigure, isApart, from, to } = price
  const { said, held, unit = '件' } = counted
  const pieces = said ?? held ?? 1
  const cents = safeDivide(toCents(yuan), pieces, 6)
  const isExact = Number.isInteger(cents)
  // Never less than was said.
  const ofAll = Math.ceil(cents) / 100
  if (of === 'all') {
    if (!(said ?? held)) return { question: `一共${yuan}元的是几件？` }
    if (isExact || screen.lines.length === 0) return ofAll
    return { question: `${yuan}元分不平，请说每件多少钱` }
  }
  const packRatio = known?.packRatio
  const ofPiece = usualPrice(known, screen)
  const usual = ofPiece * piecesIn(unit, packRatio)
  // "三盒，每双十块", and "三盒，进价五块": ten yuan are no price of a box.
  const isOfPiece = priced ? !isPack(priced) : usual > ofPiece && isLikely(yuan, ofPiece)
  if (isOfPiece && isPack(unit))
    return packRatio ? yuan * packRatio : { question: `请说每${unit}多少钱` }
  // "四十五一盒" of socks that are counted in pairs
  if (of === 'each') return isPack(priced) && !isPack(unit) ? yuan / (packRatio ?? 1) : yuan
  // Whoever pays less than others may pay what they do.
  const tag = screen.isBought ? 0 : (known?.price ?? 0) * piecesIn(unit, packRatio)
  const isEach = isLikely(yuan, usual) || isLikely(yuan, tag)
  // "两件八十", of shirts at 109
  const isTotal = isLikely(ofAll, usual, said && !isApart ? LEAST_SAID : LEAST_LIKELY)
  // "26035白色M二十" are twenty pieces, or twenty yuan for one.
  const isMoney = screen.isBought ? held && isLikely(yuan, usual, CLOSE) : isEach || isTotal
  if (said === undefined && isFigure && !isMoney) return askOfFigure(yuan, to)
  if (pieces === 1 || (isEach && !isTotal)) return yuan
  if (isTotal && !isEach && isExact) return ofAll
  return { question: `${yuan}元，每${unit}还是一共？`, words: [`每${unit}`, '一共'], from }
}

/** What comes in boxes has the price of a box, but for six loose pairs. */
export function shownUnit(line: Line, specs: readonly Specs[]) {
  return (countHeld(line, specs) ?? 1) < (line.packRatio ?? Infinity) ? '件' : '盒'
}

export function isPack(unit = ''): boolean {
  return unit === 'pack' || (unit !== '' && PACKS.includes(unit))
}

/** What comes in no boxes is sold by the box. */
export function piecesIn(unit: string | undefined, packRatio = 1): number {
  return isPack(unit) ? packRatio : 1
}

/** "黑色M八十一件" may be one for eighty, and so may "改成八十一件". */
export function askIfForOne({ words: said, isPriced }: Screen): Doubt | undefined {
  const [count] = said.flatMap((word) => (word.kind === 'count' && word.yuan ? word : []))
  if (!count || !isPriced || said.some(({ kind }) => kind === 'pieces')) return undefined
  const { quantity, yuan, text, from, to } = count
  const unit = text.slice(-1)
  const words = [`${yuan}元一${unit}`, `${quantity}${unit}`]
  // Behind a size that is a number another would run into it.
  return { question: `${words.join('，还是')}？`, words: words.map((word) => ` ${word}`), from, to }
}

export const ASK_FOR_PIECES: Doubt = { question: '请说一共几件' }

/** Without a unit, of what comes in boxes, nobody knows, nor in boxes of what doesn't. */
export function countPieces(count: CountWord, packRatio: number | undefined, screen: Screen) {
  const { quantity, unit, yuan } = count
  if (packRatio && !unit) return { question: `${quantity}盒，还是${quantity}件？请说上单位` }
  if (!packRatio && isPack(unit)) return ASK_FOR_PIECES
  return (yuan && askIfForOne(screen)) || quantity * piecesIn(unit, packRatio)
}
