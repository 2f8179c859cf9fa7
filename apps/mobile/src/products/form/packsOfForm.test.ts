/** The product form of goods in packs: what figures mean there, and what becomes of them when the pack changes. */

import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { beforeEach, expect, it } from 'vitest'
import { createEmptyPurchaseProductDraft } from '../../cart/purchaseDraft/draft'
import { pricingStateFromMatrix } from '../../cart/purchaseDraft/matrixPricing'
import { openTestScreen } from '../../platform/testScreen'
import { packUnit } from '../../services/settings/switches'
import { type ProductFormStart, startOfNewProduct } from './formStart'
import { buildPurchaseDraftHandoff } from './save'
import { useProductForm } from './useProductForm'

const countInPacks = (enabled: boolean) =>
  packUnit.keep('shop', { value: { enabled }, isPending: false })

beforeEach(() => {
  packUnit.enter('shop')
  countInPacks(true)
})

async function openForm(start: ProductFormStart) {
  const screen = openTestScreen(() => useProductForm(start, 'catalog-create'))
  const form = await screen.until(() => true)
  const typeRatio = (text: string) => {
    for (const end of Array.from(text, (_, index) => index + 1)) {
      form.packForm.setPackRatioText(text.slice(0, end))
    }
    form.packForm.commitPackRatio()
  }
  return { screen, form, typeRatio }
}

it.each([
  ['a purchase', 'purchase-draft'],
  ['a sale', 'sales-draft'],
  ['the catalogue', 'standalone'],
] as const)('a new product of %s is in packs as soon as it has one', async (_, mode) => {
  const { screen, typeRatio } = await openForm(startOfNewProduct({ mode }))
  typeRatio('12')
  const { packForm } = await screen.until((form) => form.packForm.hasConversion)
  expect([packForm.priceUnit, packForm.fromDisplayPrice(24)]).toEqual(['盒', 2])
})

it('stock that stands in cells keeps its meaning when a first pack is typed', async () => {
  const pricing = pricingStateFromMatrix(matrixOf({ '红/M': 5 }), {
    costPrice: null,
    retailPrice: null,
  })
  const { form, typeRatio } = await openForm({ ...startOfNewProduct(), pricing })
  typeRatio('12')
  expect(form.packForm.readPackInForce().toDisplayQty(5)).toBe(5)
})

it('prices say that they are for a piece, also in a shop that no longer counts in packs', async () => {
  const pack = { isPackPrice: true, packRatio: 10, packUnitName: '盒' }
  countInPacks(false)
  const { form } = await openForm({ ...startOfNewProduct(), pack })
  expect(form.packForm.priceUnit).toBe('个')
  const plain = await openForm(startOfNewProduct())
  expect(plain.form.packForm.priceUnit).toBeUndefined()
})

it('five boxes at ¥50 stay five boxes at ¥50 when another number of pieces is typed', async () => {
  const pack = { isPackPrice: true, packRatio: 10, packUnitName: '盒', productIsPackPrice: true }
  const draft = {
    ...createEmptyPurchaseProductDraft({ productBusinessId: 'new', spuCostPrice: 5 }),
    ...pack,
    cartItemId: 'line',
    lineQuantity: 50,
  }
  const start = startOfNewProduct()
  const values = { ...start.values, costPrice: 5, retailPrice: 7.5, singleQuantity: 50 }
  const { form, typeRatio } = await openForm({ ...start, values, pack })
  typeRatio('12')
  const typed = form.readForSaving()
  const { toDisplayPrice } = form.packForm.readPackInForce()
  const { costPrice, retailPrice } = typed.values
  expect([costPrice, retailPrice].map((price) => toDisplayPrice(price ?? 0))).toEqual([50, 75])
  const { purchaseNewProductDraft: bought } = buildPurchaseDraftHandoff(draft, typed)
  expect(bought).toMatchObject({ lineQuantity: 60, spuCostPrice: 4.16666667, packRatio: 12 })
})
