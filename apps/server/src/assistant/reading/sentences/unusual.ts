/** The end of the way from a sentence to the goods: what steps would make of prices and totals is compared with what is usual, whoever planned them. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import { WALK_IN_DISPLAY_NAME } from '@corvane/shared/ledger'
import { safeSubtract } from '@corvane/shared/money'
import type { ScreenWish } from '../../model'
import { isInPart } from './forms/settings'
import { findLeftOut, findUnnamed } from './leftOut'
import { LISTS } from './plan/exchange'
import { amountOf, countAll } from './plan/lines'
import { CLOSE, isLikely, LEAST_SAID, MOST_LIKELY, usualPrice } from './plan/prices'
import { LARGEST_NOTE } from './plan/received'
import { findControl, hasWord, type Screen, textOf } from './plan/screen'
import { dueAfter, foresee, type Stock } from './plan/written'
import { offer, readScreen } from './planSentence'
import type { Heard } from './wishes'

/** Behind a sentence it confirms what was asked about, and nothing else. */
export const CONFIRMATION = /，没错：[^（）]*/g

export async function askIfOdd(steps: readonly ScreenAgentStep[], wish: ScreenWish, said: string) {
  // A text that is too long for a plan isn't read here, either.
  if (steps.length === 0) return undefined
  const screen = await readScreen(wish)
  const stocks = foresee(steps, screen)
  // What colours and sizes with prices of their own come to, the screen doesn't say.
  const isKnown = !screen.isPriced || screen.lines.every(({ unitPrice }) => unitPrice !== undefined)
  const figures: readonly Figure[] = [
    ...stocks.flatMap((stock) => readStock(stock, screen)),
    ...(isKnown ? steps : []).flatMap((step) => readTotal(step, stocks, screen)),
    ...readGiven(stocks, screen),
  ]
  // Less than nothing the screen refuses.
  const odd = figures.filter(
    ({ value, least = 0, most = value }) => value >= 0 && (value < least || value > most),
  )
  const leftOut = (isKnown ? findLeftOut(steps, screen) : []).map(({ text }) => {
    return { usually: `“${text}”没有用上`, now: '不算它' }
  })
  const unnamed = findUnnamed(stocks, screen).map(({ goods, unitPrice }) => {
    return { usually: '没说清是哪几样', now: `${goods.number || goods.name}每件${unitPrice}元` }
  })
  const kept = readKept(stocks, screen)
  const others = [...readNext(stocks, screen), ...readGift(stocks, screen)]
  const due = dueAfter(steps, screen)
  const part = readPart(Math.abs(due), steps, screen)
  const paid = [...readAgreed(due, screen), ...readTurned(due, steps, screen), ...part]
  const found = [...odd, ...kept, ...others, ...paid, ...leftOut, ...unnamed]
  const tell = (part: 'usually' | 'now') => [...new Set(found.map((each) => each[part]))].join('、')
  const confirmation = `，没错：${tell('now')}`
  if (found.length === 0 || said.match(CONFIRMATION)?.[0] === confirmation) return undefined
  const more = [...kept.flatMap(({ instead }) => instead), confirmation]
  const choices = more.map((each) => textOf(screen) + each)
  return offer(`${tell('usually')}，请确认：${tell('now')}？`, choices)
}

/** What will stand on the screen, and what is usual there. Between the least and the most nobody is asked. */
type Figure = Record<'usually' | 'now', string> & { value: number; least?: number; most?: number }

/** Of what all goods come to: nobody lets off more than three tenths unasked. */
const LEAST_TAKEN = 0.7
const MOST = 3

function readStock(stock: Stock, screen: Screen): readonly Figure[] {
  const { goods, quantity, unitPrice: value, before } = stock
  const { number, name, price: retail = 0, cost, sizes = [] } = goods
  const usual = usualPrice(goods, screen) || before.unitPrice
  const isAlone = screen.words.some((word) => word.kind === 'number' && word.value === quantity)
  // "282条" may be two in 28, and "M八十L七十" what they cost.
  const isOfMoney = isAlone && !screen.isBought && isLikely(quantity, usual, CLOSE)
  const likely = isOfMoney ? 0 : 200
  const most = sizes[0] && quantity !== before.quantity ? likely : quantity
  const many = { usually: `${number}不常有这么多`, now: `${quantity}件`, value: quantity, most }
  const change = safeSubtract(value, before.unitPrice)
  // "打八折", and later "打九折": nobody knows of which price. "再加30一条" may be trousers that come in 30.
  const isPercent = screen.words.some((word) => word.kind === 'percent' && word.value !== 0)
  const isLowered = before.unitPrice < retail && !screen.isBought && change < 0
  const isSaid = (yuan: number) =>
    screen.words.some((word) => 'value' in word && word.value === yuan)
  // "每件便宜十块" of goods that are only just named may be off what others pay.
  const isOff = isPercent || (before.quantity === 0 && isSaid(-change))
  const said = [value, value * quantity].find(isSaid) ?? Math.abs(change)
  const isSize = !isPercent && sizes.includes(`${said}`)
  // "付了200", and then "那67算了", of goods for 267
  const paid = Number(findControl(screen, '/paidAmount')?.value)
  const isLeft = paid > 0 && value > 0 && value === safeSubtract(dueAfter([], screen), paid)
  const isOdd = (isLowered && isOff) || isSize || isLeft
  const isGiven = value === 0 && hasWord(screen, 'gift')
  // "送一双袜子", and later "再来两双": those are paid.
  const isKept = change === 0 && (value > 0 || quantity <= before.quantity)
  if (isKept || (!isOdd && (isGiven || usual === 0))) return [many]
  const isOfCost = screen.isBought && retail > 0
  // Nobody buys for more than he sells, and "涨了95" may be what goods cost now that were 91.
  const highest = isOfCost ? Math.min(retail, usual * 2) : Math.max(usual, retail) * MOST_LIKELY
  // Not everybody may know what the shop pays.
  const isOfRetail = isOfCost && (value > retail || cost === undefined)
  const usually = (number || name) + (isOfRetail ? `售价${retail}元` : `平时${usual}元`)
  const price = { usually, now: `每件${value}元`, value, least: usual * LEAST_SAID }
  return [many, { ...price, most: isOdd ? 0 : highest }]
}

/** "李丽，26012白色S一件", where the goods of 王霞 stand, is another sale. */
function readNext(stocks: readonly Stock[], screen: Screen) {
  const { lines, words, isBought } = screen
  const control = findControl(screen, isBought ? 'header/supplier' : 'header/customer')
  const { phone, name = phone, from = 0 } = words.find((word) => word.kind === 'partner') ?? {}
  const before = control?.value ?? WALK_IN_DISPLAY_NAME
  if (!lines[0] || !name || [name, WALK_IN_DISPLAY_NAME].includes(`${before}`)) return []
  // "不对，是李丽的", "记李丽账上"
  if ((from > 0 || isBought) && countAll(stocks) <= countAll(lines)) return []
  return [{ usually: `这单是${before}的，还没开`, now: `都算${name}的` }]
}

const INSTEAD = /^(?:算了|还是|改|.?不[对，]|[^没]{0,2}错)(?!.*(?:[再又也加送]|还(?!是)))/
/** "算了，拿26041白色M" doesn't say what becomes of those that stand there: `instead` says behind it that they go. */
function readKept(stocks: readonly Stock[], screen: Screen) {
  const held = stocks.filter(({ before }) => before.quantity > 0)
  const added = stocks.find((one) => one.quantity > one.before.quantity)
  if (!INSTEAD.test(textOf(screen)) || !added || held.some(({ written }) => written[0])) return []
  // A stocktake counts the same goods again.
  const isOther = ({ goods }: Stock) => screen.isPriced || goods !== added.goods
  const ofList = held.filter((one) => one.collectionRef === added.collectionRef)
  const [wrong, another] = ofList.filter(isOther)
  if (!wrong) return []
  const { goods, axis1Value, axis2Value, collectionRef } = wrong
  const name = [goods.number || goods.name, axis1Value, axis2Value].join('')
  const gone = `，${name}不${collectionRef === LISTS.back ? '退' : '要'}了`
  return [{ usually: '没说原来的不要了', now: '都留着', instead: another ? [] : [gone] }]
}

/** "厂家又送了两件": a supplier delivers what is paid for, and gives some away. */
function readGift(stocks: readonly Stock[], { lines, words, isBought }: Screen) {
  const start = lines.length > 0 ? 0 : words.findIndex(({ kind }) => kind === 'pause')
  const isGift = isBought && words.slice(start).some(({ text }) => text === '送')
  const added = stocks.filter(({ before }) => before.quantity === 0)
  const isPaid = added.length > 0 && added.every(({ unitPrice }) => unitPrice > 0)
  return isGift && isPaid ? [{ usually: '送的不用付钱', now: '照价付钱' }] : []
}

/** "收200", and then "袜子送她": nobody knows whether the gift was in the price that was agreed. */
function readAgreed(due: number, screen: Screen) {
  const off = Number(findControl(screen, '/discount')?.value)
  const isLess = off > 0 && hasWord(screen, 'gift') && due < dueAfter([], screen)
  return isLess ? [{ usually: `已经优惠了${off}元`, now: `一共${due}元` }] : []
}

/** "又付了50", after a hundred, "先退50" and "退250" of goods for 199: what was named may be a part, or too much. */
function readPart(due: number, steps: readonly ScreenAgentStep[], screen: Screen) {
  const there = Number(findControl(screen, '/paidAmount')?.value)
  const isMore = screen.words.some(({ text }, at) => {
    return /^[再又]$/.test(text) && /control|yuan/.test(screen.words[at + 1]?.kind ?? '')
  })
  return steps.flatMap((step) => {
    if (step.op !== 'setValue') return []
    const yuan = Number(step.value)
    const isLess = isMore && step.targetRef.endsWith('/paidAmount') && yuan <= there
    const isAll = step.targetRef.includes('/difference/') && yuan < due && isInPart(screen)
    const isOver = /refunded$|either$/.test(step.targetRef) && yuan > due * MOST_LIKELY
    return isLess || isAll || isOver ? [{ usually: `应付${due}元`, now: `一共付${yuan}元` }] : []
  })
}

/** "退现金", and then a dearer dress: money that went one way is in no document whose goods send it the other way. */
function readTurned(due: number, steps: readonly ScreenAgentStep[], screen: Screen) {
  const before = dueAfter([], screen)
  const paid = Number(findControl(screen, '/paidAmount')?.value)
  const isSaid = /payInFull|paidAmount|difference/.test(JSON.stringify(steps))
  const isExchange = screen.screenId === 'salesReturnExchange'
  if (!isExchange || !paid || before * due > 0 || isSaid) return []
  const gave = before < 0 ? '退' : '收'
  // Who answers "补70" says more than yes.
  const usually = `已经${gave}了${paid}元，现在应${due < 0 ? '退' : '补'}${Math.abs(due)}元`
  return [{ usually, now: `之前${gave}的不算` }]
}

/** "换L，换M": as many of the same goods are handed out as came back, but for "再拿一件灰色的". */
function readGiven(stocks: readonly Stock[], { words }: Screen): readonly Figure[] {
  const isMore = ({ kind, text }: Heard) =>
    kind === 'deed' && /^(?:[再又另买]|还(?!是)).*[^换]$/.test(text)
  // "换L，送个包"
  const paid = stocks.filter(({ unitPrice }) => unitPrice > 0)
  const given = paid.filter(({ collectionRef }) => collectionRef === LISTS.out)
  const value = countAll(given)
  const back = paid.filter(({ collectionRef }) => collectionRef === LISTS.back)
  // "黑色S换M灰色S换M" brings back one or two.
  const isSame = new Set([...given, ...back].map(({ goods }) => goods)).size === 1
  const most = countAll(back.map((one) => one.before)) || (isSame ? countAll(back) : 0)
  const taken = countAll(given.map((one) => one.before))
  // "换26014两个" says how many.
  const isCounted = !isSame && words.some((word) => word.kind === 'count' && word.quantity > 1)
  const isOpen = isCounted || most === 0 || taken > most || value <= taken || words.some(isMore)
  return isOpen ? [] : [{ usually: `退回${most}件`, now: `换出${value}件`, value, most }]
}

function readTotal(step: ScreenAgentStep, stocks: readonly Stock[], screen: Screen): Figure[] {
  const sum = amountOf(stocks)
  const field = step.op === 'setValue' && /(?:discount|total|paidAmount)$/.exec(step.targetRef)?.[0]
  if (!field) return []
  const value = field === 'discount' ? safeSubtract(sum, Number(step.value)) : Number(step.value)
  const way = screen.isBought ? '付' : '收'
  const figure = { usually: `现在合计${sum}元`, now: `一共${way}${value}元`, value }
  // "收250，包送她" may have been the price with the bag.
  const isExact = sum === 0 || (hasWord(screen, 'gift') && sum < amountOf(screen.lines))
  // "收180" of a regular may be what others pay.
  const tags = stocks.map(({ goods, quantity, unitPrice }) => {
    return { quantity, unitPrice: goods.deals?.[0]?.price === unitPrice ? goods.price : unitPrice }
  })
  const isOfTags = !screen.isBought && value <= amountOf(tags)
  // A part may be paid, and old debts with it, or a note of a hundred is given.
  const most = isExact || isOfTags ? sum : Math.max(sum * MOST, sum + LARGEST_NOTE)
  if (field === 'paidAmount') return [{ ...figure, most }]
  // "再来两件，一共一百六" may be the price of those two.
  const before = amountOf(screen.lines)
  const isOfNew = before > 0 && value <= safeSubtract(sum, before)
  return [{ ...figure, least: isOfNew ? sum : sum * LEAST_TAKEN }]
}
