/*
 * Registers the HTTP routes by which a business announces a picture, confirms its upload and asks
 * for addresses to show it. An upload takes three calls: the first creates the asset and returns a
 * signed PUT address, the second sends the bytes there, and the third confirms them. The handlers
 * here get the tenantId from withCaller and hand it to the asset functions, whereas the routes
 * that carry the bytes go by the signature in the address. One signer, opened from the picture
 * folder, serves both sides, so an address handed out here can be checked there.
 */
import {
  batchMediaAccessUrlsRequestSchema,
  completeMediaUploadRequestSchema,
  createMediaUploadSessionRequestSchema,
  ENDPOINTS,
} from '@corvane/shared/records'
import type { FastifyInstance } from 'fastify'
import { z } from 'zod'
import { idSchema, Refusal, readInput } from '../accounts/refusal'
import { withCaller } from '../accounts/withCaller'
import type { Database } from '../database/database'
import { type AddressSigner, openAddressSigner } from '../http/signedAddresses'
import { createAsset, findAssets } from './assets'
import { addressesFor, describeAsset } from './describeAsset'
import { addPictureRoutes, LARGEST_PICTURE } from './pictureRoutes'
import { PICTURE_TYPES } from './readPicture'

const { uploadSessions, accessUrls, batchAccessUrls } = ENDPOINTS.media

/**
 * These are only the client's claims about the file. The limit is inclusive: 10485760 bytes pass,
 * 10485761 are refused.
 */
const uploadSchema = createMediaUploadSessionRequestSchema.extend({
  contentType: z.enum(PICTURE_TYPES, '仅支持 JPG、PNG 和 WebP 图片'),
  sizeBytes: z.int().positive().max(LARGEST_PICTURE, '图片不能超过 10 MB'),
})

/** Pictures go into the folder; servers that share a database share it too. */
export function addMediaRoutes(http: FastifyInstance, database: Database, folder: string): void {
  // Fastify waits for this async plugin before it is ready, so no route exists without its signer.
  // The plugin also has a scope of its own, which keeps the picture body parser away from routes
  // registered elsewhere.
  http.register(async (routes) => {
    const signer = await openAddressSigner(folder)
    addUploadRoutes(routes, database, signer)
    addAccessRoutes(routes, database, signer)
    addPictureRoutes(routes, { database, folder, signer })
  })
}

function addUploadRoutes(http: FastifyInstance, database: Database, signer: AddressSigner): void {
  http.post(
    uploadSessions,
    withCaller(database, async ({ tenantId }, request) => {
      const input = readInput(uploadSchema, request.body)
      if (input instanceof Refusal) return input
      const { scope, contentType, sizeBytes } = input
      const picture = { tenantId, scope, mimeType: contentType, sizeBytes }
      const asset = await createAsset(database, picture)
      const addressOf = addressesFor(request, signer)
      // The client has to send the upload with exactly this method and content type: the method is
      // part of what is checked, and the type decides whether the body arrives as bytes.
      return {
        asset: describeAsset(asset, addressOf),
        upload: {
          method: 'PUT',
          url: addressOf(asset, 'original', 'PUT'),
          headers: { 'content-type': contentType },
        },
      }
    }),
  )
  http.post(
    `${uploadSessions}/complete`,
    withCaller(database, async ({ tenantId }, request) => {
      const input = readInput(completeMediaUploadRequestSchema, request.body)
      if (input instanceof Refusal) return input
      // Nothing is written here; the upload itself has stored the picture. An id that isn't found
      // for this business gets the 409 below.
      const [asset] = await findAssets(database, tenantId, [input.assetId])
      if (asset) return { asset: describeAsset(asset, addressesFor(request, signer)) }
      return new Refusal(409, 'INVALID_STATUS_TRANSITION', { message: '图片尚未上传，请重试' })
    }),
  )
}

function addAccessRoutes(http: FastifyInstance, database: Database, signer: AddressSigner): void {
  http.get(
    `${accessUrls}/:id`,
    withCaller(database, async ({ tenantId }, request) => {
      const input = readInput(idSchema, request.params)
      if (input instanceof Refusal) return input
      const [asset] = await findAssets(database, tenantId, [input.id])
      if (!asset) return new Refusal(404, 'NOT_FOUND', { message: '图片不存在' })
      return { asset: describeAsset(asset, addressesFor(request, signer)) }
    }),
  )
  http.post(
    batchAccessUrls,
    withCaller(database, async ({ tenantId }, request) => {
      const input = readInput(batchMediaAccessUrlsRequestSchema, request.body)
      if (input instanceof Refusal) return input
      // Ids that aren't found raise no error, so the answer can hold fewer assets than were asked
      // for.
      const assets = await findAssets(database, tenantId, input.assetIds)
      const addressOf = addressesFor(request, signer)
      return { assets: assets.map((asset) => describeAsset(asset, addressOf)) }
    }),
  )
}
