/** Changes all that one sentence says of one line of a cart: its colours and sizes, quantities, prices and pack. */

import type { CartItem } from '../../cart/line'
import type { CartScene } from '../../cart/scenes'
import type { AttributeActions } from '../../cart/ui/attributes/useAttributeActions'
import type { CartLineQuoteResolution } from '../../documents/data/quotes/lineQuotes'

/** What `registerConfigureLineSpecsTool(registry, ports)` needs of a screen whose lines lie in a cart. */
export interface ConfigureLinePorts {
  readonly scene: CartScene
  readonly onCreateAttributes: AttributeActions['onCreateAttributes']
  /** The last prices of the document's partner; without it a line knows only the catalogue's. */
  readonly loadLinePartnerQuotes?:
    | ((line: CartItem) => Promise<CartLineQuoteResolution>)
    | undefined
}
