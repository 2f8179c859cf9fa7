/** What the books of a business hold for the words of a spoken sale. */

import type { RecalledSalesMatches, SalesResolveToolInput } from '@corvane/shared/ai'
import {
  findSpokenPartners,
  probeSpokenProduct,
  type SalesProductMatch,
  sortResolverProductMatches,
} from '@corvane/shared/recognition'
import { parseFirstProductImageRef } from '@corvane/shared/records'
import type { Caller } from '../../accounts/caller'
import type { Sql } from '../../database/database'
import { addShopActivity } from './shopActivity'
import { type FoundLine, findLine, type SaleLog } from './sizeDetach'

/** Who has more goods of one name will say more of them than look through a longer card. */
const MOST_PRODUCTS = 100
const MOST_CUSTOMERS = 20

/** With the lines as they were found. */
export async function recallSalesMatches(
  sql: Sql,
  caller: Caller,
  sale: SalesResolveToolInput,
  log: SaleLog,
): Promise<{ readonly sale: SalesResolveToolInput; readonly recalled: RecalledSalesMatches }> {
  const { tenantId } = caller
  const found: FoundLine[] = []
  for (const spoken of sale.lines ?? []) {
    const find = (keyword: string) => findProducts(sql, tenantId, keyword)
    // The line that comes back may carry a shorter keyword and a size split off from it. From here
    // on that line is used, not the spoken one, so that the ranking and the returned sale agree
    // with the matches.
    const { line, matches } = await findLine(spoken, find, log)
    const traded = await addShopActivity(sql, caller, matches)
    // Cut only after sorting: the query orders by code, and an earlier cut would keep the first
    // codes instead of the best matches.
    const likeliest = sortResolverProductMatches(line.keyword, traded).slice(0, MOST_PRODUCTS)
    found.push({ line, matches: likeliest })
  }
  // Matches are filed under itemId, so two lines with the same id would leave only the later one's
  // products.
  return {
    sale: { ...sale, lines: found.map(({ line }) => line) },
    recalled: {
      customers: await findCustomers(sql, tenantId, sale.buyer ?? {}),
      products: Object.fromEntries(found.map(({ line, matches }) => [line.itemId, matches])),
    },
  }
}

async function findCustomers(
  sql: Sql,
  tenantId: string,
  { keyword, selectedId }: NonNullable<SalesResolveToolInput['buyer']>,
): Promise<RecalledSalesMatches['customers']> {
  if (!keyword?.trim() && !selectedId) return []
  const customers = await sql.query<{ id: string; name: string; phone: string }>(
    `select id, name, coalesce(phone, '') as phone from customers
     where tenant_id = $1 and not is_deleted order by name, id`,
    [tenantId],
  )
  // A chosen id outranks the keyword. It is looked up among this tenant's customers that are not
  // deleted, so an id from elsewhere gives an empty list.
  if (selectedId) return customers.filter(({ id }) => id === selectedId)
  return findSpokenPartners(customers, keyword ?? '')
    .slice(0, MOST_CUSTOMERS)
    .map((customer) => ({ ...customer, subtitle: customer.phone || undefined }))
}

interface ProductRow {
  readonly id: string
  readonly businessId: string
  readonly code: string
  readonly barcode: string | null
  readonly retailPrice: number | null
  readonly images: string
}

async function findProducts(
  sql: Sql,
  tenantId: string,
  keyword: string,
): Promise<readonly SalesProductMatch[]> {
  const probes = probeSpokenProduct('sales', keyword)
  if (!probes) return []
  // A probe that is absent becomes null, and a comparison with null is never true in SQL, so its
  // branch of the query matches nothing.
  const { codes, barcode = null, codePatterns, name = null, pinyinPattern = null } = probes
  // The lists travel as JSON text and are unpacked inside the query, which keeps the number of
  // parameters at six whatever their length.
  const rows = await sql.query<ProductRow>(
    `select id, business_id as "businessId", code, barcode, retail_price as "retailPrice", images
     from products
     where tenant_id = $1 and is_latest and not is_deleted and status = 'active' and (
       code in (select jsonb_array_elements_text($2::jsonb))
       or barcode = $3
       or exists (select 1 from jsonb_array_elements_text($4::jsonb) as pattern where code ilike pattern)
       or strpos(lower(code), lower($5)) > 0
       or pinyin ilike $6
     )
     order by code`,
    [tenantId, JSON.stringify(codes), barcode, JSON.stringify(codePatterns), name, pinyinPattern],
  )
  // Only null leaves out the price label: a retail price of 0 still gets one.
  return rows.map(({ images, retailPrice, ...product }) => ({
    ...product,
    retailPrice,
    displayMeta: retailPrice === null ? undefined : { priceLabel: '售价', price: retailPrice },
    imageMediaRef: parseFirstProductImageRef(images),
  }))
}
