/** By what the product list is narrowed, beside what is typed. */

import type { ProductSearchFilters } from '../../queries/search/scope'

/** A user puts goods on sale or takes them off; nobody chooses the third status. */
export type ProductStatusChoice = 'active' | 'inactive'

export interface ProductListFilters {
  readonly hideZeroStock: boolean
  /** Undefined: all of them. */
  readonly productStatus: ProductStatusChoice | undefined
}

export const NO_PRODUCT_FILTERS: ProductListFilters = {
  hideZeroStock: false,
  productStatus: undefined,
}

/** Whatever is neither stands for all products. */
export function normalizeStatus(
  value: string | readonly string[],
): ProductStatusChoice | undefined {
  const status = typeof value === 'string' ? value : value[0]
  return status === 'active' || status === 'inactive' ? status : undefined
}

export function formatStatusChipLabel(label: string, count: number | undefined): string {
  return count === undefined ? label : `${label} (${count})`
}

export function countActiveFilters({ hideZeroStock, productStatus }: ProductListFilters): number {
  return Number(hideZeroStock) + Number(productStatus !== undefined)
}

export function toSearchFilters({
  hideZeroStock,
  productStatus,
}: ProductListFilters): ProductSearchFilters {
  return { status: productStatus, hideZeroStock, hideSystemProduct: true }
}
