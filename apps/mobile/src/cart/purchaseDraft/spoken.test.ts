import type { AddProductParams } from '@corvane/shared/ai'
import { expect, it } from 'vitest'
import { buildPurchaseNewProductDraftAddParams } from './spoken'

const UNSET = { markupRatePercent: 50, tailDigit: null, configured: false }

const buy = (goods: AddProductParams, pricingConfig: typeof UNSET | object = UNSET) =>
  buildPurchaseNewProductDraftAddParams('K1', 'li', {
    goods,
    cells: undefined,
    pricingConfig: { ...UNSET, ...pricingConfig },
    profile: 'apparel',
  })

it.each<[string, AddProductParams, object, object]>([
  [
    'sells at the markup that the settings show, also before the shop has set one',
    { costPrice: 30 },
    {},
    { spuRetailPrice: 45 },
  ],
  [
    'sells at the shop’s markup and last digit',
    { costPrice: 30 },
    { tailDigit: 8, configured: true },
    { spuRetailPrice: 48 },
  ],
  ['has no price when it costs nothing', { costPrice: 0 }, {}, { spuRetailPrice: null }],
  [
    'keeps the price that was said',
    { costPrice: 30, retailPrice: 99 },
    { configured: true },
    { spuRetailPrice: 99, retailManuallyEdited: true },
  ],
  [
    'follows a plan after its prices',
    {
      costPrice: 30,
      pricingPlan: [{ scope: 'all', role: 'archiveRetail', price: { kind: 'markup' } }],
    },
    {},
    { spuCostPrice: 30, spuRetailPrice: 45 },
  ],
  [
    'is counted without colours when none was named',
    { specMode: 'multi', matrixQuantities: [{ quantity: 2 }, {}] },
    {},
    { specMode: 'single', lineQuantity: 3 },
  ],
])('a new product %s', (_, goods, config, expected) => {
  expect(buy(goods, config).purchaseNewProductDraft).toMatchObject(expected)
})

it('has no price of a sale', () => {
  const pricingPlan = [
    { scope: 'all', role: 'saleDeal', price: { kind: 'set', value: 9 } },
  ] as const
  expect(() => buy({ pricingPlan: [...pricingPlan] })).toThrow('price_role_unavailable:saleDeal')
})
