/*
 * Works out a customer's debt around a document from the flows of one shop. The reader belongs to
 * one running read: it checks with the context that this read is still active, fetches the flows
 * with SQL from the shared ledger code, and leaves the calculation to that code as well.
 */
import {
  calculateDocumentDebt,
  type DocumentDebt,
  type DocumentDebtRequest,
  type OwedFlow,
  owedFlowsSql,
} from '@corvane/shared/ledger'
import type { Database } from '@nozbe/watermelondb'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import type { BusinessReadContext } from '../readContext'

/**
 * The literal types admit only a customer in a single shop, neither suppliers nor all shops
 * together.
 */
export interface CustomerInShop {
  readonly tenantId: string
  readonly partnerType: 'customer'
  readonly partnerId: string
  readonly shops: { readonly kind: 'shop'; readonly shopId: string }
}

/** Reads, within a running read, what a printed slip says about a customer's debt. */
export class MobilePartnerBusinessReader {
  readonly #database: Database
  readonly #context: BusinessReadContext

  constructor(database: Database, context: BusinessReadContext) {
    this.#database = database
    this.#context = context
  }

  /** From all flows: what undid some of them stands among them. */
  async readDocumentDebt(
    { tenantId, partnerType, partnerId, shops }: CustomerInShop,
    request: DocumentDebtRequest,
  ): Promise<DocumentDebt> {
    this.#context.assertActive(this.#database)
    const isOwn = 'tenant_id = ? AND partner_id = ? AND partner_type = ? AND shop_id = ?'
    // In the order of the question marks above, as they are bound by position.
    const account = [tenantId, partnerId, partnerType, shops.shopId]
    const flows = await fetchSqlRows<OwedFlow>(this.#database, owedFlowsSql(isOwn), account)
    return calculateDocumentDebt(flows, request)
  }
}
