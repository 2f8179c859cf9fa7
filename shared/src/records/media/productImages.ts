/** The pictures in a product's record, as they are stored, renewed and shown in the customer's mini-program. */

import type { z } from 'zod'
import {
  EMPTY_WECHAT_MINI_PRODUCT_IMAGE_FIELDS,
  type wechatMiniProductImageFieldsSchema,
} from '../customer/contractFields'
import { parseStoredJson } from '../storedJson'
import type { MediaReference } from './media'
import { keepMediaReferences, type MediaVariant } from './mediaReferences'

/** Gives an address under which the stored picture can be fetched for a while. */
type MediaUrlSource = (objectKey: string) => Promise<string>

/** All three are there, be it without a value. */
export type WechatMiniProductImageFields = Required<
  z.infer<typeof wechatMiniProductImageFieldsSchema>
>

/** A list, or its text. Some records were written as the text of a text. */
export function parseProductImagesField(value: unknown): readonly MediaReference[] {
  const once = typeof value === 'string' ? parseStoredJson(value) : value
  return keepMediaReferences(typeof once === 'string' ? parseStoredJson(once) : once)
}

export function parseFirstProductImageRef(value: unknown): MediaReference | undefined {
  return parseProductImagesField(value)[0]
}

export function buildRefreshedMediaReferences(
  references: readonly MediaReference[],
  getUrl: MediaUrlSource,
): Promise<readonly MediaReference[]> {
  return Promise.all(
    references.map(async ({ assetId, originalKey, thumbnailKey }) => {
      const [originalUrl, thumbnailUrl] = await Promise.all([
        getUrl(originalKey),
        thumbnailKey ? getUrl(thumbnailKey) : undefined,
      ])
      return {
        assetId,
        originalKey,
        originalUrl,
        ...(thumbnailKey && { thumbnailKey }),
        ...(thumbnailUrl && { thumbnailUrl }),
      }
    }),
  )
}

/** The text to store. One that holds no picture stays as it is. */
export async function refreshProductImagesField(
  value: unknown,
  getUrl: MediaUrlSource,
): Promise<string> {
  const references = parseProductImagesField(value)
  if (references.length === 0) return typeof value === 'string' ? value : '[]'
  return JSON.stringify(await buildRefreshedMediaReferences(references, getUrl))
}

/** Either address stands in for the other. */
export function getProductImageDisplayUrl(
  reference: MediaReference | null | undefined,
  variant: MediaVariant = 'thumbnail',
): string | null {
  const { thumbnailUrl, originalUrl } = reference ?? {}
  const url =
    variant === 'thumbnail' ? (thumbnailUrl ?? originalUrl) : (originalUrl ?? thumbnailUrl)
  return url?.trim() || null
}

/** Old records hold addresses in place of references. */
export function parseLegacyProductImageUrl(value: unknown): string | null {
  const first: unknown = Array.isArray(value) ? value[0] : undefined
  const url = typeof first === 'object' && first !== null && 'url' in first ? first.url : first
  return typeof url === 'string' ? url.trim() || null : null
}

export function buildWechatMiniProductImageFieldsFromRef(
  reference: MediaReference | null | undefined,
): WechatMiniProductImageFields {
  const imageUrl = getProductImageDisplayUrl(reference)
  const previewImageUrl = getProductImageDisplayUrl(reference, 'original')
  return reference && (imageUrl || previewImageUrl)
    ? { imageUrl, previewImageUrl, imageAssetId: reference.assetId }
    : { ...EMPTY_WECHAT_MINI_PRODUCT_IMAGE_FIELDS }
}

export function buildWechatMiniProductImageFieldsFromImages(
  value: unknown,
): WechatMiniProductImageFields {
  const reference = parseFirstProductImageRef(value)
  if (reference) return buildWechatMiniProductImageFieldsFromRef(reference)
  const url = parseLegacyProductImageUrl(value)
  return { imageUrl: url, previewImageUrl: url, imageAssetId: null }
}

export function mergeWechatMiniProductImageFields<Row extends object>(
  row: Row,
  {
    imageUrl = null,
    previewImageUrl = null,
    imageAssetId = null,
  }: Partial<WechatMiniProductImageFields> = {},
): Row & WechatMiniProductImageFields {
  return { ...row, imageUrl, previewImageUrl, imageAssetId }
}
