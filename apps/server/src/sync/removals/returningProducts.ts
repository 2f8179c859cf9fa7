/** Puts removed products back on the list. */

import { generateId, renameSkuCode } from '@corvane/shared/catalog'
import {
  isSameSku,
  nextVersion,
  PRODUCT_RETURN_ACTION,
  type ProductReturnChanges,
  type SyncRecord,
  type SyncTableName,
} from '@corvane/shared/sync'
import type { Caller } from '../../accounts/caller'
import type { Sql } from '../../database/database'
import { store } from '../rows/store'
import { findRows, type Write } from '../rows/storedRows'
import { PART_TABLES, type ProductRemovals } from './productRemovals'
import { findReturningWords, withHeirs } from './wordRemovals'

/** Answers what is back, as it was until now. */
export async function bringBack(
  sql: Sql,
  caller: Caller,
  returning: ProductRemovals['returning'],
): Promise<readonly SyncRecord[]> {
  const returned: SyncRecord[] = []
  // One after the other: each product is stored before the next looks for a free code, so two that
  // return with the same code don't both get it.
  for (const [productId, skuIds] of returning) {
    const [product] = await findRows(sql, 'products', caller.tenantId, 'business_id', [productId])
    if (product) returned.push(...(await bringProductBack(sql, caller, product, skuIds)))
  }
  return returned
}

async function bringProductBack(
  sql: Sql,
  caller: Caller,
  product: SyncRecord,
  skuIds: readonly string[],
): Promise<readonly SyncRecord[]> {
  const { tenantId } = caller
  const parts = await findParts(sql, tenantId, [String(product.businessId)])
  const whole = await withHeirs(sql, tenantId, [{ table: 'products', row: product }, ...parts])
  const isRemoved = product.isDeleted === true
  const liveSkus = whole.filter((part) => isLive(part) && part.table === 'product_skus')
  // A SKU that came in returns unless a live one is already the same. Other rows return only along
  // with a removed product, and only if they went no earlier: with the product removed at 200, a
  // part removed at 200 returns and one removed at 150 doesn't. The product passes this test
  // itself, as its own time is equal.
  const isReturning = ({ row }: Write) =>
    skuIds.includes(String(row.businessId))
      ? !liveSkus.some((live) => isSameSku(live.row, row))
      : // What was taken off the product before it went stays off.
        isRemoved && Number(row.lastModified) >= Number(product.lastModified)
  const returning = whole.filter((part) => !isLive(part) && isReturning(part))
  // Without anything to revive there is no log entry either.
  if (returning.length === 0) return []

  const code = String(product.code)
  // A product that is still live keeps its code, as only SKUs or other parts return to it.
  const takeCode = isRemoved && (await loadFreeNames(sql, tenantId, 'products', [code]))
  const newCode = takeCode ? takeCode(code) : code
  // SKU codes are renamed along with the product's code; rows without one stay as they are.
  const rename = ({ table, row }: Write): SyncRecord => {
    if (table === 'products') return { ...row, code: newCode }
    return row.sku ? { ...row, sku: renameSkuCode(String(row.sku), code, newCode) } : row
  }
  const revived = returning.map((part) => revive(part.table, rename(part)))
  await store(sql, tenantId, [
    [
      ...revived,
      ...(await findReturningWords(sql, tenantId, revived)),
      logReturn(caller, {
        module: 'product',
        action: PRODUCT_RETURN_ACTION,
        resourceId: String(product.businessId),
        changes: { code: newCode } satisfies ProductReturnChanges,
      }),
    ],
  ])
  // The rows from before the revival, because countLateSalesOnce compares movements with their old
  // lastModified.
  return returning.map(({ row }) => row)
}

/**
 * Removed parts are included, so callers must sort them with isLive: one wants the removed ones,
 * the other those still live.
 */
export async function findParts(
  sql: Sql,
  tenantId: string,
  productIds: readonly string[],
): Promise<readonly Write[]> {
  const parts: Write[] = []
  for (const table of PART_TABLES) {
    const rows = await findRows(sql, table, tenantId, 'product_business_id', productIds)
    parts.push(...rows.map((row) => ({ table, row })))
  }
  return parts
}

/**
 * A missing or null flag counts as live.
 */
export function isLive({ row }: Write): boolean {
  return row.isDeleted !== true
}

const NAMES = { products: 'code', suppliers: 'name' } as const

/** Somebody may have entered the product or supplier anew since. What is answered once is taken. */
export async function loadFreeNames(
  sql: Sql,
  tenantId: string,
  table: keyof typeof NAMES,
  wanted: readonly string[],
): Promise<(name: string) => string> {
  // All candidates are read at once, so the function returned needs no database, but it knows only
  // the names in `wanted`. With A1 and A1-2 taken, A1 becomes A1-3, and asking for A1 again gives
  // A1-4. When every candidate is taken, the name comes back unchanged.
  const column = NAMES[table]
  const rows = await findRows(sql, table, tenantId, column, wanted.flatMap(listNames))
  const taken = new Set(
    rows.filter(({ isDeleted }) => isDeleted !== true).map((row) => row[column]),
  )
  return (name) => {
    const free = listNames(name).find((one) => !taken.has(one)) ?? name
    taken.add(free)
    return free
  }
}

function listNames(name: string): readonly string[] {
  // The name itself, then -2 up to -100.
  return [name, ...Array.from({ length: 99 }, (_, index) => `${name}-${index + 2}`)]
}

function revive(table: SyncTableName, row: SyncRecord): Write {
  const isGoods = table === 'products' || table === 'product_skus'
  // The new version follows from the row's own sequence and eventId, so the row has to be passed
  // as it was stored. Being spread after the row, it replaces the old values.
  const version = nextVersion({ sequence: Number(row.sequence), eventId: String(row.eventId) })
  const eventType = isGoods ? 'updated' : 'price_updated'
  return { table, row: { ...row, ...version, eventType, isDeleted: false } }
}

interface Return {
  readonly module: 'product' | 'customer' | 'supplier'
  readonly action: string
  readonly resourceId: string
  readonly changes: object
}

/** Lets the devices tell whom it concerns. */
export function logReturn(
  { tenantId, userId }: Caller,
  { module, changes, ...back }: Return,
): Write {
  // Nothing is stored here: the caller has to write the entry together with the rows it tells of.
  const now = Date.now()
  const row = {
    ...back,
    id: generateId(),
    tenantId,
    userId,
    operationType: 'update',
    module,
    resourceType: module,
    changes: JSON.stringify(changes),
    operatedAt: now,
    createdAt: now,
    isDeleted: false,
  }
  return { table: 'operation_logs', row }
}
