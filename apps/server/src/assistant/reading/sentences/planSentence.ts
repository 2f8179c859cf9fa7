/** A sentence that was said to a screen: as steps, with what was left aside of it, or a question and nothing else. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import { safeAdd, safeDivide, safeSubtract } from '@corvane/shared/money'
import { normalizeSpokenDigitSequences, withoutSmallTalk } from '@corvane/shared/recognition'
import type { ScreenWish } from '../../model'
import { findAsides } from './asides'
import { isMethod } from './forms/amounts'
import { askOfRemark, cutClauses } from './pauses'
import { configurePrice } from './plan/configure'
import { amountOf, countAll, findKnown, readLabel, withCounted } from './plan/lines'
import { planWishes } from './plan/plan'
import { usualPrice } from './plan/prices'
import type { Answer, Doubt, Screen } from './plan/screen'
import { findControl, isDoubt, planEach, textOf } from './plan/screen'
import { foresee, type Stock } from './plan/written'
import { readWishes } from './readWishes'

export async function planSentence(wish: ScreenWish): Promise<unknown> {
  const screen = await readScreen(wish)
  const answer = planWords(screen)
  if (isDoubt(answer)) return ask(answer, screen)
  // The form of a new product has no field for its supplier.
  const unread = screen.isForm ? /unknown|partner/ : /unknown/
  const left = screen.words.flatMap(({ kind, text }) => (unread.test(kind) ? text : [])).join('…')
  const told = left ? [`“${left}”没听懂`] : answer[0] ? [] : ['已经是这样了']
  const noted = screen.words.find((word) => word.kind === 'value' && word.value === word.text)
  if (noted) told.push(`“${noted.text}”只记在备注里，不算在合计里`)
  return write(answer, textOf(screen), ...told)
}

/** Who plans and who looks at the plan read the same. */
const screens = new WeakMap<ScreenWish, Promise<Screen>>()

export function readScreen(wish: ScreenWish): Promise<Screen> {
  const screen = screens.get(wish) ?? findWords(wish).then(priceFor)
  screens.set(wish, screen)
  return screen
}

/** With what the shop calls the goods that were said, and those that stand there. */
async function findWords(wish: ScreenWish): Promise<Screen> {
  const { screenId, snapshot: page } = wish
  // A choice is a sentence, too, and recognisers end one with a full stop.
  const text = wish.text.replace(
    /^选择：|（id：[^）]*）$|。$|(?<=[a-z\d]) +(?=[码号恤])|(?<=x) +(?=x|l)/gi,
    '',
  )
  const lines = (page.context.productLines ?? []).map(readLabel)
  const listed = lines.flatMap(({ number }) => number || [])
  const shop = await wish.findWords(`${text} ${normalizeSpokenDigitSequences(text)}`, listed)
  // New goods stand on the screen before the shop has them.
  const codes = shop.products.map(({ number, name }) => number + name.toUpperCase())
  const added = lines.filter(({ number, name }) => !codes.includes(number + name))
  const known = {
    screenId,
    page,
    lines: (page.context.productLines ?? []).map((line) => withCounted(line, page.context, shop)),
    list: 'activeCollectionRef' in page.context ? page.context.activeCollectionRef : undefined,
    isBought: /^purchase(?:Return)?$/.test(screenId),
    isForm: screenId.endsWith('Draft'),
    isPriced: !screenId.startsWith('inventory'),
    shop: { ...shop, products: [...shop.products, ...added] },
  }
  const there = screenId === 'inventoryCheck' ? 'count' : lines[0] ? 'listed' : 'nothing'
  const said = withoutSmallTalk(text, [...shop.customers, ...shop.suppliers], there)
  return { ...known, words: cutClauses(said, known) }
}

/** Whoever was named pays what he paid last, also for what stands there, unless somebody said another price. */
async function priceFor(screen: Screen): Promise<Screen> {
  const { page, lines, shop, isBought, isPriced, words } = screen
  const role = isBought ? 'supplier' : 'customer'
  const before = findControl(screen, `header/${role}`)?.value
  // "李丽，不对，王霞"
  const { phone, name = phone } = words.filter((word) => word.kind === 'partner').at(-1) ?? {}
  const partner = name ?? before
  if (!isPriced || !partner) return screen
  const deals = await shop.findDeals(role, `${partner}`)
  const products = shop.products.map((product) => {
    return { ...product, deals: deals.filter(({ productId }) => productId === product.id) }
  })
  const known = { ...shop, products }
  const priced = lines.map((line) => {
    const goods = findKnown(line, known)
    const isKept = partner === before || line.isPriceSaid || line.unitPrice === undefined
    if (isKept || !goods) return line
    const cells = line.cells?.map((cell) => {
      return { ...cell, unitPrice: usualPrice(goods, screen, cell) }
    })
    const unitPrice = cells?.[0] && safeDivide(amountOf(cells), countAll(cells), 8)
    return { ...line, cells, unitPrice: unitPrice ?? usualPrice(goods, screen) }
  })
  const context = { ...page.context, productLines: priced }
  const found = { ...screen, page: { ...page, context }, lines: priced, shop: known }
  const off = findControl(screen, '/discount')
  const more = safeSubtract(amountOf(priced), amountOf(lines))
  if (!Number(off?.value) || more === 0) return found
  // "收280", and then "小雅服饰的": what was agreed for all stays, unless she pays less anyway.
  const left = safeAdd(Number(off?.value), more)
  const operables = page.operables.map((each) => {
    return each === off ? { ...each, value: Math.max(0, left) } : each
  })
  return { ...found, page: { ...page, context, operables } }
}

/** Nothing is sold because somebody was misheard. */
const BY_HAND = /^(?:保存|提交|结账|打印)$/
const SAY_AGAIN = '都不是，我重新说'
const LONGEST_CHOICE = 100

function planWords(screen: Screen): Answer {
  if (textOf(screen) === SAY_AGAIN) return { question: '请重新说一次' }
  const asides = findAsides(screen)
  const told = { ...screen, words: screen.words.filter((word) => !asides.includes(word)) }
  const unknown = told.words.filter(({ kind }) => kind === 'unknown')
  const { wishes, unread } = readWishes(told)
  const said = unknown.map(({ text }) => text).join('…') || unread
  if (said) {
    const ways = screen.words.filter(isMethod)
    if (ways.some(({ text }) => text !== ways[0]?.text))
      return { question: '一单只记一种付款方式，请只说一种' }
    return { question: BY_HAND.test(said) ? `请您自己点${said}` : `“${said}”没听懂，请换个说法` }
  }
  const idle = screen.isForm ? '还要填什么？' : '还要记什么？提交请您自己点'
  const last = screen.words.find((word) => word.kind === 'particle' && word.isOfLastTime)
  const doubt = askOfRemark(told) ?? (last || wishes[0] ? undefined : { question: idle })
  const answer = doubt ?? planWishes(wishes, told)
  return last && !isDoubt(answer) ? priceAsBefore(answer, told) : answer
}

/** "按上次的价": it holds anyway, where there was a last time, and takes the place of what somebody has typed. */
function priceAsBefore(steps: readonly ScreenAgentStep[], screen: Screen): Answer {
  const isUnknown = ({ goods, unitPrice, ...cell }: Stock) =>
    !goods.deals?.[0] && unitPrice === usualPrice(goods, screen, cell)
  const stocks = foresee(steps, screen)
  const unknown = stocks.find(isUnknown)?.goods.number ?? ''
  if (!stocks[0] || unknown) return { question: `没找到${unknown}上次的价格，请说多少钱` }
  if (steps[0]) return steps
  const typed = screen.lines.filter((line) => line.isPriceSaid)
  return planEach(typed, (line) => {
    const value = usualPrice(findKnown(line, screen.shop), screen, line.cells?.[0])
    return configurePrice(line, [], { kind: 'price', how: 'set', value, role: 'price' }, screen)
  })
}

function write(steps: readonly ScreenAgentStep[], sourceText: string, ...asked: string[]) {
  const intents = steps.map((operation) => ({ groupRef: 'all', sourceText, operation }))
  const clarifications = asked.map((question) => ({ groupRef: 'all', sourceText, question }))
  return { result: 'intent', intents, clarifications }
}

/** Offers nothing where a choice would be asked about again: it may be the one that is meant. */
function ask({ question, words = [], from = 0, to = from }: Doubt, screen: Screen) {
  const text = textOf(screen)
  // More, or longer ones, are no choice that anybody reads. Each is as much work as the sentence itself.
  const choices = words.length > 8 || text.length > LONGEST_CHOICE ? [] : words
  const isClear = (said: string) =>
    !isDoubt(planWords({ ...screen, words: cutClauses(said, screen) }))
  const clear = choices.flatMap((word) => {
    const said = text.slice(0, from) + word + text.slice(to)
    // "不对，再加两件" is only clear without what was wrong.
    return [said, said.replace(/^(?:错了|不[对是不]?)[，,\s]*/, '')].find(isClear) ?? []
  })
  if (clear.length < Math.max(choices.length, 1)) {
    const hint = choices.map((word) => `“${word.trim()}”`).join('或')
    return write([], text, question + (hint && !question.includes('请') ? `请说上${hint}` : ''))
  }
  return offer(question, clear)
}

/** Devices take the only choice of a card unasked: there is always another. */
export function offer(title: string, choices: readonly string[]) {
  const items = [...choices, SAY_AGAIN].map((label) => ({ id: label, label }))
  return { result: 'decision', decision: { mode: 'select', title, items } }
}
