/** The SKUs that one submission needs, by what its lines know of them. */

import { CODE_SEPARATOR, cleanAttributeName, isSkipSkuAttributeName } from '@corvane/shared/catalog'
import { createLogger } from '../log/logger'
import { DEFAULT_COLOR, DEFAULT_SIZE } from './lineSnapshots'

export interface RegisteredSku {
  /** The id of its row. */
  readonly id: string
  readonly businessId: string
  readonly productBusinessId: string
  readonly sku: string
  readonly costPrice: number | null
  readonly retailPrice: number | null
  readonly colorName: string
  readonly sizeName: string
}

/** Each SKU stands under its business id and under its materialisation key. */
export type SkuRegistry = Map<string, RegisteredSku>

const log = createLogger('SkuMaterializer')

/** Names that differ only in how they are written give one key, and so do the two that mean "not split". */
export function buildSkuMaterializationKey(
  productBusinessId: string,
  colorName: string,
  sizeName: string,
): string {
  const color = isSkipSkuAttributeName(colorName) ? DEFAULT_COLOR : cleanAttributeName(colorName)
  const size = isSkipSkuAttributeName(sizeName) ? DEFAULT_SIZE : cleanAttributeName(sizeName)
  return [productBusinessId, color, size].join(CODE_SEPARATOR)
}

export function registerSkuInRegistry(
  registry: SkuRegistry,
  key: string,
  sku: RegisteredSku,
): void {
  registry.set(sku.businessId, sku)
  registry.set(key, sku)
}

export function findSkuInRegistry(
  registry: SkuRegistry,
  key: string,
  productBusinessId: string,
): RegisteredSku | undefined {
  const sku = registry.get(key)
  return sku?.productBusinessId === productBusinessId ? sku : undefined
}

export function lookupDefaultSku(
  registry: SkuRegistry,
  productBusinessId: string,
  productCode: string,
): RegisteredSku {
  const key = buildSkuMaterializationKey(productBusinessId, DEFAULT_COLOR, DEFAULT_SIZE)
  const sku = findSkuInRegistry(registry, key, productBusinessId)
  if (sku) return sku
  log.error(`Default SKU not found in registry: ${key}`)
  throw new Error(`实体化失败：找不到默认 SKU (product=${productCode || productBusinessId})`)
}
