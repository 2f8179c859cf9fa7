import { expect, it, test } from 'vitest'
import {
  buildWechatMiniProductImageFieldsFromImages,
  mergeWechatMiniProductImageFields,
  parseProductImagesField,
  refreshProductImagesField,
} from './productImages'

const assetId = '00000000-0000-0000-0000-000000000001'
const picture = { assetId, originalKey: 'o', thumbnailKey: 't', originalUrl: 'https://a.test/old' }
const noFields = { imageUrl: null, previewImageUrl: null, imageAssetId: null }

test.each<[string, unknown, unknown]>([
  ['the text of a text', JSON.stringify(JSON.stringify([picture])), [picture]],
  ['what is no reference', [picture, { assetId: 'x', originalKey: 'o' }, 'o.jpg'], [picture]],
  ['broken text', '[{', []],
  ['nothing', null, []],
])('reads the pictures of a product from a field with %s', (_name, field, pictures) => {
  expect(parseProductImagesField(field)).toEqual(pictures)
})

it('renews the addresses of what is stored, and leaves alone what holds no picture', async () => {
  const getUrl = async (key: string) => `https://a.test/${key}`
  const [renewed, bare, broken, empty] = await Promise.all(
    [[picture], [{ assetId, originalKey: 'o' }], '[{', []].map((field) =>
      refreshProductImagesField(field, getUrl),
    ),
  )
  const fresh = { assetId, originalKey: 'o', originalUrl: 'https://a.test/o' }
  expect(JSON.parse(renewed ?? '')).toEqual([
    { ...fresh, thumbnailKey: 't', thumbnailUrl: 'https://a.test/t' },
  ])
  expect(JSON.parse(bare ?? '')).toEqual([fresh])
  expect([broken, empty]).toEqual(['[{', '[]'])
})

test.each<[string, unknown, unknown]>([
  [
    'its one address twice',
    [picture],
    {
      imageUrl: picture.originalUrl,
      previewImageUrl: picture.originalUrl,
      imageAssetId: assetId,
    },
  ],
  ['nothing without an address', [{ assetId, originalKey: 'o' }], noFields],
  [
    'the address of an old record',
    [{ url: ' https://a.test/1 ' }],
    { ...noFields, imageUrl: 'https://a.test/1', previewImageUrl: 'https://a.test/1' },
  ],
])('shows customers %s', (_name, images, fields) => {
  const shown = buildWechatMiniProductImageFieldsFromImages(images)
  expect(shown).toEqual(fields)
  expect(mergeWechatMiniProductImageFields({ code: 'K1', imageUrl: 'x' }, shown)).toEqual({
    code: 'K1',
    ...shown,
  })
})
