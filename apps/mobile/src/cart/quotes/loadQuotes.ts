import type { PartnerQuoteLookup } from '@corvane/shared/catalog'
import type { Database } from '@nozbe/watermelondb'
import { createLogger } from '../../log/logger'
import type { PartnerQuoteRepository, PartnerQuoteRequest } from '../../queries/partners/tradeFacts'
import {
  fetchProductSupplierPriceMap,
  fetchSkuSupplierPriceMap,
} from '../../queries/products/suppliers'
import { mergeSupplierHistoryLookup, type QuoteLine } from './quotes'

const log = createLogger('PartnerQuotes')

export interface PartnerQuotes {
  /** What the partner paid or took. */
  readonly deals: PartnerQuoteLookup
  /** What the lines of the cart are to say of it. */
  readonly history: PartnerQuoteLookup
}

export async function loadPartnerQuotes(
  {
    database,
    repository,
  }: { readonly database: Database; readonly repository: PartnerQuoteRepository },
  query: PartnerQuoteRequest,
  lines: readonly QuoteLine[],
): Promise<PartnerQuotes> {
  try {
    const deals = await repository.loadPartnerQuotes(query)
    if (query.partnerRole === 'customer') return { deals, history: deals }
    const registered = await loadRegisteredSupplierQuotes(database, query)
    return { deals, history: mergeSupplierHistoryLookup(deals, registered, lines) }
  } catch (error) {
    log.warn('The last prices of a partner could not be read', error)
    throw error
  }
}

/** What the catalogue says that the supplier asks. */
async function loadRegisteredSupplierQuotes(
  database: Database,
  { tenantId, partnerId: supplierId, skuBusinessIds, productBusinessIds }: PartnerQuoteRequest,
): Promise<PartnerQuoteLookup> {
  const supplier = { database, tenantId, supplierId }
  const [bySku, byProduct] = await Promise.all([
    fetchSkuSupplierPriceMap({ ...supplier, skuBusinessIds }),
    fetchProductSupplierPriceMap({ ...supplier, productBusinessIds }),
  ])
  return { bySku: Object.fromEntries(bySku), byProduct: Object.fromEntries(byProduct) }
}
