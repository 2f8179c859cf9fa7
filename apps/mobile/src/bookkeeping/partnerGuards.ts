/** No document is written for a customer or supplier who is gone. */

import { UserFacingError } from '@corvane/shared/records'
import type { DocumentHeaderTable } from '@corvane/shared/sync'
import { type Database, Q, type Query } from '@nozbe/watermelondb'
import { liveByTenant } from '../database/queries/liveRows'
import type { RecordOf } from '../database/recordClass'

/**
 * The role picks the word shown to the user, the table is where the partner is looked up; both
 * must mean the same kind of partner.
 */
export interface PartnerLink {
  readonly role: 'customer' | 'supplier'
  readonly partnerTable: 'customers' | 'suppliers'
}

type PartnerRecord = RecordOf<PartnerLink['partnerTable']>

export const PARTNER_LINKS: Readonly<Record<PartnerLink['role'], PartnerLink>> = {
  customer: { role: 'customer', partnerTable: 'customers' },
  supplier: { role: 'supplier', partnerTable: 'suppliers' },
}

const { customer, supplier } = PARTNER_LINKS

/**
 * `satisfies` checks the entries but keeps the exact keys, so `PartnerDocumentTable` is made of
 * just these tables. A table has to be entered here before `partnerLinkFor` accepts it.
 */
export const DOCUMENT_PARTNER_LINKS = {
  sales_orders: customer,
  sales_exchanges: customer,
  receipts: customer,
  purchase_orders: supplier,
  purchase_returns: supplier,
  payments: supplier,
} as const satisfies Partial<Record<DocumentHeaderTable | 'receipts' | 'payments', PartnerLink>>

export type PartnerDocumentTable = keyof typeof DOCUMENT_PARTNER_LINKS

export const PARTNER_ROLE_NAMES = { customer: '客户', supplier: '供应商' } as const

/**
 * Role and id are kept as fields so that a caller can tell which partner to choose anew without
 * reading the message.
 */
export class PartnerUnavailableError extends UserFacingError {
  override name = 'PartnerUnavailableError'
  readonly role: PartnerLink['role']
  readonly partnerId: string
  readonly partnerName: string | undefined

  constructor(partner: Pick<PartnerUnavailableError, 'role' | 'partnerId' | 'partnerName'>) {
    const { role, partnerId, partnerName } = partner
    // Without a name the brackets go too: 「客户已删除或不存在…」 rather than an empty pair.
    const name = partnerName ? `「${partnerName}」` : ''
    super(`${PARTNER_ROLE_NAMES[role]}${name}已删除或不存在，请重新选择`)
    this.role = role
    this.partnerId = partnerId
    this.partnerName = partnerName
  }
}

export function partnerLinkFor(table: PartnerDocumentTable): PartnerLink {
  return DOCUMENT_PARTNER_LINKS[table]
}

/**
 * Gives the query unfetched, so the caller decides how to run it. A blank id isn't turned away
 * here; `findActivePartner` does that first.
 */
export function activePartnerQuery(
  database: Database,
  tenantId: string,
  { partnerTable }: PartnerLink,
  partnerId: string,
): Query<PartnerRecord> {
  return liveByTenant(database, partnerTable, tenantId, Q.where('id', partnerId.trim()))
}

/**
 * Null stands for no id, a blank id and a partner without a live row alike.
 */
export async function findActivePartner(
  database: Database,
  tenantId: string,
  link: PartnerLink,
  partnerId: string | null | undefined,
): Promise<PartnerRecord | null> {
  if (!partnerId?.trim()) return null
  const [partner] = await activePartnerQuery(database, tenantId, link, partnerId).fetch()
  return partner ?? null
}

/**
 * Gives back the record it has found, so the caller needn't read it again. `partnerName` plays no
 * part in the search; it only goes into the error.
 */
export async function assertActivePartner({
  database,
  tenantId,
  link,
  partnerId,
  partnerName,
}: {
  readonly database: Database
  readonly tenantId: string
  readonly link: PartnerLink
  readonly partnerId: string | null | undefined
  readonly partnerName?: string | undefined
}): Promise<PartnerRecord> {
  const partner = await findActivePartner(database, tenantId, link, partnerId)
  if (partner) return partner
  // A missing id becomes an empty string, since the error's field takes no null.
  throw new PartnerUnavailableError({ role: link.role, partnerId: partnerId ?? '', partnerName })
}
