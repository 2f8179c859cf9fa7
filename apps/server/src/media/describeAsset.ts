import { ENDPOINTS, type MediaAsset } from '@corvane/shared/records'
import type { FastifyRequest } from 'fastify'
import { serverAddress } from '../http/serverAddress'
import type { AddressSigner, Method } from '../http/signedAddresses'
import { type Asset, keyOf, type Variant } from './assets'

export const PICTURES_PATH = `${ENDPOINTS.media.root}/pictures`

/** Makes the addresses under which the asker reaches this server. */
export type AddressPicture = (asset: Asset, variant: Variant, method?: Method) => string

export function addressesFor(request: FastifyRequest, signer: AddressSigner): AddressPicture {
  const server = serverAddress(request)
  return ({ id }, variant, method = 'GET') =>
    server + signer.sign(method, `${PICTURES_PATH}/${id}/${variant}`)
}

/** The asset as devices know it, with addresses that are good for some minutes. */
export function describeAsset(asset: Asset, addressOf: AddressPicture): MediaAsset {
  const { id, scope, mimeType, sizeBytes, width, height, isReady } = asset
  return {
    id,
    scope,
    // Devices know three kinds of stores by name and treat them alike.
    provider: 's3',
    bucket: 'pictures',
    status: isReady ? 'ready' : 'pending',
    mimeType,
    sizeBytes,
    ...(width && height && { width, height }),
    originalKey: keyOf(asset, 'original'),
    originalUrl: addressOf(asset, 'original'),
    ...(isReady && {
      thumbnailKey: keyOf(asset, 'thumbnail'),
      thumbnailUrl: addressOf(asset, 'thumbnail'),
    }),
  }
}
