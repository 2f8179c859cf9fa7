/**
 * Pages of a list that may be ranked anew while a customer scrolls: the cursor knows its search and
 * its ranking, and expires with them instead of skipping or repeating goods.
 */

import { FNV1A_OFFSET_BASIS, fnv1a } from '../../sync/protocol/fnv1a'
import { isPlainRecord } from '../keyCase'
import { parseStoredJson } from '../storedJson'
import { normalizeWechatMiniCatalogSearch, WECHAT_MINI_CATALOG_ALL_CATEGORY_ID } from './catalog'

export interface CatalogCursor {
  readonly version: 2
  readonly offset: number
  /** Fingerprint of the ranking that the offset counts in. */
  readonly fp: string
}

export interface Page<Row> {
  readonly list: Row[]
  readonly total: number
  readonly nextCursor: string | null
}

export function buildWechatMiniCatalogSessionKey(session: {
  readonly tenantId: string
  readonly search?: string | undefined
  readonly categoryId?: string | null | undefined
}): string {
  return JSON.stringify({
    tenantId: session.tenantId,
    search: normalizeWechatMiniCatalogSearch(session.search),
    categoryId: session.categoryId ?? WECHAT_MINI_CATALOG_ALL_CATEGORY_ID,
  })
}

export function buildWechatMiniCatalogCursor(cursor: {
  readonly key: string
  readonly offset: number
  readonly fp: string
}): string {
  return JSON.stringify({ v: 2, key: cursor.key, offset: cursor.offset, fp: cursor.fp })
}

export function buildWechatMiniCatalogNextCursor(next: {
  readonly key: string
  readonly fp: string
  readonly nextOffset: number
  readonly hasMore: boolean
}): string | null {
  if (!next.hasMore) return null
  return buildWechatMiniCatalogCursor({ key: next.key, offset: next.nextOffset, fp: next.fp })
}

export function buildWechatMiniCatalogLegacyNextCursor(
  nextOffset: number,
  hasMore: boolean,
): string | null {
  return hasMore ? JSON.stringify({ offset: nextOffset }) : null
}

export function parseWechatMiniCatalogCursor(
  cursor: string | null | undefined,
  sessionKey: string,
): CatalogCursor | null {
  const parsed = parseStoredJson(cursor)
  if (!isPlainRecord(parsed) || parsed.v !== 2 || parsed.key !== sessionKey) return null
  const { fp, offset } = parsed
  if (typeof fp !== 'string' || fp === '') return null
  return { version: 2, offset: wholeOffset(offset), fp }
}

/** Offset-only paging, for clients that still hold cursors of the older form. */
export function paginateWechatMiniCatalogProducts<Row>(
  rows: readonly Row[],
  { cursor, limit }: { readonly cursor?: string | null | undefined; readonly limit: number },
): Page<Row> {
  const page = paginateFrozenRows(rows, legacyOffset(cursor), limit)
  return {
    list: page.list,
    total: page.total,
    nextCursor: buildWechatMiniCatalogLegacyNextCursor(page.nextOffset, page.hasMore),
  }
}

export function sliceWechatMiniCatalogFrozenRanking({
  orderedProductIds,
  cursor,
  sessionKey,
  limit,
}: {
  readonly orderedProductIds: readonly string[]
  readonly cursor?: string | null | undefined
  readonly sessionKey: string
  readonly limit: number
}): { readonly expired: true } | Page<string> {
  const fp = buildCustomerGoodsRankingFingerprint(orderedProductIds)
  const parsed = parseWechatMiniCatalogCursor(cursor, sessionKey)
  const rankingChanged = parsed !== null && parsed.offset > 0 && parsed.fp !== fp
  if (rankingChanged || (parsed === null && legacyOffset(cursor) > 0)) return { expired: true }
  const page = paginateFrozenRows(orderedProductIds, parsed?.offset ?? 0, limit)
  return {
    list: page.list,
    total: page.total,
    nextCursor: buildWechatMiniCatalogNextCursor({ key: sessionKey, fp, ...page }),
  }
}

export function paginateFrozenRows<Row>(rows: readonly Row[], offset: number, limit: number) {
  const list = rows.slice(offset, offset + limit)
  const nextOffset = offset + list.length
  return { list, total: rows.length, nextOffset, hasMore: nextOffset < rows.length }
}

/** Two hashes, since the offset into a list that merely hashes alike would skip goods unseen. */
export function buildCustomerGoodsRankingFingerprint(orderedIds: readonly string[]): string {
  const text = JSON.stringify(orderedIds)
  const hashes = [fnv1a(text), fnv1a(text, ~FNV1A_OFFSET_BASIS)]
  return [orderedIds.length, ...hashes].map((part) => part.toString(36)).join('-')
}

/** 0 for a cursor of the current form and for anything that holds no offset. */
function legacyOffset(cursor: string | null | undefined): number {
  const parsed = parseStoredJson(cursor)
  return isPlainRecord(parsed) && parsed.v !== 2 ? wholeOffset(parsed.offset) : 0
}

function wholeOffset(offset: unknown): number {
  const counts = typeof offset === 'number' && Number.isFinite(offset) && offset >= 0
  return counts ? Math.floor(offset) : 0
}
