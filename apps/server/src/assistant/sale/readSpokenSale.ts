/** "王五 T1003 两件，微信": reads what is sold, to whom and how it is paid, without a language model. */

import type { SalesResolveToolInput } from '@corvane/shared/ai'
import { PIECE_PRICE_SCALE } from '@corvane/shared/catalog'
import { safeDivide } from '@corvane/shared/money'
import { askWhetherEach } from '../screenAgent/rules/askedBefore'
import { readFormWords } from '../screenAgent/rules/goods'
import { putInOrder } from '../screenAgent/rules/saidInOrder'
import { isTakenBack, splitWishes } from '../screenAgent/splitWishes'
import { isBuyer, ONE_BUYER, readBuyer, VERB } from '../screenAgent/spokenBuyer'
import { isAnyWord, isGarment, readSpokenGoods, type SpokenGoods } from '../screenAgent/spokenGoods'
import { FIGURE, ON_CREDIT, readNumber } from '../screenAgent/spokenNumbers'

type Line = NonNullable<SalesResolveToolInput['lines']>[number]
type Settlement = NonNullable<SalesResolveToolInput['settlement']>

const ANY_SHOP = { context: {} }
const PAYMENTS = { 微信: 'wechat', 支付宝: 'alipay', 现金: 'cash' } as const

export function readSpokenSale(text: string): SalesResolveToolInput {
  const lines: Omit<Line, 'itemId'>[] = []
  let settlement: Settlement = {}
  let buyer: string | undefined
  const earlier: string[] = []
  for (const wish of splitWishes(readFormWords(text))) {
    if (isTakenBack(wish)) return notUnderstood(wish)
    const detail = readSettlement(wish)
    if (detail) {
      settlement = { ...settlement, ...detail }
      continue
    }
    const { name, rest } = readBuyer(wish)
    // The same name may come twice, a different one may not. The question goes back with no lines,
    // even if goods were already read.
    if (name && buyer && name !== buyer) return { lines: [], followUp: ONE_BUYER }
    buyer ??= name
    const said = rest.replace(VERB, '')
    // Read a second time because a buyer or verb in front can hide the payment: the pattern for it
    // is anchored at both ends of the text.
    const paid = readSettlement(said)
    if (paid) settlement = { ...settlement, ...paid }
    if (paid || said === '') continue
    const goods = readSpokenGoods(putInOrder(said, ANY_SHOP, earlier))
    // A bare name counts as the buyer only before the first line and while no buyer is known;
    // words read with a unit stay goods.
    if (!goods?.unit && isBuyer(said) && lines.length === 0 && !buyer) {
      buyer = said
      continue
    }
    // A sale without it would be short of goods, and nobody might notice.
    if (!goods || (isAnyWord(goods) && !isGarment(said))) return notUnderstood(wish)
    earlier.push(said)
    const { cells, quantity, isEach } = goods
    // One quantity for several cells could be the sum or the number of each, so it is asked unless
    // it was said to be for each.
    if (cells.length > 1 && quantity !== undefined && !isEach) {
      return { followUp: askWhetherEach(quantity) }
    }
    lines.push(...toLines(goods))
  }
  return {
    lines: lines.map((line, index) => ({ ...line, itemId: `l${index + 1}` })),
    ...(buyer && { buyer: { keyword: buyer } }),
    settlement,
  }
}

function notUnderstood(wish: string): SalesResolveToolInput {
  return { lines: [], followUp: `“${wish}”没听懂，请换个说法` }
}

function toLines({
  productCode,
  productName,
  cells,
  quantity,
  unit,
  prices,
}: SpokenGoods): Omit<Line, 'itemId'>[] {
  // Whoever packs the goods: a dozen are twelve.
  const held = unit === '打' ? 12 : 1
  // Price and count change together for a dozen: 2 打 at 120 become 24 pieces at 10, and the amount
  // stays 240.
  const price = prices.price ?? prices.retail
  const line = {
    keyword: productCode ?? productName ?? '',
    unit: unit === '打' ? '件' : unit,
    unitPrice: price && safeDivide(price, held, PIECE_PRICE_SCALE),
  }
  const inPieces = (count: number | undefined) => count && count * held
  if (cells.length === 0) return [{ ...line, quantity: inPieces(quantity) }]
  // A cell's own quantity wins; one without it takes the quantity said for all.
  return cells.map(({ axis1Value, axis2Value, quantity: own = quantity }) => ({
    ...line,
    quantity: inPieces(own),
    color: axis1Value,
    size: axis2Value,
  }))
}

/**
 * The first group is money taken off, the second money received: 优惠20元 fills the first, 实收200 the
 * second. 少 and 减 need 块 or 元 somewhere after them. FIGURE must bring no capturing group of its
 * own, or the second would shift.
 */
const SETTLED = new RegExp(
  `^(?:(?:[总一]共)?(?:优惠|便宜|减免|少收|抹零|抹掉|[少减](?=.*[块元]))(${FIGURE})|(?:实收|收款?|[先已]?付款?)了?(${FIGURE}))(?:块钱?|元)?$`,
)

/**
 * Undefined means that the wish settles nothing, and the caller goes on to read it as buyer or
 * goods. A figure of zero is still an answer, hence the test for undefined.
 */
function readSettlement(wish: string): Settlement | undefined {
  const payment = /^用?(微信|支付宝|现金)(?:支付|收款|付款?|付的)?$/.exec(wish)?.[1]
  if (payment === '微信' || payment === '支付宝' || payment === '现金') {
    return { paymentMethod: PAYMENTS[payment] }
  }
  const remark = /^备注(?:写上?|是|填)?(.+)$/.exec(wish)?.[1]
  if (remark) return { remark }
  if (ON_CREDIT.test(wish)) return { paidAmount: 0 }
  const [, discounted, paid] = SETTLED.exec(wish) ?? []
  const yuan = readNumber(discounted ?? paid)
  if (yuan === undefined) return undefined
  return discounted ? { discount: yuan } : { paidAmount: yuan }
}
