/*
 * Says where an agent works, and derives from it the ports that look up line prices for the
 * document's current partner.
 */
import type { Database } from '@nozbe/watermelondb'
import type { ConfigureLinePorts } from '../../../agent/tools/configureLine'
import { loadCartLinePartnerQuotes, quoteCart } from '../../../cart/quotes/lineQuotes'
import type { CartScene } from '../../../cart/scenes'
import type { ShopOfTenant } from '../../../queries/stock/productBalances'

/** Where the agent works, whatever the document. */
export interface AgentShop extends ShopOfTenant, Pick<ConfigureLinePorts, 'onCreateAttributes'> {
  readonly database: Database
}

/** For lines whose prices follow the last ones of the document's partner. */
export function configureLinePortsOf(
  { tenantId, shopId, onCreateAttributes }: AgentShop,
  readPartnerId: () => string | undefined,
): Omit<ConfigureLinePorts, 'scene'> {
  // The partner is read at each call, so a supplier chosen after the ports were made still counts.
  // No partner becomes null, as undefined is not passed on.
  const cartOf = (scene: CartScene) => {
    return { tenantId, shopId, scene, partnerId: readPartnerId() ?? null }
  }
  return {
    onCreateAttributes,
    loadLinePartnerQuotes: (item) => loadCartLinePartnerQuotes({ ...cartOf(item.scene), item }),
    quoteCart: (scene) => quoteCart(cartOf(scene)),
  }
}
