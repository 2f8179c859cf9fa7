/** A customer asks for goods at the prices of the catalogue. */

import { generateId } from '@corvane/shared/catalog'
import {
  buildWechatMiniOrderSpecLabel,
  type CustomerOrderRequestLine,
  formatWechatMiniBillingLineTexts,
  type PricedOrderLine,
  resolveWechatMiniSubmitLinePricing,
  validateWechatMiniPricedOrder,
  type wechatMiniSubmitOrderBodySchema,
} from '@corvane/shared/records'
import type { z } from 'zod'
import { Refusal } from '../accounts/refusal'
import type { Sql } from '../database/database'

export interface Buyer {
  readonly tenantId: string
  readonly shopId: string
  readonly customerId: string
}

type Order = z.infer<typeof wechatMiniSubmitOrderBodySchema>

interface OfferedSku {
  readonly sku_id: string
  readonly product_id: string
  readonly code: string
  readonly spec_mode: string | null
  readonly price: number | null
  readonly color_name: string | null
  readonly size_name: string | null
  readonly is_pack_price: boolean | null
  readonly pack_ratio: number | null
  readonly pack_unit_name: string | null
}

/** The same submission sent twice is one request. */
export async function submitCustomerRequest(
  sql: Sql,
  { tenantId, shopId, customerId }: Buyer,
  { clientRequestId, items, remark }: Order,
): Promise<{ readonly requestId: string } | Refusal> {
  const ids = items.map(({ skuBusinessId }) => skuBusinessId)
  const offered = new Map((await readOffered(sql, tenantId, ids)).map((sku) => [sku.sku_id, sku]))
  const lines = items.flatMap(({ skuBusinessId, quantity, isPackPrice }) => {
    const sku = offered.get(skuBusinessId)
    return sku ? [lineOf(sku, quantity, isPackPrice)] : []
  })
  if (lines.length < items.length) {
    return new Refusal(409, 'NOT_FOUND', { message: '有商品已下架，请刷新后重新下单' })
  }
  validateWechatMiniPricedOrder(lines.map(({ priced }) => priced))
  const [stored] = await sql.query<{ readonly id: string }>(
    `insert into customer_order_request
       (id, tenant_id, shop_id, customer_id, client_request_id, remark, items)
     values ($1, $2, $3, $4, $5, $6, $7::jsonb)
     on conflict (tenant_id, client_request_id) do update set tenant_id = excluded.tenant_id
     returning id`,
    [
      generateId(),
      tenantId,
      shopId,
      customerId,
      clientRequestId,
      remark ?? null,
      JSON.stringify(lines.map(({ line }) => line)),
    ],
  )
  return { requestId: stored?.id ?? '' }
}

function readOffered(
  sql: Sql,
  tenantId: string,
  skuIds: readonly string[],
): Promise<readonly OfferedSku[]> {
  return sql.query(
    `select sku.business_id as sku_id, product.business_id as product_id, product.code,
       product.spec_mode, coalesce(sku.retail_price, product.retail_price)::float8 as price,
       color.name as color_name, size.name as size_name,
       product.is_pack_price, pack.pack_ratio::int as pack_ratio, pack.pack_unit_name
     from product_skus sku
     join products product on product.tenant_id = sku.tenant_id
       and product.business_id = sku.product_business_id
       and product.is_latest and not product.is_deleted and product.status = 'active'
     left join colors color on color.id = sku.color_id and color.tenant_id = sku.tenant_id
     left join sizes size on size.id = sku.size_id and size.tenant_id = sku.tenant_id
     left join product_unit_conversions pack on pack.tenant_id = sku.tenant_id
       and pack.product_business_id = product.business_id and not pack.is_deleted
     where sku.tenant_id = $1 and sku.business_id = any(string_to_array($2, ','))
       and sku.is_latest and not sku.is_deleted`,
    [tenantId, skuIds.join(',')],
  )
}

function lineOf(
  sku: OfferedSku,
  quantity: number,
  clientIsPackPrice: boolean | undefined,
): { readonly priced: PricedOrderLine; readonly line: CustomerOrderRequestLine } {
  const pricing = resolveWechatMiniSubmitLinePricing({
    catalogRetailPrice: sku.price ?? 0,
    baseQuantity: quantity,
    clientIsPackPrice,
    catalogIsPackPrice: sku.is_pack_price ?? false,
    packRatio: sku.pack_ratio,
    packUnitName: sku.pack_unit_name,
  })
  const goods = { skuBusinessId: sku.sku_id, productBusinessId: sku.product_id, quantity }
  const priced = { ...goods, ...pricing }
  const names = { colorName: sku.color_name ?? '', sizeName: sku.size_name ?? '' }
  const { quantityText, unitPriceText } = formatWechatMiniBillingLineTexts(priced)
  return {
    priced,
    line: {
      ...priced,
      ...names,
      productCode: sku.code,
      specMode: sku.spec_mode === 'multi' ? 'multi' : 'single',
      specLabel: buildWechatMiniOrderSpecLabel(names),
      quantityText,
      unitPriceText,
    },
  }
}
