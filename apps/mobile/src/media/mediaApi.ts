/** Asks the server for addresses of pictures. They are good for some minutes. */

import {
  type createMediaUploadSessionRequestSchema,
  ENDPOINTS,
  type MediaAsset,
  parseBatchMediaAccessUrlsResponse,
  parseCompleteMediaUploadResponse,
  parseCreateMediaUploadSessionResponse,
  parseMediaAccessUrlsResponse,
} from '@corvane/shared/records'
import type { z } from 'zod'
import { apiClient, requestJson } from '../services/network/restClient'

const { media, newArrivals } = ENDPOINTS

export const mediaApiClient = {
  /** Says where the bytes of a new picture go. */
  async createUploadSession(body: z.input<typeof createMediaUploadSessionRequestSchema>) {
    const request = { url: media.uploadSessions, method: 'POST', body } as const
    return parseCreateMediaUploadSessionResponse(await requestJson(apiClient, request))
  },

  /** When they are there. */
  async completeUpload(assetId: string): Promise<MediaAsset> {
    const url = `${media.uploadSessions}/complete`
    const request = { url, method: 'POST', body: { assetId } } as const
    return parseCompleteMediaUploadResponse(await requestJson(apiClient, request))
  },

  getAccessUrls: (assetId: string) =>
    getAsset(`${media.accessUrls}/${encodeURIComponent(assetId)}`),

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
