/**
 * The tenant's colours and sizes, for rules that can't wait for a database. The attribute store, which
 * knows carts, registers itself here.
 */

import {
  SKIP_SKU_ATTRIBUTE_NAMES,
  type SkuCatalogColor,
  type SkuCatalogSize,
  type SpecAxisFillers,
} from '@corvane/shared/catalog'

export interface TenantAttributes {
  readonly globalColors: readonly SkuCatalogColor[]
  readonly globalSizes: readonly SkuCatalogSize[]
}

const NO_ATTRIBUTES: TenantAttributes = { globalColors: [], globalSizes: [] }

let readAttributes = (): TenantAttributes => NO_ATTRIBUTES

/** Read anew at every question: the lists change while carts are open. */
export function registerTenantAttributes(read: (() => TenantAttributes) | undefined): void {
  readAttributes = read ?? (() => NO_ATTRIBUTES)
}

/** The tenant's records for "not split by colour" and "not split by size", and those for any other name. */
export function readSpecAxisFillers(): SpecAxisFillers {
  const { globalColors, globalSizes } = readAttributes()
  return {
    axis1: globalColors.find(({ name }) => name.trim() === SKIP_SKU_ATTRIBUTE_NAMES.COLOR),
    axis2: globalSizes.find(({ name }) => name.trim() === SKIP_SKU_ATTRIBUTE_NAMES.SIZE),
    known: { axis1: globalColors, axis2: globalSizes },
  }
}
