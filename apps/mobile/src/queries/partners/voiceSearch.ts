import { matchesTextContains, normalizeTextContainsQuery } from '@corvane/shared/catalog'
import { pinyinSyllables } from '@corvane/shared/recognition'
import type { Database } from '@nozbe/watermelondb'
import { fetchFields } from '../../database/queries/fields'
import type { PartnerTable } from '../documents/listQuery'
import { type FoundPartner, livePartners } from './search'

export interface SpokenPartner extends FoundPartner {
  readonly phone: string
}

/**
 * For a partner who is named aloud. A single hit is booked without a question, so nothing looser counts than a name
 * that is the same, holds what was said, or sounds the same from beginning to end.
 */
export async function searchPartnersByVoiceKeyword(
  database: Database,
  tenantId: string,
  table: PartnerTable,
  keyword: string,
  { limit }: { readonly limit?: number | undefined } = {},
): Promise<readonly SpokenPartner[]> {
  const wanted = normalizeTextContainsQuery(keyword)
  if (wanted === '') return []
  const rows = await fetchFields(livePartners(database, tenantId, table), ['id', 'name', 'phone'])
  const partners = rows.map(({ id, name, phone }) => ({ id, name, phone: phone ?? '' }))
  const sound = soundOf(keyword)
  const ways: readonly ((partner: SpokenPartner) => boolean)[] = /^\d+$/.test(wanted)
    ? [({ phone }) => phone.includes(wanted)]
    : [
        ({ name }) => normalizeTextContainsQuery(name) === wanted,
        ({ name }) => matchesTextContains(name, wanted),
        ({ name }) => sound !== '' && soundOf(name) === sound,
      ]
  // Who is called exactly so comes first, and all who might be meant are offered with them.
  const found = ways.map((isMeant) => partners.filter(isMeant)).find((hits) => hits.length > 0)
  return (found ?? []).slice(0, limit)
}

function soundOf(name: string): string {
  return pinyinSyllables(name).join(' ').trim()
}
