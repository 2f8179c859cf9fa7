/** One page of the products that answer a keyword, best first. */

import {
  buildProductSearchIntent,
  type ProductSearchIntent,
  type ProductSearchRankSignals,
  type ProductSearchScene,
  type SearchInputSource,
} from '@corvane/shared/recognition'
import type { Q } from '@nozbe/watermelondb'
import { createLogger } from '../../log/logger'
import type { ProductRow, ProductSearchContext } from '../products/productRow'
import type { ProductPage } from './browse'
import { buildProductSearchCompletedEvent } from './completedEvent'
import type { SearchCursor } from './cursor'
import {
  createSearchRankingSnapshot,
  explainRank,
  type RankingSnapshot,
  sortProductSearchResults,
} from './ranking'
import { resolveProductSearchIntentByCatalog, resolveProductSearchRecall } from './recall'
import { fetchProductSignals, type ProductSignals } from './signals'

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
  const { keyword, cursor, limit, inputSource } = request
  const { offset, emittedKeys } = cursor
  // Without a snapshot in the cursor, the scene and the time are fixed here and handed on in
  // `next`, so later pages rank by the same clock. Recall and the log still take `inputSource`
  // from the request.
  const snapshot = cursor.snapshot ?? createSearchRankingSnapshot(request.searchScene, inputSource)

  const written = buildProductSearchIntent(keyword)
  const intent = await resolveProductSearchIntentByCatalog(context, written)
  // Pages are cut by what was shown, not by `offset`, which is only counted on. A new product that
  // ranks above the earlier page therefore can't make one of its products appear twice.
  const shown = new Set(emittedKeys)
  const areLeft = (ranked: readonly ProductRow[]) =>
    ranked.filter(({ businessId }) => !shown.has(businessId))
  // One more than fits tells that there is a next page.
  const areEnough = (ranked: readonly ProductRow[]) => areLeft(ranked).length > limit
  const { ranked, signals } = await rankInRounds(context, request, intent, snapshot, areEnough)
  const left = areLeft(ranked)
  const products = left.slice(0, limit)

  const [best] = products
  // `recallCount` includes products of earlier pages, so a page can have 0 results without the
  // reason 'nothing_recalled'.
  const event = buildProductSearchCompletedEvent({
    scene: snapshot.scene,
    inputSource,
    recallCount: ranked.length,
    resultCount: products.length,
    noResultReason: ranked.length === 0 ? 'nothing_recalled' : undefined,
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

/**
 * How many products each round gathers at least; the first is enough for a short list. The rounds are the same for
 * every page and ranked one behind the other, so a product keeps its place however many are asked for at once.
 */
const ROUNDS = [9, 160, 1280]

async function rankInRounds(
  context: ProductSearchContext,
  { scope, inputSource, shopId, preferredSupplierId }: RankedPageRequest,
  intent: ProductSearchIntent,
  snapshot: RankingSnapshot,
  areEnough: (ranked: readonly ProductRow[]) => boolean,
): Promise<{ readonly ranked: readonly ProductRow[]; readonly signals: ProductSignals }> {
  const { nowMs } = snapshot
  const ranked: ProductRow[] = []
  // Doubles as the record of what is already ranked: a product without an entry here would be
  // added again by the next round.
  const signals = new Map<string, ProductSearchRankSignals>()
  for (const limit of ROUNDS) {
    const recalled = await resolveProductSearchRecall(context, {
      scope,
      intent,
      limit,
      inputSource,
    })
    const added = recalled.filter(({ businessId }) => !signals.has(businessId))
    const request = { shopId, preferredSupplierId, nowMs }
    for (const [id, signal] of await fetchProductSignals(context, added, request)) {
      signals.set(id, signal)
    }
    // Only this round's additions are sorted, then put behind the earlier ones. Sorting the whole
    // list anew could move a late find into a page that was already shown.
    ranked.push(...sortProductSearchResults(added, intent, signals, snapshot))
    // A round that gathers less than it asked for is taken to have found everything. Otherwise the
    // page decides: with a limit of 8 and nothing shown, 9 ranked products suffice; once 8 are
    // shown, it takes 17, so the round of 160 follows if the first gave only 9.
    if (recalled.length < limit || areEnough(ranked)) break
  }
  return { ranked, signals }
}
