/** Deleted partners give up the phone, number or name that a new partner may want. */

import { FNV1A_OFFSET_BASIS, fnv1a } from '../protocol/fnv1a'

const SECOND_BASIS = 0x9e3779b9
const DELETED_SUPPLIER = '__deleted_supplier__'

/** Rows of SKUs that keep a colour or size in use. */
export const ATTRIBUTE_FK_ACTIVE_SKU_FILTER = { isDeleted: false, isLatest: true } as const

export interface SkuVersionFlags {
  readonly isDeleted?: boolean | null | undefined
  readonly isLatest?: boolean | null | undefined
}

export function buildDeletedCustomerMemberNo(recordId: string): string {
  return `__deleted_customer__${stableSuffix(recordId)}`
}

/** Exactly the 20 characters that a phone column holds. */
export function buildDeletedCustomerPhone(recordId: string): string {
  return `__del_${stableSuffix(recordId)}`
}

export function buildDeletedSupplierName(recordId: string): string {
  return DELETED_SUPPLIER + stableSuffix(recordId)
}

/** Nobody is to read it: a document that names the supplier has the name of its day. */
export function isDeletedSupplierName(name: string): boolean {
  return name.startsWith(DELETED_SUPPLIER)
}

export function isActiveSkuAttributeReference(sku: SkuVersionFlags): boolean {
  return (
    sku.isDeleted === ATTRIBUTE_FK_ACTIVE_SKU_FILTER.isDeleted &&
    sku.isLatest === ATTRIBUTE_FK_ACTIVE_SKU_FILTER.isLatest
  )
}

export function filterActiveSkuAttributeReferences<Sku extends SkuVersionFlags>(
  skus: readonly Sku[],
): readonly Sku[] {
  return skus.filter(isActiveSkuAttributeReference)
}

/** 14 characters made of the id alone, so every device and the server find the same ones. */
function stableSuffix(recordId: string): string {
  const id = recordId.trim()
  if (id === '') throw new Error('recordId is required to build partner tombstone values')
  return [FNV1A_OFFSET_BASIS, SECOND_BASIS]
    .map((basis) => fnv1a(id, basis).toString(36).padStart(7, '0'))
    .join('')
}
