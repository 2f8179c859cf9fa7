import type { MediaAsset, MediaReference } from '@corvane/shared/records'
import { beforeEach, expect, it, vi } from 'vitest'
import {
  prefetchMediaAccessAssets,
  resetMediaAccessCache,
  resolveMediaDisplayUrl,
} from './displayUrls'
import { mediaApiClient, newArrivalsApiClient } from './mediaApi'

const device = vi.hoisted(() => ({
  files: new Map<string, string>(),
  downloadsWork: true,
}))
vi.mock('./imageCache', () => ({
  ImageCacheService: {
    getCachedUriByCacheKey: async (key: string) => device.files.get(key) ?? null,
    async downloadAndCache(url: string, key: string) {
      if (!device.downloadsWork) throw new Error('offline')
      device.files.set(key, `file of ${url}`)
      return `file of ${url}`
    },
  },
}))
vi.mock('./mediaApi', () => ({
  mediaApiClient: { getAccessUrls: vi.fn(), batchGetAccessUrls: vi.fn() },
  newArrivalsApiClient: { getMediaAccessUrl: vi.fn() },
}))

const coat: MediaReference = { assetId: 'coat', originalKey: 'coat/original' }

function assetOf(id: string, address = `https://${id}`): MediaAsset {
  return {
    id,
    scope: 'product',
    provider: 's3',
    bucket: 'pictures',
    status: 'ready',
    mimeType: 'image/png',
    sizeBytes: 1,
    originalKey: `${id}/original`,
    originalUrl: address,
  }
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.resetAllMocks()
  vi.mocked(mediaApiClient.getAccessUrls).mockImplementation(async (id) => assetOf(id))
  vi.mocked(mediaApiClient.batchGetAccessUrls).mockImplementation(async (ids) =>
    ids.map((id) => assetOf(id)),
  )
  resetMediaAccessCache()
  device.files.clear()
  device.downloadsWork = true
})

it('asks the server for a picture only once, and not at all for one that is on the device', async () => {
  const shown = await Promise.all([
    resolveMediaDisplayUrl(coat),
    resolveMediaDisplayUrl(coat, 'original', { forceRefresh: true }),
  ])
  expect(shown).toEqual(['file of https://coat', 'file of https://coat'])
  vi.setSystemTime(Date.now() + 300_001)
  expect(await resolveMediaDisplayUrl(coat)).toBe('file of https://coat')
  expect(mediaApiClient.getAccessUrls).toHaveBeenCalledTimes(1)
})

it('asks for all pictures of a screen at once, and for those by themselves that it does not get', async () => {
  vi.mocked(mediaApiClient.batchGetAccessUrls).mockResolvedValue([assetOf('hat'), assetOf('belt')])
  const shown = ['hat', 'coat', 'belt'].map((assetId) =>
    resolveMediaDisplayUrl({ assetId, originalKey: `${assetId}/original` }),
  )
  expect(await Promise.all(shown)).toEqual([
    'file of https://hat',
    'file of https://coat',
    'file of https://belt',
  ])
  expect(mediaApiClient.batchGetAccessUrls).toHaveBeenCalledExactlyOnceWith(['hat', 'coat', 'belt'])
  expect(mediaApiClient.getAccessUrls).toHaveBeenCalledExactlyOnceWith('coat')
})

it('asks again after five minutes, or when the picture did not load', async () => {
  device.downloadsWork = false
  const asked = () => vi.mocked(mediaApiClient.getAccessUrls).mock.calls.length
  expect(await resolveMediaDisplayUrl(coat)).toBe('https://coat')
  vi.setSystemTime(Date.now() + 300_000)
  await resolveMediaDisplayUrl(coat)
  expect(asked()).toBe(1)
  vi.setSystemTime(Date.now() + 1)
  await resolveMediaDisplayUrl(coat)
  expect(asked()).toBe(2)
  await resolveMediaDisplayUrl(coat, 'thumbnail', { forceRefresh: true })
  expect(asked()).toBe(3)
})

it('shows what the record says while the server does not answer', async () => {
  vi.mocked(mediaApiClient.getAccessUrls).mockRejectedValue(new Error('offline'))
  device.downloadsWork = false
  expect(await resolveMediaDisplayUrl({ ...coat, thumbnailUrl: 'https://old' })).toBe('https://old')
  expect(await resolveMediaDisplayUrl(coat)).toBeNull()
})

it('asks for the picture of a post through that post', async () => {
  vi.mocked(newArrivalsApiClient.getMediaAccessUrl).mockResolvedValue(assetOf('coat', 'https://p'))
  const accessContext = { kind: 'new-arrival', postId: 'post' } as const
  expect(await resolveMediaDisplayUrl(coat, 'original', { accessContext })).toBe(
    'file of https://p',
  )
  expect(newArrivalsApiClient.getMediaAccessUrl).toHaveBeenCalledWith('post', 'coat')
  expect(mediaApiClient.getAccessUrls).not.toHaveBeenCalled()
})

it('fetches addresses for a list in batches, and stops at the first that fails', async () => {
  const ids = Array.from({ length: 120 }, (_, index) => `asset ${index}`)
  await prefetchMediaAccessAssets([...ids, '', 'asset 0'])
  const batches = () => vi.mocked(mediaApiClient.batchGetAccessUrls).mock.calls
  expect(batches().map(([batch]) => batch.length)).toEqual([50, 50, 20])
  await prefetchMediaAccessAssets(ids)
  expect(batches()).toHaveLength(3)
  vi.mocked(mediaApiClient.batchGetAccessUrls).mockRejectedValueOnce(new Error('offline'))
  await expect(prefetchMediaAccessAssets(ids.map((id) => `new ${id}`))).rejects.toThrow('offline')
  expect(batches()).toHaveLength(4)
})

it('leaves nothing to the next user, not even what was asked for before', async () => {
  vi.mocked(mediaApiClient.getAccessUrls).mockImplementationOnce(async (id) => {
    resetMediaAccessCache()
    return assetOf(id, 'https://before')
  })
  expect(await resolveMediaDisplayUrl(coat)).toBeNull()
  expect(await resolveMediaDisplayUrl(coat)).toBe('file of https://coat')
})
