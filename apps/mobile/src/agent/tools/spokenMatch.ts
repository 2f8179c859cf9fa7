/** Which of the products that carry a spoken name is meant on a document, as its manual search would find it. */

import { decideVoiceProductMatch, type VoiceProductMatch } from '@corvane/shared/recognition'
import { isListingLocked } from '../../cart/policies/productSearch'
import type { CartScene } from '../../cart/scenes'
import type { SearchProduct } from '../../queries/products/searchProduct'

export type SpokenMatch =
  | VoiceProductMatch<SearchProduct>
  /** Sold no more, and no other product can have its code. */
  | { readonly kind: 'offSale'; readonly product: SearchProduct }

export function matchSpokenProduct(
  scene: CartScene,
  identity: string,
  found: readonly SearchProduct[],
  options: { readonly forceNew?: boolean | undefined } = {},
): SpokenMatch {
  const isOffered = ({ status }: SearchProduct) => status === 'active' || !isListingLocked(scene)
  const offered = found.filter(isOffered).map(asIfOnSale)
  const match = decideVoiceProductMatch('sales', identity, offered, options)
  if (match.kind !== 'new') return match
  const withheld = found.filter((product) => !isOffered(product)).map(asIfOnSale)
  const same = decideVoiceProductMatch('sales', identity, withheld, { forceNew: true })
  return same.kind === 'duplicate' ? { kind: 'offSale', product: same.product } : match
}

/** The rules of names pass over goods that are not. */
function asIfOnSale(product: SearchProduct): SearchProduct {
  return { ...product, status: 'active' }
}
