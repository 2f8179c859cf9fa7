/*
 * Runs price and picture edits against purchase lines kept in a Map, which the registered cart
 * port reads and writes. A test puts lines into the map, calls a commit by line id and then looks
 * at what the map holds. Comparing the stored object by identity shows whether a commit wrote at
 * all. The map is emptied and the port registered before each test, because both are shared by the
 * whole module.
 */
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { LogCollector } from '../../log/logCollector'
import { usePurchasePricingConfigStore } from '../../services/settings/purchasePricing'
import type { CartItem } from '../line'
import { lineOf } from '../testLines'
import {
  applyPurchaseCartProductImages,
  commitPurchaseDraftAllocationCostMap,
  commitPurchaseDraftAllocationPrices,
  commitPurchaseDraftDefaultCostPrice,
  commitPurchaseDraftReducerOnCart,
} from './cartCommits'
import { registerPurchaseDraftCart } from './cartPort'
import { matrixPricingToFormSkus } from './matrixPricing'
import { seedPurchaseNewProductDraftFromCartItem } from './seed'

/**
 * Half of the cost is added and no tail digit is set, so 12 sells at 18, 20 at 30 and 40 at 60.
 */
const MARKUP = { markupRatePercent: 50, tailDigit: null }
const lines = new Map<string, CartItem>()

/**
 * The fields go onto the line first, because the draft is seeded from the finished line and takes
 * its cells from there.
 */
function putDraft(fields: Partial<CartItem> = {}): void {
  const line = lineOf({ scene: 'purchase', isNewProductDraft: true, ...fields })
  line.purchaseNewProductDraft = seedPurchaseNewProductDraftFromCartItem(line, MARKUP)
  lines.set('line', line)
}

/**
 * One [cost, retail] pair for each form SKU; in the test below 黑/M comes first and 黑/L second.
 */
function pricesOf(id = 'line'): (number | null)[][] {
  const pricing = lines.get(id)?.purchaseNewProductDraft?.pricing
  if (!pricing) throw new Error('the line has no draft with cells')
  return matrixPricingToFormSkus(pricing, '').map((sku) => [sku.costPrice, sku.retailPrice])
}

beforeEach(() => {
  lines.clear()
  LogCollector.init()
  usePurchasePricingConfigStore.setState(MARKUP)
  registerPurchaseDraftCart({
    getPurchaseItem: (id) => lines.get(id),
    commitPurchaseItem: (id, line) => lines.set(id, line),
    patchPurchaseItem: (id, patch) => lines.set(id, { ...(lines.get(id) ?? lineOf()), ...patch }),
  })
})

afterEach(() => registerPurchaseDraftCart(undefined))

it('prices cells at a cost, with the retail price that the shop makes of it', () => {
  const cells = { '黑/M': 1, '黑/L': 1 }
  putDraft({ specMode: 'multi', skuState: matrixOf(cells), isPackPrice: true, packRatio: 6 })
  // 'gone' names no cell: it is passed over, and 黑__M is priced all the same.
  commitPurchaseDraftAllocationPrices('line', ['黑__M', 'gone'], 'costPrice', 12)
  expect(pricesOf()).toEqual([
    [12, 18],
    [null, null],
  ])
  expect(lines.get('line')?.pendingFocusColorId).toBe('黑')
  commitPurchaseDraftAllocationCostMap('line', { 黑__L: 20 })
  expect(pricesOf()[1]).toEqual([20, 30])

  // toBe compares identity, so a refused price may not even leave an equal copy of the line
  // behind.
  const priced = lines.get('line')
  for (const refused of [-1, 100_000_000_000, null]) {
    commitPurchaseDraftAllocationPrices('line', ['黑__M'], 'costPrice', refused)
  }
  expect(lines.get('line')).toBe(priced)
  // Without the override stamp null is accepted as a clearing: the retail price goes, the cost of
  // 12 stays.
  const clear = { stampOverride: false }
  commitPurchaseDraftAllocationPrices('line', ['黑__M'], 'archiveRetailPrice', null, clear)
  expect(pricesOf()[0]).toEqual([12, null])
})

it('writes nothing on a line whose draft did not change, and nothing on other lines', async () => {
  putDraft()
  const line = lines.get('line')
  // The cost is null already, so setting it to null must give back the same draft and cause no
  // write.
  commitPurchaseDraftReducerOnCart('line', { type: 'SET_SPU_COST', value: null })
  commitPurchaseDraftDefaultCostPrice('line', null)
  expect(lines.get('line')).toBe(line)
  commitPurchaseDraftDefaultCostPrice('line', 40)
  expect(lines.get('line')).toMatchObject({
    linePricing: { entered: 40 },
    purchaseNewProductDraft: { spuCostPrice: 40, spuRetailPrice: 60 },
  })

  // A stored product has no draft, so the edit leaves the line as it is and shows only in the log.
  const stored = lineOf({ id: 'stored', scene: 'purchase' })
  lines.set('stored', stored)
  commitPurchaseDraftReducerOnCart('stored', { type: 'SET_SPU_COST', value: 9 })
  expect(lines.get('stored')).toBe(stored)
  const { text } = await LogCollector.exportAsText()
  expect(text).toContain('[PRICE_ROW_COST] skip — no linked purchase draft blob')
})

it('gives a line one picture, on its draft or on itself', () => {
  const pictures = ['a', 'b'].map((name) => ({ assetId: name, originalKey: name }))
  putDraft()
  lines.set('stored', lineOf({ id: 'stored', scene: 'purchase' }))
  // An unknown id must not create a line, which patchPurchaseItem above would do if it were
  // called.
  for (const id of ['line', 'stored', 'gone']) applyPurchaseCartProductImages(id, pictures)
  const images = pictures.slice(0, 1)
  expect(lines.get('line')?.purchaseNewProductDraft?.meta).toEqual({ images })
  expect(lines.get('stored')?.draftProductMeta).toEqual({ images })
  expect(lines.has('gone')).toBe(false)
})
