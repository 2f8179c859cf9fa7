/** What customers bought, exchanged and paid: their documents in force, the newest first. */

import { DAY_MS, startOfBusinessDay } from '@corvane/shared/catalog'
import {
  businessDocumentStateSql,
  moneyInForceSql,
  REFERENCE_TYPES,
  sumBy,
} from '@corvane/shared/ledger'
import {
  CUSTOMER_DOCUMENT_LIST_THUMBNAIL_LIMIT,
  CUSTOMER_DOCUMENT_TYPE_TO_TABLE,
  customerDocumentTypeSchema,
  type customerMeDocumentListItemSchema,
  type customerMeDocumentsDataSchema,
  EMPTY_WECHAT_MINI_PRODUCT_IMAGE_FIELDS,
  groupBy,
  type WechatMiniProductImageFields,
} from '@corvane/shared/records'
import type { z } from 'zod'
import type { Sql } from '../database/database'
import type { AddressPicture } from '../media/describeAsset'
import type { Buyer } from './bindings'
import { readPictures } from './pictures'

type Item = z.infer<typeof customerMeDocumentListItemSchema>

export interface Period {
  readonly startDate?: string | undefined
  readonly endDate?: string | undefined
}

interface Filter extends Period {
  readonly type?: Item['documentType'] | undefined
  readonly page: number
  readonly limit: number
}

/**
 * A row as the query returns it. The date is still in milliseconds, and quantity and shopName may
 * be null; listDocuments turns the one into ISO text and leaves the others out where they're
 * empty.
 */
interface Written extends Pick<Item, 'documentType' | 'tenantId' | 'tenantName' | 'billNo'> {
  readonly billDate: number
  readonly amount: number
  readonly quantity: number | null
  readonly shopName: string | null
}

/** Of one business, or of several together. */
export async function listDocuments(
  sql: Sql,
  buyers: readonly Buyer[],
  { type, page, limit, ...period }: Filter,
  addressOf: AddressPicture,
): Promise<z.infer<typeof customerMeDocumentsDataSchema>> {
  // Each type adds one select to the union, and they all read the same three parameters, so these
  // stay the same for one type or for several.
  const types = type ? [type] : customerDocumentTypeSchema.options
  // Reads the whole period and not just a page, because the total, the count of merchants and the
  // amount below are taken over all of it. Documents of one moment are ordered by bill number.
  const documents = await sql.query<Written>(
    `${types.map(documentsSql).join(' union all ')} order by "billDate" desc, "billNo" desc`,
    [JSON.stringify(buyers), ...boundsOf(period)],
  )
  // Pages count from 1: page 2 with a limit of 10 takes the rows 10 to 19. A page past the end is
  // empty, while the totals stay the same.
  const shown = documents.slice((page - 1) * limit, page * limit)
  const thumbnailsOf = new Map<string, Thumbnails>()
  // Two businesses can both have an SO-1, so pictures are looked up business by business and kept
  // under the tenantId. Only the documents of this page need them.
  for (const [tenantId, own] of groupBy(shown, (document) => document.tenantId)) {
    thumbnailsOf.set(tenantId, await readThumbnails(sql, tenantId, own, addressOf))
  }
  // Spreading null or 0 adds nothing, so an empty quantity or shop name is left out instead of
  // being sent as null.
  const list = shown.map(({ billDate, quantity, shopName, ...document }) => {
    // The first thumbnail also lends its fields to the document itself; a document with no
    // thumbnails gets the empty image fields.
    const thumbnails = thumbnailsOf.get(document.tenantId)?.(document.billNo) ?? []
    return {
      ...document,
      billDate: new Date(billDate).toISOString(),
      ...(quantity && { quantity }),
      ...(shopName && { shopName }),
      thumbnails: [...thumbnails],
      ...(thumbnails[0] ?? EMPTY_WECHAT_MINI_PRODUCT_IMAGE_FIELDS),
    }
  })
  const total = documents.length
  const merchantCount = new Set(documents.map(({ tenantId }) => tenantId)).size
  // What was paid for goods isn't added to them.
  const counted = documents.filter(({ documentType }) => type || documentType !== 'receipt')
  // Sales of 200, 80 and 7 with receipts of 80 and 50 make 287 over five documents. If only
  // receipts are asked for, they are what is added up.
  const totalAmount = sumBy(counted, ({ amount }) => amount)
  return { list, total, summary: { merchantCount, documentCount: total, totalAmount } }
}

/** In milliseconds, the second one no longer included. A day that no calendar has is no bound. */
export function boundsOf({ startDate, endDate }: Period): readonly [number, number] {
  // An invalid date has NaN as its time, and NaN plus a day is still NaN, so the fallbacks after
  // || take over. Adding the day takes in the whole of endDate.
  const startOf = (day = '') => startOfBusinessDay(day).getTime()
  return [startOf(startDate) || 0, startOf(endDate) + DAY_MS || Number.MAX_SAFE_INTEGER]
}

/**
 * Of a receipt `h`. Money left in advance is no part of what the shop's statement tells of debts. What undid a receipt is
 * its customer's, too: to look for it among those of the whole shop takes five times as long.
 */
export const RECEIPT_IN_FORCE = `not h.is_deleted and h.reference_type <> '${REFERENCE_TYPES.DEPOSIT}'
  and ${moneyInForceSql('receipts', 'h', (tenant) => {
    const customer = tenant.replace('tenant_id', 'customer_id')
    return `${tenant} = h.tenant_id and ${customer} = h.customer_id`
  })}`

/** Of a sale or exchange `h`. */
export const SALE_IN_FORCE = `h.is_latest and not h.is_deleted and ${businessDocumentStateSql('h')}`

/**
 * Date, amount, quantity and condition, in the order in which documentsSql takes them apart. The
 * cast gives an empty quantity a number type, which the union needs to match it with
 * total_quantity.
 */
const SOURCES = {
  sales_order: ['h.bill_date', 'h.final_amount', 'h.total_quantity', SALE_IN_FORCE],
  sales_exchange: ['h.bill_date', 'h.net_amount', 'null::float8', SALE_IN_FORCE],
  receipt: ['h.receipt_date', 'h.amount', 'null::float8', RECEIPT_IN_FORCE],
} as const

/**
 * The buyers come as one JSON parameter, however many there are. Tenant and customer are matched
 * as a pair, so a customer's id counts only in the business it came with. The left join keeps
 * documents whose shop isn't found.
 */
function documentsSql(type: Item['documentType']): string {
  const [date, amount, quantity, inForce] = SOURCES[type]
  return `select '${type}' as "documentType", buyer."tenantId", buyer."tenantName", h.bill_no as "billNo",
      ${date} as "billDate", ${amount} as amount, ${quantity} as quantity, shop.name as "shopName"
    from json_to_recordset($1::json) buyer ("tenantId" text, "tenantName" text, "customerId" text)
    join ${CUSTOMER_DOCUMENT_TYPE_TO_TABLE[type]} h on h.tenant_id = buyer."tenantId"
      and h.customer_id = buyer."customerId"
    left join shops shop on shop.tenant_id = h.tenant_id and shop.id = h.shop_id
    where ${date} >= $2 and ${date} < $3 and ${inForce}`
}

/**
 * An exchange has lines in two tables, what went out and what came back, and both can give
 * thumbnails.
 */
const LINE_TABLES = [
  'sales_order_details',
  'sales_exchange_out_details',
  'sales_exchange_return_details',
]

/** By bill number, in the order of the lines. */
type Thumbnails = (billNo: string) => readonly WechatMiniProductImageFields[]

/**
 * One query finds the goods of all the bills and one call their pictures; the function it returns
 * then only picks out those of a single bill.
 */
async function readThumbnails(
  sql: Sql,
  tenantId: string,
  documents: readonly Written[],
  addressOf: AddressPicture,
): Promise<Thumbnails> {
  const lines = LINE_TABLES.map(
    (table) => `select bill_no, product_business_id, sort_order from ${table}
      where tenant_id = $1 and bill_no = any(array(select json_array_elements_text($2::json)))
        and is_latest and not is_deleted`,
  )
  // Grouped by bill and product, so a product in several sizes shows once, at its first place:
  // lines A, B, A give A, B.
  const goods = await sql.query<{ readonly billNo: string; readonly productId: string }>(
    `select bill_no as "billNo", product_business_id as "productId"
     from (${lines.join(' union all ')}) line group by 1, 2 order by min(sort_order)`,
    [tenantId, JSON.stringify(documents.map(({ billNo }) => billNo))],
  )
  const productIds = goods.map(({ productId }) => productId)
  const pictureOf = await readPictures(sql, tenantId, productIds, addressOf)
  // Goods without a picture are dropped before the cut, or they would use up places that later
  // goods could fill.
  return (billNo) =>
    goods
      .filter((line) => line.billNo === billNo)
      .map(({ productId }) => pictureOf(productId))
      .filter(({ imageUrl }) => imageUrl)
      .slice(0, CUSTOMER_DOCUMENT_LIST_THUMBNAIL_LIMIT)
}
