/** How the parts of a product hang on it, and by what two of them are the same part. */

export interface ProductAggregateBinding {
  readonly table: 'product_skus' | 'product_suppliers' | 'product_sku_suppliers'
  readonly fkColumn: 'product_business_id'
  readonly dedupeKey: 'sku' | 'supplier_id' | 'sku_supplier'
}

export const PRODUCT_SKU_CODE_MERGE_BINDING: ProductAggregateBinding = {
  table: 'product_skus',
  fkColumn: 'product_business_id',
  dedupeKey: 'sku',
}

export const PRODUCT_AGGREGATE_CODE_MERGE_BINDINGS: readonly ProductAggregateBinding[] = [
  PRODUCT_SKU_CODE_MERGE_BINDING,
  { table: 'product_suppliers', fkColumn: 'product_business_id', dedupeKey: 'supplier_id' },
  { table: 'product_sku_suppliers', fkColumn: 'product_business_id', dedupeKey: 'sku_supplier' },
]

/** Without the parts of a product: a merge settles those through their bindings. */
export function codeMergeChildRewireTargets<Target extends { readonly table: string }>(
  targets: readonly Target[],
): readonly Target[] {
  const parts: readonly string[] = PRODUCT_AGGREGATE_CODE_MERGE_BINDINGS.map(({ table }) => table)
  return targets.filter(({ table }) => !parts.includes(table))
}
