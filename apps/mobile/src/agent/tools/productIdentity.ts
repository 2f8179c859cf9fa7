/** Finds the products that somebody names by code, item number, barcode or name, however it was written down. */

import { probeSpokenProduct, type VoiceProductScene } from '@corvane/shared/recognition'
import { type Database, Q } from '@nozbe/watermelondb'
import { fetchFields } from '../../database/queries/fields'
import { latestByTenant } from '../../database/queries/versionedRows'
import { buildTextContainsClause } from '../../queries/search/textConditions'

/** Their business ids, by code, on sale or not. A sale also finds by barcode and by a part of the name. */
export async function fetchVoiceProductIdentityBusinessIds(
  database: Database,
  tenantId: string,
  scene: VoiceProductScene,
  spokenText: string,
): Promise<readonly string[]> {
  const conditions = voiceIdentityConditions(scene, spokenText)
  if (conditions.length === 0) return []
  const products = latestByTenant(
    database,
    'products',
    tenantId,
    Q.or(...conditions),
    Q.sortBy('code', Q.asc),
  )
  const rows = await fetchFields(products, ['businessId'])
  return rows.map(({ businessId }) => businessId)
}

/** Those that the search ranks come first, in its order. */
export function orderHardMatchesByRankedResults(
  hardMatchIds: readonly string[],
  rankedIds: readonly string[],
): readonly string[] {
  const ranked = rankedIds.filter((id) => hardMatchIds.includes(id))
  return [...new Set([...ranked, ...hardMatchIds])]
}

/** Any of them finds a product that may be meant; there are none when nothing was named. */
export function voiceIdentityConditions(
  scene: VoiceProductScene,
  spokenText: string,
): readonly (Q.Where | Q.Or)[] {
  const probes = probeSpokenProduct(scene, spokenText)
  if (!probes) return []
  const { codes, barcode, codePatterns, name, pinyinPattern } = probes
  return [
    Q.where('code', Q.oneOf([...codes])),
    ...(barcode ? [Q.where('barcode', barcode)] : []),
    ...codePatterns.map((pattern) => Q.where('code', Q.like(pattern))),
    ...(name ? [buildTextContainsClause('code', name)] : []),
    ...(pinyinPattern ? [Q.where('pinyin', Q.like(pinyinPattern))] : []),
  ]
}
