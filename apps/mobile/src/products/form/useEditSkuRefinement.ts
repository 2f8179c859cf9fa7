import type {
  SkuBreakdown,
  SkuBreakdownRow,
  SkuCatalogColor,
  SkuCatalogSize,
} from '@corvane/shared/catalog'
import { groupBy } from '@corvane/shared/records'
import { useState } from 'react'
import { DEFAULT_COLOR, DEFAULT_SIZE } from '../../bookkeeping/lineSnapshots'
import type { SkuPriceField } from '../../cart/ui/matrix/source'
import type { ProductFormSku } from './schema'
import { mergeQuickPriceForColorSkus, skuComboKey } from './skuRows'

type ChangeIds = (change: (ids: readonly string[]) => readonly string[]) => void

export interface EditSkuRefinementInput {
  readonly skus: readonly ProductFormSku[]
  /** Those that the product had when it was opened: they stay. */
  readonly hydratedColorIds: ReadonlySet<string>
  readonly hydratedSizeIds: ReadonlySet<string>
  readonly setSelectedColors: ChangeIds
  readonly setSelectedSizes: ChangeIds
  /** Gets the rows with their new prices, and the keys of those that the user priced. */
  readonly applySkuPriceOverrides: (
    rows: readonly ProductFormSku[],
    touchedKeys: readonly string[],
  ) => void
}

/**
 * The colours and sizes of a stored product. Its stock can't be changed here: that is counted, or bought and sold.
 */
export function useEditSkuRefinement({
  skus,
  hydratedColorIds,
  hydratedSizeIds,
  setSelectedColors,
  setSelectedSizes,
  applySkuPriceOverrides,
}: EditSkuRefinementInput) {
  const [chosenColorId, select] = useState<string | null>(null)
  const skuBreakdown = buildSkuBreakdownFromSkus(skus)
  const isThere = skuBreakdown.some(({ colorId }) => colorId === chosenColorId)
  const fillForColor = (colorId: string, field: SkuPriceField, price: number | null) => {
    const prices = {
      costPrice: price,
      applyCost: field === 'costPrice',
      retailPrice: price,
      applyRetail: field === 'retailPrice',
    }
    const ofColor = skus.filter((row) => (row.colorId ?? '') === colorId)
    applySkuPriceOverrides(
      mergeQuickPriceForColorSkus(skus, colorId, prices),
      ofColor.map(skuComboKey),
    )
  }
  return {
    skuBreakdown,
    totalQuantity: skuBreakdown.reduce((sum, { colorTotalQty }) => sum + colorTotalQty, 0),
    selectedColorId: isThere ? chosenColorId : (skuBreakdown[0]?.colorId ?? null),
    lockedColorIds: [...hydratedColorIds],
    lockedSizeIds: [...hydratedSizeIds],
    onColorSelect: select,
    onAddColor({ id }: SkuCatalogColor) {
      setSelectedColors((ids) => (ids.includes(id) ? ids : [...ids, id]))
      select(id)
    },
    onAddSize: (_colorId: string, { id }: SkuCatalogSize) =>
      setSelectedSizes((ids) => (ids.includes(id) ? ids : [...ids, id])),
    onDeleteColor(colorId: string) {
      if (hydratedColorIds.has(colorId)) return
      setSelectedColors((ids) => ids.filter((id) => id !== colorId))
    },
    onDeleteSize(_colorId: string, sizeId: string) {
      if (hydratedSizeIds.has(sizeId)) return
      setSelectedSizes((ids) => ids.filter((id) => id !== sizeId))
    },
    onSkuPriceChange(colorId: string, sizeId: string, field: SkuPriceField, price: number | null) {
      if (price === null) return
      const key = skuComboKey({ colorId, sizeId })
      const priced = skus.map((row) =>
        skuComboKey(row) === key ? { ...row, [field]: price } : row,
      )
      applySkuPriceOverrides(priced, [key])
    },
    fillCostForColor: (colorId: string, cost: number | null) =>
      fillForColor(colorId, 'costPrice', cost),
    fillRetailForColor: (colorId: string, retail: number | null) =>
      fillForColor(colorId, 'retailPrice', retail),
  }
}

function buildSkuBreakdownFromSkus(skus: readonly ProductFormSku[]): SkuBreakdown {
  const colors = groupBy(skus, ({ colorId }) => colorId ?? '')
  return [...colors].map(
    ([colorId, rows]): SkuBreakdownRow => ({
      colorId,
      colorName: rows[0]?.colorName.trim() || DEFAULT_COLOR,
      colorTotalQty: rows.reduce((sum, { inventory }) => sum + inventory, 0),
      sizes: rows.map(({ sizeId, sizeName, inventory }) => ({
        sizeId: sizeId ?? '',
        sizeName: sizeName.trim() || DEFAULT_SIZE,
        quantity: inventory,
        inventory,
      })),
    }),
  )
}
