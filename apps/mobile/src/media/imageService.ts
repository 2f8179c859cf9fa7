/** Pictures that the user takes or chooses, on their way to the server. */

import {
  type MediaAsset,
  type MediaReference,
  mediaAssetToReference,
} from '@corvane/shared/records'
import { files } from '../platform/files'
import { pictures } from '../platform/pictures'
import { PermissionService } from '../ui/permissions/PermissionService'
import { compressImageForUpload } from './compression'
import { mediaApiClient } from './mediaApi'
import { photoTools } from './photoTools'

const TYPE = 'image/jpeg'

export const ImageService = {
  /** No address: the user went back, or doesn't allow the camera. */
  async captureImage(): Promise<readonly string[]> {
    const isAllowed =
      (await pictures.isCameraAllowed()) || (await PermissionService.ensureCameraPermission())
    return isAllowed ? pictures.takePhoto() : []
  },

  pickImages: (most: number): Promise<readonly string[]> => pictures.choose(most),

  takeLeftover: pictures.takeLeftover,

  /** Fails when one of them can't be read or doesn't arrive. */
  async compressAndUpload(
    scope: MediaAsset['scope'],
    addresses: readonly string[],
  ): Promise<readonly MediaReference[]> {
    const references: MediaReference[] = []
    // One after another: a phone holds few large pictures at a time.
    for (const address of addresses) {
      const { uri } = await compressImageForUpload(address, photoTools)
      const bytes = await files.readBytes(uri)
      await files.discard(uri)
      references.push(mediaAssetToReference(await upload(scope, bytes)))
    }
    return references
  },
}

async function upload(scope: MediaAsset['scope'], bytes: Uint8Array<ArrayBuffer>) {
  const { asset, upload: target } = await mediaApiClient.createUploadSession({
    scope,
    fileName: 'picture.jpg',
    contentType: TYPE,
    sizeBytes: bytes.length,
  })
  const { url, method, headers } = target
  const answer = await fetch(url, { method, headers, body: bytes })
  if (!answer.ok) throw new Error(`The picture was answered with ${answer.status}`)
  return mediaApiClient.completeUpload(asset.id)
}
