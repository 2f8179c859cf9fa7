/** Where the last prices of a document's partner come from. */

import { listPartnerQuoteSourcesForRole } from '@corvane/shared/catalog'
import type { PartnerQuoteRequest } from '../../queries/partners/tradeFacts'

export interface PartnerQuotePolicy
  extends Pick<PartnerQuoteRequest, 'partnerRole' | 'sources' | 'scope' | 'price'> {
  /** Marks products that the customer has bought before. */
  readonly showTradedBadge: boolean
}

export const SUPPLIER_PARTNER_QUOTE_POLICY: PartnerQuotePolicy = {
  partnerRole: 'supplier',
  sources: listPartnerQuoteSourcesForRole('supplier'),
  scope: 'tenant',
  price: 'agreed',
  showTradedBadge: false,
}

export function customerPartnerQuotePolicy(
  differences: Pick<PartnerQuotePolicy, 'price' | 'showTradedBadge'>,
): PartnerQuotePolicy {
  const sources = listPartnerQuoteSourcesForRole('customer')
  return { partnerRole: 'customer', sources, scope: 'shop', ...differences }
}
