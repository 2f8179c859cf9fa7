/** "王五 T1003 两件，微信": reads what is sold, to whom and how it is paid, without a language model. */

import type { SalesResolveToolInput } from '@corvane/shared/ai'
import { putInOrder } from '../screenAgent/rules/saidInOrder'
import { splitWishes } from '../screenAgent/splitWishes'
import { readSpokenGoods, type SpokenGoods } from '../screenAgent/spokenGoods'
import { NUMBER, readNumber, UNIT } from '../screenAgent/spokenNumbers'

type Line = NonNullable<SalesResolveToolInput['lines']>[number]
type Settlement = NonNullable<SalesResolveToolInput['settlement']>

const ANY_SHOP = { context: {} }
const PAYMENTS = { 微信: 'wechat', 支付宝: 'alipay', 现金: 'cash' } as const

export function readSpokenSale(text: string): SalesResolveToolInput {
  const lines: Omit<Line, 'itemId'>[] = []
  let settlement: Settlement = {}
  let buyer: string | undefined
  const earlier: string[] = []
  for (const wish of splitWishes(text)) {
    const detail = readSettlement(wish)
    if (detail) {
      settlement = { ...settlement, ...detail }
      continue
    }
    const { name, rest } = readBuyer(wish)
    buyer ??= name
    const said = rest.replace(VERB, '')
    if (said === '') continue
    const goods = readSpokenGoods(putInOrder(said, ANY_SHOP, earlier))
    // A sale without it would be short of goods, and nobody might notice.
    if (!goods) return { lines: [], followUp: `“${wish}”没听懂，请换个说法` }
    earlier.push(said)
    const { cells, quantity, isEach } = goods
    if (cells.length > 1 && quantity !== undefined && !isEach) {
      return { followUp: `每个规格${quantity}件，还是合计${quantity}件？` }
    }
    lines.push(...toLines(goods))
  }
  return {
    lines: lines.map((line, index) => ({ ...line, itemId: `l${index + 1}` })),
    ...(buyer && { buyer: { keyword: buyer } }),
    settlement,
  }
}

function toLines({
  productCode,
  productName,
  cells,
  quantity,
  unit,
  prices,
}: SpokenGoods): Omit<Line, 'itemId'>[] {
  const line = {
    keyword: productCode ?? productName ?? '',
    quantity,
    unit,
    unitPrice: prices.price ?? prices.retail,
  }
  if (cells.length === 0) return [line]
  return cells.map(({ axis1Value, axis2Value, quantity: own = quantity }) => ({
    ...line,
    quantity: own,
    color: axis1Value,
    size: axis2Value,
  }))
}

const TO_WHOM = /^(?:客户|顾客|卖给|给)是?\s*/
const VERB = /^(?:开单|再?加|再?来|添加|要|拿|卖)/
const COUNT = `${NUMBER}${UNIT}`
const AHEAD_OF_ITEM_NUMBER = new RegExp(
  `^([\\u4e00-\\u9fff]{2,}?)[要来拿买]?\\s*(?=(?:${COUNT})?[a-z]{0,4}-?\\d{3})(.*)$`,
  'i',
)
const IS_COUNT = new RegExp(`^${COUNT}$`)

/** A name stands before the goods: "客户王五", "给王五 百褶裙", "王五T1003". */
function readBuyer(wish: string): { readonly name?: string | undefined; readonly rest: string } {
  const said = wish.replace(TO_WHOM, '')
  const [, name = '', goods = ''] = AHEAD_OF_ITEM_NUMBER.exec(said) ?? []
  if (isName(name)) return { name, rest: goods }
  const [first = '', ...others] = said.split(/\s+/)
  const rest = others.join(' ')
  if (said !== wish) return { name: first, rest }
  return isName(first) && isName(readSpokenGoods(rest)?.productName)
    ? { name: first, rest }
    : { rest: wish }
}

/** Neither "再来" nor "两件" nor "红色". */
function isName(word = ''): boolean {
  return (
    /^[\u4e00-\u9fff]{2,}$/.test(word) &&
    !VERB.test(word) &&
    !IS_COUNT.test(word) &&
    !word.endsWith('色')
  )
}

function readSettlement(wish: string): Settlement | undefined {
  const payment = /^(微信|支付宝|现金)(?:支付|收款|付款?|付的)?$/.exec(wish)?.[1]
  if (payment === '微信' || payment === '支付宝' || payment === '现金') {
    return { paymentMethod: PAYMENTS[payment] }
  }
  const remark = /^备注(?:写上?|是|填)?(.+)$/.exec(wish)?.[1]
  if (remark) return { remark }
  const [, kind, amount] = /^(优惠|实收|收)(.+?)(?:块钱?|元)?$/.exec(wish) ?? []
  const yuan = readNumber(amount)
  if (yuan === undefined) return undefined
  return kind === '优惠' ? { discount: yuan } : { paidAmount: yuan }
}
