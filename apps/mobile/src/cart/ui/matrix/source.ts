/** What the panel of colours and sizes works on: a cart line, or a product form. */

import type { SkuBreakdown, SkuCatalogColor, SkuCatalogSize } from '@corvane/shared/catalog'
import type { MatrixColumn } from './columns'
import type { MatrixRowPrices } from './policy'

export type SkuPriceField = 'costPrice' | 'retailPrice'

/** All figures are in the unit in which its host shows them, be that pieces or packs. */
export interface SkuRefinementSource {
  readonly skuBreakdown: SkuBreakdown
  readonly selectedColorId: string | null
  /** Those that the stored product has: they can't be removed or renamed. */
  readonly lockedColorIds: readonly string[]
  readonly lockedSizeIds: readonly string[]
  /** None for goods that the catalogue doesn't split: their sizes have quantities only. */
  readonly columns: readonly MatrixColumn[]
  readonly rowPrices: (colorId: string, sizeId: string) => MatrixRowPrices
  readonly showsStock: boolean
  readonly isStockKnown: boolean
  /** Why it takes no further colours and sizes now. */
  readonly additionRefusal?: string | undefined

  readonly onColorSelect: (colorId: string) => void
  readonly onSizeQuantityChange: (colorId: string, sizeId: string, quantity: number) => void
  /** One more or one less of every size. */
  readonly onColorTotalChange?: ((colorId: string, change: number) => void) | undefined
  readonly onSkuPriceChange: (
    colorId: string,
    sizeId: string,
    field: SkuPriceField,
    price: number,
  ) => void
  readonly fillCostForColor: (colorId: string, price: number) => void
  readonly fillRetailForColor: (colorId: string, price: number) => void
  readonly fillQtyForColor: (colorId: string, quantity: number) => void
  readonly onAddColor: (color: SkuCatalogColor) => void
  readonly onAddSize: (colorId: string, size: SkuCatalogSize) => void
  readonly onDeleteColor: (colorId: string) => void
  readonly onDeleteSize: (colorId: string, sizeId: string) => void
  /** Without them names stay as they are. */
  readonly onUpdateColorName?: ((colorId: string, name: string) => void) | undefined
  readonly onUpdateSizeName?: ((colorId: string, sizeId: string, name: string) => void) | undefined
}
