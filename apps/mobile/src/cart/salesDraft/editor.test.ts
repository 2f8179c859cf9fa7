import { isMatrixSkuState } from '@corvane/shared/catalog'
import { matrixOf, quantitiesOf } from '@corvane/shared/catalog/testMatrix'
import { describe, expect, it } from 'vitest'
import { buildSalesDraftCreationInputs } from '../../bookkeeping/product/salesDraftCreation'
import { LogCollector } from '../../log/logCollector'
import { addExistingProductToItems } from '../adding/addProduct'
import type { CartItem } from '../line'
import { calculateSceneCartLineAmount } from '../pricing/amounts'
import { pricingStateFromMatrix } from '../purchaseDraft/matrixPricing'
import { seedPurchaseNewProductDraftFromCartItem } from '../purchaseDraft/seed'
import { applySetItemSpecMode } from '../spec/matrixEdits'
import { cellsOf, lineOf } from '../testLines'
import { applyLineDealPriceWrite } from './dealPrice'
import { resolveSalesDraftDealState } from './dealSpec'
import {
  buildSalesDraftHandoff,
  type SalesDraftEditorSave,
  type SalesDraftHandoff,
  salesCartItemToProductEditorDraft,
} from './editor'
import { applySalesDraftRetailEdits, buildSalesDraftHandoffCandidate } from './lineEdits'
import { normalizeSalesDraftCartItem } from './normalise'
import { NEW_PRODUCT, salesDraftLine } from './testDrafts'

/** The editor opened on the line, and saved with these changes. */
function edit(
  line: CartItem,
  { stock, ...changes }: Partial<SalesDraftEditorSave> & { stock?: Record<string, number> },
): SalesDraftHandoff {
  const editorDraft = salesCartItemToProductEditorDraft(line)
  if (!editorDraft) throw new Error('the line has no draft')
  const { spuCostPrice: costPrice, spuRetailPrice: retailPrice } = editorDraft
  const grid = pricingStateFromMatrix(matrixOf(stock ?? {}), { costPrice, retailPrice })
  return buildSalesDraftHandoff({
    editorDraft,
    editedPricing: stock ? grid : (editorDraft.pricing ?? grid),
    specMode: editorDraft.specMode,
    singleQuantity: editorDraft.lineQuantity,
    code: editorDraft.productCode,
    ...changes,
  })
}

describe('the product editor', () => {
  const line = salesDraftLine({
    sold: { '红/M': { quantity: 3, entered: 80 }, '红/L': 2 },
    stock: { '红/M': 5 },
  })

  it('changes the product and leaves the sale alone', () => {
    const saved = buildSalesDraftHandoffCandidate(line, edit(line, { description: ' 薄 ' }))
    expect(saved?.salesNewProductDraft?.description).toBe('薄')
    expect(cellsOf(saved?.skuState, 'quantity')).toEqual({ '红/M': 3, '红/L': 2 })
    expect(cellsOf(saved?.skuState, 'entered')).toEqual({ '红/M': 80 })
  })

  it('takes a size away and brings a colour, of which none is sold', () => {
    const saved = buildSalesDraftHandoffCandidate(
      line,
      edit(line, { stock: { '红/M': 5, '蓝/M': 4 } }),
    )
    expect(saved).toMatchObject({ quantity: 3, inventory: 9 })
    expect(cellsOf(saved?.skuState, 'quantity')).toEqual({ '红/M': 3, '蓝/M': 0 })
    expect(cellsOf(saved?.skuState, 'inventory')).toEqual({ '红/M': 5, '蓝/M': 4 })
  })

  it('keeps the boxes that are sold, and a discount on them, when their number of pieces is corrected', () => {
    const boxes = { isPackPrice: true, packUnitName: '盒' }
    const sold = salesDraftLine({ sold: { '红/M': { quantity: 50, entered: 4 } } })
    const opened = { ...sold, ...boxes, packRatio: 10 }
    const draft = opened.salesNewProductDraft
    const boxed = {
      ...opened,
      salesNewProductDraft: draft && { ...draft, ...boxes, packRatio: 10 },
    }
    const saved = buildSalesDraftHandoffCandidate(boxed, edit(boxed, { ...boxes, packRatio: 12 }))
    expect(saved).toMatchObject({ quantity: 60, packRatio: 12 })
    expect(cellsOf(saved?.skuState, 'entered')).toEqual({ '红/M': 3.33333333 })
  })

  it('sells at a retail price that was changed, by colour and as a whole', () => {
    const handoff = edit(line, { retailPrice: 120 })
    expect(handoff.retailPriceEdits).toEqual({ byAllocationKey: { 红__M: 120, 红__L: 120 } })
    const saved = buildSalesDraftHandoffCandidate(line, handoff)
    expect(cellsOf(saved?.skuState, 'entered')).toEqual({ '红/M': 120, '红/L': 120 })

    const single = salesDraftLine({ linePricing: { entered: 70 } })
    expect(edit(single, { costPrice: 50 }).retailPriceEdits).toEqual({})
    const dearer = buildSalesDraftHandoffCandidate(single, edit(single, { retailPrice: 109 }))
    expect(dearer?.linePricing).toEqual({ entered: 109, catalog: 109 })
  })

  it('keeps the colours of a product that has none for a while', () => {
    const single = buildSalesDraftHandoffCandidate(line, edit(line, { specMode: 'single' }))
    expect(single).toMatchObject({ specMode: 'single', quantity: 0, skuState: { mode: 'single' } })
    if (!single) return
    const { pricingStash } = single.salesNewProductDraft?.catalogDraft ?? {}
    expect(pricingStash && quantitiesOf(pricingStash.matrix)).toEqual({ '红/M': 5, '红/L': 0 })
    const split = edit(single, { specMode: 'multi', stock: { '红/M': 5, '红/L': 0 } })
    const back = buildSalesDraftHandoffCandidate(single, split)
    expect(cellsOf(back?.skuState, 'quantity')).toEqual({ '红/M': 3, '红/L': 2 })
  })

  it('saves what it was opened with, also after a while without colours', () => {
    const split = { ...line }
    applySetItemSpecMode(split, 'single')
    applyLineDealPriceWrite(split, 70)
    applySetItemSpecMode(split, 'multi')
    const saved = buildSalesDraftHandoffCandidate(split, edit(split, {}))
    expect(saved && calculateSceneCartLineAmount(saved)).toBe(calculateSceneCartLineAmount(line))
  })

  it('starts a line with one piece or one pack, and with none of several colours', () => {
    const editedMatrix = matrixOf({ '红/M': { quantity: 6, archiveRetailPrice: 88 } })
    const pack = { isPackPrice: true, packRatio: 12 }
    const start = (specMode: 'single' | 'multi', of = {}) =>
      resolveSalesDraftDealState({ specMode, editedMatrix, pack: of })
    expect([start('single').quantity, start('single', pack).quantity]).toEqual([1, 12])
    const { quantity, skuState, specEditStash } = start('multi')
    expect([quantity, specEditStash]).toEqual([0, undefined])
    expect(isMatrixSkuState(skuState) && Object.values(skuState.allocations)).toMatchObject([
      { quantity: 0, inventory: 6, entered: 88 },
    ])
  })

  it('cannot save onto another product', () => {
    const other = salesDraftLine({ productBusinessId: 'other' })
    expect(buildSalesDraftHandoffCandidate(other, edit(line, {}))).toBeUndefined()
    expect(buildSalesDraftHandoffCandidate(undefined, edit(line, {}))).toBeUndefined()
  })
})

it('a new product enters the cart at its retail price, one that contradicts its line does not', () => {
  const { salesNewProductDraft } = salesDraftLine({ catalog: { singleOpeningQuantity: 4 } })
  const add = (productCode: string) => {
    const product = { productBusinessId: NEW_PRODUCT, productCode, specMode: 'single' } as const
    const payload = { ...product, isNewProductDraft: true, salesNewProductDraft }
    const attributes = { globalColors: [], globalSizes: [] }
    return addExistingProductToItems([], 'sales', payload, attributes).items
  }
  expect(add('K1')).toMatchObject([{ linePricing: { catalog: 99 }, inventory: 4, quantity: 1 }])
  expect(add('K2')).toEqual([])
})

describe('a retail price', () => {
  const draft = () => salesDraftLine({ sold: { '红/M': 1, '红/L': 1 } })

  it('of one cell wins over the one for all', () => {
    const line = draft()
    applySalesDraftRetailEdits(line, { uniform: 50, byAllocationKey: { 红__M: 60 } })
    for (const field of ['entered', 'catalog', 'archiveRetailPrice'] as const) {
      expect(cellsOf(line.skuState, field)).toEqual({ '红/M': 60, '红/L': 50 })
    }
    expect(line.linePricing).toEqual({ catalog: 50 })
    expect(line.salesNewProductDraft?.catalogDraft?.pricing).toMatchObject({
      uniform: { archiveRetail: 50 },
      overrides: { 红__M: { archiveRetail: true } },
    })
  })

  it.each([
    [{ uniform: 1e11 }, '新品售价必须是'],
    [{ uniform: 50, byAllocationKey: { gone: 60 } }, '改价规格已变化'],
  ])('%o is refused whole', (edits, message) => {
    const line = draft()
    expect(() => applySalesDraftRetailEdits(line, edits)).toThrow(message)
    expect(line).toEqual(draft())
  })

  it('typed on the head of a line goes where the goods keep theirs', async () => {
    LogCollector.init()
    const sold = salesDraftLine({ catalog: { spuRetailPrice: null } })
    for (const price of [60, 66]) applyLineDealPriceWrite(sold, price)
    expect(sold).toMatchObject({ retailPrice: 66, linePricing: { entered: 66, catalog: 66 } })

    const bought = lineOf({ scene: 'purchase', isNewProductDraft: true })
    const markup = { markupRatePercent: 50, tailDigit: null }
    bought.purchaseNewProductDraft = seedPurchaseNewProductDraftFromCartItem(bought, markup)
    applyLineDealPriceWrite(bought, 40)
    expect(bought.purchaseNewProductDraft).toMatchObject({ spuCostPrice: 40, spuRetailPrice: 60 })

    const cells = { '红/M': { quantity: 1, catalog: 9 } }
    const stored = lineOf({ specMode: 'multi', skuState: matrixOf(cells) })
    for (const price of [30, null, -1]) applyLineDealPriceWrite(stored, price)
    expect(stored.linePricing).toEqual({ entered: 30 })
    expect(cellsOf(stored.skuState, 'entered')).toEqual({ '红/M': 30 })
    expect(cellsOf(stored.skuState, 'catalog')).toEqual({ '红/M': 9 })
    const { text } = await LogCollector.exportAsText()
    expect(text.match(/invalid piece price/g)).toHaveLength(1)
  })
})

it.each([{}, { sold: { '红/M': 1, '红/L': 1 } }])(
  'a discount on the sale of a new product leaves the retail price that was said, also a second one',
  (goods) => {
    const line = salesDraftLine(goods)
    for (const price of [72, 99, 70]) {
      applyLineDealPriceWrite(line, price)
      expect(calculateSceneCartLineAmount(line)).toBe(price * line.quantity)
    }
    const created = buildSalesDraftCreationInputs(line, 'tenant')
    expect(new Set(created.map(({ retailPrice }) => retailPrice))).toEqual(new Set([99]))
  },
)

it('a draft of an early version starts without stock and cost', () => {
  const early = lineOf({
    specMode: 'multi',
    isNewProductDraft: true,
    skuState: matrixOf({ '红/M': { quantity: 2, entered: 70, archiveRetailPrice: 88 } }),
    quantity: 2,
    salesNewProductDraft: {
      productBusinessId: 'product',
      productCode: 'K1',
      archiveRetailPrice: 90,
      singleQuantityStash: 3,
    },
  })
  const line = normalizeSalesDraftCartItem(early)
  expect(line.specEditStash).toEqual({ singleQuantity: 3 })
  const draft = line.salesNewProductDraft
  expect(draft).not.toHaveProperty('archiveRetailPrice')
  expect(draft?.catalogDraft).toMatchObject({
    spuCostPrice: null,
    spuRetailPrice: 90,
    retailManuallyEdited: true,
  })
  expect(Object.values(draft?.catalogDraft?.pricing?.matrix.allocations ?? {})).toEqual([
    expect.objectContaining({ quantity: 0, archiveRetailPrice: 88 }),
  ])
  expect(normalizeSalesDraftCartItem(line)).toEqual(line)
})
