import {
  calculateDocumentDebt,
  type DocumentDebt,
  type DocumentDebtRequest,
} from '@corvane/shared/ledger'
import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf } from '../../database/models'
import { fetchFields } from '../../database/queries/fields'
import type { BusinessReadContext } from '../readContext'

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
    const flows = recordsOf(this.#database, 'partner_ar_flows').query(
      Q.where('tenant_id', tenantId),
      Q.where('partner_id', partnerId),
      Q.where('partner_type', partnerType),
      Q.where('shop_id', shops.shopId),
      Q.where('is_deleted', false),
      Q.sortBy('occurred_at', Q.asc),
    )
    const fields = ['amount', 'occurredAt', 'referenceType', 'referenceNo'] as const
    return calculateDocumentDebt(await fetchFields(flows, fields), request)
  }
}
