/** "说反了" and "扫错了，是26013": what was said or scanned wrong, put in words that say what is to be done. */

import { isExchange, isPurchase, isStocktake, type Page } from '../page'
import { findProduct, linesOf, readLabel } from '../plans/lines'
import { findPiles, pilesOf } from '../plans/piles'
import { AMOUNT, END } from '../words/amounts'
import { withoutKind } from '../words/corrections'
import { NUMBER, readNumber, UNIT } from '../words/spokenNumbers'
import { tellBothLists } from './bothLists'
import { nameExchanged } from './exchangedPieces'
import { namePricedList } from './exchangePrices'
import { changeStep } from './otherStep'
import { useKnownWords } from './particles'
import { LEAST_PRICE } from './pricedAlike'
import { rephrase } from './rephrased'
import { nameEach } from './severalNamed'

const REVERSED =
  /^(?:[哦哎啊呀诶等不对一下]*[，,])?[哦哎啊呀诶]*(?:刚才|我|他|她|[这那]?[两俩]个|[两俩这]?个?(?:颜色|码|尺码)|[^，,]{1,4}[和跟][^，,]{1,3}?|的|数量?|件数|价格|价钱|价)*[说数写记打弄搞录报算听看填标]?(?:(?:反|颠倒)了|(?<=数.?)(?:对调|互换)(?:一下|过来)?了?)[，,]?(?:(?:对调|[换调改倒])(?:一下|过来|回来)$)?(.*)$/
const PRICED = new RegExp(`${AMOUNT}${END}`, 'g')
const COUNTED = new RegExp(`${NUMBER}(?=${UNIT})`, 'g')
/** "黄的才是一百" */
const TOLD = new RegExp(`^([^，,]).{0,3}?(?:的|才|是|就|应该)*(${NUMBER})`)

/** "有没有藏青的？有，来一件": who asks and answers himself asks nobody. */
const ANSWERED = /^([^，,？?…]*)(?:有没有|有吗)([^，,？?…]*)[，,？?…]+有[的了]?[，,]/

/** What goes stays until it is clear what comes instead. */
export function isInstead(text: string, restated: string): boolean {
  return text !== restated && /件，[^，]+不要了$/.test(restated)
}

/** As it should have been said. */
export function restate(text: string, page: Page, before: string | undefined): string {
  const asked = useKnownWords(text, page).replace(ANSWERED, '$1$2，')
  const said = tellBothLists(namePricedList(nameExchanged(asked, page, before), page), page, before)
  return (
    readReversed(said, page, before) ??
    readOtherGoods(said, page) ??
    readNamedInstead(said, page) ??
    readOtherPrice(said, page) ??
    changeStep(said, page, before) ??
    nameEach(rephrase(said, page, before), page)
  )
}

const MISTAKEN = new RegExp(
  `^[哦哎啊呀诶，,]*(?:[款货]号|([^，,。\\d]{1,6}?))?(?:[扫拿录打点记选看说报写]错[款货]?了|不是\\d{4,}的?)[，,](?:应该|其实)?是(?=\\d{4})((?!.*${NUMBER}${UNIT}).+)$`,
)
/** "颜色尺码不变" */
const SAME_SPECS =
  /[，,](?=.*颜?色)(?=.*码)(?:颜?色|尺?码|数量|[件条个]数|[和跟、都也还是])+(?:不变|没变|一样|照旧|没错|对的?)的?$/

const NAMED_INSTEAD =
  /^[哦哎啊呀诶，,]*(?:[说扫拿录打点记选看报写]错[款货]?了?|不是[^，,。\d]{1,6}?款的?|[说扫拿录打点记写]成[^，,。\d]{1,6}的了?)[，,](?:应该|其实|[到来拿要]的|就)*是([^，,。\d]{4,12})[，,]([^，,。\d]{1,3}(?:(?:\dX|X*)[SML]|\d\d)码?)的?$/i

/** "不是简约款，是显瘦的冰丝阔腿裤，豆绿28": as many of these; but of "扫错了，是长外套，白色M" the coat may stand there. */
function readNamedInstead(text: string, page: Page): string | undefined {
  const [, said = '', specs] = NAMED_INSTEAD.exec(text) ?? []
  const name = said.replace(/[那这][款件条个双]/, '').replace(/的$/, '')
  const [line, another] = linesOf(page)
  const { number } = line ? readLabel(line) : {}
  const isOne = number && !another && (line?.cells ?? []).length < 2
  const isHeld = findProduct({ kind: 'product', name }, page).length > 0
  if (!specs || !isOne || isHeld || isExchange(page) || isStocktake(page)) return undefined
  return `${name}${specs}，${line?.quantity}件，${number}不要了`
}

/** "扫错了，是26013的黑色M" and "裙子扫错了，是26046灰色M": as many of these, instead of the ones that stand there. */
function readOtherGoods(text: string, page: Page): string | undefined {
  const [, name, other] = MISTAKEN.exec(text) ?? []
  const [line, another] = name ? findProduct({ kind: 'product', name }, page) : linesOf(page)
  const { number = '' } = line ? readLabel(line) : {}
  const isOne = line && !another && (line.cells ?? []).length < 2 && !isStocktake(page)
  if (!other || !isOne || !number || isExchange(page) || other.includes(number)) return undefined
  const { axis1Value: color = '', axis2Value: size = '' } = line.cells?.[0] ?? {}
  // "款号扫错了，是26008": its colour and size were right.
  const isOfNumber = /[款货]号/.test(text) && /^\d+$/.test(other)
  const named = isOfNumber ? other + color + size : other.replace(SAME_SPECS, color + size)
  // In which colour and size, nobody said yet.
  return /^\d+$/.test(named) ? undefined : `${named}，${line.quantity}件，${number}不要了`
}

const TAKEN_BACK =
  '(?:[，,…]+[哦哎啊诶唉]*(?:不对|不是|哦不|不不?|[看说记算报打]?错了|算了|(?<=[哦哎啊诶唉…]))(?=[，,…]|(?<=…)))+[，,…]*'
const CORRECTED = new RegExp(
  `([^，,]*?)(${NUMBER})(块钱?|元)?(一${UNIT})?吧?${TAKEN_BACK}(?:应该|就|是)*([^，,\\d]*?)(${AMOUNT})吧?${END}`,
)

/** "裤子一百，哦不，裤子九十五": only the second price holds. */
function readOtherPrice(text: string, page: Page): string | undefined {
  const [all, ahead = '', first, yuan, each = '', again = '', second] = CORRECTED.exec(text) ?? []
  const isPrice = Boolean(yuan || each) || /[付收给算价共]了?$/.test(ahead)
  const isLarge = !isPurchase(page) && (readNumber(first) ?? 0) >= LEAST_PRICE
  if (!all || isStocktake(page) || !ahead.endsWith(again) || !(isPrice || isLarge)) return undefined
  return text.replace(all, `${ahead}${readNumber(second?.replace(/块钱?|元/, ''))}块${each}`)
}

const DIFFERENCE = new RegExp(
  `^[^，,。\\d的件条个裤裙衣衫包]{0,4}?([补贴退找收])[^，,。\\d按算件条个]{0,3}?${AMOUNT}(?=$|[，,])`,
)
const OTHER_AMOUNT = new RegExp(
  `^(?:[哦哎啊不对算了]+[，,])?(?:[改算]成?|[那就只还是]|给[她他])*[补贴退找收]?(${AMOUNT})(?:好了|算了|就[行好]|得了|吧)*$`,
)
const PRICED_LIST = new RegExp(`^([^，,]*的[^，,]*[按算收])${AMOUNT}[退卖算]?$`)
const WAIVED = /^(?:算了|那?就|都|也|给?[她他]|钱|[，,])*(?:不[收要]|不用?[补给付]|免|抹)了吧?$/
/** "补三十", then "不，二十五好了" or "算了，不收了": no piece costs as little, and none goes. */
export function tellDifference(text: string, page: Page, before = ''): string {
  const [, verb] = isExchange(page) ? (DIFFERENCE.exec(before) ?? []) : []
  // "收十块", "改成五块", and then "不收了"
  const isToldAgain = isExchange(page) && OTHER_AMOUNT.test(before) && /[收补付免]/.test(text)
  if ((isToldAgain || /[补贴收]/.test(verb ?? '')) && WAIVED.test(text)) return '差价免了'
  const [, amount] = OTHER_AMOUNT.exec(text) ?? []
  if (verb && amount) return verb + amount
  // "退的按一百五", then "改成一百四"
  const isPrice = isExchange(page) && amount && !/[补贴退找收]/.test(text)
  const [, priced] = isPrice ? (PRICED_LIST.exec(before) ?? []) : []
  return priced ? priced + amount : text
}

/** "数反了，S六条，M三条", of six and three; nothing where what is told beside it doesn't fit. */
function readReversed(text: string, page: Page, before: string | undefined): string | undefined {
  const rest = REVERSED.exec(text)?.[1]
  if (rest === undefined) return undefined
  const [, ...names] = REVERSED_NAMES.exec(text) ?? []
  const priced = /[件条个]数|数量/.test(text) ? undefined : swapPrices(before)
  const meant =
    priced ??
    swapCounts(names, text, page) ??
    (isStocktake(page) ? swapCounted(names, before) : undefined)
  const clauses = meant?.split('，') ?? []
  const isFitting = rest.split(/[，,。]/).every((told) => {
    const [, name = '', number] = TOLD.exec(told) ?? []
    const isOf = (clause: string) => {
      return clause.includes(name) && readNumber(NUMBERS.exec(clause)?.[1]) === readNumber(number)
    }
    return told === '' || (number !== undefined && clauses.some(isOf))
  })
  return isFitting ? meant : undefined
}

const NUMBERS = new RegExp(`(${NUMBER})(?:块钱?|元|件)?$`)

/** "黄的九十五，杏色的一百" */
function swapPrices(said = ''): string | undefined {
  const [first, second, another] = said.match(PRICED) ?? []
  if (!first || !second || another || said.split(/[，,]/).length !== 2) return undefined
  return said
    .split(/[，,]/)
    .map((clause, at) => clause.replace(PRICED, at === 0 ? second : first))
    .join('，')
}

/** "M五件L两件", as they were counted a moment ago */
function swapCounted(names: readonly string[], said = ''): string | undefined {
  if (!names.every((name) => said.includes(withoutKind(name)))) return undefined
  const [first, second, another] = said.match(COUNTED) ?? []
  if (!first || !second || another) return undefined
  let at = 0
  return said.replace(COUNTED, () => (at++ === 0 ? second : first))
}

const REVERSED_NAMES =
  /^(?:[哦哎啊呀诶]*[，,])?([^，,]{1,6}?)的?[和跟与]([^，,]{1,6}?)(?:的|[数件条个]|[说写记打弄搞录报算填标]*[反颠])/

/** "米色和粉色的数写反了", or the only two colours or sizes that stand there, with a different count each. */
function swapCounts(names: readonly string[], text: string, page: Page): string | undefined {
  const piles = pilesOf(page)
  const named = names.flatMap((name) => findPiles(name, piles, page))
  const [first, second, another] = names.length > 0 ? named : piles
  if (!first || !second || another || first.quantity === second.quantity) return undefined
  if (/[价钱]/.test(text)) return undefined
  // Of two in M and one grey one in L, nobody knows whether their colours, their sizes or their counts were mixed up.
  const isOfOne =
    first.number === second.number && (first.color === second.color || first.size === second.size)
  const isOfCounts = /(?<!码)数/.test(text) || text.match(COUNTED) !== null
  if (!isOfCounts && !isOfOne) return undefined
  const becomes = isStocktake(page) ? '是' : '改成'
  return `${first.called}${becomes}${second.quantity}件，${second.called}${becomes}${first.quantity}件`
}
