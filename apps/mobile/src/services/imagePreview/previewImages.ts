/** The pictures of the full-screen preview, and where each of them is best taken from. */

import type { MediaAccessContext, MediaReference, MediaVariant } from '@corvane/shared/records'

export interface PreviewImageSource {
  /** May be empty when the picture is known by its media reference only. */
  readonly uri: string
  readonly cacheKey?: string | undefined
  readonly mediaRef?: MediaReference | undefined
  readonly preferredVariant?: MediaVariant | undefined
  readonly accessContext?: MediaAccessContext | undefined
}

export type PreviewImage = string | PreviewImageSource

/** The files of pictures on this device, and the server's. */
export interface ImageFiles {
  readonly resolveMediaDisplayUrl: (
    reference: MediaReference,
    variant: MediaVariant,
    options: { readonly accessContext?: MediaAccessContext | undefined },
  ) => Promise<string | null>
  readonly getCachedUri: (uri: string, cacheKey?: string) => Promise<string | null>
  readonly downloadAndCache: (uri: string, cacheKey?: string) => Promise<string>
}

let files: ImageFiles | undefined

/** Called once at start by the feature that keeps pictures. Without it they come from their own addresses. */
export function provideImageFiles(provided: ImageFiles): void {
  files = provided
}

export function normalizePreviewImages(
  images: readonly PreviewImage[],
): readonly PreviewImageSource[] {
  return images
    .map((image) => (typeof image === 'string' ? { uri: image } : image))
    .filter(({ uri, mediaRef }) => uri.trim() !== '' || mediaRef !== undefined)
}

/** Equal for lists that show the same: screens build a new list at each drawing. */
export function previewSignature(images: readonly PreviewImage[]): string {
  return JSON.stringify(images)
}

export function clampIndex(index: number, count: number): number {
  return Math.max(0, Math.min(index, count - 1))
}

/** Undefined: nothing better is known than the picture's own address. */
export async function findPreviewAddress(source: PreviewImageSource): Promise<string | undefined> {
  try {
    return (files && (await findIn(files, source))) || undefined
  } catch {
    return undefined
  }
}

async function findIn(
  { resolveMediaDisplayUrl, getCachedUri, downloadAndCache }: ImageFiles,
  { uri, cacheKey, mediaRef, preferredVariant = 'original', accessContext }: PreviewImageSource,
): Promise<string | null> {
  if (mediaRef) return resolveMediaDisplayUrl(mediaRef, preferredVariant, { accessContext })
  // It is on this device already.
  if (/^(file|content|data|blob):/.test(uri)) return null
  return (await getCachedUri(uri, cacheKey)) ?? downloadAndCache(uri, cacheKey)
}
