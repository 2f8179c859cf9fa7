/** Prices of several lines, changed in one go. */

import type { ScreenAgentPageSnapshot, ScreenAgentToolName } from '@corvane/shared/ai'
import { FIGURE, readNumber } from '../spokenNumbers'
import { type Answer, collectionOf, invoke, lineAt, linesOf } from './answer'

const PRICE_TOOLS: readonly ScreenAgentToolName[] = [
  'changeSalePrices',
  'changeCostPrices',
  'changeDealPrices',
]

const PRICE_WORDS =
  /^(全部|所有商品|都|第(.+?)行|进价)?(?:商品)?(?:的?(?:价格|单价|进价))?(?:都|全部)?/
const DISCOUNT = /^打?([\d.一二两三四五六七八九]+)折$/
/** "便宜二十" needs no unit; "减二十" may be about pieces. */
export const PRICE_DELTA = `(?:(?:便宜|贵|降价|涨价)${FIGURE}|(?:减|降|少|加|涨)${FIGURE}(?=块|元))(?:块钱?|元)?`
const DELTA = new RegExp(`^(?=${PRICE_DELTA}$)(\\D+?)(${FIGURE})(?:块钱?|元)?$`)
const SET = new RegExp(`^(?:改成|改为|定为|卖)(${FIGURE})(?:块钱?|元)$`)

const ALL_OR_LINE = /全部|所有|都|第.+行/
const NEW_PRICE = new RegExp(`^(?:改成|改为|改|是|算)?(${FIGURE})(?:块钱?|元)?$`)

/** "全部便宜五块", "第一行打九折" */
export function changePrices(said: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  const toolName = findPriceTool(page)
  const text = said.replace(/^(?:整单|全单|全场)(?=.*折$)/, '全部')
  const [scope = '', , ordinal] = PRICE_WORDS.exec(text) ?? []
  const change = readPriceChange(text.slice(scope.length)) ?? readNewPrice(text, scope)
  if (!toolName || !scope || !change) return undefined
  const isOfWhich = !ALL_OR_LINE.test(scope) && linesOf(page).length > 1
  if (isOfWhich) return { question: `“${said}”说的是全部，还是哪款商品？` }
  const lineRef = ordinal && lineAt(ordinal, page)
  if (ordinal && !lineRef) return { question: `没有第${ordinal}行` }
  const target = lineRef ? { scope: 'lines', lineRefs: [lineRef] } : { scope: 'all' }
  return invoke(toolName, { ...collectionOf(page, toolName), target, ...change })
}

function findPriceTool({ toolNames }: ScreenAgentPageSnapshot) {
  return PRICE_TOOLS.find((tool) => toolNames.includes(tool))
}

/** "第二行改成八十": without a unit it may be either, where there are prices. */
export function askWhetherPrice(
  value: number,
  page: ScreenAgentPageSnapshot,
): { readonly question: string } | undefined {
  const isPriced =
    findPriceTool(page) || page.operables.some(({ targetRef }) => targetRef.endsWith('/price'))
  return isPriced ? { question: `${value}件，还是${value}元？` } : undefined
}

/** "八折" with several goods in the list. */
export function askOfWhich(text: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  const [line, another] = page.context.productLines ?? []
  if (!line || !DISCOUNT.test(text) || !findPriceTool(page)) return undefined
  return another
    ? { question: `“${text}”说的是全部，还是哪款商品？` }
    : changePrices(`全部${text}`, page)
}

/** "进价都改成三十". Without 都 nobody can tell of which goods, and without 价 whether it is a price. */
function readNewPrice(text: string, scope: string) {
  const said = text.slice(scope.length)
  const isPrice = scope.includes('价') || /[块元]/.test(said)
  const value = readNumber(NEW_PRICE.exec(said)?.[1])
  return isPrice && ALL_OR_LINE.test(scope) && value !== undefined
    ? { operation: 'set', value }
    : undefined
}

export function readPriceChange(text: string) {
  const discount = DISCOUNT.exec(text)?.[1]
  if (discount) {
    const tenths = readDiscount(discount)
    return tenths && { operation: 'percent', value: Math.round(tenths * 10 - 100) }
  }
  const fixed = readNumber(SET.exec(text)?.[1])
  if (fixed !== undefined) return { operation: 'set', value: fixed }
  const [, direction = '', amount] = DELTA.exec(text) ?? []
  const value = readNumber(amount)
  if (value === undefined) return undefined
  return { operation: 'delta', value: /[贵加涨]/.test(direction) ? value : -value }
}

/** 八五折 is 8.5 tenths of the price, as is 85折. */
function readDiscount(text: string): number | undefined {
  const digits = [...text].map((digit) => (digit === '.' ? '' : readNumber(digit))).join('')
  const number = Number(digits)
  return number > 0 ? number / 10 ** (digits.length - 1) : undefined
}
