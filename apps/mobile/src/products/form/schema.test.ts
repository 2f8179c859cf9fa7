import { expect, it } from 'vitest'
import { startOfNewProduct } from './formStart'
import { checkProductForm, deriveProductFieldPatch } from './schema'

const { values } = startOfNewProduct({ initialProductCode: 'K1' })

it.each([
  [{}, {}],
  [{ code: ' ' }, { code: '编码不能为空' }],
  [{ code: 'K'.repeat(51) }, { code: '编码长度不能超过50' }],
  // A box of 12 at ¥10.
  [{ costPrice: 0.83333333 }, {}],
  [{ retailPrice: 1e12 }, { retailPrice: '价格超出范围' }],
])('%j is refused for %j', (typed, errors) => {
  expect(checkProductForm({ ...values, ...typed })).toEqual(errors)
})

it('a product without a word about its colours has some, and one that was discontinued is on sale', () => {
  const filled = deriveProductFieldPatch({ code: 'K1', status: 'discontinued' })
  expect(filled).toMatchObject({ specMode: 'multi', status: 'active', images: [] })
})
