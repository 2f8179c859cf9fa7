/** How a product reads in the choice between several that carry the same barcode. */

import {
  EMPTY_READ_PACK,
  formatReadPriceText,
  type ReadPackDisplayContext,
} from '@corvane/shared/catalog'
import type { ShownMedia } from '@corvane/shared/records'
import { Colors } from './tokens'

export interface BarcodeDisambiguationCandidate {
  readonly productBusinessId: string
  readonly code: string
  readonly retailPrice?: number | null | undefined
  /** In pieces. */
  readonly inventory?: number | null | undefined
  readonly readPack?: ReadPackDisplayContext | null | undefined
  readonly imageUrl?: string | undefined
  readonly imageMediaRef?: ShownMedia | undefined
}

const LOW_STOCK = 5

export function formatRetailPriceLabel(
  retailPrice: number | null | undefined,
  { readPack }: Pick<BarcodeDisambiguationCandidate, 'readPack'>,
): string {
  if (retailPrice === undefined || retailPrice === null || Number.isNaN(retailPrice)) {
    return '售价 —'
  }
  return `售价 ${formatReadPriceText(retailPrice, readPack ?? EMPTY_READ_PACK)}`
}

/** No colour for those who may not see the stock: it would tell that there is little. */
export function inventoryToneStyle(quantity: number, maySeeStock: boolean) {
  if (!maySeeStock || quantity > LOW_STOCK) return undefined
  return { color: quantity <= 0 ? Colors.error.main : Colors.warning.main }
}
