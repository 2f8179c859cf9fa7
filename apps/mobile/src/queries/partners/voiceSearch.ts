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
  if (keyword.trim() === '') return []
  const rows = await fetchFields(livePartners(database, tenantId, table), ['id', 'name', 'phone'])
  const partners = rows.map(({ id, name, phone }) => ({ id, name, phone: phone ?? '' }))
  return findSpokenPartners(partners, keyword).slice(0, limit)
}
