/*
 * Shapes the log record of one finished product search. The scene, input source and counts pass
 * through unchanged beside two version marks; a missing or empty reason or list leaves its key out
 * altogether.
 */
import { PRODUCT_SEARCH_RANK_SCHEMA_VERSION } from '@corvane/shared/recognition'

interface CompletedSearch {
  readonly scene: string
  readonly inputSource: string
  readonly recallCount: number
  readonly resultCount: number
  readonly noResultReason?: string | undefined
  readonly topRankReasons?: readonly string[] | undefined
}

/** What the run log tells of a search. */
export function buildProductSearchCompletedEvent({
  noResultReason,
  topRankReasons = [],
  ...search
}: CompletedSearch) {
  return {
    intentVersion: 'hnp-v1',
    ...search,
    rankSchemaVersion: PRODUCT_SEARCH_RANK_SCHEMA_VERSION,
    ...(noResultReason && { noResultReason }),
    ...(topRankReasons.length > 0 && { topRankReasons }),
  }
}
