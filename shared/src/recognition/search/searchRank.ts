/**
 * The order of search results: first how well the product code answers the keyword, then how much the
 * product matters on the screen that asks.
 */

import { compareByCodeUnits } from '../../records/compareText'
import { ownValue } from '../../sync/rows/ownValue'
import {
  normalizeCjkSearchKeyword,
  type SyllableAlignmentScore,
  scoreCjkBySyllableAlignment,
} from '../text/cjkMatch'
import { isWholeProductCodeExactMatch } from '../text/exactCode'
import { pinyinKey } from '../text/pinyin'
import type { ProductSearchIntent } from './searchIntent'
import { analyzeProductSearchIntentMatch, type ProductSearchIntentMatch } from './searchIntentMatch'
import {
  gradeAge,
  gradeScene,
  type ProductSearchRankSignals,
  type RankTier,
} from './searchSceneRank'

/**
 * The least a product needs to be ranked. A missing code is graded as an empty one, and missing
 * signals leave the order to the code.
 */
export interface ProductRankable {
  readonly id: string
  /**
   * Goes before id, both as the key in the cache and as the last tie-break.
   */
  readonly productBusinessId?: string | undefined
  readonly productCode?: string | undefined
  readonly signals?: ProductSearchRankSignals | undefined
}

/**
 * Keys compare only with keys of the same intent, scene and clock, as each tier is graded against
 * these.
 */
export interface ProductSearchRankKey {
  /** Nine tiers, compared one after another; the larger comes first. */
  readonly key: readonly number[]
  /**
   * One for each tier, at the same index. They explain a rank and take no part in the comparison.
   */
  readonly reasons: readonly string[]
}

/**
 * Holds for the intent and scene it was built with. The comparator takes its keys as they are and
 * doesn't check that its own arguments agree.
 */
export interface ProductSearchRankingCache {
  readonly rankKeyByProductKey: Readonly<Record<string, ProductSearchRankKey>>
  readonly nowMs: number
}

/** The layout of the key. Search cursors carry it, so that all pages of a search are ranked alike. */
export const PRODUCT_SEARCH_RANK_SCHEMA_VERSION = 2

/**
 * A lower alignment tie score is the better one, while in a key the larger value wins, so the
 * score is subtracted from this: 12 becomes 988.
 */
const CJK_TIE_BASE = 1000

/**
 * Stands in for the match when there is no keyword, so that the scene and the age keep their
 * places in the key.
 */
const NO_INTENT_MATCH: ProductSearchIntentMatch = {
  hTier: 0,
  nLiteralTier: 0,
  nPinyinTier: 0,
  hReason: 'h=none',
  nLiteralReason: 'nLiteral=none',
  nPinyinReason: 'nPinyin=none',
}

/**
 * Grades one product on its own, without regard to the others, which is why its key can be cached
 * and compared later. The default clock is read anew on each call, so callers that compare keys
 * should pass one time to all.
 */
export function buildProductSearchRankKey(
  { productCode = '', signals }: Pick<ProductRankable, 'productCode' | 'signals'>,
  intent: ProductSearchIntent,
  scene = 'selection',
  nowMs = Date.now(),
): ProductSearchRankKey {
  const hasKeyword = intent.rawKeyword !== ''
  const match = hasKeyword ? analyzeProductSearchIntentMatch(intent, productCode) : NO_INTENT_MATCH
  // The order is the ranking: a later tier counts only when all earlier ones are equal, so a
  // recent sale can't lift a product over a better match. Adding or moving a tier changes the
  // layout that PRODUCT_SEARCH_RANK_SCHEMA_VERSION numbers.
  const tiers: readonly RankTier[] = [
    gradeWholeCode(intent, productCode),
    { value: match.hTier, reason: match.hReason },
    { value: match.nLiteralTier, reason: match.nLiteralReason },
    { value: match.nPinyinTier, reason: match.nPinyinReason },
    ...gradeCjk(hasKeyword ? cjkOfKeyword(intent) : '', productCode),
    gradeScene(scene, signals, nowMs),
    gradeAge(signals?.createdAt, nowMs),
  ]
  return { key: tiers.map(({ value }) => value), reasons: tiers.map(({ reason }) => reason) }
}

/**
 * Grades each product once and keeps the clock beside the keys, so that a product graded later can
 * use the same time.
 */
export function buildProductSearchRankingCache(
  products: readonly ProductRankable[],
  intent: ProductSearchIntent,
  scene = 'selection',
  nowMs = Date.now(),
): ProductSearchRankingCache {
  const keys = new Map<string, ProductSearchRankKey>()
  for (const product of products) {
    const productKey = productKeyOf(product)
    // The first product with a key keeps it. One without any key is left out, and the comparator
    // grades it on the spot.
    if (productKey === '' || keys.has(productKey)) continue
    keys.set(productKey, buildProductSearchRankKey(product, intent, scene, nowMs))
  }
  return { rankKeyByProductKey: Object.fromEntries(keys), nowMs }
}

/** All comparisons of one sort need the same clock: that of the cache, or else the given time. */
export function compareUnifiedProductSearchResults(
  a: ProductRankable,
  b: ProductRankable,
  intent: ProductSearchIntent,
  scene = 'selection',
  cache?: ProductSearchRankingCache | undefined,
  nowMs?: number | undefined,
): number {
  const time = cache?.nowMs ?? nowMs
  if (time === undefined) {
    throw new Error('compareUnifiedProductSearchResults requires cache or nowMs')
  }
  // A product that isn't in the cache is graded with the cache's time, so both keys rest on one
  // clock.
  const keyOfA = cachedRankKey(a, cache) ?? buildProductSearchRankKey(a, intent, scene, time)
  const keyOfB = cachedRankKey(b, cache) ?? buildProductSearchRankKey(b, intent, scene, time)
  // Each step runs only if the one before returned 0. Equal keys are ordered by code, then by
  // business id or id, so the order of the input doesn't decide between products with different
  // ids.
  return (
    compareRankKeys(keyOfA.key, keyOfB.key) ||
    compareByCodeUnits(a.productCode ?? '', b.productCode ?? '') ||
    compareByCodeUnits(a.productBusinessId ?? a.id, b.productBusinessId ?? b.id)
  )
}

export function sortUnifiedProductSearchResults<Product extends ProductRankable>(
  products: readonly Product[],
  intent: ProductSearchIntent,
  scene = 'selection',
  nowMs = Date.now(),
): Product[] {
  // The keys are built before sorting, since a sort compares each product several times. The sort
  // works on a copy and leaves the caller's array as it was.
  const cache = buildProductSearchRankingCache(products, intent, scene, nowMs)
  return [...products].sort((a, b) =>
    compareUnifiedProductSearchResults(a, b, intent, scene, cache),
  )
}

function productKeyOf({ productBusinessId, id, productCode }: ProductRankable): string {
  // With || an empty string is passed over like a missing value. An empty result means that the
  // product can't be cached.
  return productBusinessId || id || productCode || ''
}

function cachedRankKey(
  product: ProductRankable,
  cache: ProductSearchRankingCache | undefined,
): ProductSearchRankKey | undefined {
  return cache && ownValue(cache.rankKeyByProductKey, productKeyOf(product))
}

function compareRankKeys(a: readonly number[], b: readonly number[]): number {
  // The first tier that differs decides. It returns b minus a, so the larger goes first: for [0,
  // 4] and [0, 3] the result is -1 and a leads.
  const difference = a.findIndex((value, index) => value !== b[index])
  return difference < 0 ? 0 : (b[difference] ?? 0) - (a[difference] ?? 0)
}

function gradeWholeCode(intent: ProductSearchIntent, productCode: string): RankTier {
  // The cleaned form is preferred, as it is written the way codes are stored; the others serve
  // when it is empty.
  const keyword = intent.cleanedKeyword || intent.normalizedKeyword || intent.rawKeyword
  return isWholeProductCodeExactMatch(keyword, productCode)
    ? { value: 3, reason: 'wholeCode=exact' }
    : { value: 0, reason: 'wholeCode=none' }
}

function cjkOfKeyword({ cleanedKeyword, normalizedKeyword }: ProductSearchIntent): string {
  return normalizeCjkSearchKeyword(cleanedKeyword || normalizedKeyword)
}

/**
 * Returns three tiers even without a keyword or an alignment, as the scene and age tiers behind
 * them must stay at indexes 7 and 8. Spreading the keyword counts whole characters, also those
 * that take two code units.
 */
function gradeCjk(keyword: string, productCode: string): readonly RankTier[] {
  const score = keyword ? alignCjk(keyword, productCode) : null
  const hitCount = score?.hitCount ?? 0
  const tie = cjkTieTier(score)
  return [
    gradeCjkCoverage(hitCount, [...keyword].length),
    { value: hitCount, reason: `cjkHit=${hitCount}` },
    { value: tie, reason: `cjkTie=${tie}` },
  ]
}

/** With the pinyin at hand, the alignment needn't convert the code once more. */
function alignCjk(keyword: string, productCode: string): SyllableAlignmentScore | null {
  const row = { label: productCode, pinyin: pinyinKey(productCode) }
  return scoreCjkBySyllableAlignment(row, keyword)
}

function gradeCjkCoverage(hitCount: number, characterCount: number): RankTier {
  // Coverage is compared before the number of hits. Among partial matches, all graded 1, the next
  // tier puts two hits before one.
  if (hitCount === 0) return { value: 0, reason: 'cjk=none' }
  return hitCount >= characterCount
    ? { value: 3, reason: 'cjk=full' }
    : { value: 1, reason: `cjk=partial(${hitCount}/${characterCount})` }
}

function cjkTieTier(score: SyllableAlignmentScore | null): number {
  // Without an alignment, or with one that has no numeric tie score, the tier is 0.
  return typeof score?.tieScore === 'number' ? CJK_TIE_BASE - score.tieScore : 0
}
