/** What goods cost those who had them before: whoever buys by the dozen pays less, and each supplier has prices of his own. */

import {
  listPartnerQuoteSourcesForRole,
  PARTNER_QUOTE_SOURCE_REGISTRY,
} from '@corvane/shared/catalog'
import { businessDocumentStateSql } from '@corvane/shared/ledger'
import { pinyinLetters, tonelessPinyin } from '@corvane/shared/recognition'
import type { PlainRecord } from '@corvane/shared/records'
import type { Caller } from '../../../accounts/caller'
import type { Sql } from '../../../database/database'

/** Yuan for a piece of one colour and size, or of goods without them. */
export interface Deal extends PlainRecord {
  readonly price: number
}

/** As names of partners are stored. */
export const soundOf = (text: string) => pinyinLetters(tonelessPinyin(text))

export type PartnerRole = 'customer' | 'supplier'

interface Dealt {
  readonly role: PartnerRole
  /** By name or phone. */
  readonly partner: string
  readonly meant: readonly string[]
}

/**
 * The newest first, as the device reads them: of one document the dearest line counts, and neither gifts nor goods that
 * were taken for others of their style. What a supplier asks for what was never bought from him, the catalogue says.
 */
export function findDeals(
  sql: Sql,
  { tenantId, shopId }: Pick<Caller, 'tenantId' | 'shopId'>,
  { role, partner, meant }: Dealt,
): Promise<readonly Deal[]> {
  const isMeant = 'product_business_id = any (array(select jsonb_array_elements_text($4::jsonb)))'
  const traded = listPartnerQuoteSourcesForRole(role).map((source) => {
    const { headerTable, detailTable, partnerColumn } = PARTNER_QUOTE_SOURCE_REGISTRY[source]
    return `select h.bill_date as at, d.product_business_id, d.sku_business_id, d.unit_price as price
      from partner join ${headerTable} h on h.tenant_id = $1 and h.${partnerColumn} = partner.id
          and h.is_latest and not h.is_deleted and ${businessDocumentStateSql('h')}
          and ('${role}' = 'supplier' or h.shop_id = $3)
        join ${detailTable} d on d.tenant_id = $1 and d.bill_no = h.bill_no
          and d.is_latest and not d.is_deleted and d.${isMeant}
      where not exists (select 1 from sales_exchange_return_details r where r.tenant_id = $1
        and r.bill_no = d.bill_no and r.product_business_id = d.product_business_id
        and r.is_latest and not r.is_deleted)`
  })
  const registered = `select 0, product_business_id, null, supplier_price
    from partner join product_suppliers link on link.tenant_id = $1 and link.supplier_id = partner.id
      and link.is_latest and not link.is_deleted and link.${isMeant}`
  return sql.query<Deal>(
    `with partner as (select id from ${role}s
         where tenant_id = $1 and not is_deleted and ($2 in (name, phone) or pinyin = nullif($5, ''))
         order by $2 in (name, phone) desc limit 1),
       deal as (select distinct on (product_business_id, sku_business_id) *
         from (${[...traded, registered].join(' union all ')}) deal where price > 0
         order by product_business_id, sku_business_id, at desc, price desc)
     select deal.product_business_id as "productId", color.name as "axis1Value",
       size.name as "axis2Value", price::float8 as price
     from deal left join product_skus sku on sku.tenant_id = $1 and sku.is_latest
         and sku.business_id = deal.sku_business_id
       left join colors color on color.tenant_id = $1 and color.id = sku.color_id
       left join sizes size on size.tenant_id = $1 and size.id = sku.size_id
     order by at desc, price desc`,
    [tenantId, partner, shopId, JSON.stringify(meant), soundOf(partner)],
  )
}
