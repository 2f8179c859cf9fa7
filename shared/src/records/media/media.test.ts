import { expect, it } from 'vitest'
import { buildPublicAssetUrl } from './media'
import {
  buildMediaImageDisplayProps,
  getMediaImageCacheKey,
  getMediaImageUrl,
  parseMediaReferences,
} from './mediaReferences'

const assetId = '00000000-0000-0000-0000-000000000001'

it('a public address has one slash between its parts and no raw characters', () => {
  expect(buildPublicAssetUrl('https://a.test//', '/x//新 1.jpg')).toBe(
    'https://a.test/x/%E6%96%B0%201.jpg',
  )
  expect(buildPublicAssetUrl('https://a.test', '/')).toBe('https://a.test/')
})

it('a picture without thumbnail shows its original, never the other way round', () => {
  const media = { assetId: '', id: 'b', originalKey: 'o', originalUrl: 'https://a.test/o' }
  expect(getMediaImageUrl({ ...media, thumbnailUrl: '' })).toBe('https://a.test/o')
  expect(getMediaImageUrl({ originalKey: 'o', thumbnailUrl: 'https://a.test/t' }, 'original')).toBe(
    '',
  )
  expect(getMediaImageCacheKey({ ...media, thumbnailKey: 't' })).toBe('media:b:t')
  expect(buildMediaImageDisplayProps(media)?.mediaRef.assetId).toBe('')
  expect(buildMediaImageDisplayProps(undefined)).toBeUndefined()
})

it('a stored list keeps the references that are whole', () => {
  const reference = { assetId, originalKey: 'o' }
  const stored = JSON.stringify([{ ...reference, bucket: 'x' }, { assetId: 'x' }, null])
  expect(parseMediaReferences(stored)).toEqual([reference])
  expect(['', 'x', '{}', undefined].map(parseMediaReferences)).toEqual([[], [], [], []])
})
