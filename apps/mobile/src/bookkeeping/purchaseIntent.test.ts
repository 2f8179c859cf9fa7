/*
 * Checks what a purchase may do to the catalogue and which unfinished new products stop it. The
 * cases share one draft and one cart line for product 8801, and each changes only the field that
 * it is about. Refusals are matched by a part of their message.
 */
import { expect, it } from 'vitest'
import { createEmptyPurchaseProductDraft } from '../cart/purchaseDraft/draft'
import { lineOf } from '../cart/testLines'
import { buildPurchaseCreateIntent } from './purchaseIntent'

const purchasePricingConfig = { markupRatePercent: 50, tailDigit: null, configured: true }
const draft = createEmptyPurchaseProductDraft({ productBusinessId: 'p', productCode: '8801' })
const line = lineOf({
  scene: 'purchase',
  productCode: '8801',
  isNewProductDraft: true,
  purchaseNewProductDraft: draft,
})

// The wildcard right isn't enough without a configuration, and a configuration isn't enough with a
// right to sell only. The reason is null once both are there.
it('prices go back to the catalogue only with a configuration and the right to change it', () => {
  const intentOf = (permissions: readonly string[], config = {}) => {
    const intent = buildPurchaseCreateIntent({ items: [], ...config }, permissions)
    return intent.writebackDisabledReason
  }
  expect(intentOf(['*'])).toBe('missing_pricing_config')
  const config = { purchasePricingConfig }
  expect(intentOf(['sales.create'], config)).toBe('missing_products_update_permission')
  expect(intentOf(['*'], config)).toBeNull()
})

// The configuration is present in all of these, so the refusal can only come from the draft
// itself. The last case leaves the flag on the line but takes its draft away.
it.each([
  ['a retail price below 0', { ...draft, spuRetailPrice: -5 }, '「8801」售价无效'],
  ['no colours and sizes', { ...draft, specMode: 'multi' as const }, '「8801」规格尚未完成'],
  ['nothing but its flag', undefined, '「8801」草稿数据不完整'],
])('a new product with %s is not bought', (_, purchaseNewProductDraft, reason) => {
  const items = [{ ...line, purchaseNewProductDraft }]
  expect(() => buildPurchaseCreateIntent({ items, purchasePricingConfig }, ['*'])).toThrow(reason)
})

// The shared draft goes in untouched. The same line fails without a configuration, before its
// draft is looked at.
it('a new product without a retail price is bought, but not without a configuration', () => {
  const intent = buildPurchaseCreateIntent({ items: [line], purchasePricingConfig }, ['*'])
  expect(intent.draftItemCount).toBe(1)
  expect(() => buildPurchaseCreateIntent({ items: [line] }, ['*'])).toThrow('缺少定价配置')
})
