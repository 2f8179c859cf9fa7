/*
 * Checks which picture a cart line shows, how picking one changes the line or its sales draft, and
 * when picking is allowed. The patches are spread over a line as a caller would do, then read back
 * through the resolver.
 */
import { expect, it } from 'vitest'
import {
  buildCartItemImagePatch,
  buildSalesDraftImagePatch,
  canTapLineImageForPick,
  resolveCartItemImage,
} from './images'
import { lineOf } from './testLines'

const picture = (name: string) => ({ assetId: name, originalKey: name, originalUrl: `/${name}` })

it('shows the picture that was picked on the line, and only one', () => {
  const line = lineOf({ imageUrl: '/old', draftProductMeta: { barcode: '69' } })
  expect(resolveCartItemImage(line)).toEqual({ imageUrl: '/old', imageMediaRef: undefined })
  const picked = { ...line, ...buildCartItemImagePatch(line, [picture('a'), picture('b')]) }
  expect(picked.draftProductMeta).toEqual({ barcode: '69', images: [picture('a')] })
  // The pick in draftProductMeta wins even after imageUrl is set back to the old address.
  expect(resolveCartItemImage({ ...picked, imageUrl: '/old' }).imageUrl).toBe('/a')
  // An empty pick drops only the images key: the barcode stays, and no imageUrl key is returned
  // that could overwrite the shown one.
  expect(buildCartItemImagePatch(picked, [])).toEqual({ draftProductMeta: { barcode: '69' } })
  expect(resolveCartItemImage(lineOf())).toEqual({})

  const draft = { productBusinessId: 'new', productCode: 'K1' }
  const patch = buildSalesDraftImagePatch(draft, [picture('a'), picture('b')])
  expect(patch).toMatchObject({ imageUrl: '/a', salesNewProductDraft: { images: [picture('a')] } })
})

it.each([
  [{ canPick: false, isNewProductDraft: true, hasLineImage: false }, false],
  [{ canPick: true, isNewProductDraft: true, hasLineImage: true }, true],
  [{ canPick: true, isNewProductDraft: false, hasLineImage: true }, false],
  [{ canPick: true, isNewProductDraft: false, hasLineImage: false }, true],
])('a picture may be picked with %o: %s', (line, allowed) => {
  expect(canTapLineImageForPick(line)).toBe(allowed)
})
