import type { PartnerQuoteLookup } from '@corvane/shared/catalog'
import type { Database } from '@nozbe/watermelondb'
import { createLogger } from '../../log/logger'
import type { PartnerQuoteRepository, PartnerQuoteRequest } from '../../queries/partners/tradeFacts'
import {
  fetchProductSupplierPriceMap,
  fetchSkuSupplierPriceMap,
} from '../../queries/products/suppliers'
import { collectTradedProductIds, type QuoteLine } from './quotes'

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
    // What is registered for a colour is older than what another one has cost since.
    const traded = collectTradedProductIds(deals)
    const untraded = lines.filter(({ productBusinessId }) => !traded.has(productBusinessId))
    const registered = await loadRegisteredSupplierQuotes(database, query, untraded)
    return {
      deals,
      history: {
        bySku: new Map([...deals.bySku, ...registered.bySku]),
        byProduct: new Map([...deals.byProduct, ...registered.byProduct]),
      },
    }
  } catch (error) {
    log.warn('The last prices of a partner could not be read', error)
    throw error
  }
}

/** What the catalogue says that the supplier asks. */
async function loadRegisteredSupplierQuotes(
  database: Database,
  { tenantId, partnerId: supplierId }: PartnerQuoteRequest,
  lines: readonly QuoteLine[],
): Promise<PartnerQuoteLookup> {
  const supplier = { database, tenantId, supplierId }
  const productBusinessIds = lines.map((line) => line.productBusinessId)
  const skuBusinessIds = lines.flatMap((line) => line.skuBusinessIds)
  const [bySku, byProduct] = await Promise.all([
    fetchSkuSupplierPriceMap({ ...supplier, skuBusinessIds }),
    fetchProductSupplierPriceMap({ ...supplier, productBusinessIds }),
  ])
  return { bySku, byProduct }
}
