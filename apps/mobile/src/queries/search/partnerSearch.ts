/** Finds customers and suppliers by what somebody types or says of their names. */

import {
  normalizeCjkSearchKeyword,
  rankPartnerRowsBySyllableAlignment,
} from '@corvane/shared/recognition'
import { type Database, Q } from '@nozbe/watermelondb'
import { type Customer, recordsOf, type Supplier } from '../../database/models'
import { uniqueBy } from '../../database/projections/unique'
import { fetchRecordsInOrder } from '../../database/queries/chunks'
import { fetchFields } from '../../database/queries/fields'
import { QueryBuilder } from './queryBuilder'
import { fetchRowsThatSoundLike } from './soundRecall'

export type PartnerTable = 'customers' | 'suppliers'

export interface FoundPartner {
  readonly id: string
  readonly name: string
}

const FIELDS = ['id', 'name', 'pinyin'] as const

export function isPartnerMasterEntity(entity: string): entity is PartnerTable {
  return entity === 'customers' || entity === 'suppliers'
}

/** The very name first, then names that begin with the keyword or hold it, then phones, then what sounds so. */
export async function searchPartnersByKeyword(
  database: Database,
  tenantId: string,
  table: PartnerTable,
  keyword: string,
  { limit }: { readonly limit?: number | undefined } = {},
): Promise<readonly FoundPartner[]> {
  const written = QueryBuilder.buildTextSearchClauses(table, keyword)
  if (!written) return []
  const spoken = QueryBuilder.buildPinyinFallback(table, keyword)
  const fetch = (condition: Q.Clause) =>
    fetchFields(livePartners(database, tenantId, table, condition), FIELDS)
  const direct = [...(await fetch(written))].sort(
    (one, other) => gradeName(other.name, keyword) - gradeName(one.name, keyword),
  )
  const similar = spoken ? spoken.filter(await fetch(spoken.clause)) : []
  return uniqueBy([...direct, ...similar], ({ id }) => id)
    .slice(0, limit)
    .map(({ id, name }) => ({ id, name }))
}

/** For when nothing else was found: the names whose syllables are most like those of the keyword. */
export async function recallPartnersByLoosePinyin(
  database: Database,
  tenantId: string,
  table: PartnerTable,
  keyword: string,
  limit?: number,
): Promise<readonly (Customer | Supplier)[]> {
  const partnersOfTenant = livePartners(database, tenantId, table)
  const rows = await fetchRowsThatSoundLike(partnersOfTenant, FIELDS, keyword)
  const alike = rankPartnerRowsBySyllableAlignment(rows, normalizeCjkSearchKeyword(keyword), limit)
  const ids = alike.map(({ id }) => id)
  return fetchRecordsInOrder(database, table, tenantId, ids)
}

function livePartners(
  database: Database,
  tenantId: string,
  table: PartnerTable,
  ...clauses: readonly Q.Clause[]
) {
  const live = [Q.where('tenant_id', tenantId), Q.where('is_deleted', false)]
  return recordsOf(database, table).query(...live, ...clauses)
}

/** 0 for a partner whose phone was meant. */
function gradeName(name: string, keyword: string): number {
  const [written, wanted] = [name.toLowerCase(), keyword.toLowerCase()]
  if (written === wanted) return 3
  if (written.startsWith(wanted)) return 2
  return written.includes(wanted) ? 1 : 0
}
