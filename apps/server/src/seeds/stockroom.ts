/** Behind the counter: suppliers deliver, goods go to the other shop, and now and then somebody counts. */

import { PAYMENT_METHODS } from '@corvane/shared/ledger'
import { type Goods, type Line, piecesIn, totalOf } from '../documents/lines'
import type { Row } from '../documents/rows'
import { checkStock, openStock, transfer } from '../documents/stockDocuments'
import type { Business, Product, Shop } from './business'
import type { Partner } from './money'
import { purchase, sendBack } from './purchases'

export interface Stockroom {
  /** What the shops have when they begin to keep books. */
  open(at: number): void
  /** New styles, and more of what has run out. */
  receive(supplier: Partner, arrivals: readonly Product[], at: number): void
  returnFaulty(supplier: Partner, at: number): void
  refillBranch(at: number): void
  count(shop: Shop, at: number): void
  /** Purchases that aren't fully paid, the oldest first. */
  readonly unpaid: Map<Partner, readonly Row<'purchase_orders'>[]>
}

export function openStockroom(business: Business): Stockroom {
  const { random, main, branch, products, record, stockOf, entry } = business
  // The one map that receive fills and the caller reads, so later purchases show up in it.
  const unpaid = new Map<Partner, readonly Row<'purchase_orders'>[]>()

  // A function and not a list, since receive adds to products.
  const allGoods = () => products.flatMap(({ goods }) => goods)
  // Suppliers are compared as objects, not by id, so a copy of a partner would match nothing.
  const goodsOf = (supplier: Partner) =>
    products.filter((product) => product.supplier === supplier).flatMap(({ goods }) => goods)

  function open(at: number): void {
    for (const [shop, most] of [
      [main, 5],
      [branch, 3],
    ] as const) {
      // Goods that draw 0 get no movement and begin sold out there.
      const stock = allGoods()
        .map((goods) => packs(goods, random.between(0, most)))
        .filter(({ quantity }) => quantity > 0)
      const writer = { shopId: shop.id, userId: random.pick(shop.staff), at }
      record({ stock_movements: openStock(writer, stock) })
    }
  }

  function receive(supplier: Partner, arrivals: readonly Product[], at: number): void {
    // Has to come before the push: the arrivals have no stock yet and would otherwise count as
    // sold out and could be ordered twice.
    const soldOut = goodsOf(supplier).filter((goods) => stockOf(main, goods) === 0)
    products.push(...arrivals)
    const lines = [
      ...arrivals.flatMap(({ goods }) => goods).map((goods) => packs(goods, random.between(3, 6))),
      ...random.pickSome(soldOut, 25).map((goods) => packs(goods, random.between(3, 5))),
    ]
    if (lines.length === 0) return
    const total = totalOf(lines)
    // Nothing, half or all is paid: of 501 the half is 250, rounded down.
    const paid = {
      amount: random.pick([0, Math.floor(total / 2), total]),
      method: PAYMENT_METHODS.WECHAT,
    }
    const { order, rows } = purchase({ ...entry('PO', main, at), partner: supplier, lines, paid })
    record(rows)
    // Added at the end to keep the oldest first; a purchase paid in full stays out.
    if (paid.amount < total) unpaid.set(supplier, [...(unpaid.get(supplier) ?? []), order])
  }

  function returnFaulty(supplier: Partner, at: number): void {
    // A whole pack must be there, because one pack of each goes back and the stock mustn't fall
    // below zero.
    const inStock = goodsOf(supplier).filter((goods) => stockOf(main, goods) >= piecesIn(goods))
    const lines = random.pickSome(inStock, 4).map((goods) => packs(goods, 1))
    if (lines.length === 0) return
    const reason = random.pick(['开线', '色差', '污渍'])
    record(sendBack({ ...entry('PR', main, at), partner: supplier, lines, reason }))
  }

  function refillBranch(at: number): void {
    // Three packs must be in the main shop and two go, so at least one stays: with packs of 10
    // that is 30, 20 and 10.
    const wanted = allGoods().filter(
      (goods) => stockOf(branch, goods) === 0 && stockOf(main, goods) >= 3 * piecesIn(goods),
    )
    const lines = random.pickSome(wanted, 25).map((goods) => packs(goods, 2))
    if (lines.length === 0) return
    record(transfer({ ...entry('TRF', main, at), targetShopId: branch.id, lines }))
  }

  /** One piece in ten places is missing, or turns up. */
  function count(shop: Shop, at: number): void {
    const counts = random.pickSome(allGoods(), 40).map((goods) => {
      const booked = stockOf(shop, goods)
      // An error comes in one of ten, and two of three errors are a missing piece. The floor at 0
      // keeps an empty place from being counted as -1.
      const error = random.happens(0.1) ? random.pick([-1, -1, 1]) : 0
      return { goods, booked, counted: Math.max(0, booked + error) }
    })
    record(checkStock({ ...entry('IC', shop, at), counts }))
  }

  return { open, receive, returnFaulty, refillBranch, count, unpaid }
}

/**
 * Counts in packs but gives pieces: 3 packs of 10 make a quantity of 30.
 */
function packs(goods: Goods, count: number): Line {
  return { goods, quantity: count * piecesIn(goods), unitPrice: goods.cost }
}
