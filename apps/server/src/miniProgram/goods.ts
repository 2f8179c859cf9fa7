/** What a customer bought and gave back. Each document's discount is spread over its lines, as in the shop's reports. */

import { getStatementTitle, sqlNetShares } from '@corvane/shared/ledger'
import { sqlRoundHalfUpCents } from '@corvane/shared/money'
import {
  CUSTOMER_DOCUMENT_TYPE_TO_TABLE,
  type customerGoodsDocumentsDataSchema,
  type customerGoodsDocumentsQuerySchema,
  type customerGoodsProductsDataSchema,
  type customerGoodsProductsQuerySchema,
  type customerGoodsSkusDataSchema,
  type customerGoodsTradeMetricsSchema,
  normalizeWechatMiniCatalogSearch,
} from '@corvane/shared/records'
import type { z } from 'zod'
import { Refusal } from '../accounts/refusal'
import type { Sql } from '../database/database'
import type { AddressPicture } from '../media/describeAsset'
import type { Buyer } from './bindings'
import { boundsOf, type Period, SALE_IN_FORCE } from './documentList'
import { readPictures } from './pictures'
import { cutPage } from './rankedPage'

/**
 * Takes the sums of all products, cuts a page out of them and reads pictures for that page alone.
 * The summary covers everything that matches the question, not just the page.
 */
export async function readBoughtProducts(
  sql: Sql,
  buyer: Buyer,
  { cursor, limit, ...question }: z.infer<typeof customerGoodsProductsQuerySchema>,
  addressOf: AddressPicture,
): Promise<z.infer<typeof customerGoodsProductsDataSchema> | Refusal> {
  const { all, groups } = await sumGoods(sql, buyer, question, ['productBusinessId'])
  // Cursor and limit are no part of the key, so it stays the same from page to page, while another
  // search, sort or period makes another one.
  const sessionKey = JSON.stringify([buyer.tenantId, question])
  const idOf = ({ productBusinessId }: (typeof groups)[number]) => productBusinessId
  const page = cutPage(groups, idOf, { sessionKey, cursor, limit })
  if (page instanceof Refusal) return page
  const pictureOf = await readPictures(sql, buyer.tenantId, page.list.map(idOf), addressOf)
  const list = page.list.map((goods) => ({ ...goods, ...pictureOf(idOf(goods)) }))
  // The row of the whole has no product of its own, and its code is just the highest of all codes,
  // so these are taken out of the summary together with the count and the date.
  const { productBusinessId, productCode, documentCount, latest, ...summary } = all
  return { ...page, list, summary }
}

/** The colours and sizes of one product. */
export async function readBoughtSkus(
  sql: Sql,
  buyer: Buyer,
  question: Period & { readonly productBusinessId: string },
  addressOf: AddressPicture,
): Promise<z.infer<typeof customerGoodsSkusDataSchema>> {
  const { productBusinessId } = question
  // The question names the product, so the groups are its colours and sizes alone. They share one
  // picture, which is read once and laid over each of them.
  const { groups } = await sumGoods(sql, buyer, question, ['colorName', 'sizeName'])
  const pictureOf = await readPictures(sql, buyer.tenantId, [productBusinessId], addressOf)
  const product = { productBusinessId, ...pictureOf(productBusinessId) }
  return { list: groups.map((goods) => ({ ...goods, ...product })) }
}

/** The documents that have a product on them, or one colour and size of it, with the figures of these goods alone. */
export async function readGoodsDocuments(
  sql: Sql,
  buyer: Buyer,
  { cursor, limit, ...question }: z.infer<typeof customerGoodsDocumentsQuerySchema>,
): Promise<z.infer<typeof customerGoodsDocumentsDataSchema> | Refusal> {
  // The id alone tells the documents apart. Number and type are grouped by as well because a
  // grouped query can't return them otherwise; they don't split a document any further.
  const { groups } = await sumGoods(sql, buyer, question, ['bill', 'billNo', 'eventType'])
  const sessionKey = JSON.stringify([buyer.tenantId, question])
  const page = cutPage(groups, ({ bill }) => bill, { sessionKey, cursor, limit })
  if (page instanceof Refusal) return page
  // Each group is one document here, so the latest date in it is that document's own.
  const list = page.list.map(({ bill: id, billNo, eventType, latest, ...goods }) => {
    // Only an exchange tells both directions: with 2 pieces taken and 1 brought back,
    // primaryQuantity and outQuantity are 2 and returnQuantity is 1. A sale leaves the last two
    // out.
    const { primaryAmount, primaryQuantity, returnQuantity } = goods
    return {
      ...{ id, eventType, billNo, primaryAmount, primaryQuantity },
      ...(eventType === 'sales_exchange' && { returnQuantity, outQuantity: primaryQuantity }),
      billDate: new Date(latest).toISOString(),
      title: getStatementTitle(eventType, billNo),
    }
  })
  return { ...page, list }
}

/**
 * One row of sumGoods, either of a group or of the whole.
 */
interface Goods extends z.infer<typeof customerGoodsTradeMetricsSchema> {
  readonly documentCount: number
  /** When the newest of the documents was written. */
  readonly latest: number
  /** Today's; that of a product that is gone stays as it was. */
  readonly productCode: string
}

/** What lines can be added up by. */
interface Groups {
  /**
   * These names are the column aliases in linesSql. sumGoods quotes them straight into its SQL, so
   * they have to agree letter for letter.
   */
  readonly productBusinessId: string
  readonly colorName: string
  readonly sizeName: string
  readonly bill: string
  readonly billNo: string
  readonly eventType: 'sales_order' | 'sales_exchange'
}

/**
 * A name, colour or size that is left out is sent as null, which the query takes for no condition.
 */
type Question = Period & {
  readonly [Name in 'search' | 'sort' | 'productBusinessId' | 'colorName' | 'sizeName']?:
    | string
    | undefined
}

/** The newest first, or those of which there are the most. */
async function sumGoods<Column extends keyof Groups>(
  sql: Sql,
  { tenantId, customerId }: Buyer,
  { search, sort, productBusinessId, colorName, sizeName, ...period }: Question,
  columns: readonly Column[],
) {
  const group = columns.map((column) => `"${column}"`).join()
  // The shares are worked out in the innermost select, before the where, so a product asked for by
  // itself still bears its part of the whole document's discount. The empty grouping set adds a
  // row for the whole. grouping() isn't 0 for that row alone, which puts it first whatever the
  // sort, and the destructuring relies on this. A document with two products counts once in the
  // whole, but once in each product's group too.
  const [all, ...groups] = await sql.query<Goods & Pick<Groups, Column>>(
    `select ${group}, ${METRICS}, count(distinct bill) as "documentCount",
       max("billDate") as latest, max(code) as "productCode"
     from (
       select line.*, coalesce(product.code, "lineCode") as code
       from (${sqlNetShares(LINES.join(' union all '))}) line
       left join products product on product.tenant_id = $1 and product.is_latest
         and product.business_id = "productBusinessId"
     ) goods
     where strpos(lower(code), $5) > 0 and ($6::text is null or "productBusinessId" = $6)
       and ($7::text is null or "colorName" = $7) and ($8::text is null or "sizeName" = $8)
     group by grouping sets ((), (${group}))
     order by grouping(${group}) desc, ${sort === 'most' ? '"netQuantity" desc,' : ''}
       latest desc, ${group}`,
    [
      ...[tenantId, customerId, ...boundsOf(period), normalizeWechatMiniCatalogSearch(search)],
      ...[productBusinessId, colorName, sizeName].map((name) => name ?? null),
    ],
  )
  // The empty grouping set yields its row even if no line matches, with sums of 0, so a customer
  // who bought nothing doesn't end up here.
  if (!all) throw new Error('There is a sum, be it of nothing')
  return { all, groups }
}

/**
 * A group may have goods in one direction only. The sum of the other is null then, and without
 * coalesce it would make every difference null.
 */
const sold = (figure: string) => `coalesce(sum(${figure}) filter (where returned = 0), 0)`
const givenBack = (figure: string) => `coalesce(sum(${figure}) filter (where returned = 1), 0)`
const NET = 'coalesce(sum(share), 0)'

/**
 * Adds up in cents and divides at the end. With 16000 sold, 5000 given back and shares of 10000 in
 * all, the amounts are 160, 50 and 100, and the discount is 160 - 50 - 100 = 10. The type check
 * demands an entry for each metric of the schema. This runs when the module loads, so the helpers
 * above have to stay above it.
 */
const METRICS = Object.entries({
  primaryQuantity: sold('quantity'),
  returnQuantity: givenBack('quantity'),
  netQuantity: `${sold('quantity')} - ${givenBack('quantity')}`,
  primaryAmount: `${sold('cents')} / 100`,
  returnAmount: `${givenBack('cents')} / 100`,
  netAmount: `${NET} / 100`,
  discountAmount: `(${sold('cents')} - ${givenBack('cents')} - ${NET}) / 100`,
} satisfies Record<keyof z.infer<typeof customerGoodsTradeMetricsSchema>, string>)
  .map(([name, sum]) => `(${sum})::float8 as "${name}"`)
  .join()

/**
 * The two sides of an exchange carry the same bill id, so count(distinct bill) takes them for one
 * document.
 */
const LINES = [
  linesSql('sales_order', 'sales_order_details', 'final_amount'),
  linesSql('sales_exchange', 'sales_exchange_out_details', 'net_amount'),
  linesSql('sales_exchange', 'sales_exchange_return_details', 'net_amount', 1),
]

/**
 * The union needs the same columns in the same order from each table. Parameters $1 to $4 are
 * tenant, customer and the two bounds, as sumGoods passes them. The document's net amount is
 * repeated on each of its lines, so it mustn't be summed as it stands. lineCode is the code
 * written on the line, which stands in when the product has no current row.
 */
function linesSql(
  type: Groups['eventType'],
  table: string,
  netAmount: string,
  returned: 0 | 1 = 0,
): string {
  return `select h.id as bill, h.bill_no as "billNo", h.bill_date as "billDate",
      '${type}' as "eventType", d.product_business_id as "productBusinessId",
      d.product_code as "lineCode", d.color_name as "colorName", d.size_name as "sizeName",
      d.quantity::numeric, ${returned} as returned, d.sort_order as place, d.id as line,
      ${sqlRoundHalfUpCents('d.amount')} as cents,
      ${sqlRoundHalfUpCents(`h.${netAmount}`)} as netCents
    from ${CUSTOMER_DOCUMENT_TYPE_TO_TABLE[type]} h join ${table} d on d.tenant_id = h.tenant_id
      and d.bill_no = h.bill_no and d.is_latest and not d.is_deleted
    where h.tenant_id = $1 and h.customer_id = $2 and h.bill_date >= $3 and h.bill_date < $4
      and ${SALE_IN_FORCE}`
}
