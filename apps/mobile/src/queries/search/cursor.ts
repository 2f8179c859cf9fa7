/** Where a search that is read page by page goes on. The text belongs to one search and means nothing to another. */

import { PRODUCT_SEARCH_SCENES } from '@corvane/shared/recognition'
import { parseStoredJson } from '@corvane/shared/records'
import { z } from 'zod'
import type { RankingSnapshot } from './ranking'
import type { ProductSearchFilters } from './scope'

export interface SearchCursor {
  /** How many products were shown. */
  readonly offset: number
  readonly snapshot?: RankingSnapshot | undefined
  readonly emittedKeys: readonly string[]
  /** Without a keyword, the last product shown: others may come or go above it. */
  readonly after?: { readonly createdAt: number; readonly businessId: string } | undefined
}

const START: SearchCursor = { offset: 0, emittedKeys: [] }

/** Equal for two requests that are pages of one search. */
export function buildCursorKey(
  keyword: string,
  shopId: string | undefined,
  filters: ProductSearchFilters,
): string {
  return JSON.stringify({
    keyword: keyword.trim(),
    shopId: shopId ?? '',
    supplierId: filters.supplierId ?? '',
    productBusinessIds: [...(filters.productBusinessIds ?? [])].sort(),
    categoryIds: [...(filters.categoryIds ?? [])].sort(),
    categoryId: filters.categoryId ?? '',
    onlyWithStock: filters.onlyWithStock === true,
    hideZeroStock: filters.hideZeroStock === true,
    hideSystemProduct: filters.hideSystemProduct === true,
    includeSupplierInfo: filters.includeSupplierInfo === true,
    browseAll: filters.browseAll === true,
    status: filters.status ?? '',
  })
}

export function buildNextCursor(
  key: string,
  { offset, snapshot, emittedKeys, after }: SearchCursor,
): string {
  return JSON.stringify(
    snapshot ? { v: 2, key, offset, ...snapshot, emittedKeys } : { v: 1, key, offset, after },
  )
}

/** Whatever can't be read, or belongs to another search, is the start of this one. */
export function parseSearchCursor(text: string | undefined, expectedKey: string): SearchCursor {
  const stored = parseStoredJson(text)
  const { data } = cursorSchema.safeParse(stored)
  if (data?.key !== expectedKey) return START
  return {
    offset: data.offset,
    snapshot: data.v === 2 ? snapshotSchema.safeParse(stored).data : undefined,
    emittedKeys: data.emittedKeys.filter((key) => typeof key === 'string'),
    after: data.after,
  }
}

const cursorSchema = z.object({
  v: z.union([z.literal(1), z.literal(2)]),
  key: z.string(),
  offset: z.number().min(0).catch(0),
  emittedKeys: z.array(z.unknown()).catch([]),
  after: z.object({ createdAt: z.number(), businessId: z.string() }).optional().catch(undefined),
})

const snapshotSchema = z.object({
  nowMs: z.number(),
  rankSchemaVersion: z.number(),
  scene: z.enum(PRODUCT_SEARCH_SCENES),
  inputSource: z.enum(['keyboard', 'voice']),
})
