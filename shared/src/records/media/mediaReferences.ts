/** What the screens need of a stored picture: an address, a name for the cache, and the list in a record. */

import { parseStoredJson } from '../storedJson'
import { type MediaAsset, type MediaReference, mediaReferenceSchema } from './media'

export type MediaVariant = 'thumbnail' | 'original'

/** A reference, or an asset as the server describes it. */
export interface ShownMedia {
  readonly assetId?: string | undefined
  readonly id?: string | undefined
  readonly originalKey: string
  readonly thumbnailKey?: string | undefined
  readonly originalUrl?: string | undefined
  readonly thumbnailUrl?: string | undefined
}

/** Pictures of another business's post are asked for through that post. */
export interface MediaAccessContext {
  readonly kind: 'new-arrival'
  readonly postId: string
}

export function mediaAssetToReference(asset: MediaAsset): MediaReference {
  return { assetId: asset.id, ...storedFields(asset) }
}

export function getMediaImageUrl(media: ShownMedia, variant: MediaVariant = 'thumbnail'): string {
  const thumbnail = variant === 'thumbnail' ? media.thumbnailUrl : undefined
  return thumbnail || media.originalUrl || ''
}

export function getMediaImageCacheKey(
  media: ShownMedia,
  variant: MediaVariant = 'thumbnail',
): string {
  const key = (variant === 'thumbnail' && media.thumbnailKey) || media.originalKey
  return `media:${media.assetId || media.id || key}:${key}`
}

export function buildMediaImageDisplayProps(
  media: ShownMedia | undefined,
  preferredVariant: MediaVariant = 'thumbnail',
  accessContext?: MediaAccessContext,
) {
  if (!media) return undefined
  return {
    url: getMediaImageUrl(media, preferredVariant),
    cacheKey: getMediaImageCacheKey(media, preferredVariant),
    mediaRef: { assetId: media.assetId ?? media.id ?? media.originalKey, ...storedFields(media) },
    preferredVariant,
    accessContext,
  }
}

/** Reads the picture list of a stored record; what isn't a reference is left out. */
export function parseMediaReferences(text: string | null | undefined): MediaReference[] {
  return keepMediaReferences(parseStoredJson(text))
}

export function keepMediaReferences(stored: unknown): MediaReference[] {
  if (!Array.isArray(stored)) return []
  return stored.flatMap((entry: unknown) => {
    const reference = mediaReferenceSchema.safeParse(entry)
    return reference.success ? [reference.data] : []
  })
}

function storedFields(media: ShownMedia) {
  return {
    originalKey: media.originalKey,
    thumbnailKey: media.thumbnailKey,
    originalUrl: media.originalUrl,
    thumbnailUrl: media.thumbnailUrl,
  }
}
