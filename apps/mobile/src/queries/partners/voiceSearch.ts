/*
 * Reads the id, name and phone of the partners that livePartners selects for a tenant, and matches
 * them with the spoken keyword in memory.
 */
import { findSpokenPartners } from '@corvane/shared/recognition'
import type { Database } from '@nozbe/watermelondb'
import { fetchFields } from '../../database/queries/fields'
import type { PartnerTable } from '../documents/listQuery'
import { type FoundPartner, livePartners } from './search'

export interface SpokenPartner extends FoundPartner {
  readonly phone: string
}

/** For a partner who is named aloud. */
export async function searchPartnersByVoiceKeyword(
  database: Database,
  tenantId: string,
  table: PartnerTable,
  keyword: string,
  { limit }: { readonly limit?: number | undefined } = {},
): Promise<readonly SpokenPartner[]> {
  // Silence or blanks end here, before the list is read.
  if (keyword.trim() === '') return []
  const fields = ['id', 'name', 'phone'] as const
  const partners = await fetchFields(livePartners(database, tenantId, table), fields)
  // Cut after matching, so the limit counts matches; when undefined, slice keeps them all.
  return findSpokenPartners(partners, keyword).slice(0, limit)
}
