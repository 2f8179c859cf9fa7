/*
 * Turns each operation on posts and tenant settings into one REST request. Every call goes through
 * a single helper to the shared client, and the answers arrive untyped; reads, creates and updates
 * pass them through a parser, while deleting a post and recording a view return them as unknown.
 * Nothing is cached here, and failures reject to the caller.
 */
import {
  ENDPOINTS,
  type newArrivalsCreatePostSchema,
  parseCreateNewArrivalResponse,
  parseNewArrivalDetailResponse,
  parseNewArrivalsFeedResponse,
  parseNewArrivalsTenantSettingsResponse,
  parseUpdateNewArrivalResponse,
} from '@corvane/shared/records'
import type { z } from 'zod'
import { apiClient, type RestRequest, requestJson } from '../../services/network/restClient'
import type { FeedFilters } from './queryKeys'

/**
 * The type before the schema has parsed it, so fields the schema would default may be left out.
 */
type PostInput = z.input<typeof newArrivalsCreatePostSchema>

const { root, feed, tenantSettings } = ENDPOINTS.newArrivals

/** What businesses show each other lives on the server alone. */
export const postsApi = {
  getFeedPreview: async (limit: number) =>
    parseNewArrivalsFeedResponse(await ask({ url: feed, params: { limit } })),

  async getFeed({ isMine = false, ...filters }: FeedFilters, cursor?: string) {
    // One's own feed takes just the cursor: with isMine set, a category or daysAgo filter is
    // dropped. Otherwise the filters go along, without isMine itself.
    const params = isMine ? { cursor } : { ...filters, cursor }
    return parseNewArrivalsFeedResponse(await ask({ url: isMine ? `${root}/mine` : feed, params }))
  },

  getPost: async (id: string) => parseNewArrivalDetailResponse(await ask({ url: pathOf(id) })),

  createPost: async (body: PostInput) =>
    parseCreateNewArrivalResponse(await ask({ url: root, method: 'POST', body })),

  updatePost: async (id: string, body: PostInput) =>
    parseUpdateNewArrivalResponse(await ask({ url: pathOf(id), method: 'PUT', body })),

  removePost: (id: string) => ask({ url: pathOf(id), method: 'DELETE' }),

  recordView: (id: string) => ask({ url: `${pathOf(id)}/views`, method: 'POST', body: {} }),

  getTenantSettings: async () =>
    parseNewArrivalsTenantSettingsResponse(await ask({ url: tenantSettings })),

  updateTenantSettings: async (body: { readonly visibleToPeers: boolean }) =>
    parseNewArrivalsTenantSettingsResponse(await ask({ url: tenantSettings, method: 'PUT', body })),
}

function pathOf(id: string): string {
  // Encoding keeps the id one path segment: 'a/b' becomes 'a%2Fb'.
  return `${root}/${encodeURIComponent(id)}`
}

function ask(request: RestRequest): Promise<unknown> {
  return requestJson(apiClient, request)
}
