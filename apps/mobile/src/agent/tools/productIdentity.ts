/** Finds the products that somebody names by code, item number, barcode or name, however it was written down. */

import {
  canonicalizeProductBarcodeIdentity,
  parseSpokenProductIdentity,
  productCodeEqualityProbeValues,
  type VoiceProductScene,
} from '@corvane/shared/recognition'
import { type Database, Q } from '@nozbe/watermelondb'
import { fetchFields } from '../../database/queries/fields'
import { latestByTenant } from '../../database/queries/versionedRows'
import { buildTextContainsClause } from '../../queries/search/textConditions'

/** Their business ids, by code. A sale also finds by barcode and by a part of the name. */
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
    Q.where('status', 'active'),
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
  const identity = parseSpokenProductIdentity(spokenText)
  const { raw, codeKey, itemNoKeys, itemNoRecallKeys, chineseName, namePinyin } = identity
  if (codeKey === '') return []
  const isSale = scene === 'sales'
  const barcode = isSale ? canonicalizeProductBarcodeIdentity(raw) : undefined
  const conditions: (Q.Where | Q.Or)[] = [
    Q.where('code', Q.oneOf(productCodeEqualityProbeValues(raw))),
    ...(barcode ? [Q.where('barcode', barcode)] : []),
    ...itemNoRecallKeys.map((key) => Q.where('code', Q.like(containing(key)))),
  ]
  if (itemNoKeys.length > 0 || !namePinyin) return conditions
  if (isSale && chineseName) conditions.push(buildTextContainsClause('code', chineseName))
  const sound = isSale ? Q.like(containing(namePinyin)) : namePinyin
  return [...conditions, Q.where('pinyin', sound)]
}

/** What isn't a letter or digit may be written in other ways. */
function containing(key: string): string {
  return `%${key.replace(/[^0-9a-z]/gi, '_')}%`
}
