/**
 * Goods leave the stock by their SKU, while people read a product and its code: nobody would miss a coat that was sold as
 * a shirt. So lines call their goods as the catalogue does, save those of people who may void the document anyway.
 */

import { INVENTORY_SALE_PRODUCT_CODE } from '@corvane/shared/catalog'
import { isDocumentEventSourcedDetailTable } from '@corvane/shared/sync'
import type { Caller } from '../../accounts/caller'
import type { Sql } from '../../database/database'
import type { PushedRow } from '../rows/pushedRows'
import { isTrusted } from './unfoundedRows'

/** What lines say of their goods, by SKU. */
export type TrueGoods = ReadonlyMap<unknown, Names>
type Names = Readonly<Record<string, unknown>>

/** Of stocktakes, which have thousands of lines, only the figures are judged. */
export function mayMisname(row: PushedRow, { permissions }: Caller): boolean {
  return isLine(row) && !row.stored && !isTrusted(row, permissions)
}

export async function findTrueGoods(
  sql: Sql,
  tenantId: string,
  lines: readonly PushedRow[],
): Promise<TrueGoods> {
  if (lines.length === 0) return new Map()
  const skuIds = new Set(lines.map(({ next }) => next.skuBusinessId))
  // Not joined: without statistics the database would go through all products.
  const goods = await sql.query<Names>(
    `select business_id as "skuBusinessId", product_business_id as "productBusinessId", sku,
       (select code from products where tenant_id = $1 and business_id = product_business_id limit 1)
         as "productCode"
     from product_skus
     where tenant_id = $1 and business_id = any(array(select json_array_elements_text($2::json)))`,
    [tenantId, JSON.stringify([...skuIds])],
  )
  // Goods that are sold by their hang tag alone are called what that says.
  const named = goods.filter(({ productCode }) => productCode !== INVENTORY_SALE_PRODUCT_CODE)
  return new Map(named.map((names) => [names.skuBusinessId, names]))
}

/** Each row is the same unless it was wrong. */
export function withTrueGoods(rows: readonly PushedRow[], goods: TrueGoods): readonly PushedRow[] {
  return rows.map((row) => {
    const names = isLine(row) && !row.stored && goods.get(row.next.skuBusinessId)
    const isRight = !names || Object.entries(names).every(([name, is]) => is === row.next[name])
    return isRight ? row : { ...row, next: { ...row.next, ...names } }
  })
}

const isLine = ({ table }: PushedRow) =>
  isDocumentEventSourcedDetailTable(table) && table !== 'inventory_check_details'
