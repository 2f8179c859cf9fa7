/**
 * Colours, sizes and codes may have changed since a line or form took them, and another colour may have the old name by
 * now. What is written goes by ids: whatever the catalogue has is called as it calls it, before anything is looked up.
 */

import {
  allCells,
  isMatrixSkuState,
  type MatrixPricingState,
  type MatrixSkuState,
  mapCells,
  type SkuCatalogColor,
} from '@corvane/shared/catalog'
import { isUnsplitAttributeName } from '@corvane/shared/recognition'
import type { Database } from '@nozbe/watermelondb'
import type { CartItem } from '../../cart/line'
import { type NamesById, readProductCodes, readSpecNames } from '../catalogueNames'
import type { NewSkuInput } from '../product/openingStock'

export async function withPresentNames(
  database: Database,
  tenantId: string,
  lines: readonly CartItem[],
): Promise<readonly CartItem[]> {
  const specs = lines.flatMap(({ skuState }) => allCells(skuState))
  const productIds = lines.map((line) => line.productBusinessId)
  const [names, codes] = await Promise.all([
    readSpecNames(database, tenantId, specs),
    readProductCodes(database, tenantId, productIds),
  ])
  return lines.map((line) => ({
    ...line,
    // Goods that are sold by their hang tag alone are called what that says.
    ...(!line.customFields?.inventorySale && {
      productCode: codes.get(line.productBusinessId) ?? line.productCode,
    }),
    ...(line.skuState &&
      isMatrixSkuState(line.skuState) && { skuState: renameMatrix(line.skuState, names) }),
    ...renameDrafts(line, names),
  }))
}

/** New products are created with the colours and sizes of their drafts. */
function renameDrafts(
  { purchaseNewProductDraft: bought, salesNewProductDraft: sold }: CartItem,
  names: NamesById,
): Partial<CartItem> {
  const rename = (pricing: MatrixPricingState) => ({
    ...pricing,
    matrix: renameMatrix(pricing.matrix, names),
  })
  const catalogDraft = sold?.catalogDraft
  return {
    ...(bought?.pricing && {
      purchaseNewProductDraft: { ...bought, pricing: rename(bought.pricing) },
    }),
    ...(sold &&
      catalogDraft?.pricing && {
        salesNewProductDraft: {
          ...sold,
          catalogDraft: { ...catalogDraft, pricing: rename(catalogDraft.pricing) },
        },
      }),
  }
}

export async function withPresentSkuNames(
  database: Database,
  tenantId: string,
  skus: readonly NewSkuInput[],
): Promise<readonly NewSkuInput[]> {
  const names = await readSpecNames(database, tenantId, skus)
  return skus.map(({ colorId, sizeId, colorName, sizeName, ...sku }) => ({
    ...sku,
    colorName: names.get(colorId ?? '') ?? colorName,
    sizeName: names.get(sizeId ?? '') ?? sizeName,
  }))
}

function renameMatrix(matrix: MatrixSkuState, names: NamesById): MatrixSkuState {
  const rename = <Value extends SkuCatalogColor>(value: Value): Value => ({
    ...value,
    name: presentName(names.get(value.id), value.name),
  })
  const { colors, sizes } = matrix.catalog
  const catalog = { ...matrix.catalog, colors: colors.map(rename), sizes: sizes.map(rename) }
  return mapCells({ ...matrix, catalog }, (cell) => ({
    ...cell,
    colorName: presentName(names.get(cell.colorId), cell.colorName),
    sizeName: presentName(names.get(cell.sizeId), cell.sizeName),
  }))
}

/** Beside a colour, carts have a word of their own for the size that there isn't. */
function presentName(stored: string | undefined, inCart: string): string {
  return stored === undefined || isUnsplitAttributeName(stored) ? inCart : stored
}
