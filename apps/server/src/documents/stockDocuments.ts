/** Stocktakes, transfers between shops and the stock that a new product begins with. */

import { REFERENCE_TYPES } from '@corvane/shared/ledger'
import { lineAmount, safeAdd } from '@corvane/shared/money'
import {
  costOf,
  type Entry,
  type Goods,
  headerOf,
  type Line,
  lineOf,
  moveStock,
  piecesOf,
} from './lines'
import type { Row, Rows } from './rows'

type Pieces = Pick<Line, 'goods' | 'quantity'>

/** The opening stock of a product is recorded under the product itself. */
export function openStock(
  entry: Omit<Entry, 'billNo'>,
  stock: readonly Pieces[],
): readonly Row<'stock_movements'>[] {
  // All SKUs of a product get the same reference, as the product's id stands in for the document
  // number. The movement is priced at what customers pay and costed at what the shop pays.
  return stock.map(({ goods, quantity }) =>
    moveStock({ ...entry, billNo: goods.productBusinessId }, 'init', 'product_init', {
      goods,
      quantity,
      unitPrice: goods.price,
      cost: costOf({ goods, quantity }),
    }),
  )
}

export interface Count {
  readonly goods: Goods
  /**
   * Pieces that the books expect; `counted` is what was found on the shelf.
   */
  readonly booked: number
  readonly counted: number
}

/** Only what differs from the books moves the stock. */
export function checkStock(check: Entry & { readonly counts: readonly Count[] }): Rows {
  const { counts, at } = check
  // The header comes first because each detail needs its id. Its differences are net: with 10
  // booked and 7 counted, and 4 booked and 6 counted, `diffQuantity` is -3 + 2 = -1. `diffAmount`
  // values the same differences at cost, so gains and losses offset each other there as well.
  const header = {
    ...headerOf(check),
    checkDate: at,
    status: 'confirmed',
    totalQuantity: safeAdd(...counts.map(({ counted }) => counted)),
    diffQuantity: safeAdd(...counts.map(({ booked, counted }) => counted - booked)),
    diffAmount: safeAdd(
      ...counts.map(({ goods, booked, counted }) => lineAmount(goods.cost, counted - booked)),
    ),
  }
  return {
    inventory_checks: [header],
    inventory_check_details: counts.map(({ goods, booked, counted }, place) => ({
      ...lineOf(check, goods, place),
      checkId: header.id,
      bookQuantity: booked,
      actualQuantity: counted,
      costPrice: goods.cost,
    })),
    stock_movements: counts
      .filter(({ booked, counted }) => counted !== booked)
      .map(({ goods, booked, counted }) => {
        // The quantity stays positive and the type carries the direction: 10 booked and 7 counted
        // become a `check_loss` of 3.
        const quantity = Math.abs(counted - booked)
        const type = counted > booked ? 'check_gain' : 'check_loss'
        const cost = costOf({ goods, quantity })
        return moveStock(check, type, REFERENCE_TYPES.CHECK, { goods, quantity, cost })
      }),
  }
}

export interface Transfer extends Entry {
  /**
   * The shop that receives the goods. The entry's own `shopId` is the one that sends them.
   */
  readonly targetShopId: string
  readonly lines: readonly Pieces[]
}

export function transfer(deal: Transfer): Rows {
  const { shopId, targetShopId, lines, at } = deal
  const header = {
    ...headerOf(deal),
    billDate: at,
    sourceShopId: shopId,
    targetShopId,
    status: 'confirmed',
    totalQuantity: piecesOf(lines),
    totalLines: lines.length,
  }
  // The same document, user and time seen from the receiving shop, so that the incoming movement
  // lands in its stock.
  const target = { ...deal, shopId: targetShopId }
  return {
    inventory_transfers: [header],
    inventory_transfer_details: lines.map((line, place) => ({
      ...lineOf(deal, line.goods, place),
      transferId: header.id,
      quantity: line.quantity,
      ...costOf(line),
    })),
    stock_movements: lines.flatMap((line) => {
      // The cost is worked out once for both movements, so the goods arrive at the cost at which
      // they left.
      const moved = { ...line, cost: costOf(line) }
      // Each line moves stock twice, so two lines make four movements. `TRANSFER` may stand
      // further down, as it is only read when a transfer is made, after the module has loaded.
      return [
        moveStock(deal, 'transfer_out', TRANSFER, moved),
        moveStock(target, 'transfer_in', TRANSFER, moved),
      ]
    }),
  }
}

/** Movements of a transfer are stored under this name. */
const TRANSFER = 'inventory_transfer'
