/** Pictures live on the server; records hold references to them. */

import { z } from 'zod'
import { createApiSuccessSchema, payloadParser } from '../envelope'
import { parseStoredJson } from '../storedJson'

export const mediaScopeSchema = z.enum(['product', 'new-arrival'])
export const mediaAssetStatusSchema = z.enum(['pending', 'ready', 'failed'])
export const mediaProviderSchema = z.enum(['minio', 'oss', 's3'])

const storageKey = z.string().min(1)
const pixels = z.number().int().positive().optional()

export const mediaReferenceSchema = z.object({
  assetId: z.guid(),
  originalKey: storageKey,
  thumbnailKey: storageKey.optional(),
  originalUrl: z.url().optional(),
  thumbnailUrl: z.url().optional(),
})

export const mediaAssetDtoSchema = z.object({
  id: z.guid(),
  scope: mediaScopeSchema,
  provider: mediaProviderSchema,
  bucket: z.string().min(1),
  status: mediaAssetStatusSchema,
  mimeType: z.string().min(1),
  sizeBytes: z.number().int().min(0),
  width: pixels,
  height: pixels,
  originalKey: storageKey,
  thumbnailKey: storageKey.optional(),
  originalUrl: z.url(),
  thumbnailUrl: z.url().optional(),
})

/** Seven days: no store signs an address for longer. */
export const MAX_MEDIA_SIGNED_URL_EXPIRES_SECONDS = 604_800
/** Whose addresses may be asked for at once. */
export const MAX_MEDIA_ACCESS_URLS_BATCH_SIZE = 50

/** A product shows one picture. */
export const productImagesSchema = z.array(mediaReferenceSchema).max(1, '商品最多只能上传1张图片')

/** Why a product can't have these pictures. The device stores the list as JSON text, the wire carries it as a list. */
export function findProductImageIssues(
  images: unknown,
): readonly { readonly path: readonly PropertyKey[]; readonly message: string }[] {
  const list = typeof images === 'string' ? parseStoredJson(images) : images
  if (list === undefined) return [{ path: [], message: '商品图片数据格式不正确' }]
  return productImagesSchema.safeParse(list).error?.issues ?? []
}

export type MediaReference = z.infer<typeof mediaReferenceSchema>
export type MediaAsset = z.infer<typeof mediaAssetDtoSchema>

export const createMediaUploadSessionRequestSchema = z.object({
  scope: mediaScopeSchema,
  fileName: z.string().min(1),
  contentType: z.string().min(1),
  sizeBytes: z.number().int().positive(),
})
export const completeMediaUploadRequestSchema = z.object({ assetId: z.guid() })
export const batchMediaAccessUrlsRequestSchema = z.object({
  assetIds: z.array(z.guid()).min(1).max(MAX_MEDIA_ACCESS_URLS_BATCH_SIZE),
})

export const createMediaUploadSessionResponseSchema = createApiSuccessSchema(
  z.object({
    asset: mediaAssetDtoSchema,
    upload: z.object({
      method: z.literal('PUT'),
      url: z.url(),
      headers: z.record(z.string(), z.string()),
    }),
  }),
)
export const completeMediaUploadResponseSchema = createApiSuccessSchema(
  z.object({ asset: mediaAssetDtoSchema }),
)
export const mediaAccessUrlsResponseSchema = completeMediaUploadResponseSchema
export const batchMediaAccessUrlsResponseSchema = createApiSuccessSchema(
  z.object({ assets: z.array(mediaAssetDtoSchema) }),
)

export const parseCreateMediaUploadSessionResponse = payloadParser(
  createMediaUploadSessionResponseSchema,
)
export const parseCompleteMediaUploadResponse = (body: unknown) =>
  completeMediaUploadResponseSchema.parse(body).data.asset
export const parseMediaAccessUrlsResponse = (body: unknown) =>
  mediaAccessUrlsResponseSchema.parse(body).data.asset
export const parseBatchMediaAccessUrlsResponse = (body: unknown) =>
  batchMediaAccessUrlsResponseSchema.parse(body).data.assets

export function buildPublicAssetUrl(baseUrl: string, key: string): string {
  const path = key.split('/').filter(Boolean).map(encodeURIComponent).join('/')
  return `${baseUrl.replace(/\/+$/, '')}/${path}`
}
