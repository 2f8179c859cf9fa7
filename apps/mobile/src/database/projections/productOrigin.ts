/** Products are listed newest first. The row that says when a product came into being is its current one. */

import { ownValue } from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import { fetchByTenantAndFieldChunks } from '../queries/chunks'

/** Epoch milliseconds by product business id. */
export type ProductOriginTimes = Readonly<Record<string, number>>

interface DatedProduct {
  readonly id: string
  readonly businessId: string
  readonly createdAt?: Date | number | null | undefined
}

/**
 * Without both conditions an older version or a deleted row could supply the time.
 */
export function productOriginRowClauses() {
  return [Q.where('is_latest', true), Q.where('is_deleted', false)]
}

export async function fetchProductOriginCreatedAtMsByBusinessIds(
  database: Database,
  tenantId: string,
  productBusinessIds: readonly string[],
): Promise<ProductOriginTimes> {
  const products = await fetchByTenantAndFieldChunks(
    database,
    'products',
    tenantId,
    'business_id',
    productBusinessIds,
    productOriginRowClauses(),
  )
  // An id without a live current row gets no key. If two rows share a business id, the time of the
  // last one stays.
  return Object.fromEntries(products.map((product) => [product.businessId, createdAtOf(product)]))
}

export function resolveProductOriginCreatedAtMs(
  product: DatedProduct,
  originTimes?: ProductOriginTimes,
): number {
  // A fetched time wins even when it is 0, since ?? passes over null and undefined alone.
  return originTimeOf(originTimes, product.businessId) ?? createdAtOf(product)
}

export function resolveProductOriginCreatedAtMsForBusinessId(
  businessId: string,
  product?: DatedProduct,
  originTimes?: ProductOriginTimes,
): number {
  // With a product at hand its own business id is looked up, not the argument.
  if (product) return resolveProductOriginCreatedAtMs(product, originTimes)
  return originTimeOf(originTimes, businessId) ?? 0
}

export function compareProductsByCreatedDesc(
  one: DatedProduct,
  other: DatedProduct,
  originTimes?: ProductOriginTimes,
): number {
  // Other minus one puts the newer first: for 5 against 9 it is 4, so the 9 comes before.
  const difference =
    resolveProductOriginCreatedAtMs(other, originTimes) -
    resolveProductOriginCreatedAtMs(one, originTimes)
  // A difference of 0 is falsy and leads on to the ids, so products of one moment don't depend on
  // their order in the input.
  return difference || identityOf(one).localeCompare(identityOf(other))
}

export function sortProductsByCreatedDesc(
  products: DatedProduct[],
  originTimes?: ProductOriginTimes,
): void {
  // Sorts the caller's array in place, so it must be one that may change.
  products.sort((one, other) => compareProductsByCreatedDesc(one, other, originTimes))
}

function originTimeOf(
  originTimes: ProductOriginTimes | undefined,
  businessId: string,
): number | undefined {
  return originTimes && ownValue(originTimes, businessId)
}

function createdAtOf({ createdAt }: DatedProduct): number {
  // Number turns a Date into epoch milliseconds and leaves a number as it is. Without a date the
  // product counts as 0 and sorts behind those dated after 1970.
  return Number(createdAt ?? 0)
}

function identityOf({ businessId, id }: DatedProduct): string {
  return businessId || id
}
