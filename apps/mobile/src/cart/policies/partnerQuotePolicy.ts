/** Where the last prices of a document's partner come from. */

import { listPartnerQuoteSourcesForRole, type PartnerQuoteSource } from '@corvane/shared/catalog'

export interface PartnerQuotePolicy {
  readonly partnerRole: 'customer' | 'supplier'
  readonly sources: readonly PartnerQuoteSource[]
  readonly scope: 'shop' | 'tenant'
  /** Marks products that the customer has bought before. */
  readonly showTradedBadge: boolean
}

export const SUPPLIER_PARTNER_QUOTE_POLICY: PartnerQuotePolicy = {
  partnerRole: 'supplier',
  sources: listPartnerQuoteSourcesForRole('supplier'),
  scope: 'tenant',
  showTradedBadge: false,
}

export function customerPartnerQuotePolicy({
  showTradedBadge,
}: Pick<PartnerQuotePolicy, 'showTradedBadge'>): PartnerQuotePolicy {
  const sources = listPartnerQuoteSourcesForRole('customer')
  return { partnerRole: 'customer', sources, scope: 'shop', showTradedBadge }
}
