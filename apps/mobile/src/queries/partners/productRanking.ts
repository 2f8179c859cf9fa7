/** Narrows the list of what a partner trades to what a keyword means, by the catalogue and by the codes of that time. */

import {
  buildProductSearchIntent,
  buildProductSearchRecallPlan,
  flattenProductSearchRecallPlan,
  keywordContainsCjk,
  type SearchInputSource,
} from '@corvane/shared/recognition'
import type { Database } from '@nozbe/watermelondb'
import { uniqueStrings } from '../../database/projections/unique'
import { uniqueNonEmptyStrings } from '../../database/queries/chunks'
import { ProductSearchService } from '../search/ProductSearchService'
import { PinyinService } from '../search/pinyin'

interface RankedProduct {
  readonly productBusinessId: string
  /** As it stands on the partner's documents. */
  readonly productCode: string
}

export interface PartnerProductSearch<Row extends RankedProduct> {
  readonly database: Database
  readonly tenantId: string
  readonly shopId?: string | undefined
  readonly items: readonly Row[]
  readonly keyword: string
  readonly inputSource?: SearchInputSource | undefined
  readonly searchService?: Pick<ProductSearchService, 'search'> | undefined
}

/** First what the search finds, in its order, then the rows whose old code has the keyword in it. */
export async function filterPartnerProductRankingByProductSearch<Row extends RankedProduct>({
  database,
  tenantId,
  shopId = '',
  items,
  keyword,
  inputSource,
  searchService = new ProductSearchService(database, tenantId),
}: PartnerProductSearch<Row>): Promise<readonly Row[]> {
  const text = keyword.trim()
  if (text === '') return items
  const productBusinessIds = uniqueNonEmptyStrings(items.map((row) => row.productBusinessId))
  if (productBusinessIds.length === 0) return []
  const limit = productBusinessIds.length
  const found = await searchService.search(
    { keyword: text, shopId, limit, inputSource, searchScene: 'selection' },
    { productBusinessIds },
  )
  const foundIds = uniqueStrings(found.items.map((product) => product.productBusinessId))
  const byId = new Map(items.map((row) => [row.productBusinessId, row]))
  const known = new Set(foundIds)
  const others = items.filter((row) => !known.has(row.productBusinessId))
  return [
    ...foundIds.flatMap((id) => byId.get(id) ?? []),
    ...filterPartnerProductRankingBySnapshotCode(others, text),
  ]
}

export function filterPartnerProductRankingBySnapshotCode<Row extends RankedProduct>(
  rows: readonly Row[],
  keyword: string,
): readonly Row[] {
  const plan = buildProductSearchRecallPlan(buildProductSearchIntent(keyword))
  const probes = flattenProductSearchRecallPlan(plan).flatMap((probe) => [
    probe.toLowerCase(),
    ...(keywordContainsCjk(probe) ? [PinyinService.generate(probe).full] : []),
  ])
  const isMeant = (text: string) => probes.some((probe) => probe !== '' && text.includes(probe))
  return rows.filter((row) => readingsOf(row.productCode.trim()).some(isMeant))
}

function readingsOf(code: string): readonly string[] {
  if (!keywordContainsCjk(code)) return [code.toLowerCase()]
  const { full, initials } = PinyinService.generate(code)
  return [code.toLowerCase(), full.toLowerCase(), initials.toLowerCase()]
}
