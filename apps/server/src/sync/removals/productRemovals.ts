/**
 * One device removes a product while another, without a network, buys more of it or adds a colour. Goods that come in
 * bring their product back, and a product of which pieces are left is not removed: they would be in no list.
 */

import { roundQuantity } from '@corvane/shared/money'
import { isEventSourcedTable } from '@corvane/shared/sync'
import type { Sql } from '../../database/database'
import type { PushedRow } from '../rows/pushedRows'
import type { Write } from '../rows/storedRows'

/** By the business ids of products. */
export interface ProductRemovals {
  /** Removed, but needed again, and which of its SKUs have come in. */
  readonly returning: ReadonlyMap<string, readonly string[]>
  /** Removed for good: nothing new may belong to them. */
  readonly gone: ReadonlySet<string>
  /** Not to be removed. */
  readonly stocked: ReadonlySet<string>
}

export const NO_REMOVALS: ProductRemovals = {
  returning: new Map(),
  gone: new Set(),
  stocked: new Set(),
}

/** Nothing when all was known. */
export function joinRemovals(
  known: ProductRemovals,
  found: ProductRemovals,
): ProductRemovals | undefined {
  const returning = new Map([...known.returning, ...found.returning])
  const gone = new Set([...known.gone, ...found.gone])
  const stocked = new Set([...known.stocked, ...found.stocked])
  const sizeOf = (removals: ProductRemovals) =>
    removals.returning.size + removals.gone.size + removals.stocked.size
  const joined = { returning, gone, stocked }
  return sizeOf(joined) > sizeOf(known) ? joined : undefined
}

export interface JudgedRows {
  readonly writes: readonly Write[]
  /** A sale to a customer whom two devices have entered comes once more in a moment, and needs its SKUs then. */
  readonly waiting: readonly Write[]
}

/** Of the products that the push names or removes; mostly none. */
export async function findProductRemovals(
  sql: Sql,
  tenantId: string,
  rows: readonly PushedRow[],
  { writes, waiting }: JudgedRows,
): Promise<ProductRemovals> {
  const addedParts = rows.filter(isAddedPart)
  const arrivals = findArrivals([...writes, ...waiting], addedParts)
  // Whoever brings a product back brings its parts along, and what has become of its stock.
  const present = new Set(
    writes.flatMap(({ row }) => (row.isDeleted === true ? [] : String(row.businessId))),
  )
  const isAbsent = (id: string) => !present.has(id)
  const named = addedParts.map(productOf).filter(isAbsent)
  const absent = new Set([...arrivals].filter(isAbsent))
  const removed = await findRemoved(sql, tenantId, absent, named)
  const stocked = await findStocked(sql, tenantId, rows.filter(isRemoval).map(businessIdOf), writes)

  const returning = new Map<string, string[]>()
  for (const { productId, skuId } of removed) {
    if (skuId) returning.set(productId, [...(returning.get(productId) ?? []), skuId])
  }
  const ids = new Set(removed.map(({ productId }) => productId))
  for (const part of addedParts.filter((row) => arrivals.has(businessIdOf(row)))) {
    const productId = productOf(part)
    if (ids.has(productId) && !returning.has(productId)) returning.set(productId, [])
  }
  return { returning, gone: new Set([...ids].filter((id) => !returning.has(id))), stocked }
}

/** What belongs to a product and can't be without it. */
export const PART_TABLES = [
  'product_skus',
  'product_suppliers',
  'product_sku_suppliers',
  'product_unit_conversions',
] as const
const PARTS: ReadonlySet<string> = new Set(PART_TABLES)

/** New, or brought back by a device that hasn't heard of the removal. */
export function isAddedPart({ table, stored, next }: PushedRow): boolean {
  return PARTS.has(table) && stored?.isDeleted !== false && next.isDeleted !== true
}

export function isRemoval({ table, stored, next }: PushedRow): boolean {
  return table === 'products' && stored?.isDeleted === false && next.isDeleted === true
}

export function isRemovedSku({ table, row }: Write): boolean {
  return table === 'product_skus' && row.isDeleted === true
}

export const businessIdOf = ({ next }: PushedRow) => String(next.businessId)
export const productOf = ({ next }: PushedRow) => String(next.productBusinessId)

/**
 * SKUs of which pieces came in, and new ones that a document names. Emptying a shelf is no arrival, nor is voiding a
 * sale that nobody has heard of.
 */
function findArrivals(
  writes: readonly Write[],
  addedParts: readonly PushedRow[],
): ReadonlySet<string> {
  const emptied = new Set(
    writes
      .filter(({ row }) => row.actualQuantity === 0)
      .map(({ row }) => `${row.billNo}/${row.skuBusinessId}`),
  )
  const lineOf = ({ row }: Write) => `${row.referenceNo}/${shelfOf(row)}`
  const moved = sumMovements(writes, lineOf)
  const cameIn = writes.filter(
    (write) =>
      write.table === 'stock_movements' &&
      roundQuantity(moved.get(lineOf(write)) ?? 0) > 0 &&
      !emptied.has(`${write.row.referenceNo}/${write.row.skuBusinessId}`),
  )
  const added = new Set(addedParts.map(businessIdOf))
  const named = writes.filter(
    ({ table, row }) => isEventSourcedTable(table) && added.has(String(row.skuBusinessId)),
  )
  return new Set([...cameIn, ...named].map(({ row }) => String(row.skuBusinessId)))
}

interface Removed {
  readonly productId: string
  /** A SKU that came in; null for a product that is only named. */
  readonly skuId: string | null
}

async function findRemoved(
  sql: Sql,
  tenantId: string,
  skuIds: ReadonlySet<string>,
  productIds: readonly string[],
): Promise<readonly Removed[]> {
  if (skuIds.size + productIds.length === 0) return []
  return sql.query(
    `select product_business_id as "productId", sku.business_id as "skuId"
     from json_array_elements_text($2::json) as arrival (id)
     join product_skus sku on sku.tenant_id = $1 and sku.business_id = arrival.id
     join products product on product.tenant_id = $1
       and product.business_id = sku.product_business_id
     where sku.is_deleted or product.is_deleted
     union
     select product.business_id, null
     from json_array_elements_text($3::json) as named (id)
     join products product on product.tenant_id = $1 and product.business_id = named.id
     where product.is_deleted`,
    [tenantId, JSON.stringify([...skuIds]), JSON.stringify([...new Set(productIds)])],
  )
}

/** Of the products that the push removes, those that are left with pieces in any shop. */
async function findStocked(
  sql: Sql,
  tenantId: string,
  productIds: readonly string[],
  writes: readonly Write[],
): Promise<ReadonlySet<string>> {
  if (productIds.length === 0) return new Set()
  const shelves = await sql.query<{
    readonly productId: string
    readonly skuId: string
    readonly shopId: string | null
    readonly pieces: number
  }>(
    `select sku.product_business_id as "productId", sku.business_id as "skuId",
       movement.shop_id as "shopId", coalesce(sum(movement.quantity), 0) as pieces
     from product_skus sku
     left join stock_movements movement on movement.tenant_id = $1
       and movement.sku_business_id = sku.business_id and movement.is_deleted is not true
     where sku.tenant_id = $1
       and sku.product_business_id = any(array(select json_array_elements_text($2::json)))
     group by 1, 2, 3`,
    [tenantId, JSON.stringify(productIds)],
  )
  const moved = sumMovements(writes, ({ row }) => shelfOf(row))
  const isLeft = ({ skuId, shopId, pieces }: (typeof shelves)[number]) =>
    roundQuantity(pieces + (moved.get(shelfOf({ skuBusinessId: skuId, shopId })) ?? 0)) > 0
  return new Set(shelves.filter(isLeft).map(({ productId }) => productId))
}

const shelfOf = ({ skuBusinessId, shopId }: Readonly<Record<string, unknown>>) =>
  `${skuBusinessId}/${shopId}`

function sumMovements(
  writes: readonly Write[],
  keyOf: (write: Write) => string,
): ReadonlyMap<string, number> {
  const sums = new Map<string, number>()
  for (const write of writes) {
    if (write.table !== 'stock_movements') continue
    sums.set(keyOf(write), (sums.get(keyOf(write)) ?? 0) + Number(write.row.quantity))
  }
  return sums
}
