/*
 * Checks the texts, amounts and edit rights that a cart line shows, at rest and while a price or
 * quantity is being typed. Each case lays a few fields over one plain sales line, so what it names
 * is what makes the difference. The amounts show when typed text counts and when the last
 * committed value stands in for it. Some cases also ask for the price that the field starts from,
 * which is resolved separately from the display.
 */
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { expect, it, test } from 'vitest'
import {
  type EditedLine,
  resolveProductContentDisplayUnitPrice,
  resolveProductContentPricingDisplay,
} from './pricingDisplay'

/**
 * Two pieces at 10, so 20 at rest. Both draft flags are off, so the amount ignores `localPrice`
 * and `localQty` until a case turns them on.
 */
const LINE: EditedLine = {
  priceVisibilityScene: 'sales',
  enablePriceEdit: true,
  specMode: 'single',
  unitPrice: 10,
  linePricing: { catalog: 10 },
  quantity: 2,
  minQuantity: 1,
  isExpanded: false,
  canViewSensitivePrice: false,
  showRetailPrice: true,
  localPrice: '10',
  localQty: '2',
  effectiveUnitPrice: 10,
  effectiveQuantity: 2,
  usePriceDraftDisplay: false,
  useQtyDraftDisplay: false,
}
const show = (fields: Partial<EditedLine>) =>
  resolveProductContentPricingDisplay({ ...LINE, ...fields })
/**
 * Quantity first, then price: `cell(2, 10)` is two pieces at 10 each.
 */
const cell = (quantity: number, entered: number) => ({ quantity, entered })

// "12.5" for two pieces gives 25. "12.", "." and the empty field are not finished prices, so the
// committed 10 counts and the amount stays 20.
test.each([
  ['12.5', 25],
  ['.5', 1],
  ['12.', 20],
  ['.', 20],
  ['', 20],
])('the amount follows the price as soon as it is one: "%s"', (localPrice, subtotal) => {
  expect(show({ localPrice, usePriceDraftDisplay: true })).toMatchObject({ subtotal })
})

it('counts a typed quantity in packs where the line shows packs', () => {
  const boxes = {
    isPackPrice: true,
    packRatio: 12,
    useQtyDraftDisplay: true,
    effectiveQuantity: 12,
  }
  // Three packs are 36 pieces at 10.
  expect(show({ ...boxes, localQty: '3' }).subtotalStr).toBe('¥360')
  // "3." is no finished number, so `effectiveQuantity` counts: 12 pieces, which is one pack.
  expect(show({ ...boxes, localQty: '3.' }).subtotalStr).toBe('¥120')
  // 60 a pack is 5 a piece, and two packs are 24 pieces: 120.
  const typed = { localPrice: '60', usePriceDraftDisplay: true }
  expect(show({ ...boxes, ...typed, localQty: '2' }).subtotalStr).toBe('¥120')
})

it('shows a range with a warning while cells cost differently, and one price when they don’t', () => {
  const specMode = 'multi'
  const mixed = {
    specMode,
    skuState: matrixOf({ '红/S': cell(2, 10), '红/M': cell(1, 12) }),
  } as const
  expect(show(mixed)).toMatchObject({
    displayedTopPriceText: '10-12',
    warnMixedDealPrice: true,
    subtotal: 32,
  })
  // No single price fits the cells, so the field starts from their average: 32 over 3 pieces,
  // rounded to 10.67.
  const price = { ...LINE, ...mixed, quantity: 3, displayRatio: null }
  expect(resolveProductContentDisplayUnitPrice(price)).toBe(10.67)
  // The field is open but `isPriceTyped` is not set, so its text replaces the range while the
  // amount stays with the cells: 2 × 10 + 1 × 12.
  const typing = { isPriceEditing: true, usePriceDraftDisplay: true, localPrice: '99' }
  expect(show({ ...mixed, ...typing })).toMatchObject({
    displayedTopPriceText: '99',
    showIdleDealRange: false,
    subtotal: 32,
  })
  // It will be the price of all three.
  const typed = { ...mixed, ...typing, quantity: 3, isPriceTyped: true }
  // 99 for each of 3 pieces is 297, which is 265 more than the 32 that the cells come to now.
  expect(show(typed)).toMatchObject({ subtotal: 297, typedChange: 265 })
  const alike = {
    specMode,
    skuState: matrixOf({ '红/S': cell(2, 10), '红/M': cell(1, 10) }),
  } as const
  expect(show({ ...alike, localPrice: '' }).displayedTopPriceText).toBe('10')
  expect(show({ ...alike, ...typing }).displayedTopPriceText).toBe('99')
})

it('shows what the catalogue says of differently priced colours until pieces or a price are entered', () => {
  const empty = {
    specMode: 'multi',
    skuState: matrixOf({ '红/S': 0, '蓝/S': 0 }),
    linePricing: {},
    localPrice: '',
    archiveTopPriceLabel: '¥20-25',
  } as const
  const typing = { isPriceEditing: true, usePriceDraftDisplay: true }
  // At rest the catalogue's range fills in, without its currency sign. An open field shows its own
  // text even when that is empty, and a price in the field goes before the range.
  const texts = [empty, { ...empty, ...typing }, { ...empty, localPrice: '22' }].map(
    (line) => show(line).displayedTopPriceText,
  )
  expect(texts).toEqual(['20-25', '', '22'])
})

it('hides costs from those who may not see them, and prices no transfer', () => {
  const cost = { priceVisibilityScene: 'purchase', isNewProductDraft: true } as const
  expect(show(cost)).toMatchObject({
    displayedTopPriceText: '**',
    subtotalStr: '**',
    canEditRowUnitPrice: false,
  })
  expect(show({ ...cost, canViewSensitivePrice: true })).toMatchObject({
    displayedTopPriceText: '10',
    canEditRowUnitPrice: true,
    showSuggestedRetailEditor: true,
  })
  expect(show({ priceVisibilityScene: 'inventoryTransfer' }).canEditRowUnitPrice).toBe(false)
  // Pricing that is there but holds no price gives undefined; it does not fall back to
  // `unitPrice`, which is 10 here.
  const unpriced = { ...LINE, linePricing: {}, displayRatio: null }
  expect(resolveProductContentDisplayUnitPrice(unpriced)).toBeUndefined()
  const toBeSplit = {
    ...unpriced,
    unitPrice: 0,
    specMode: 'multi',
    skuState: matrixOf({}),
  } as const
  // A matrix without cells has no cell prices to read, so the line's own 20 is used and not the
  // `unitPrice` of 0.
  const price = { ...toBeSplit, linePricing: { entered: 20 } }
  expect(resolveProductContentDisplayUnitPrice(price)).toBe(20)
})
