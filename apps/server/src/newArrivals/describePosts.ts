/*
 * Turns stored posts into what clients receive: a whole post with all its pictures, or a page of
 * feed items with one cover each. Both ways share the same optional texts and the same picture
 * lookup, which searches under the business that owns the post, not the one that looks at it. The
 * cursor written for the next page is the place of the last post shown, and readCursor in the
 * routes takes it apart again.
 */
import type {
  MediaAsset,
  NewArrivalFeedItem,
  NewArrivalPost,
  newArrivalsFeedDataSchema,
} from '@corvane/shared/records'
import type { z } from 'zod'
import type { Sql } from '../database/database'
import { findAssets } from '../media/assets'
import { type AddressPicture, describeAsset } from '../media/describeAsset'
import type { PostPlace, StoredPost } from './posts'

type Feed = z.infer<typeof newArrivalsFeedDataSchema>

export async function describePost(
  sql: Sql,
  post: StoredPost,
  addressOf: AddressPicture,
): Promise<NewArrivalPost> {
  const { id, tenantId, shopId, createdBy, title, shopName, viewCount, publishedAt } = post
  return {
    ...{ id, tenantId, shopId, createdBy, title, shopName, viewCount, publishedAt },
    ...shownTexts(post),
    description: post.description ?? undefined,
    createdAt: publishedAt,
    status: 'published',
    contact: { phone: post.shopPhone ?? undefined, mobile: post.authorPhone ?? undefined },
    mediaAssets: await describePictures(sql, post, post.mediaAssetIds, addressOf),
  }
}

/** Asks for one post more than the page holds: that one tells whether there is another page. */
export async function describeFeed(
  sql: Sql,
  posts: readonly StoredPost[],
  limit: number,
  {
    viewerCity,
    addressOf,
  }: { readonly viewerCity?: string | undefined; readonly addressOf: AddressPicture },
): Promise<Feed> {
  // With a limit of 2 and three posts given, the page holds the first two and the cursor names the
  // second. Naming the third would lose it, since the next page starts strictly after the cursor.
  const page = posts.slice(0, limit)
  const last = page.at(-1)
  const items = page.map(async (post): Promise<NewArrivalFeedItem> => {
    const { id, title, shopName, publishedAt, mediaAssetIds } = post
    // Only the first picture is looked up, with one query per post; a post whose picture isn't
    // found gets a null cover.
    const [cover = null] = await describePictures(sql, post, mediaAssetIds.slice(0, 1), addressOf)
    const texts = shownTexts(post)
    // Without the first check, a viewer and a post that both have no readable city would count as
    // neighbours.
    const isSameCity = viewerCity !== undefined && texts.authorCity === viewerCity
    return { id, title, shopName, publishedAt, cover, ...texts, isSameCity }
  })
  return {
    items: await Promise.all(items),
    nextCursor: last && posts.length > limit ? writeCursor(last) : null,
    viewerCity,
  }
}

/** 浙江省杭州市西湖区 … → 杭州市 */
export function readCity(address: string | null | undefined): string | undefined {
  // Skips an optional province or autonomous region, then takes up to ten characters before 市.
  // "上海市七浦路2号" has no province and gives "上海市"; a missing address or one without 市 gives
  // undefined.
  return /^(?:.*?(?:省|自治区))?([^省市区县]{1,10}市)/.exec(address?.trim() ?? '')?.[1]
}

/**
 * The order of the pair must match cursorSchema. The base64url alphabet needs no escaping in a
 * query string.
 */
function writeCursor({ publishedAt, id }: PostPlace): string {
  return Buffer.from(JSON.stringify([publishedAt, id])).toString('base64url')
}

function shownTexts({ shopAddress, marketplace, category }: StoredPost) {
  return {
    shopAddress: shopAddress ?? undefined,
    marketplace: marketplace ?? undefined,
    category: category ?? undefined,
    authorCity: readCity(shopAddress),
  }
}

async function describePictures(
  sql: Sql,
  { tenantId }: StoredPost,
  ids: readonly string[],
  addressOf: AddressPicture,
): Promise<MediaAsset[]> {
  const assets = await findAssets(sql, tenantId, ids)
  return assets.map((asset) => describeAsset(asset, addressOf))
}
