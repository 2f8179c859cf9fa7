/**
 * Colours, sizes and codes may have changed since a line or form took them, and another colour may have the old name by
 * now. What is written goes by ids: whatever the catalogue has is called as it calls it, before anything is looked up.
 */

import { isMatrixSkuState, mapCells, type SkuState } from '@corvane/shared/catalog'
import { isUnsplitAttributeName } from '@corvane/shared/recognition'
import type { Database } from '@nozbe/watermelondb'
import type { CartItem } from '../../../cart/line'
import { resolveStoredProductIdentity } from '../../../database/projections/productCodeIdentity'
import { fetchColorsByIds, fetchSizesByIds } from '../../../database/queries/chunks'
import type { NewSkuInput } from '../product/openingStock'
import { fetchLiveVersions } from '../product/versions'

type Names = ReadonlyMap<string, string>

interface SpecIds {
  readonly colorId?: string | null | undefined
  readonly sizeId?: string | null | undefined
}

export async function withPresentNames(
  database: Database,
  tenantId: string,
  lines: readonly CartItem[],
): Promise<readonly CartItem[]> {
  const specs = lines.flatMap(({ skuState }) => specsOf(skuState))
  const productIds = lines.map((line) => line.productBusinessId)
  const [names, products] = await Promise.all([
    readNames(database, tenantId, specs),
    fetchLiveVersions(database, 'products', tenantId, 'business_id', productIds),
  ])
  const codes = new Map(
    products.map((row) => [row.businessId, resolveStoredProductIdentity(row).code]),
  )
  return lines.map((line) => ({
    ...line,
    // Goods that are sold by their hang tag alone are called what that says.
    ...(!line.customFields?.inventorySale && {
      productCode: codes.get(line.productBusinessId) ?? line.productCode,
    }),
    ...(line.skuState && { skuState: renameCells(line.skuState, names) }),
  }))
}

export async function withPresentSkuNames(
  database: Database,
  tenantId: string,
  skus: readonly NewSkuInput[],
): Promise<readonly NewSkuInput[]> {
  const names = await readNames(database, tenantId, skus)
  return skus.map(({ colorId, sizeId, colorName, sizeName, ...sku }) => ({
    ...sku,
    colorName: names.get(colorId ?? '') ?? colorName,
    sizeName: names.get(sizeId ?? '') ?? sizeName,
  }))
}

async function readNames(
  database: Database,
  tenantId: string,
  specs: readonly SpecIds[],
): Promise<Names> {
  const colorIds = specs.map(({ colorId }) => colorId)
  const sizeIds = specs.map(({ sizeId }) => sizeId)
  const [colors, sizes] = await Promise.all([
    fetchColorsByIds(database, tenantId, colorIds),
    fetchSizesByIds(database, tenantId, sizeIds),
  ])
  return new Map([...colors, ...sizes].map(({ id, name }) => [id, name]))
}

function specsOf(state: SkuState | undefined): readonly SpecIds[] {
  return state && isMatrixSkuState(state) ? Object.values(state.allocations) : []
}

function renameCells(state: SkuState, names: Names): SkuState {
  if (!isMatrixSkuState(state)) return state
  return mapCells(state, (cell) => ({
    ...cell,
    colorName: presentName(names.get(cell.colorId), cell.colorName),
    sizeName: presentName(names.get(cell.sizeId), cell.sizeName),
  }))
}

/** Beside a colour, carts have a word of their own for the size that there isn't. */
function presentName(stored: string | undefined, inCart: string): string {
  return stored === undefined || isUnsplitAttributeName(stored) ? inCart : stored
}
