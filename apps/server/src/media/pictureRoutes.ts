/** The pictures themselves, for whoever has a signed address. */

import { readFile } from 'node:fs/promises'
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { answer, Refusal } from '../accounts/refusal'
import type { Database } from '../database/database'
import type { AddressSigner, Method } from '../http/signedAddresses'
import { fileOf, findAsset, storePicture } from './assets'
import { PICTURES_PATH } from './describeAsset'
import { PICTURE_TYPES } from './readPicture'

/** Devices send a fifth of a megabyte; a photo that they can't make smaller still fits. */
export const LARGEST_PICTURE = 10 * 1024 * 1024

interface Pictures {
  readonly database: Database
  readonly folder: string
  readonly signer: AddressSigner
}

interface PictureRequest {
  readonly Params: { readonly id: string }
}

/**
 * No caller is identified on these routes and assets are looked up by id alone, so each route must
 * keep its signature check.
 */
export function addPictureRoutes(
  http: FastifyInstance,
  { database, folder, signer }: Pictures,
): void {
  // Fastify parses only JSON and plain text by itself and would turn pictures away as an
  // unsupported type. The whole body is gathered into one Buffer and handed on as it is.
  http.addContentTypeParser([...PICTURE_TYPES], { parseAs: 'buffer' }, (_request, body, done) =>
    done(null, body),
  )
  const config = { forAnyVersion: true } as const

  // Without its own bodyLimit the route would fall under Fastify's default of one mebibyte.
  http.put<PictureRequest>(
    `${PICTURES_PATH}/:id/original`,
    { config, bodyLimit: LARGEST_PICTURE, onRequest: refuseUnsigned(signer, 'PUT') },
    async ({ params, body }, reply) => {
      const asset = await findAsset(database, params.id)
      if (!asset) return answer(reply, notFound())
      // Devices keep a picture by its key: what was shown once never changes.
      if (asset.isReady) return answer(reply, new Refusal(409, 'ALREADY_EXISTS'))
      // A body of another type, such as parsed JSON, is no Buffer and never reaches storePicture.
      // It ends in the same 400 as bytes that can't be stored.
      const isStored = Buffer.isBuffer(body) && (await storePicture(database, folder, asset, body))
      if (isStored) return answer(reply, {})
      const message = '图片无法识别，请换一张'
      return answer(reply, new Refusal(400, 'VALIDATION_ERROR', { message }))
    },
  )

  // Two fixed paths instead of a parameter: any other variant has no route, and fileOf gets one of
  // two known names.
  for (const variant of ['original', 'thumbnail'] as const) {
    http.get<PictureRequest>(
      `${PICTURES_PATH}/:id/${variant}`,
      { config, onRequest: refuseUnsigned(signer, 'GET') },
      async ({ params }, reply) => {
        const asset = await findAsset(database, params.id)
        // An asset that was announced but has no picture yet looks the same as an unknown one.
        if (!asset?.isReady) return answer(reply, notFound())
        // Thumbnails are WebP whatever the original is, because readPicture converts them. The age
        // is 365 days in seconds, which holds because the PUT route refuses to replace a finished
        // picture.
        return reply
          .type(variant === 'thumbnail' ? 'image/webp' : asset.mimeType)
          .header('cache-control', 'private, max-age=31536000, immutable')
          .send(await readFile(fileOf(folder, asset, variant)))
      },
    )
  }
}

/** Before the body is read: only an announced picture may be so large. */
function refuseUnsigned(signer: AddressSigner, method: Method) {
  // The method is checked together with the whole url, query included, so an address signed for
  // GET can't be used to upload. When the hook has replied, Fastify runs neither the body parser
  // nor the handler.
  return async ({ url }: FastifyRequest, reply: FastifyReply) => {
    if (signer.isSigned(method, url)) return
    const message = '图片地址已失效，请刷新'
    return answer(reply, new Refusal(403, 'AUTH_UNAUTHORIZED', { message }))
  }
}

function notFound(): Refusal {
  return new Refusal(404, 'NOT_FOUND', { message: '图片不存在' })
}
