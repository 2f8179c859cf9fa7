/** The goods that a customer can order, at what they cost this customer. */

import { displayReadPrice, INVENTORY_SALE_PRODUCT_CODE } from '@corvane/shared/catalog'
import {
  buildWechatMiniCatalogSessionKey,
  buildWechatMiniOrderSpecLabel,
  type CatalogEntry,
  filterWechatMiniCatalogProducts,
  groupBy,
  overlayCatalogSkuRowsWithCustomerHistoryPrices,
  sortWechatMiniCatalogProducts,
  type wechatMiniOrderCatalogCategorySchema,
  type wechatMiniOrderCatalogDataSchema,
  type wechatMiniOrderCatalogQuerySchema,
} from '@corvane/shared/records'
import type { z } from 'zod'
import { Refusal } from '../accounts/refusal'
import type { Sql } from '../database/database'
import type { AddressPicture } from '../media/describeAsset'
import type { Buyer } from './bindings'
import { SALE_IN_FORCE } from './documentList'
import { readPictures } from './pictures'
import { cutPage } from './rankedPage'

type Catalog = z.infer<typeof wechatMiniOrderCatalogDataSchema>

/** One colour and size of a product, priced by the piece. */
export interface Offer extends Required<Catalog['products'][number]['skus'][number]> {
  /**
   * readCatalog groups the offers by this id, so it has to be part of each row.
   */
  readonly productBusinessId: string
  readonly productCode: string
  readonly specMode: 'single' | 'multi'
}

/**
 * Narrows down in two steps: all products on offer are read in a light form, then filtered, sorted
 * and cut in memory, and only those on the page get their prices and pictures. A cursor that
 * cutPage refuses ends the call before these dearer reads.
 */
export async function readCatalog(
  sql: Sql,
  buyer: Buyer,
  { cursor, limit, ...wanted }: z.infer<typeof wechatMiniOrderCatalogQuerySchema>,
  addressOf: AddressPicture,
): Promise<Catalog | Refusal> {
  const { tenantId } = buyer
  const categories = await sql.query<z.infer<typeof wechatMiniOrderCatalogCategorySchema>>(
    `select id as "categoryId", name, sort_order::int as "sortOrder" from product_categories
     where tenant_id = $1 and name <> '' and not is_deleted order by sort_order, name`,
    [tenantId],
  )
  // The join yields a row for each SKU, and distinct folds them into one per product. A product
  // without any priced SKU doesn't appear at all.
  const products = await sql.query<CatalogEntry>(
    `select distinct product.business_id as "productBusinessId", product.code as "productCode",
       product.category_id as "categoryId", product.created_at as "originCreatedAtMs"
     from ${OFFERED}`,
    [tenantId],
  )
  // The categories go in with the customer's wishes, so the filter works on the same list that the
  // answer shows.
  const found = filterWechatMiniCatalogProducts(products, { ...wanted, categories })
  const newestFirst = sortWechatMiniCatalogProducts(found)
  // The key is made of the tenant and the filters, without cursor and limit, so it stays the same
  // from page to page of one search.
  const sessionKey = buildWechatMiniCatalogSessionKey({ tenantId, ...wanted })
  const cut = cutPage(newestFirst, (product) => product.productBusinessId, {
    sessionKey,
    cursor,
    limit,
  })
  if (cut instanceof Refusal) return cut
  const { list, ...page } = cut
  const productIds = list.map(({ productBusinessId }) => productBusinessId)
  const offers = await readOffers(sql, buyer, 'product_business_id', productIds)
  const offersOf = groupBy(offers, ({ productBusinessId }) => productBusinessId)
  const pictureOf = await readPictures(sql, tenantId, productIds, addressOf)
  return {
    ...page,
    categories: [...categories],
    products: list.flatMap(({ productBusinessId, productCode, categoryId = null }) => {
      // The offers come from a later query than the product list, so a product may have lost its
      // last SKU in between. It is then left out, and the page is shorter than its limit. The
      // specMode belongs to the product, so the first SKU speaks for all.
      const skus = offersOf.get(productBusinessId)
      if (!skus) return []
      const product = { productBusinessId, productCode, categoryId, specMode: skus[0].specMode }
      return { ...product, skus: [...skus], ...pictureOf(productBusinessId) }
    }),
  }
}

/** What this customer last paid comes before the price on the tag. */
export async function readOffers(
  sql: Sql,
  { tenantId, customerId }: Pick<Buyer, 'tenantId' | 'customerId'>,
  column: 'business_id' | 'product_business_id',
  ids: readonly string[],
): Promise<readonly Offer[]> {
  // The extra condition can simply be appended because OFFERED ends inside its where clause, and
  // it has to start at $2 because OFFERED uses $1 for the tenant. The column name is put into the
  // text, which works only because its type allows just two fixed names; the ids travel as one
  // JSON parameter. Any spec_mode other than 'multi', null included, counts as 'single'.
  const offers = await sql.query<Omit<Offer, 'specLabel' | 'displayUnitPrice'>>(
    `select sku.business_id as "skuBusinessId", product.business_id as "productBusinessId",
       product.code as "productCode", ${PRICE} as "unitPrice",
       case product.spec_mode when 'multi' then 'multi' else 'single' end as "specMode",
       coalesce(color.name, '') as "colorName", coalesce(size.name, '') as "sizeName",
       coalesce(product.is_pack_price, false) as "isPackPrice",
       pack.pack_ratio as "packRatio", pack.pack_unit_name as "packUnitName"
     from ${OFFERED} and sku.${column} = any(array(select json_array_elements_text($2::json)))
     order by color.sort_order, color.name, size.sort_order, size.name`,
    [tenantId, JSON.stringify(ids)],
  )
  // Past sales are looked up for whole products, even if single SKUs were asked for, so that a
  // price paid for another colour or size of the product is known too.
  const productIds = offers.map(({ productBusinessId }) => productBusinessId)
  // The newest comes last, and stays. As at the counter, the dearest line of a sale counts, and no gift.
  const paid = await sql.query<{ skuId: string; productId: string; price: number }>(
    `select d.sku_business_id as "skuId", d.product_business_id as "productId", d.unit_price as price
     from sales_orders h join sales_order_details d on d.tenant_id = h.tenant_id
       and d.bill_no = h.bill_no and d.is_latest and not d.is_deleted and d.unit_price > 0
     where h.tenant_id = $1 and h.customer_id = $2 and ${SALE_IN_FORCE}
       and d.product_business_id = any(array(select json_array_elements_text($3::json)))
     order by h.bill_date, d.unit_price`,
    [tenantId, customerId, JSON.stringify(productIds)],
  )
  // Object.fromEntries keeps the last entry of a repeated key, so the result depends on the order
  // of the query above. If a SKU was sold at 12, and in a later sale on two lines at 10 and 11,
  // the rows come as 12, 10, 11 and 11 remains. The product map works likewise across all its
  // SKUs.
  const priced = overlayCatalogSkuRowsWithCustomerHistoryPrices(offers, {
    skuLatestPieceByBusinessId: Object.fromEntries(paid.map((line) => [line.skuId, line.price])),
    productLatestPieceByBusinessId: Object.fromEntries(
      paid.map((line) => [line.productId, line.price]),
    ),
  })
  // Label and display price are added after the overlay, so that the shown price follows from what
  // this customer pays and not from the tag.
  return priced.map((offer) => ({
    ...offer,
    specLabel: buildWechatMiniOrderSpecLabel(offer),
    displayUnitPrice: displayReadPrice(offer.unitPrice, offer),
  }))
}

/**
 * The product's price steps in only where the SKU has none. With 25 on the product, a SKU without
 * a price costs 25, but one priced 0 stays at 0 and isn't offered. The constant must stand above
 * OFFERED, which reads it while the module loads.
 */
const PRICE = 'coalesce(sku.retail_price, product.retail_price)'

/** What is on sale and has a price. Under one product stock is sold that has no style, and is shown at the counter only. */
export const OFFERED = `product_skus sku
  join products product on product.tenant_id = sku.tenant_id
    and product.business_id = sku.product_business_id and product.is_latest
    and not product.is_deleted and product.status = 'active'
    and product.code <> '${INVENTORY_SALE_PRODUCT_CODE}'
  left join colors color on color.id = sku.color_id and color.tenant_id = sku.tenant_id
  left join sizes size on size.id = sku.size_id and size.tenant_id = sku.tenant_id
  left join product_unit_conversions pack on pack.tenant_id = sku.tenant_id
    and pack.product_business_id = product.business_id and not pack.is_deleted
  where sku.tenant_id = $1 and sku.is_latest and not sku.is_deleted and ${PRICE} > 0`
