/** Finds the SKU, or the cell of a line, that a colour and a size name: by id where there is one, else by name. */

import {
  allCells,
  buildSkuAllocationKey,
  type CatalogSku,
  cleanAttributeName,
  type SkuAllocation,
  type SkuState,
} from '@corvane/shared/catalog'
import { isSameColorName, type SkuAttributeRow } from '@corvane/shared/recognition'
import type { CartSku } from '../line'

type MaybeName = string | null | undefined

export interface SkuContext {
  readonly skuBusinessId?: string | null | undefined
  readonly colorName?: MaybeName
  readonly sizeName?: MaybeName
}

export function buildSkuBusinessIdByAllocationKey(
  skus: readonly CartSku[],
): Readonly<Record<string, string>> {
  const ids: Record<string, string> = {}
  for (const { id, colorId, sizeId } of skus) {
    if (colorId && sizeId) ids[buildSkuAllocationKey(colorId, sizeId)] = id
  }
  return ids
}

/** A colour that was deleted and made again has another id in the line than in its SKUs. */
export function buildSkuBusinessIdByAllocationKeyWithFallback(
  skuState: SkuState,
  skus: readonly CartSku[],
): Readonly<Record<string, string>> {
  const ids = { ...buildSkuBusinessIdByAllocationKey(skus) }
  for (const { key, colorName, sizeName } of allCells(skuState)) {
    if (Object.hasOwn(ids, key)) continue
    const id = findSkuBusinessIdByAttributeNames(skus, colorName, sizeName)
    if (id !== undefined) ids[key] = id
  }
  return ids
}

export function findSkuOfCell<Sku extends Pick<CatalogSku, 'colorId' | 'sizeId'>>(
  skus: readonly Sku[],
  { colorId, sizeId }: Pick<SkuAllocation, 'colorId' | 'sizeId'>,
): Sku | undefined {
  return skus.find((sku) => sku.colorId === colorId && sku.sizeId === sizeId)
}

/** Without a name only a product of one SKU has an answer. */
export function findSkuBusinessIdByAttributeNames(
  skus: readonly CartSku[],
  colorName: MaybeName,
  sizeName: MaybeName,
): string | undefined {
  if (!cleanName(colorName) && !cleanName(sizeName))
    return skus.length === 1 ? skus[0]?.id : undefined
  return findByAttributeNames(skus, colorName, sizeName)?.id
}

export function findAllocationByAttributeNames(
  skuState: SkuState,
  colorName: MaybeName,
  sizeName: MaybeName,
): SkuAllocation | undefined {
  if (!cleanName(colorName) && !cleanName(sizeName)) return undefined
  return findByAttributeNames(allCells(skuState), colorName, sizeName)
}

export function findSkuByContext(
  skus: readonly CartSku[],
  { skuBusinessId, colorName, sizeName }: SkuContext,
): CartSku | undefined {
  const id = skuBusinessId || findSkuBusinessIdByAttributeNames(skus, colorName, sizeName)
  return skus.find((sku) => sku.id === id)
}

export function cleanName(name: MaybeName): string {
  return cleanAttributeName(name ?? '')
}

/** An empty name fits everything. Colours may be written otherwise (红, 红色), sizes may not. */
function findByAttributeNames<Entry extends SkuAttributeRow>(
  entries: readonly Entry[],
  colorName: MaybeName,
  sizeName: MaybeName,
): Entry | undefined {
  const color = cleanName(colorName)
  const size = cleanName(sizeName)
  const ofSize = size ? entries.filter((entry) => cleanName(entry.sizeName) === size) : entries
  if (!color) return ofSize[0]
  return (
    ofSize.find((entry) => cleanName(entry.colorName) === color) ??
    ofSize.find((entry) => isSameColorName(entry.colorName ?? '', color))
  )
}
