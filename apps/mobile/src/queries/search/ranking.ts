/** Puts found products in the order in which they answer a keyword. */

import {
  buildProductSearchRankKey,
  isProtectedProductSearchRecallCandidate,
  PRODUCT_SEARCH_RANK_SCHEMA_VERSION,
  type ProductSearchIntent,
  type ProductSearchScene,
  type SearchInputSource,
  sortUnifiedProductSearchResults,
} from '@corvane/shared/recognition'
import type { ProductRow } from '../products/productRow'
import type { ProductSignals } from './signals'

/** All pages of a search are ranked alike: a product that is a week old on the first is so on the last. */
export interface RankingSnapshot {
  readonly nowMs: number
  readonly rankSchemaVersion: number
  readonly scene: ProductSearchScene
  readonly inputSource: SearchInputSource
}

export function createSearchRankingSnapshot(
  scene: ProductSearchScene,
  inputSource: SearchInputSource,
  nowMs = Date.now(),
): RankingSnapshot {
  return { nowMs, rankSchemaVersion: PRODUCT_SEARCH_RANK_SCHEMA_VERSION, scene, inputSource }
}

export function sortProductSearchResults(
  products: readonly ProductRow[],
  intent: ProductSearchIntent,
  signals: ProductSignals,
  { scene, nowMs }: RankingSnapshot,
): readonly ProductRow[] {
  const rankable = products.map((product) => ({
    id: product.id,
    productBusinessId: product.businessId,
    productCode: product.code,
    signals: signals.get(product.businessId),
    product,
  }))
  const sorted = sortUnifiedProductSearchResults(rankable, intent, scene, nowMs)
  // The order knows codes only, and a short barcode may stand in many of them.
  const isEntered = ({ product }: (typeof sorted)[number]) =>
    isProtectedProductSearchRecallCandidate(intent.rawKeyword, product)
  const entered = sorted.filter(isEntered)
  const others = sorted.filter((found) => !isEntered(found))
  return [...entered, ...others].map(({ product }) => product)
}

/** For the run log: why a product has its place. */
export function explainRank(
  { code, businessId }: ProductRow,
  intent: ProductSearchIntent,
  signals: ProductSignals,
  { scene, nowMs }: RankingSnapshot,
): readonly string[] {
  const rankable = { productCode: code, signals: signals.get(businessId) }
  return buildProductSearchRankKey(rankable, intent, scene, nowMs).reasons
}
