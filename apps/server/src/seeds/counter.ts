/** A day at the counter: customers buy, and some bring back what doesn't fit. */

import { PAYMENT_METHODS } from '@corvane/shared/ledger'
import { applyDiscount, safeSubtract } from '@corvane/shared/money'
import { type Goods, type Line, piecesIn, totalOf } from '../documents/lines'
import type { Row } from '../documents/rows'
import type { Business, Shop } from './business'
import type { Customer } from './partners'
import { exchange, sell, type WrittenSale } from './sales'

export interface Counter {
  serve(shop: Shop, at: number): void
  /** Nothing happens while nobody has anything to bring back. */
  takeBack(shop: Shop, at: number): void
  /** Sales that aren't fully paid, the oldest first. */
  readonly unpaid: Map<Customer, readonly Row<'sales_orders'>[]>
}

interface Bargain {
  readonly sale: WrittenSale
  readonly customer: Customer
  readonly lines: readonly Line[]
}

const { WECHAT, ALIPAY, CASH } = PAYMENT_METHODS
/**
 * WeChat stands three times, so a pick that treats all five places alike chooses it three times in
 * five.
 */
const METHODS = [WECHAT, WECHAT, WECHAT, ALIPAY, CASH]

export function openCounter(business: Business): Counter {
  const { random, main, walkIn, customers, record, stockOf, entry } = business
  const unpaid = new Map<Customer, readonly Row<'sales_orders'>[]>()
  // Sales that may still be brought back, for each shop, the oldest first. Only sales paid in full
  // and without a discount get in, so one line can be exchanged at its unit price with no share of
  // a discount to work out.
  const returnable = new Map<Shop, Bargain[]>()
  const resellers = customers.filter(({ isReseller }) => isReseller)
  const regulars = customers.filter(({ isReseller }) => !isReseller)

  function serve(shop: Shop, at: number): void {
    const customer = greet(shop)
    const lines = customer.isReseller ? fillBag(shop) : chooseClothes(shop)
    // Leaves before entry and sell are called, so an empty basket writes no rows.
    if (lines.length === 0) return
    const total = totalOf(lines)
    // Nobody looks for change at the end of a large bill.
    const isRounded = total > 100 && random.happens(0.3)
    // Rounds down to a whole ten: a total of 287 becomes 280 and the discount 7. A total of 250
    // stays as it is, and its discount of 0 still lets the sale be brought back.
    const due = isRounded ? Math.floor(total / 10) * 10 : total
    const discount = safeSubtract(total, due)
    // Only a reseller may leave something open: nothing, half or all of the sum is paid. For 285
    // the half is 142, since the fraction is cut off. All others pay what is due, so they never
    // enter the unpaid map.
    const amount = customer.isReseller ? random.pick([0, Math.floor(due / 2), due]) : due
    const paid = { amount, method: random.pick(METHODS) }
    const sale = sell({ ...entry('SO', shop, at), partner: customer, lines, discount, paid })
    record(sale.rows)
    // The new order goes to the end of a fresh list. As serve is called in order of time, this
    // keeps the oldest first, which settling relies on.
    if (amount < due) unpaid.set(customer, [...(unpaid.get(customer) ?? []), sale.order])
    else if (discount === 0) remember(shop, { sale, customer, lines })
  }

  function greet(shop: Shop): Customer {
    // Resellers buy at the main shop only, so the branch never leaves a sale unpaid.
    if (shop === main && random.happens(0.1)) return random.pick(resellers)
    return random.happens(0.4) ? random.pick(regulars) : walkIn
  }

  /** One to three things, each a single piece or pack. */
  function chooseClothes(shop: Shop): readonly Line[] {
    const chosen = Array.from({ length: random.between(1, 3) }, () => findGoods(shop))
    const lines = chosen.flatMap((goods) => goods ?? [])
    // Two picks can land on the same goods object. The set keeps one of them, because findGoods
    // checked the stock for a single piece or pack, not for two.
    return [...new Set(lines)].map(lineOf)
  }

  /** All sizes of a few styles. */
  function fillBag(shop: Shop): readonly Line[] {
    return random
      .pickSome(business.products, random.between(2, 5))
      .flatMap(({ goods }) => {
        // The colour of the first goods stands for the style; its other colours stay out of the
        // bag.
        const [first] = goods
        return goods.filter(({ colorName }) => colorName === first?.colorName)
      })
      .filter((goods) => stockOf(shop, goods) >= piecesIn(goods))
      .map((goods) => ({ ...lineOf(goods), unitPrice: applyDiscount(goods.price, 0.75) }))
  }

  /** The first products on the list are the favourites. */
  function findGoods(shop: Shop): Goods | undefined {
    for (let tries = 0; tries < 10; tries += 1) {
      // Squaring pulls the draw towards the front of the list: with 300 products, 0.5 leads to
      // place 75 instead of 150.
      const favourite = Math.floor(random.next() ** 2 * business.products.length)
      const inStock = business.products[favourite]?.goods.filter(
        (goods) => stockOf(shop, goods) >= piecesIn(goods),
      )
      if (inStock && inStock.length > 0) return random.pick(inStock)
    }
    // After ten products without stock the customer gives up, and chooseClothes drops the gap from
    // the basket.
    return undefined
  }

  function remember(shop: Shop, bargain: Bargain): void {
    // Keeps the last 40 and adds the new one, so a shop remembers at most 41 sales.
    returnable.set(shop, [...(returnable.get(shop) ?? []).slice(-40), bargain])
  }

  function takeBack(shop: Shop, at: number): void {
    // Shift takes the oldest sale out of the list for good, so no sale is brought back twice.
    const bargain = returnable.get(shop)?.shift()
    // Only the first line comes back. It is paired with the first detail row of the sale, so both
    // lists have to be in the same order.
    const [line] = bargain?.lines ?? []
    const [detail] = bargain?.sale.details ?? []
    if (!bargain || !line || !detail) return
    // Without another size in stock nothing is handed out, and the exchange is a plain return.
    // Otherwise the new size keeps the quantity and unit price of the old line.
    const instead = findOtherSize(shop, line)
    const rows = exchange({
      ...entry('EX', shop, at),
      partner: bargain.customer,
      original: { order: bargain.sale.order, detail },
      returned: line,
      handedOut: instead ? [{ ...line, goods: instead }] : [],
      method: random.pick(METHODS),
    })
    record(rows)
  }

  function findOtherSize(shop: Shop, { goods: worn, quantity }: Line): Goods | undefined {
    // Looks for the very same object, not for equal fields, so a line has to carry the goods
    // object from the product list and not a copy.
    const product = business.products.find(({ goods }) => goods.includes(worn))
    return product?.goods.find(
      (goods) =>
        goods !== worn && goods.colorName === worn.colorName && stockOf(shop, goods) >= quantity,
    )
  }

  return { serve, takeBack, unpaid }
}

function lineOf(goods: Goods): Line {
  return { goods, quantity: piecesIn(goods), unitPrice: goods.price }
}
