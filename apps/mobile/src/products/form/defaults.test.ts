import { expect, it } from 'vitest'
import { usePurchasePricingConfigStore } from '../../services/settings/purchasePricing'
import {
  buildCreateDefaultValues,
  type ProductCreateParams,
  suggestRetailFromCost,
  syncRetailPriceFromCost,
} from './defaults'

it.each<[ProductCreateParams, object]>([
  [{}, { code: '', status: 'active', costPrice: null, retailPrice: null, suppliers: [] }],
  [
    { initialProductCode: ' ', initialPrimarySegment: 'A', initialSecondarySegment: 'B' },
    { code: 'A__B' },
  ],
  [{ initialCostPrice: 35 }, { costPrice: 35, retailPrice: 53 }],
  [{ initialCostPrice: 35, initialRetailPrice: 0 }, { retailPrice: 0 }],
  [{ initialCostPrice: 35, initialRetailPrice: -1 }, { retailPrice: 53 }],
  [{ initialCostPrice: 0 }, { retailPrice: null }],
])('a product that is opened with %j begins with %j', (params, values) => {
  expect(buildCreateDefaultValues(params)).toMatchObject(values)
})

it('suggests a price that ends as the shop likes it, per pack where packs are sold', () => {
  usePurchasePricingConfigStore.setState({ markupRatePercent: 50, tailDigit: 9, configured: true })
  expect(suggestRetailFromCost(120)).toBe(179)
  expect(suggestRetailFromCost(10, 12) * 12).toBeCloseTo(179, 5)
})

it('the price follows the cost until the user has typed one', () => {
  const cost = { costPrice: 10, calculateSuggested: (price: number) => price * 2 }
  const follow = (
    isEditing: boolean,
    retailManuallyEdited: boolean,
    costPrice: number | null = 10,
  ) => syncRetailPriceFromCost({ ...cost, costPrice, isEditing, retailManuallyEdited })
  expect([follow(false, false), follow(false, false, null)]).toEqual([20, null])
  expect([follow(true, false), follow(false, true)]).toEqual([undefined, undefined])
})
