/** Finds customers and suppliers by what somebody types or says of their name. */

import { matchesTextContains, normalizeTextContainsQuery } from '@corvane/shared/catalog'
import {
  normalizeCjkSearchKeyword,
  rankPartnerRowsBySyllableAlignment,
} from '@corvane/shared/recognition'
import { canonicalPhoneNumber } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import type { Customer, Supplier } from '../../database/models'
import { fetchRecordsInOrder } from '../../database/queries/chunks'
import { fetchFields } from '../../database/queries/fields'
import { liveByTenant } from '../../database/queries/liveRows'
import type { PartnerTable } from '../documents/listQuery'
import { QueryBuilder } from '../search/queryBuilder'
import { fetchRowsThatSoundLike } from '../search/soundRecall'

export interface FoundPartner {
  readonly id: string
  readonly name: string
}

interface PartnerRow extends FoundPartner {
  readonly phone: string
  readonly pinyin: string | null
}

export function isPartnerMasterEntity(entity: string): entity is PartnerTable {
  return entity === 'customers' || entity === 'suppliers'
}

/** Who is called so comes first, then whose name begins so or has it in it, then phones, then how names sound. */
export async function searchPartnersByKeyword(
  database: Database,
  tenantId: string,
  table: PartnerTable,
  keyword: string,
  { limit }: { readonly limit?: number | undefined } = {},
): Promise<readonly FoundPartner[]> {
  const wanted = normalizeTextContainsQuery(keyword)
  if (wanted === '') return []
  const partners = await fetchFields(livePartners(database, tenantId, table), [
    'id',
    'name',
    'phone',
    'pinyin',
  ])
  const digits = canonicalPhoneNumber(wanted)
  const bySound = new Set(QueryBuilder.buildPinyinFallback(table, wanted)?.filter(partners))
  const grades: readonly ((partner: PartnerRow) => boolean)[] = [
    ({ name }) => name.trim().toLowerCase() === wanted,
    ({ name }) => name.trim().toLowerCase().startsWith(wanted),
    ({ name }) => matchesTextContains(name, wanted),
    ({ phone }) => matchesTextContains(canonicalPhoneNumber(phone), digits),
    (partner) => bySound.has(partner),
  ]
  const found = new Set(grades.flatMap((isMatch) => partners.filter(isMatch)))
  return [...found].slice(0, limit).map(({ id, name }) => ({ id, name }))
}

/** For a name that was misheard: whoever's sounds most alike, the closest first. */
export async function recallPartnersByLoosePinyin(
  database: Database,
  tenantId: string,
  table: PartnerTable,
  keyword: string,
  limit?: number,
): Promise<readonly (Customer | Supplier)[]> {
  const partners = livePartners(database, tenantId, table)
  const rows = await fetchRowsThatSoundLike(partners, ['id', 'name', 'pinyin'], keyword)
  const alike = rankPartnerRowsBySyllableAlignment(rows, normalizeCjkSearchKeyword(keyword), limit)
  const ids = alike.map(({ id }) => id)
  return fetchRecordsInOrder(database, table, tenantId, ids)
}

export function livePartners(database: Database, tenantId: string, table: PartnerTable) {
  return liveByTenant(database, table, tenantId)
}
