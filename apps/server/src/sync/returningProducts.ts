/** Puts removed products back on the list. */

import { generateId } from '@corvane/shared/catalog'
import {
  calculateNextSequence,
  PRODUCT_RETURN_ACTION,
  type ProductReturnChanges,
  type SyncRecord,
  type SyncTableName,
} from '@corvane/shared/sync'
import type { Caller } from '../accounts/caller'
import type { Sql } from '../database/database'
import { PART_TABLES, type ProductFates } from './productFates'
import { findRows, type Write } from './rows'
import { store } from './store'

/**
 * Takes one product after another, and each is stored before the next is looked at. So the search
 * for a free code sees what the products before it were given.
 */
export async function bringBack(
  sql: Sql,
  caller: Caller,
  returning: ProductFates['returning'],
): Promise<void> {
  for (const [productId, skuIds] of returning) {
    const [product] = await findRows(sql, 'products', caller.tenantId, 'business_id', [productId])
    // An id that finds no product is passed over, and the others still come back.
    if (product) await bringProductBack(sql, caller, product, skuIds)
  }
}

async function bringProductBack(
  sql: Sql,
  { tenantId, userId }: Caller,
  product: SyncRecord,
  skuIds: readonly string[],
): Promise<void> {
  const parts = await findParts(sql, tenantId, [String(product.businessId)])
  const isRemoved = product.isDeleted === true
  const liveSkus = new Set(parts.filter(isLive).map(({ row }) => row.sku))
  // A SKU that is asked for returns whenever it was removed, unless a live one has its sku by now.
  // Other parts return only with a removed product: if that was last modified at 500, a part of
  // 500 returns and one of 300 doesn't.
  const isReturning = ({ row }: Write) =>
    skuIds.includes(String(row.businessId))
      ? !liveSkus.has(row.sku)
      : // What was taken off the product before it went stays off.
        isRemoved && Number(row.lastModified) >= Number(product.lastModified)
  const returning = parts.filter((part) => !isLive(part) && isReturning(part))
  // A product that is live and gets nothing back is left as it is, without a log entry.
  if (!isRemoved && returning.length === 0) return

  const code = String(product.code)
  const newCode = isRemoved ? await findFreeCode(sql, tenantId, code) : code
  // The sku begins with the product's code, so it follows a new one: with A101 and A101-2,
  // "A101__red" becomes "A101-2__red". Rows without a sku, such as prices, stay as they are.
  const rename = (row: SyncRecord) =>
    row.sku ? { ...row, sku: String(row.sku).replace(`${code}__`, `${newCode}__`) } : row
  // Product, parts and log entry go into one call. A product that is live already isn't written
  // again, only its parts and the log entry.
  await store(sql, tenantId, [
    [
      ...(isRemoved ? [revive('products', { ...product, code: newCode })] : []),
      ...returning.map(({ table, row }) => revive(table, rename(row))),
      { table: 'operation_logs', row: logReturn(product, { tenantId, userId, code: newCode }) },
    ],
  ])
}

export async function findParts(
  sql: Sql,
  tenantId: string,
  productIds: readonly string[],
): Promise<readonly Write[]> {
  const parts: Write[] = []
  // Removed rows come along with live ones, and each keeps its table so that it can be written
  // back there. Callers sort them with isLive.
  for (const table of PART_TABLES) {
    const rows = await findRows(sql, table, tenantId, 'product_business_id', productIds)
    parts.push(...rows.map((row) => ({ table, row })))
  }
  return parts
}

export function isLive({ row }: Write): boolean {
  // A row without the flag, or with null in it, counts as live.
  return row.isDeleted !== true
}

/** Somebody may have entered the product anew since. */
async function findFreeCode(sql: Sql, tenantId: string, code: string): Promise<string> {
  // Tries the code itself, then -2 to -100. If A101 and A101-2 are live, the product gets A101-3.
  // Codes of removed products are free, so its own old code doesn't stand in its way.
  const codes = [code, ...Array.from({ length: 99 }, (_, index) => `${code}-${index + 2}`)]
  const rows = await findRows(sql, 'products', tenantId, 'code', codes)
  const taken = new Set(rows.filter(({ isDeleted }) => isDeleted !== true).map((row) => row.code))
  return codes.find((free) => !taken.has(free)) ?? code
}

function revive(table: SyncTableName, row: SyncRecord): Write {
  const isGoods = table === 'products' || table === 'product_skus'
  // The row keeps its id and becomes a new event that points to the one before, with the next
  // sequence.
  const version = {
    sequence: calculateNextSequence(Number(row.sequence)),
    eventType: isGoods ? 'updated' : 'price_updated',
    eventId: generateId(),
    prevEventId: row.eventId,
  }
  return { table, row: { ...row, ...version, isDeleted: false } }
}

/** Lets the devices tell whom it concerns. */
function logReturn(
  { businessId }: SyncRecord,
  { code, ...owner }: { readonly tenantId: string; readonly userId: string; readonly code: string },
): SyncRecord {
  const now = Date.now()
  return {
    id: generateId(),
    ...owner,
    operationType: 'update',
    module: 'product',
    action: PRODUCT_RETURN_ACTION,
    resourceType: 'product',
    resourceId: businessId,
    changes: JSON.stringify({ code } satisfies ProductReturnChanges),
    operatedAt: now,
    createdAt: now,
    isDeleted: false,
  }
}
