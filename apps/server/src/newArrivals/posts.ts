/** The posts in which businesses show their latest styles: stored once, read by all who may see them. */

import { generateId } from '@corvane/shared/catalog'
import {
  NEW_ARRIVALS_VISIBLE_TO_PEERS_SETTINGS_KEY,
  type newArrivalsCreatePostSchema,
} from '@corvane/shared/records'
import type { z } from 'zod'
import type { Caller } from '../accounts/caller'
import type { Sql } from '../database/database'

export type PostInput = z.infer<typeof newArrivalsCreatePostSchema>

/**
 * One row as POSTS selects it. The quoted aliases there must equal these names, as rows are used
 * without any mapping.
 */
export interface StoredPost {
  readonly id: string
  readonly tenantId: string
  readonly shopId: string
  readonly createdBy: string
  readonly title: string
  readonly description: string | null
  readonly marketplace: string | null
  readonly category: string | null
  /** The post's own, else the shop's. */
  readonly shopAddress: string | null
  readonly shopName: string
  readonly shopPhone: string | null
  readonly authorPhone: string | null
  readonly mediaAssetIds: readonly string[]
  readonly viewCount: number
  readonly publishedAt: string
}

/**
 * A field that is left out doesn't narrow the result.
 */
export interface PostFilter {
  readonly limit: number
  /** The last post of the page before. */
  readonly after?: PostPlace | undefined
  readonly createdBy?: string | undefined
  readonly daysAgo?: number | undefined
  readonly marketplace?: string | undefined
  readonly category?: string | undefined
}

/**
 * The time alone isn't enough to go on from, as two posts can share it; the id settles their
 * order.
 */
export type PostPlace = Pick<StoredPost, 'id' | 'publishedAt'>

/**
 * The time is written as text with microseconds because a JavaScript Date keeps only milliseconds,
 * and a cursor cut to those could repeat or skip posts. The account and the settings are left
 * joins, so a post stays when either is missing, but without its shop it drops out.
 */
const POSTS = `select p.id, p.tenant_id as "tenantId", p.shop_id as "shopId",
    p.created_by as "createdBy", p.title, p.description, p.marketplace, p.category,
    coalesce(nullif(p.shop_address, ''), s.address) as "shopAddress", s.name as "shopName",
    s.phone as "shopPhone", a.phone as "authorPhone", p.media_asset_ids as "mediaAssetIds",
    p.view_count as "viewCount", to_char(p.published_at at time zone 'utc', 'YYYY-MM-DD"T"HH24:MI:SS.US"Z"') as "publishedAt"
  from new_arrival_post p
  join shops s on s.tenant_id = p.tenant_id and s.id = p.shop_id
  left join account a on a.user_id = p.created_by
  left join tenant_settings t on t.tenant_id = p.tenant_id`

/** One's own business sees its posts in any case. */
const SEEN = `(p.tenant_id = $1
  or coalesce(t.settings -> '${NEW_ARRIVALS_VISIBLE_TO_PEERS_SETTINGS_KEY}' <> 'false', true))`

/** The newest first. */
export function readPosts(
  sql: Sql,
  { tenantId }: Caller,
  { limit, after, createdBy, daysAgo, marketplace, category }: PostFilter,
): Promise<readonly StoredPost[]> {
  // SEEN reads the viewer's business from $1, so every query built with it must pass that first. A
  // null parameter switches its condition off. The place is compared as a pair, in the same order
  // as the sorting: of two posts with equal time, the one with the smaller id comes later. daysAgo
  // counts back from this moment, not from midnight.
  return sql.query(
    `${POSTS} where ${SEEN}
       and ($2::text is null or p.created_by = $2)
       and ($3::int is null or p.published_at > now() - make_interval(days => $3::int))
       and ($4::text is null or p.marketplace = $4)
       and ($5::text is null or p.category = $5)
       and ($6::text is null or (p.published_at, p.id) < ($6::timestamptz, $7::text))
     order by p.published_at desc, p.id desc limit $8`,
    [
      tenantId,
      createdBy ?? null,
      daysAgo ?? null,
      marketplace ?? null,
      category ?? null,
      after?.publishedAt ?? null,
      after?.id ?? null,
      limit,
    ],
  )
}

export async function readPost(
  sql: Sql,
  { tenantId }: Caller,
  id: string,
): Promise<StoredPost | undefined> {
  // The same visibility as in the list, so a hidden post can't be reached by its id.
  const [post] = await sql.query<StoredPost>(`${POSTS} where ${SEEN} and p.id = $2`, [tenantId, id])
  return post
}

/** A shop that has none of its own is where its newest post with an address says. */
export async function readShopAddress(
  sql: Sql,
  { tenantId, shopId }: Caller,
): Promise<string | null | undefined> {
  // An empty address counts as none, for the shop as for its posts; the comparison with '' drops
  // null addresses as well. The result is null when neither has one and undefined when there is no
  // such shop, and readCity accepts both.
  const [shop] = await sql.query<{ readonly address: string | null }>(
    `select coalesce(nullif(s.address, ''), (
       select p.shop_address from new_arrival_post p
       where p.tenant_id = s.tenant_id and p.shop_id = s.id and p.shop_address <> ''
       order by p.published_at desc limit 1
     )) as address
     from shops s where s.tenant_id = $1 and s.id = $2`,
    [tenantId, shopId],
  )
  return shop?.address
}

export async function storePost(
  sql: Sql,
  { tenantId, shopId, userId }: Caller,
  post: PostInput,
): Promise<string> {
  // The time and the view count are not among the columns, so the table's defaults fill them.
  const id = generateId()
  await sql.query(
    `insert into new_arrival_post (id, tenant_id, shop_id, created_by, title, description,
       marketplace, category, shop_address, media_asset_ids)
     values ($1, $2, $3, $4, $5, $6, $7, $8, $9, $10::jsonb)`,
    [id, tenantId, shopId, userId, ...columnsOf(post)],
  )
  return id
}

/** The whole post: a field that was emptied doesn't come with the request. */
export async function replacePost(sql: Sql, id: string, post: PostInput): Promise<void> {
  // Goes by id alone, so the caller must first make sure whose post it is, as findOwnPost does.
  // The time and the view count stay untouched: an edited post keeps its place in the feed and its
  // audience.
  await sql.query(
    `update new_arrival_post set title = $2, description = $3, marketplace = $4, category = $5,
       shop_address = $6, media_asset_ids = $7::jsonb where id = $1`,
    [id, ...columnsOf(post)],
  )
}

export async function removePost(sql: Sql, id: string): Promise<void> {
  // Like the update, this asks nothing about ownership. An id that is already gone is no error.
  await sql.query('delete from new_arrival_post where id = $1', [id])
}

export async function countView(sql: Sql, id: string): Promise<number> {
  // Adds within the statement, so two views at the same time both count; reading first and writing
  // back could lose one.
  const [post] = await sql.query<{ readonly viewCount: number }>(
    `update new_arrival_post set view_count = view_count + 1 where id = $1
     returning view_count as "viewCount"`,
    [id],
  )
  // No row comes back when the post was deleted after the caller read it.
  return post?.viewCount ?? 0
}

/**
 * The order is shared by two statements: these are $5 to $10 of the insert and $2 to $7 of the
 * update. A new column has to be added here and in both, at the same position. The ids go as JSON
 * text, which the statements cast to jsonb.
 */
function columnsOf(post: PostInput): readonly (string | null)[] {
  const { title, description, marketplace, category, shopAddress, mediaAssetIds } = post
  return [
    title,
    description ?? null,
    marketplace ?? null,
    category ?? null,
    shopAddress ?? null,
    JSON.stringify(mediaAssetIds),
  ]
}
