/** The other new products of the same cart: nobody finds them in the catalogue yet. */

import type { ProductFormMode } from '@corvane/shared/ai'
import type { MediaReference } from '@corvane/shared/records'
import type { CartItem } from '../../cart/line'
import { getCartSceneItems } from '../../cart/ui/stores/cartStore'

export interface SiblingDraftBarcode {
  readonly code: string
  readonly barcode: string
  readonly images?: readonly MediaReference[] | undefined
}

export interface DraftSiblings {
  readonly codes: readonly string[]
  readonly barcodes: readonly SiblingDraftBarcode[]
}

/** `cartItemId`: the line that is being edited. */
export function collectDraftSiblings(
  mode: ProductFormMode,
  cartItemId: string | undefined,
): DraftSiblings {
  const siblings = siblingsOf(mode, cartItemId)
  return {
    codes: siblings.map(({ productCode }) => productCode.trim()).filter(Boolean),
    barcodes: siblings.flatMap((line) => {
      const { barcode = '', images } = line.salesNewProductDraft ?? line.draftProductMeta ?? {}
      const code = line.productCode.trim()
      return barcode.trim() ? [{ code, barcode: barcode.trim(), images }] : []
    }),
  }
}

function siblingsOf(mode: ProductFormMode, cartItemId: string | undefined): readonly CartItem[] {
  if (mode === 'standalone') return []
  const isDraft = (line: CartItem) =>
    mode === 'purchase-draft' ? line.isNewProductDraft === true : line.salesNewProductDraft
  const scene = mode === 'purchase-draft' ? 'purchase' : 'sales'
  return getCartSceneItems(scene).filter((line) => line.id !== cartItemId && isDraft(line))
}
