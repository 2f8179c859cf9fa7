/** How the cart is to take a line that was decided elsewhere. */

import { resolvePrefillCartEntry, type SpecMode } from '@corvane/shared/catalog'
import type { CartAddOptions } from '../../../cart/adding/request'
import {
  buildPrefillLinePricingFromDetail,
  type PrefillItem,
  resolvePrefillPiecePrice,
} from '../../../cart/prefill'
import type { SnapshotLine } from './fold'

/** Of a line that was spoken or suggested: it counts in the unit that the screen shows, and names by ear. */
export function buildAiPrefillCartOptions(
  item: PrefillItem,
  specMode: SpecMode,
  extra: CartAddOptions = {},
): CartAddOptions {
  const { unit: spokenUnit, linePricing } = item
  return {
    quantityDenomination: 'screen',
    hintMatchPolicy: 'spoken',
    ...(spokenUnit && { spokenUnit }),
    ...(linePricing && { linePricing }),
    ...resolvePrefillCartEntry({ ...item, specMode }),
    ...extra,
  }
}

/** Of a line of a document: its price is also the last one known. Goods of a new one come in the packs of today. */
export function snapshotCartOptions(line: SnapshotLine, areTraded: boolean): CartAddOptions {
  const { quantity, productCode, skuBusinessId, skuState, isPackPrice } = line
  const { packRatio, packUnitName } = line
  const { colorName = '', sizeName = '' } = line
  const unitPrice = resolvePrefillPiecePrice(line)
  const linePricing = line.linePricing ?? buildPrefillLinePricingFromDetail(unitPrice)
  const hint = colorName || sizeName ? { colorName, sizeName } : null
  return {
    quantityDenomination: 'base',
    quantity: quantity ?? 1,
    ...(unitPrice !== undefined && { unitPrice }),
    ...(linePricing && { linePricing: { ...linePricing, history: unitPrice } }),
    ...(skuState
      ? { skuState }
      : { skuBusinessId, tagOcrHint: hint, rowLabels: { productCode, colorName, sizeName } }),
    isPackPrice: isPackPrice ?? undefined,
    tradedIn: areTraded ? { packRatio, packUnitName } : undefined,
  }
}
