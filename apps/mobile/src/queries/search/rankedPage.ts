/** One page of the products that answer a keyword, best first. */

import {
  buildProductSearchIntent,
  type ProductSearchScene,
  type SearchInputSource,
} from '@corvane/shared/recognition'
import type { Q } from '@nozbe/watermelondb'
import { createLogger } from '../../log/logger'
import type { ProductSearchContext } from '../products/productRow'
import type { ProductPage } from './browse'
import { buildProductSearchCompletedEvent } from './completedEvent'
import type { SearchCursor } from './cursor'
import { createSearchRankingSnapshot, explainRank, sortProductSearchResults } from './ranking'
import { resolveProductSearchIntentByCatalog, resolveProductSearchRecall } from './recall'
import { fetchProductSignals } from './signals'

export interface RankedPageRequest {
  readonly scope: readonly Q.Clause[]
  readonly keyword: string
  readonly cursor: SearchCursor
  readonly limit: number
  readonly inputSource: SearchInputSource
  readonly searchScene: ProductSearchScene
  readonly shopId: string | undefined
  readonly preferredSupplierId: string | undefined
}

const log = createLogger('ProductSearchService')

export async function fetchRankedPage(
  context: ProductSearchContext,
  request: RankedPageRequest,
): Promise<ProductPage> {
  const { scope, keyword, cursor, limit, inputSource, shopId, preferredSupplierId } = request
  const { offset, emittedKeys } = cursor
  const snapshot = cursor.snapshot ?? createSearchRankingSnapshot(request.searchScene, inputSource)
  const { nowMs } = snapshot

  const written = buildProductSearchIntent(keyword)
  const intent = await resolveProductSearchIntentByCatalog(context, written)
  // All that was shown is found again, and one more than fits tells that there is a next page.
  const wanted = offset + limit + 1
  const recalled = await resolveProductSearchRecall(context, {
    scope,
    intent,
    limit: wanted,
    inputSource,
  })
  const signals = await fetchProductSignals(context, recalled, {
    shopId,
    preferredSupplierId,
    nowMs,
  })
  const ranked = sortProductSearchResults(recalled, intent, signals, snapshot)
  const shown = new Set(emittedKeys)
  const left = ranked.filter(({ businessId }) => !shown.has(businessId))
  const products = left.slice(0, limit)

  const [best] = products
  const event = buildProductSearchCompletedEvent({
    scene: snapshot.scene,
    inputSource,
    recallCount: recalled.length,
    resultCount: products.length,
    noResultReason: recalled.length === 0 ? 'nothing_recalled' : undefined,
    topRankReasons: best && explainRank(best, intent, signals, snapshot),
  })
  log.info('Product search completed', event)
  return {
    products,
    hasMore: left.length > limit,
    next: {
      offset: offset + products.length,
      snapshot,
      emittedKeys: [...emittedKeys, ...products.map(({ businessId }) => businessId)],
    },
  }
}
