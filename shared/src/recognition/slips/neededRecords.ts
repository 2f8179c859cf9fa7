/** The records that a catalogue may lack, as a writer needs them to find or create each one. */

import type { PackFields } from '../../catalog/packs/pack'
import type { MediaReference } from '../../records/media/media'

export type Maybe<Value> = Value | null | undefined

/** What a purchase may already know about a product that the catalogue doesn't have. */
export interface ProductDetails {
  readonly productBusinessId?: Maybe<string>
  readonly barcode?: Maybe<string>
  readonly description?: Maybe<string>
  readonly images?: Maybe<readonly MediaReference[]>
  readonly categoryId?: Maybe<string>
}

export interface CatalogPrices {
  readonly costPrice?: Maybe<number>
  readonly retailPrice?: Maybe<number>
}

interface Requirement {
  readonly key: string
  readonly tenantId: string
}

export interface PackRequirement {
  readonly isPackPrice: PackFields['isPackPrice']
  readonly packRatio: number | null
  readonly packUnitName: string | null
}

export interface ProductRequirement
  extends Requirement,
    ProductDetails,
    CatalogPrices,
    PackRequirement {
  readonly productCode: string
  readonly originBillNo: string
  readonly specMode: 'single' | 'multi'
}

export interface AttributeRequirement extends Requirement {
  readonly name: string
}

export interface SkuRequirement extends Requirement, CatalogPrices {
  readonly skuCode: string
  readonly colorKey: string
  readonly sizeKey: string
  readonly colorName: string
  readonly sizeName: string
  readonly originBillNo: string
}

export interface NewProductSkuRequirement extends SkuRequirement {
  readonly productKey: string
}

export interface ExistingProductSkuRequirement extends SkuRequirement {
  readonly productBusinessId: string
}

export interface SupplierLinkRequirement extends Requirement, PackRequirement {
  readonly productKey: string
  readonly supplierId: string
  readonly supplierProductCode: string | undefined
  readonly supplierPrice: number
  readonly originBillNo: string
}

export type ByKey<Entry> = Readonly<Record<string, Entry>>

/** Keeps the order in which the keys were first needed. */
export function collectByKey<Entry extends Requirement>(
  entries: readonly Entry[],
  merge: (stored: Entry, next: Entry) => Entry,
): ByKey<Entry> {
  const byKey = new Map<string, Entry>()
  for (const entry of entries) {
    const stored = byKey.get(entry.key)
    byKey.set(entry.key, stored ? merge(stored, entry) : entry)
  }
  return Object.fromEntries(byKey)
}

export function keepFirst<Entry>(stored: Entry): Entry {
  return stored
}

export function keepLast<Entry>(_stored: Entry, next: Entry): Entry {
  return next
}

/** The first line sets the product up; later ones fill its gaps and can only raise its retail price. */
export function mergeProductRequirement(
  stored: ProductRequirement,
  next: ProductRequirement,
): ProductRequirement {
  return {
    ...stored,
    specMode: next.specMode === 'multi' ? 'multi' : stored.specMode,
    productBusinessId: stored.productBusinessId ?? next.productBusinessId,
    barcode: stored.barcode ?? next.barcode,
    description: stored.description ?? next.description,
    images: stored.images ?? next.images,
    categoryId: stored.categoryId ?? next.categoryId,
    retailPrice: higherPrice(stored.retailPrice, next.retailPrice),
  }
}

function higherPrice(a: Maybe<number>, b: Maybe<number>): Maybe<number> {
  if (a == null || b == null) return a ?? b
  return Math.max(a, b)
}
