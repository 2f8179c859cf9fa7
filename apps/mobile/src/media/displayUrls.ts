/** Where a view takes a picture from: a file on this device, else the server, whose addresses soon expire. */

import {
  getMediaImageCacheKey,
  getMediaImageUrl,
  MAX_MEDIA_ACCESS_URLS_BATCH_SIZE,
  type MediaAccessContext,
  type MediaAsset,
  type MediaReference,
  type MediaVariant,
  mediaAssetToReference,
} from '@corvane/shared/records'
import { forEachChunk, uniqueNonEmptyStrings } from '../database/queries/chunks'
import { createLogger } from '../log/logger'
import { ImageCacheService } from './imageCache'
import { mediaApiClient, newArrivalsApiClient } from './mediaApi'

export interface MediaDisplayOptions {
  /** For a picture that doesn't load: whatever is kept of it is fetched again. */
  readonly forceRefresh?: boolean | undefined
  readonly accessContext?: MediaAccessContext | undefined
}

interface AccessAsset {
  readonly asset: MediaAsset
  readonly expiresAt: number
}

const FRESH_MS = 300_000
/** The thumbnails of a screen look for their files first, and so don't ask all at once. */
const GATHERING_MS = 20

const log = createLogger('MediaDisplayUrls')

let accessAssets = new Map<string, AccessAsset>()
let requests = new Map<string, Promise<MediaAsset>>()
let gathering: { readonly assetIds: string[]; readonly prefetched: Promise<void> } | undefined

/** For the next user. Requests that are still out fill the tables of before. */
export function resetMediaAccessCache(): void {
  accessAssets = new Map()
  requests = new Map()
}

/** Null when nothing is known that could be shown. */
export async function resolveMediaDisplayUrl(
  reference: MediaReference,
  variant: MediaVariant = 'thumbnail',
  { forceRefresh = false, accessContext }: MediaDisplayOptions = {},
): Promise<string | null> {
  const cacheKey = getMediaImageCacheKey(reference, variant)
  const kept = forceRefresh ? null : await ImageCacheService.getCachedUriByCacheKey(cacheKey)
  if (kept) return kept
  const session = accessAssets
  const accessible = await getAccessAsset(reference.assetId, forceRefresh, accessContext).then(
    mediaAssetToReference,
    () => reference,
  )
  const url = getMediaImageUrl(accessible, variant)
  // A picture of the business before must not be stored for the next one.
  if (!url || session !== accessAssets) return null
  return ImageCacheService.downloadAndCache(url, cacheKey, { force: forceRefresh }).catch(() => url)
}

/** For a list that is about to be shown. */
export async function prefetchMediaAccessAssets(assetIds: readonly string[]): Promise<void> {
  const session = accessAssets
  const missing = uniqueNonEmptyStrings(assetIds).filter((id) => !findFresh(id))
  await forEachChunk(missing, MAX_MEDIA_ACCESS_URLS_BATCH_SIZE, async (batch) => {
    for (const asset of await mediaApiClient.batchGetAccessUrls(batch)) keep(session, asset)
  })
}

async function getAccessAsset(
  assetId: string,
  forceRefresh: boolean,
  accessContext: MediaAccessContext | undefined,
): Promise<MediaAsset> {
  if (forceRefresh) accessAssets.delete(assetId)
  const known = findFresh(assetId) ?? requests.get(assetId)
  if (known) return known
  const [assets, running] = [accessAssets, requests]
  const request = requestAsset(assetId, accessContext)
    .then((asset) => keep(assets, asset))
    .finally(() => running.delete(assetId))
  running.set(assetId, request)
  return request
}

function requestAsset(
  assetId: string,
  accessContext: MediaAccessContext | undefined,
): Promise<MediaAsset> {
  return accessContext?.kind === 'new-arrival'
    ? newArrivalsApiClient.getMediaAccessUrl(accessContext.postId, assetId)
    : requestWithOthers(assetId)
}

/** What the common request doesn't bring is asked for by itself: one bad picture must not hide the others. */
async function requestWithOthers(assetId: string): Promise<MediaAsset> {
  gathering ??= gather()
  gathering.assetIds.push(assetId)
  await gathering.prefetched
  return findFresh(assetId) ?? mediaApiClient.getAccessUrls(assetId)
}

function gather(): NonNullable<typeof gathering> {
  const assetIds: string[] = []
  const prefetch = async () => {
    await new Promise((resolve) => setTimeout(resolve, GATHERING_MS))
    gathering = undefined
    if (assetIds.length > 1) await prefetchMediaAccessAssets(assetIds)
  }
  const prefetched = prefetch().catch((error: unknown) =>
    log.warn('The addresses of several pictures could not be fetched at once', error),
  )
  return { assetIds, prefetched }
}

function keep(assets: Map<string, AccessAsset>, asset: MediaAsset): MediaAsset {
  assets.set(asset.id, { asset, expiresAt: Date.now() + FRESH_MS })
  return asset
}

function findFresh(assetId: string): MediaAsset | undefined {
  const known = accessAssets.get(assetId)
  if (known && Date.now() <= known.expiresAt) return known.asset
  accessAssets.delete(assetId)
  return undefined
}
