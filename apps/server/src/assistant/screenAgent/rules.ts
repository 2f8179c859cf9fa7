/** Understands the usual sentences of a shop without a language model. It offers only what the screen lists. */

import type {
  ScreenAgentOperable,
  ScreenAgentPageSnapshot,
  ScreenAgentStep,
  ScreenAgentToolName,
} from '@corvane/shared/ai'
import type { ScreenPlanner } from './planner'
import { readNumber, readSpokenGoods, type SpokenGoods } from './spokenGoods'

/**
 * Reads a spoken sentence with regular expressions and turns each wish in it into a step for the
 * screen or a question to the user. planScreen cuts the sentence into wishes and hands them to
 * understand, which tries RULES in order until one answers. A rule returns undefined when the
 * words are not its own or the page lacks the tool or control, so that the next can try; a
 * question counts as an answer and ends the search. The rules work from the text and the page
 * snapshot alone and keep nothing between calls.
 */
type Answer = { readonly step: ScreenAgentStep } | { readonly question: string }
type Rule = (text: string, page: ScreenAgentPageSnapshot) => Answer | undefined

/** The first that understands a piece of the sentence answers it. */
const RULES: readonly Rule[] = [
  askToSave,
  setField,
  changePrices,
  changeLine,
  choosePartner,
  tapControl,
  addGoods,
]

export const screenRules: ScreenPlanner = {
  async planScreen({ text, snapshot }) {
    // Steps and questions go into separate lists, so an unclear wish doesn't hold up the others.
    // The groupRef counts over both: if the second of three wishes is unclear, the intents carry
    // wish1 and wish3.
    const intents: object[] = []
    const clarifications: object[] = []
    for (const [index, sourceText] of splitWishes(text).entries()) {
      const origin = { groupRef: `wish${index + 1}`, sourceText }
      const answer = understand(sourceText, snapshot)
      if ('step' in answer) intents.push({ ...origin, operation: answer.step })
      else clarifications.push({ ...origin, question: answer.question })
    }
    return { result: 'intent', intents, clarifications }
  },
}

/**
 * 再 parts two wishes just before 加, 来 or 把, which the lookahead leaves in place: "红色两件再加黑色一件"
 * gives "红色两件" and "加黑色一件". The ASCII full stop is not among the separators, so a price like 9.5
 * stays whole.
 */
function splitWishes(text: string): readonly string[] {
  return text
    .split(/[，。,；;！!？?]|然后|还有|再(?=加|来|把)/)
    .map((wish) => wish.trim())
    .filter((wish) => wish !== '')
}

/**
 * Order matters where two rules could take the same words: askToSave comes before tapControl, so
 * "保存" gets a question even if the page has a button of that name.
 */
function understand(text: string, page: ScreenAgentPageSnapshot): Answer {
  for (const rule of RULES) {
    const answer = rule(text, page)
    if (answer) return answer
  }
  return { question: `“${text}”没听懂，请换个说法` }
}

function askToSave(text: string): Answer | undefined {
  return /^(?:保存|提交|确认|开单|结账|收款)/.test(text)
    ? { question: '请您自己点保存' }
    : undefined
}

/** "备注写加急" */
function setField(text: string, { operables }: ScreenAgentPageSnapshot): Answer | undefined {
  // The lazy name ends at the first verb, so "备注写加急" gives 备注 and 加急. Without a match the name is
  // empty and findControl finds nothing. "第一行改成五件" matches here too, but goes on to changeLine
  // unless an input is called 第一行.
  const [, name = '', value = ''] = /^(.+?)(?:写上?|填|改成|改为|设为)(.+)$/.exec(text) ?? []
  const field = findControl(name, 'input', operables)
  if (!field) return undefined
  return 'question' in field
    ? field
    : { step: { op: 'setValue', targetRef: field.targetRef, value } }
}

function tapControl(text: string, { operables }: ScreenAgentPageSnapshot): Answer | undefined {
  const name = text.replace(/^(?:打开|点一?下?|切换到|换到)/, '')
  const button = findControl(name, 'button', operables)
  if (!button) return undefined
  return 'question' in button ? button : { step: { op: 'tap', targetRef: button.targetRef } }
}

function findControl(
  name: string,
  type: ScreenAgentOperable['type'],
  operables: readonly ScreenAgentOperable[],
): ScreenAgentOperable | { readonly question: string } | undefined {
  // Spaces are ignored on both sides, but otherwise the whole label or alias must match. A control
  // that doesn't state enabled counts as enabled, and two matches lead to a question rather than a
  // guess.
  const wanted = name.replace(/\s+/g, '')
  if (!wanted) return undefined
  const [control, another] = operables.filter(
    ({ type: own, label, aliases = [], enabled }) =>
      own === type &&
      enabled !== false &&
      [label, ...aliases].some((known) => known.replace(/\s+/g, '') === wanted),
  )
  return another ? { question: `有多个“${name}”，请说明是哪一个` } : control
}

/**
 * The first of these that the page offers is the one called.
 */
const PRICE_TOOLS: readonly ScreenAgentToolName[] = [
  'changeSalePrices',
  'changeCostPrices',
  'changeDealPrices',
]

/**
 * Every part is optional, so this matches any text, if need be with an empty scope. changePrices
 * therefore also insists on the first group. "第一行打九折" gives the scope 第一行 and the ordinal 一, and
 * leaves 打九折 for readPriceChange.
 */
const PRICE_WORDS = /^(全部|所有商品|都|第(.+?)行|进价)?(?:商品)?(?:的?价格|单价)?(?:都|全部)?/
const DISCOUNT = /^打?([\d.一二两三四五六七八九]+)折$/
const DELTA = /^(便宜|减|降|少|贵|加|涨)([\d.零一二两三四五六七八九十百]+)(?:块钱?|元)$/

/** "全部便宜五块", "第一行打九折" */
function changePrices(text: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  const toolName = PRICE_TOOLS.find((tool) => page.toolNames.includes(tool))
  const [scope = '', word, ordinal] = PRICE_WORDS.exec(text) ?? []
  const change = readPriceChange(text.slice(scope.length))
  if (!toolName || !word || !change) return undefined
  const lineRef = ordinal && lineAt(ordinal, page)
  if (ordinal && !lineRef) return { question: `没有第${ordinal}行` }
  const target = lineRef ? { scope: 'lines', lineRefs: [lineRef] } : { scope: 'all' }
  return invoke(toolName, { ...collectionOf(page, toolName), target, ...change })
}

function readPriceChange(text: string) {
  const discount = DISCOUNT.exec(text)?.[1]
  if (discount) {
    const tenths = readDiscount(discount)
    // The value is the change in percent, not the share that remains: 九折 is 9 tenths, and 9 * 10 -
    // 100 = -10. Rounding keeps it whole.
    return tenths && { operation: 'percent', value: Math.round(tenths * 10 - 100) }
  }
  const [, direction = '', amount] = DELTA.exec(text) ?? []
  const value = readNumber(amount)
  if (value === undefined) return undefined
  // Words for dearer keep the sign and the others turn it: 便宜五块 gives -5, 涨五块 gives 5.
  return { operation: 'delta', value: /[贵加涨]/.test(direction) ? value : -value }
}

/** 八五折 is 8.5 tenths of the price, as is 85折. */
function readDiscount(text: string): number | undefined {
  // The digits are joined without their point and the first one is taken as the tenths: 八五, 85 and
  // 8.5 all become "85", then 85 / 10 = 8.5. Zero gives undefined, so no price is cut to nothing.
  const digits = [...text].map((digit) => (digit === '.' ? '' : readNumber(digit))).join('')
  const number = Number(digits)
  return number > 0 ? number / 10 ** (digits.length - 1) : undefined
}

/** "第一行改成五件", "删掉第三行" */
function changeLine(text: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  const removed = /^(?:删掉|删除|去掉|不要)第(.+?)行$/.exec(text)?.[1]
  const [, changed, said] =
    /^第(.+?)行(?:数量)?(?:改成|改为|改|要)(.+?)[件个条双套]?$/.exec(text) ?? []
  const ordinal = removed ?? changed
  if (!ordinal) return undefined
  const lineRef = lineAt(ordinal, page)
  if (!lineRef) return { question: `没有第${ordinal}行` }
  // The controls of a line are told apart by the end of their targetRef.
  const part = removed ? '/delete' : '/qty'
  const control = page.operables.find(
    (operable) => operable.lineRef === lineRef && operable.targetRef.endsWith(part),
  )
  if (removed) return control && { step: { op: 'tap', targetRef: control.targetRef } }
  const value = readNumber(said)
  if (value === undefined) return undefined
  // A line without a quantity control of its own can't take a bare number, so the user is asked
  // how to spread it.
  return control
    ? { step: { op: 'setValue', targetRef: control.targetRef, value } }
    : { question: `每个规格${value}件，还是合计${value}件？` }
}

function lineAt(ordinal: string, { context }: ScreenAgentPageSnapshot): string | undefined {
  // Spoken places start at one: 第一行 is index 0. An ordinal that can't be read becomes index -1,
  // which holds no line, and the callers then say that there is no such line.
  return context.productLines?.[(readNumber(ordinal) ?? 0) - 1]?.lineRef
}

/** "客户王五", "退给abc服饰", "调到东门店" */
function choosePartner(text: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  const customer = /^(?:客户|卖给|顾客)(?:换成|改成|是|选)?(.+)$/.exec(text)?.[1]?.trim()
  if (customer && page.toolNames.includes('resolveSalesCustomer')) {
    // Four or more digits and nothing else are looked up as a phone number, anything else as a
    // name.
    const isPhone = /^\d{4,}$/.test(customer)
    return invoke('resolveSalesCustomer', isPhone ? { phone: customer } : { name: customer })
  }
  const supplier = /^(?:退给|供应商)(?:换成|改成|是|选)?(.+)$/.exec(text)?.[1]?.trim()
  if (supplier && page.toolNames.includes('resolvePurchaseReturnSupplier')) {
    return invoke('resolvePurchaseReturnSupplier', { name: supplier })
  }
  const shop = /^(?:调到|调往|调给)(.+)$/.exec(text)?.[1]?.trim()
  return shop && page.toolNames.includes('resolveTransferShop')
    ? invoke('resolveTransferShop', { role: 'target', identity: shop })
    : undefined
}

function addGoods(text: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  const goods = readSpokenGoods(text.replace(/^(?:再?加|再?来|添加|要|拿)/, ''))
  if (!goods) return undefined
  const { cells, quantity, isEach, unit } = goods
  // Five of two specs may mean ten pieces or five. Past this check, a quantity with several cells
  // is meant for each, and countedIn relies on that.
  if (cells.length > 1 && quantity !== undefined && !isEach) {
    return { question: `每个规格${quantity}件，还是合计${quantity}件？` }
  }
  const identity = goods.productCode
    ? { productCode: goods.productCode }
    : { productName: goods.productName }
  const common = { ...identity, ...(unit && { unit }) }
  // The tools name the price differently, salePrice here and unitPrice below. A page with both
  // tools gets addSalesProduct.
  if (page.toolNames.includes('addSalesProduct')) {
    return invoke('addSalesProduct', {
      ...common,
      ...countedIn(goods),
      ...(goods.price !== undefined && { salePrice: goods.price }),
    })
  }
  return page.toolNames.includes('addExistingProduct')
    ? invoke('addExistingProduct', {
        ...collectionOf(page, 'addExistingProduct'),
        ...common,
        ...countedIn(goods),
        ...(goods.price !== undefined && { unitPrice: goods.price }),
      })
    : undefined
}

/**
 * With cells, the quantity is written into each of them and not beside them. An unspoken quantity
 * is left out instead of being sent as undefined.
 */
function countedIn({ cells, quantity }: SpokenGoods) {
  const counted = quantity === undefined ? {} : { quantity }
  return cells.length === 0
    ? counted
    : { matrixQuantities: cells.map((cell) => ({ ...cell, ...counted })) }
}

function collectionOf({ context }: ScreenAgentPageSnapshot, toolName: ScreenAgentToolName) {
  // Of the tools called here, just these two are told which list of the page is meant.
  const hasLists = toolName === 'changeDealPrices' || toolName === 'addExistingProduct'
  return hasLists && 'activeCollectionRef' in context
    ? { collectionRef: context.activeCollectionRef }
    : {}
}

function invoke(toolName: ScreenAgentToolName, args: Readonly<Record<string, unknown>>): Answer {
  return { step: { op: 'invoke', toolName, args: { ...args } } }
}
