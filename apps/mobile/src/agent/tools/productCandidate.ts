import { buildDecisionOptionPriceDisplayMeta } from '@corvane/shared/catalog'
import type { CartItem } from '../../cart/line'
import type { SearchProduct } from '../../queries/products/searchProduct'
import type { ProductCandidate } from './outcomes'

/** A product among which the user chooses, as he knows it: by its picture, what it sells for, and how many there are. */
export function toProductDecisionCandidate(
  product: SearchProduct,
  lines: readonly Pick<CartItem, 'productBusinessId'>[],
): ProductCandidate {
  const { productBusinessId, productCode, retailPriceSummary, retailPrice, inventory } = product
  const { imageUrl, imageMediaRef } = product
  const price = buildDecisionOptionPriceDisplayMeta({
    summary: retailPriceSummary,
    priceLabel: '售价',
    fallbackPrice: retailPrice,
  })
  return {
    productBusinessId,
    productCode,
    displayMeta: { ...price, inventory },
    imageUrl,
    imageMediaRef,
    inCart: lines.some((line) => line.productBusinessId === productBusinessId),
  }
}
