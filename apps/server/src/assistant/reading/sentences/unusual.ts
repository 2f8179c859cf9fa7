/** The end of the way from a sentence to the goods: what steps would make of prices and totals is compared with what is usual, whoever planned them. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import { safeAdd, safeSubtract } from '@corvane/shared/money'
import type { PlainRecord } from '@corvane/shared/records'
import type { ScreenWish } from '../../model'
import { countAll, findLines, readLabel, UNSAID } from './plan/lines'
import { usualPrice } from './plan/prices'
import { amountOf, LARGEST_NOTE } from './plan/received'
import { findControl, type Screen, textOf } from './plan/screen'
import type { Change, Goods } from './plan/written'
import { findGoods, priceAfter, readArgs, readCells, readChanges, sumUp } from './plan/written'
import { readScreen, SAY_AGAIN } from './planSentence'
import type { Heard } from './wishes'

/** Behind a sentence it confirms what was asked about, and nothing else. */
const CONFIRMATION = /，没错：[^（）]*/g

export function withoutConfirmation(spoken: string): string {
  return spoken.replace(CONFIRMATION, '')
}

export async function askIfOdd(steps: readonly ScreenAgentStep[], wish: ScreenWish, said: string) {
  // A text that is too long for a plan isn't read here, either.
  if (steps.length === 0) return undefined
  const screen = await readScreen(wish)
  const parts = steps.map(readArgs)
  const sum = sumUp(steps, screen)
  const figures: readonly Figure[] = [
    ...parts.flatMap((args) => readGoods(args, screen)),
    ...steps.flatMap((step) => readTotal(step, sum, screen)),
    ...readGift(parts, screen),
    ...readGiven(parts, screen),
  ]
  // Less than nothing the screen refuses.
  const found = figures.filter(
    ({ value, least = 0, most = value }) => value >= 0 && (value < least || value > most),
  )
  const tell = (part: 'usually' | 'now') => [...new Set(found.map((each) => each[part]))].join('、')
  const confirmation = `，没错：${tell('now')}`
  if (found.length === 0 || said.match(CONFIRMATION)?.[0] === confirmation) return undefined
  const title = `${tell('usually')}，请确认：${tell('now')}？`
  const items = [textOf(screen) + confirmation, SAY_AGAIN].map((label) => ({ id: label, label }))
  return { result: 'decision', decision: { mode: 'select', title, items } }
}

/** What will stand on the screen, and what is usual there. Between the least and the most nobody is asked. */
type Figure = Record<'usually' | 'now', string> & { value: number; least?: number; most?: number }

/** Of what a piece usually costs. Who buys many pays little. */
const LEAST = 0.35
/** Of what all goods come to: nobody lets off more than half of it unasked. */
const LEAST_TAKEN = 0.5
const MOST = 3

function readGoods(args: PlainRecord, screen: Screen): readonly Figure[] {
  const value = Math.max(...readCells(args).map(({ quantity }) => Number(quantity ?? 1)))
  return findGoods(args, screen).flatMap((goods) => [
    // "282条" may be two in 28.
    {
      usually: `${goods.number}不常有这么多`,
      now: `${value}件`,
      value,
      most: goods.sizes?.length ? 200 : value,
    },
    ...readChanges(args).flatMap((change) => readPrice(goods, change, screen)),
  ])
}

function readPrice(goods: Goods, change: Change, screen: Screen): readonly Figure[] {
  const { number, name, price: retail, cost, sizes = [], before } = goods
  const { how, value: said } = change
  const usual = usualPrice(goods, screen) || before
  // "打八折", and later "打九折": nobody knows of which price. "再加30一条" may be trousers that come in 30.
  const isLowered = before < usual && !screen.isBought
  const isOdd = how === 'percent' ? isLowered : sizes.includes(`${Math.abs(said)}`)
  if (!isOdd && (said === 0 || usual === 0)) return []
  const value = priceAfter(change, goods)
  // Nobody buys for more than he sells.
  const highest = screen.isBought && retail
  // Not everybody may know what the shop pays.
  const isOfRetail = highest && (value > highest || cost === undefined)
  const told = isOfRetail ? `售价${highest}元` : `平时${usual}元`
  const most = isOdd ? 0 : highest || usual * MOST
  const usually = (number || name) + told
  return [{ usually, now: `每件${value}元`, value, least: usual * LEAST, most }]
}

/** "厂家又送了两件": a supplier delivers what is paid for, and gives some away. */
function readGift(parts: readonly PlainRecord[], { lines, words, isBought }: Screen) {
  const start = lines.length > 0 ? 0 : words.findIndex(({ kind }) => kind === 'pause')
  const isGift = isBought && words.slice(start).some(({ text }) => text === '送')
  const isFree = readChanges(parts).some(({ value }) => value === 0)
  const isPaid = !isFree && parts.some(({ isAdded }) => isAdded)
  return isGift && isPaid ? [{ usually: '送的不用付钱', now: '照价付钱', value: 1, most: 0 }] : []
}

/** "换L，换M": as many of the same goods are handed out as came back, but for "再拿一件灰色的". */
function readGiven(parts: readonly PlainRecord[], screen: Screen): readonly Figure[] {
  const isMore = ({ kind, text }: Heard) => kind === 'deed' && /^[再又还另买].*[^换]$/.test(text)
  if (screen.words.some(isMore)) return []
  const given = parts.filter((one) => one.isAdded && one.collectionRef === 'salesExchangeOut')
  return findLines(screen, undefined, 'salesExchangeReturn').flatMap((line) => {
    const goods = { kind: 'goods', ...readLabel(line), ...UNSAID } as const
    const same = given.filter((args) => findGoods(args, screen)[0]?.number === goods.number)
    const added = same.flatMap(readCells).map((cell) => Number(cell.quantity ?? 1))
    const value = safeAdd(countAll(findLines(screen, goods, 'salesExchangeOut')), ...added)
    const most = same[0] ? (line.quantity ?? 0) : value
    return [{ usually: `退回${most}件`, now: `换出${value}件`, value, most }]
  })
}

function readTotal(step: ScreenAgentStep, sum: number, screen: Screen): readonly Figure[] {
  const field = step.op === 'setValue' && /(?:discount|total|paidAmount)$/.exec(step.targetRef)?.[0]
  // Colours and sizes may have prices of their own: what those come to the screen doesn't say.
  if (!field || screen.lines.some(({ unitPrice }) => unitPrice === undefined)) return []
  const value = field === 'discount' ? safeSubtract(sum, Number(step.value)) : Number(step.value)
  const way = screen.isBought ? '付' : '收'
  const figure = { usually: `现在合计${sum}元`, now: `一共${way}${value}元`, value }
  if (field !== 'paidAmount') {
    // "再来两件，一共一百六" may be the price of those two.
    const before = amountOf(screen.lines)
    const isOfNew = before > 0 && value <= safeSubtract(sum, before)
    return [{ ...figure, least: isOfNew ? sum : sum * LEAST_TAKEN }]
  }
  // "付一百，还欠八十九" says twice what all of it comes to.
  const [, owed] = screen.words.slice(screen.words.findIndex(({ kind }) => kind === 'credit'))
  const due = safeSubtract(sum, Number(findControl(screen, '/discount')?.value ?? 0))
  const isOther =
    (owed?.kind === 'yuan' || owed?.kind === 'number') && safeAdd(value, owed.value) !== due
  // A part may be paid, and old debts with it, or a note of a hundred is given.
  return [{ ...figure, most: sum === 0 || isOther ? 0 : Math.max(sum * MOST, sum + LARGEST_NOTE) }]
}
