/*
 * Checks which entries count as pictures, how an index is kept within the list, and in which order
 * the sources of a picture are tried.
 */
import { expect, it, vi } from 'vitest'
import {
  clampIndex,
  findPreviewAddress,
  normalizePreviewImages,
  provideImageFiles,
} from './previewImages'

const mediaRef = { assetId: 'a', originalKey: 'k' }

it('shows only what can be a picture, beginning within the list', () => {
  const known = { uri: '', mediaRef }
  expect(normalizePreviewImages(['', ' ', 'a.jpg', { uri: '' }, known])).toEqual([
    { uri: 'a.jpg' },
    known,
  ])
  // Two pictures have the indexes 0 and 1, so -1 becomes 0 and 9 becomes 1. For an empty list the
  // upper bound is -1, and the lower bound, applied last, makes it 0.
  expect([-1, 1, 9].map((index) => clampIndex(index, 2))).toEqual([0, 1, 1])
  expect(clampIndex(3, 0)).toBe(0)
})

it('takes a picture from this device before it asks the network', async () => {
  const downloadAndCache = vi.fn(async () => 'file:///downloaded')
  provideImageFiles({
    resolveMediaDisplayUrl: async (_, variant) => (variant === 'original' ? 'file:///media' : null),
    getCachedUri: async (uri) => (uri === 'https://x/kept' ? 'file:///kept' : null),
    downloadAndCache,
  })
  const find = (uri: string) => findPreviewAddress({ uri })
  expect(await findPreviewAddress({ uri: '', mediaRef })).toBe('file:///media')
  expect(await find('https://x/kept')).toBe('file:///kept')
  expect([await find('content://own'), await find('data:image/png,')]).toEqual([
    undefined,
    undefined,
  ])
  // The media reference, the kept copy and the two addresses that need no download have settled
  // all four lookups so far.
  expect(downloadAndCache).not.toHaveBeenCalled()
  expect(await find('https://x/new')).toBe('file:///downloaded')
  // A failed download gives undefined instead of a rejection, so the caller can fall back on the
  // picture's own address.
  downloadAndCache.mockRejectedValueOnce(new Error('offline'))
  expect(await find('https://x/new')).toBeUndefined()
})
