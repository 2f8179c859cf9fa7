/** Makes the panel of colours and sizes work on a product form. */

import { matrixColumnsForContext } from '../../cart/ui/matrix/columns'
import type { MatrixHost, MatrixRowPrices } from '../../cart/ui/matrix/policy'
import type { SkuRefinementSource } from '../../cart/ui/matrix/source'
import type { ProductPackForm } from './useProductPackForm'

type OfQuantities = 'fillQtyForColor' | 'onSizeQuantityChange' | 'onColorTotalChange'

/** In pieces, whatever the form shows. The stock of a stored product can't be typed. */
export type FormRefinement = Omit<
  SkuRefinementSource,
  'columns' | 'showsStock' | 'isStockKnown' | OfQuantities
> &
  Partial<Pick<SkuRefinementSource, OfQuantities>>

export function createFormSpecSource(
  refinement: FormRefinement,
  {
    host,
    canViewCost,
    packForm,
  }: {
    readonly host: MatrixHost
    readonly canViewCost: boolean
    readonly packForm: ProductPackForm
  },
): SkuRefinementSource {
  const { toDisplayPrice, fromDisplayPrice, toDisplayQty, fromDisplayQty } = packForm
  const shown = (price: number | null) => (price === null ? null : toDisplayPrice(price))
  return {
    ...refinement,
    skuBreakdown: refinement.skuBreakdown.map((color) => ({
      ...color,
      colorTotalQty: toDisplayQty(color.colorTotalQty),
      sizes: color.sizes.map((size) => ({
        ...size,
        quantity: toDisplayQty(size.quantity),
        inventory: toDisplayQty(size.inventory),
      })),
    })),
    columns: matrixColumnsForContext({
      host,
      specMode: 'multi',
      canViewCost,
      viewUnitSuffix: packForm.priceUnit,
    }),
    rowPrices(colorId, sizeId): MatrixRowPrices {
      const { costPrice, retailPrice } = refinement.rowPrices(colorId, sizeId)
      return { costPrice: shown(costPrice), retailPrice: shown(retailPrice) }
    },
    showsStock: false,
    isStockKnown: true,
    onSkuPriceChange: (colorId, sizeId, field, price) =>
      refinement.onSkuPriceChange(colorId, sizeId, field, fromDisplayPrice(price)),
    fillCostForColor: (colorId, price) =>
      refinement.fillCostForColor(colorId, fromDisplayPrice(price)),
    fillRetailForColor: (colorId, price) =>
      refinement.fillRetailForColor(colorId, fromDisplayPrice(price)),
    fillQtyForColor: (colorId, quantity) =>
      refinement.fillQtyForColor?.(colorId, fromDisplayQty(quantity)),
    onSizeQuantityChange: (colorId, sizeId, quantity) =>
      refinement.onSizeQuantityChange?.(colorId, sizeId, fromDisplayQty(quantity)),
    onColorTotalChange: (colorId, change) =>
      refinement.onColorTotalChange?.(colorId, fromDisplayQty(change)),
  }
}
