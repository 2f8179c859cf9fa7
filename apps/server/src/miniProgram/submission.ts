/** A customer asks for goods at the prices of the catalogue. */

import { generateId } from '@corvane/shared/catalog'
import { DecimalBoundsError } from '@corvane/shared/money'
import {
  buildCustomerOrderRequestSummary,
  formatWechatMiniBillingLineTexts,
  type PricedOrderLine,
  resolveWechatMiniSubmitLinePricing,
  validateWechatMiniPricedOrder,
  type wechatMiniSubmitOrderBodySchema,
  type wechatMiniSubmitOrderResponseDataSchema,
} from '@corvane/shared/records'
import type { z } from 'zod'
import { countOneMore, type Limit } from '../accounts/attempts'
import { Refusal } from '../accounts/refusal'
import type { Sql } from '../database/database'
import { type Buyer, findShop } from './bindings'
import { type Offer, readOffers } from './catalog'

type Order = z.infer<typeof wechatMiniSubmitOrderBodySchema>

/**
 * Just what storing an order needs of a buyer, so a caller can also name the shop itself.
 */
interface Customer extends Pick<Buyer, 'tenantId' | 'customerId'> {
  /** Otherwise where they bought last. */
  readonly shopId?: string
}

/** Of one customer in a day. More would hide from the shop what others have ordered. */
const SUBMISSIONS: Limit = { of: 'orders of', most: 100, seconds: 86_400 }

/** Sent again because its answer was lost, an order counts once, whatever became of its goods and prices since. */
export async function submitCustomerRequest(
  sql: Sql,
  customer: Customer,
  order: Order,
): Promise<z.infer<typeof wechatMiniSubmitOrderResponseDataSchema> | Refusal> {
  // Looks for the order before anything else. A repeat found here neither counts towards the day's
  // limit nor has its goods and prices checked again.
  const stored = (await findOrder(sql, customer, order)) ?? (await storeOrder(sql, customer, order))
  if (stored instanceof Refusal) return stored
  // Holds for a stored order however it was come by: the same id with other goods or quantities is
  // refused. A different remark is not noticed, and the first one stays.
  if (goodsOf(stored.items) !== goodsOf(order.items)) return refuseOther()
  // Summed from the stored lines, not from what was sent, so a repeat gets the same totals as the
  // first time.
  const { totalQuantity, totalAmount } = buildCustomerOrderRequestSummary(stored.items)
  const message = '订单已提交，请等待店家确认'
  return { requestId: stored.id, status: 'submitted', totalQuantity, totalAmount, message }
}

interface StoredOrder {
  readonly id: string
  readonly items: readonly PricedOrderLine[]
}

/**
 * The shop is not part of the search: a repeat is found even if the customer's last shop has
 * changed in between.
 */
async function findOrder(
  sql: Sql,
  { tenantId, customerId }: Customer,
  { clientRequestId }: Order,
): Promise<StoredOrder | undefined> {
  const [stored] = await sql.query<StoredOrder>(
    `select id, items from customer_order_request
     where tenant_id = $1 and customer_id = $2 and client_request_id = $3`,
    [tenantId, customerId, clientRequestId],
  )
  return stored
}

/** What was sent with the same id is another order, or another customer's. */
function refuseOther(): Refusal {
  return new Refusal(409, 'ALREADY_EXISTS', { message: '订单已提交过，再次下单请先刷新' })
}

/**
 * Sorted, so the order of lines does not matter: 2 of b and 1 of a give `a 1,b 2` either way
 * round. Prices are left out, as they may differ without the order being another.
 */
function goodsOf(lines: Order['items'] | readonly PricedOrderLine[]): string {
  return lines
    .map(({ skuBusinessId, quantity }) => `${skuBusinessId} ${quantity}`)
    .sort()
    .join()
}

async function storeOrder(
  sql: Sql,
  customer: Customer,
  order: Order,
): Promise<StoredOrder | Refusal> {
  const { clientRequestId, items, remark } = order
  const { tenantId, customerId } = customer
  const shopId = customer.shopId ?? (await findShop(sql, customer)).shopId
  // Counted before the goods are looked up, so an order refused for its goods uses up one of the
  // day's tries. A count of 100 passes, 101 does not.
  if ((await countOneMore(sql, SUBMISSIONS, customerId)) > SUBMISSIONS.most) {
    return new Refusal(429, 'AUTH_USER_LOCKED', { message: '今天下单次数过多，请明天再试' })
  }
  const skuIds = items.map(({ skuBusinessId }) => skuBusinessId)
  const offers = await readOffers(sql, customer, 'business_id', skuIds)
  // One line without an offer refuses the whole order; it is never stored in part.
  if (offers.length < items.length) {
    return new Refusal(409, 'NOT_FOUND', { message: '有商品已下架，请刷新后重新下单' })
  }
  const lines = priceLines(offers, items)
  if (lines instanceof Refusal) return lines
  // The conflict is judged by tenant and request id, whereas `findOrder` also asks for the
  // customer. A twin of this order is therefore found below and returned, while an id that another
  // customer of the tenant has used inserts nothing, finds nothing and ends in `refuseOther`.
  await sql.query(
    `insert into customer_order_request
       (id, tenant_id, shop_id, customer_id, client_request_id, remark, items)
     values ($1, $2, $3, $4, $5, $6, $7::jsonb)
     on conflict (tenant_id, client_request_id) do nothing`,
    [
      generateId(),
      tenantId,
      shopId,
      customerId,
      clientRequestId,
      remark ?? null,
      JSON.stringify(lines),
    ],
  )
  // Another that came at the same moment may have been quicker.
  return (await findOrder(sql, customer, order)) ?? refuseOther()
}

/**
 * Gives the priced lines in the sequence of the offers, which is why the asked quantities are
 * looked up by SKU.
 */
function priceLines(offers: readonly Offer[], items: Order['items']) {
  const asked = new Map(items.map((item) => [item.skuBusinessId, item]))
  try {
    const lines = offers.map((offer) => {
      // The offers were fetched by these very SKUs; the defaults satisfy the type of `get`.
      const { quantity = 0, isPackPrice } = asked.get(offer.skuBusinessId) ?? {}
      return priceLine(offer, quantity, isPackPrice)
    })
    validateWechatMiniPricedOrder(lines)
    return lines
  } catch (error) {
    // Amounts beyond the bounds are the customer's to change and become a refusal. Whatever else
    // is thrown goes on up.
    if (!(error instanceof DecimalBoundsError)) throw error
    return new Refusal(400, 'VALIDATION_ERROR', { message: '订单金额过大，请分开下单' })
  }
}

/**
 * The price comes from the offer. Of the customer's input only the quantity and the pack flag take
 * part, and the flag is passed beside the catalogue's own.
 */
function priceLine(offer: Offer, quantity: number, clientIsPackPrice: boolean | undefined) {
  // The offer's price and pack fields are taken out of `goods`, so those in the line come from
  // `pricing` alone.
  const { isPackPrice, unitPrice, displayUnitPrice, packRatio, packUnitName, ...goods } = offer
  const pricing = resolveWechatMiniSubmitLinePricing({
    catalogRetailPrice: unitPrice,
    baseQuantity: quantity,
    clientIsPackPrice,
    catalogIsPackPrice: isPackPrice,
    packRatio,
    packUnitName,
  })
  const line = { ...goods, quantity, ...pricing }
  // The texts are made from the priced line, so this has to follow the merge.
  const { quantityText, unitPriceText } = formatWechatMiniBillingLineTexts(line)
  return { ...line, quantityText, unitPriceText }
}
