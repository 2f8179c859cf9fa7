import { expect, it } from 'vitest'
import { fromRaw, keysToSnakePlain, toRaw } from './keyCase'

it('a row becomes a record and a row again', () => {
  const row = { id: 1, bill_date: 5, last_modified: 6, images: [{ asset_id: 'a' }], price1: null }
  const record = {
    id: 1,
    billDate: new Date(5),
    lastModified: 6,
    images: [{ assetId: 'a' }],
    price1: null,
  }
  expect(fromRaw(row)).toEqual(record)
  expect(toRaw(record)).toEqual(row)
})

it('renaming only the columns leaves what they hold alone', () => {
  const images = [{ assetId: 'a' }]
  expect(keysToSnakePlain({ productImages: images })).toEqual({ product_images: images })
})
