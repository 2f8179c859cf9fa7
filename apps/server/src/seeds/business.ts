/** The demo business as it trades: its people and goods, its books and what is on the shelves. */

import { formatBusinessCalendarDay } from '@corvane/shared/catalog'
import type { Entry, Goods } from '../documents/lines'
import type { Rows } from '../documents/rows'
import type { Books } from './books'
import type { Partner } from './money'
import type { Customer } from './partners'
import type { Random } from './random'

export interface Shop {
  readonly id: string
  /** Who stands behind the counter. */
  readonly staff: readonly string[]
}

export interface Product {
  readonly goods: readonly Goods[]
  readonly supplier: Partner
}

/**
 * Everyone the business deals with; it is settled before the first document is written.
 */
export interface People {
  readonly main: Shop
  readonly branch: Shop
  readonly walkIn: Customer
  readonly customers: readonly Customer[]
  readonly suppliers: readonly Partner[]
}

export interface Business extends People {
  readonly random: Random
  /** Grows with every delivery. */
  readonly products: Product[]
  record(rows: Rows): void
  stockOf(shop: Shop, goods: Goods): number
  /** A new document's number, beside who writes it. */
  entry(prefix: string, shop: Shop, at: number): Entry
}

/**
 * Keeps the stock and the numbering in memory beside the books. Whatever changes stock has to go
 * through record, or stockOf won't know of it.
 */
export function openBusiness(people: People, random: Random, books: Books): Business {
  const stock = new Map<string, number>()
  let documents = 0
  return {
    ...people,
    random,
    products: [],
    record(rows) {
      books.write(rows)
      // Quantities are added with their sign: 10 in and then -3 leaves 7. Each movement must be
      // recorded once, since a second time would count again, although the books just replace the
      // row.
      for (const { shopId, skuBusinessId, quantity } of rows.stock_movements ?? []) {
        const place = shopId + skuBusinessId
        stock.set(place, (stock.get(place) ?? 0) + quantity)
      }
    },
    // Goods that never moved in a shop count as none.
    stockOf: (shop, { skuBusinessId }) => stock.get(shop.id + skuBusinessId) ?? 0,
    entry(prefix, shop, at) {
      // One count serves all prefixes and shops, so no two documents share a number. The seventh,
      // on 2024-03-05, ends in -240305-000007.
      documents += 1
      const day = formatBusinessCalendarDay(at).slice(2).replaceAll('-', '')
      const billNo = `${prefix}-${day}-${String(documents).padStart(6, '0')}`
      return { billNo, shopId: shop.id, userId: random.pick(shop.staff), at }
    },
  }
}
