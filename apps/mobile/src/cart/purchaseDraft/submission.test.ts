import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { describe, expect, it } from 'vitest'
import { buildNewProductDraftCreationInputs } from '../../bookkeeping/product/purchaseDraftCreation'
import type { CartItem } from '../line'
import { lineOf, skusOf } from '../testLines'
import { applyPurchaseDraftToCartItem } from './cartLine'
import { buildUnpricedCostCellReminder } from './costReminder'
import { createEmptyPurchaseProductDraft, type PurchaseProductDraft } from './draft'
import { formSkusToMatrixPricing } from './matrixPricing'
import {
  inspectPurchaseDraftSubmission,
  resolveDraftArchiveCellRetailPrice,
  resolveDraftProductRetailPrice,
  validatePurchaseProductDraft,
} from './submission'

const SINGLE = createEmptyPurchaseProductDraft({ productBusinessId: 'new', productCode: 'K1' })
const CONTEXT = { identifierFields: [{ name: '款号', value: 'K1' }], tenantId: 'tenant' }

function multi(retails: Readonly<Record<string, number | null>>): PurchaseProductDraft {
  const rows = Object.entries(retails).map(([cell, retailPrice]) => [
    cell,
    { retailPrice, inventory: 1 },
  ])
  const matrix = matrixOf(Object.fromEntries(Object.keys(retails).map((cell) => [cell, 0])))
  const uniform = { costPrice: null, retailPrice: null }
  const pricing = formSkusToMatrixPricing(skusOf(Object.fromEntries(rows)), matrix, uniform)
  return { ...SINGLE, specMode: 'multi', pricing }
}

function lineWith(draft: PurchaseProductDraft, fields: Partial<CartItem> = {}): CartItem {
  const line = lineOf({ scene: 'purchase', isNewProductDraft: true })
  applyPurchaseDraftToCartItem(line, draft)
  return { ...line, ...fields }
}

describe('a new product', () => {
  it.each([
    ['without a retail price', SINGLE, { ok: true, maxRetailPrice: 0 }, null],
    [
      'with a price that is none',
      { ...SINGLE, spuRetailPrice: -5 },
      { code: 'retail_required' },
      '请输入有效零售价',
    ],
    [
      'sells at the price of its dearest SKU',
      multi({ '红/M': 80, '蓝/M': null, '绿/M': 120 }),
      { maxRetailPrice: 120 },
      null,
    ],
    [
      'with one SKU that is too dear',
      multi({ '红/M': 80, '蓝/M': 1e11 }),
      { code: 'retail_required' },
      '请为规格设置售价',
    ],
    ['without SKUs', multi({}), { code: 'matrix_empty' }, '请至少添加一种颜色或尺码'],
  ])('%s', (_, draft, inspection, message) => {
    expect(inspectPurchaseDraftSubmission(lineWith(draft))).toMatchObject(inspection)
    expect(validatePurchaseProductDraft(draft)).toBe(message)
  })

  it('knows the retail price of each SKU', () => {
    const line = lineWith(multi({ '红/M': 80, '蓝/M': null }))
    expect(resolveDraftProductRetailPrice(line)).toBe(80)
    expect(resolveDraftArchiveCellRetailPrice(line, '蓝', 'M')).toBe(0)
    expect(() => resolveDraftArchiveCellRetailPrice(line, '黑', 'M')).toThrow('missing cell 黑/M')
    expect(() => resolveDraftProductRetailPrice(lineOf())).toThrow('expected new product draft')
  })

  it('is created with all its SKUs, also those of which none is bought', () => {
    const inputs = buildNewProductDraftCreationInputs(
      lineWith(multi({ '红/M': 80, '蓝/M': null })),
      CONTEXT,
    )
    expect(inputs.map((sku) => [sku.colorName, sku.unitPrice, sku.retailPrice])).toEqual([
      ['红', 0, 80],
      ['蓝', 0, 0],
    ])
    const images = [{ assetId: 'a', originalKey: 'a' }]
    const [single] = buildNewProductDraftCreationInputs(
      lineWith({ ...SINGLE, spuCostPrice: 9, meta: { images } }),
      CONTEXT,
    )
    expect(single).toMatchObject({ unitPrice: 9, quantity: 1, images: JSON.stringify(images) })
    expect(single).not.toHaveProperty('colorName')
  })

  it('whose colours and quantity disagree is refused', () => {
    const line = lineWith(multi({ '红/M': 80 }), { quantity: 6 })
    expect(() => buildNewProductDraftCreationInputs(line, CONTEXT)).toThrow(
      '进货新品 K1 的规格状态未完成:matrix_quantity_mismatch',
    )
  })
})

it('names the SKUs that will cost nothing', () => {
  const rows = [
    { colorName: '红', sizeName: 'M' },
    { colorName: '均色', sizeName: '均码' },
    { colorName: '蓝', sizeName: 'L', costPrice: 10 },
  ]
  expect(buildUnpricedCostCellReminder(rows).message).toBe(
    '以下规格未填写进价，将按 ¥0 保存：\n\n• 红 M\n• 默认规格',
  )
  expect(buildUnpricedCostCellReminder(rows.slice(2)).hasIssues).toBe(false)
})
