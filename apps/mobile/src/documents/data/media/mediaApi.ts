/** Asks the server for addresses of pictures. They are good for some minutes. */

import {
  type MediaAsset,
  parseBatchMediaAccessUrlsResponse,
  parseMediaAccessUrlsResponse,
} from '@corvane/shared/records'
import { ENDPOINTS } from '../../../services/config/endpoints'
import { apiClient, requestJson } from '../../../services/network/restClient'

const { media, newArrivals } = ENDPOINTS

export const mediaApiClient = {
  getAccessUrls: (assetId: string) =>
    getAsset(`${media.root}/access-urls/${encodeURIComponent(assetId)}`),

  /** Of 50 pictures at most. */
  async batchGetAccessUrls(assetIds: readonly string[]): Promise<readonly MediaAsset[]> {
    const request = { url: media.batchAccessUrls, method: 'POST', body: { assetIds } } as const
    return parseBatchMediaAccessUrlsResponse(await requestJson(apiClient, request))
  },
}

export const newArrivalsApiClient = {
  /** Of a picture that another business shows in a post. */
  getMediaAccessUrl: (postId: string, assetId: string) =>
    getAsset(
      `${newArrivals.root}/${encodeURIComponent(postId)}/media/${encodeURIComponent(assetId)}/access-url`,
    ),
}

async function getAsset(url: string): Promise<MediaAsset> {
  return parseMediaAccessUrlsResponse(await requestJson(apiClient, { url }))
}
