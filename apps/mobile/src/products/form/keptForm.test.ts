import { createMatrixPricingState } from '@corvane/shared/catalog'
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { beforeEach, expect, it } from 'vitest'
import { useCartStore } from '../../cart/ui/stores/cartStore'
import { startEditingSkus } from './editedSkus'
import { startOfNewProduct, startOfStoredProduct } from './formStart'
import { forgetForm, keepForm, takeUpForm } from './keptForm'
import type { TypedProduct } from './typedProduct'

const { values } = startOfNewProduct({ initialProductCode: 'K1' })
const red = {
  sku: '',
  colorId: 'red',
  sizeId: null,
  colorName: '红',
  sizeName: '',
  costPrice: null,
}
const shirt = {
  productBusinessId: 'shirt',
  values,
  pack: {},
  skus: [{ ...red, retailPrice: 99, inventory: 3 }],
}
const stored = (changes: Partial<typeof shirt> = {}) =>
  startOfStoredProduct({ ...shirt, ...changes })

const typed: TypedProduct = {
  values: { ...values, description: '纯棉' },
  retailManuallyEdited: false,
  pack: {},
  pricing: createMatrixPricingState(matrixOf({ '红/S': 1 })),
  skus: startEditingSkus([]),
}

beforeEach(() => useCartStore.getState().setForm('product', undefined))

it.each([
  ['a new product', startOfNewProduct(), startOfNewProduct(), true],
  ['one with a code', startOfNewProduct(), startOfNewProduct({ initialProductCode: 'K2' }), false],
  ['a line', startOfNewProduct(), startOfNewProduct({ mode: 'sales-draft' }), false],
  ['a product', stored(), stored(), true],
  ['sold goods', stored(), stored({ skus: [{ ...red, retailPrice: 99, inventory: 2 }] }), true],
  ['another price', stored(), stored({ skus: [{ ...red, retailPrice: 89, inventory: 3 }] }), false],
  ['a new name', stored(), stored({ values: { ...values, code: 'K9' } }), false],
  ['another product', stored(), stored({ productBusinessId: 'coat' }), false],
])('goes on where %s was left: %#', (_, before, now, isTakenUp) => {
  keepForm(before, typed)
  if (!isTakenUp) forgetForm(now)
  expect(takeUpForm(now).typed).toBe(isTakenUp ? typed : undefined)
  // What can't be drawn doesn't come again.
  expect(takeUpForm(before).typed).toBe(isTakenUp ? undefined : typed)
})

it('begins anew where another version kept something else', () => {
  keepForm(stored(), typed)
  const { forms, setForm } = useCartStore.getState()
  setForm('product', { ...forms.product, typed: { values: 'K1' } })
  expect(takeUpForm(stored()).typed).toBeUndefined()
})
