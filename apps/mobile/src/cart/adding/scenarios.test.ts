/** Taps, scans and copies on their way from a found product to the lines of a cart. */

import { allCells } from '@corvane/shared/catalog'
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { describe, expect, it } from 'vitest'
import { normalizeCartScene, toCartSceneItems } from '../carts'
import type { CartItem } from '../line'
import {
  getInventoryCheckDiffAmount,
  hasInventoryCheckSkuLevelDiff,
} from '../policies/inventoryCheck'
import { policyOf } from '../policies/policies'
import {
  calculateSceneCartLineAmount,
  getCartLineUnitPrice,
  resolveCartLineUnitPrice,
} from '../pricing/amounts'
import { ALL_CART_SCENES, type CartScene } from '../scenes'
import { applyProductLineSpecCommandToCartItem } from '../spec/commands'
import { setCartLineQuantity } from '../spec/lineQuantity'
import { applySetRefinementExpanded } from '../spec/matrixEdits'
import { cellsOf, skusOf } from '../testLines'
import { addExistingProductToItems } from './addProduct'
import { buildCartAddRequest, type CartAddOptions, type CartAddProduct } from './request'

const TENANT = {
  globalColors: ['红', '绿'].map((name) => ({ id: `tenant ${name}`, name })),
  globalSizes: ['S', 'M', 'XL'].map((name) => ({ id: `tenant ${name}`, name, sortOrder: 0 })),
}

const SHIRT: CartAddProduct = {
  productBusinessId: 'shirt',
  productCode: '2001',
  specMode: 'multi',
  retailPrice: 99,
  skus: skusOf({
    '红色/M': { inventory: 4, retailPrice: 99, costPrice: 40 },
    '红色/L': { inventory: 6, retailPrice: 99, costPrice: 40 },
    '蓝/M': { inventory: 8, retailPrice: 99, costPrice: 40 },
  }),
}

const BELT: CartAddProduct = {
  productBusinessId: 'belt',
  productCode: 'B7',
  specMode: 'single',
  skuId: '均色/均码',
  retailPrice: 59,
  skus: skusOf({
    '黑/M': { inventory: 0, retailPrice: 19, costPrice: 9 },
    '均色/均码': { inventory: 30, retailPrice: 59, costPrice: 20 },
  }),
}

const RED_M = { tagOcrHint: { colorName: '红', sizeName: 'M' } }

function addTo(
  lines: readonly CartItem[],
  scene: CartScene,
  product: CartAddProduct,
  options: CartAddOptions = {},
  partnerHistory: Readonly<Record<string, number>> = {},
) {
  const request = buildCartAddRequest({
    scene,
    lines,
    product,
    options,
    partnerHistory: { bySku: new Map(), byProduct: new Map(Object.entries(partnerHistory)) },
    attributes: TENANT,
  })
  const { payload, attributes, hint } = request
  return addExistingProductToItems(lines, scene, payload, attributes, hint)
}

/** Adds one after another and gives the lines; the last result tells what came of it. */
function fill(
  scene: CartScene,
  ...wishes: readonly (readonly [CartAddProduct, CartAddOptions?])[]
): readonly CartItem[] {
  return wishes.reduce<readonly CartItem[]>(
    (lines, [product, options]) => addTo(lines, scene, product, options).items,
    [],
  )
}

function only(lines: readonly CartItem[]): CartItem {
  const [line, ...others] = lines
  if (!line || others.length > 0) throw new Error(`expected one line, not ${lines.length}`)
  return line
}

const totalOf = (lines: readonly CartItem[]) =>
  lines.reduce((total, line) => total + calculateSceneCartLineAmount(line), 0)

it('takes no price of 0 from the catalogue, where it stands for one that nobody has set', () => {
  const skus = skusOf({ '均色/均码': { retailPrice: 0, costPrice: 0 } })
  const priceOf = (retailPrice: number, options?: CartAddOptions) => {
    const [line] = addTo([], 'sales', { ...BELT, retailPrice, skus }, options).items
    return line && resolveCartLineUnitPrice(line)
  }
  expect(priceOf(0)).toBeUndefined()
  expect(priceOf(59)).toBe(59)
  expect(priceOf(0, { unitPrice: 0 })).toBe(0)
})

describe('a sale', () => {
  it('counts each scan of a hang tag in its cell, and opens the line when the goods are tapped', () => {
    const lines = fill('sales', [SHIRT, RED_M], [SHIRT, RED_M])
    const line = only(lines)
    expect(cellsOf(line.skuState, 'quantity')).toEqual({
      '红色/M': 2,
      '红色/L': 0,
      '蓝/M': 0,
      '蓝/L': 0,
    })
    expect([line.quantity, totalOf(lines)]).toEqual([2, 198])
    const tapped = addTo([{ ...line, isExpanded: false }], 'sales', SHIRT)
    expect(tapped.result).toMatchObject({ outcome: 'needsSpecSelection', index: 0 })
    expect(only(tapped.items)).toEqual({ ...line, isExpanded: true })
  })

  it('takes a tap and a scan for a pack each where goods come in packs', () => {
    const readPack = { isPackPrice: true, packRatio: 12, packUnitName: '盒' }
    const box = { ...BELT, readPack }
    expect(only(fill('sales', [box])).quantity).toBe(12)
    const line = only(fill('sales', [box], [box, { fromBarcode: true, quantity: 1 }]))
    expect(line).toMatchObject({ quantity: 24, isPackPrice: true, packUnitName: '盒' })
    const loose = only(fill('sales', [box, { isPackPrice: false }], [box]))
    expect(loose).toMatchObject({ quantity: 2, isPackPrice: false })
  })

  it('counts one more of goods without colours, whatever its tag says', () => {
    const red = { tagOcrHint: { colorName: '红', sizeName: '' } }
    expect(only(fill('sales', [BELT, red])).quantity).toBe(1)
    const line = only(fill('sales', [BELT, { quantity: 5 }], [BELT, red], [BELT, RED_M]))
    expect(line).toMatchObject({ quantity: 7, skuState: { mode: 'single' } })
    const copied = { ...RED_M, quantity: 1, linePricing: { entered: 29 } } as const
    const all = fill(
      'sales',
      [BELT, { quantity: 5 }],
      [BELT, { ...copied, quantityDenomination: 'base' }],
    )
    expect([only(all).quantity, totalOf(all)]).toEqual([6, 5 * 59 + 29])
  })

  it('keeps the pieces that were counted without colours for when these are closed', () => {
    const opened = { ...only(fill('sales', [BELT, { quantity: 5 }])) }
    applySetRefinementExpanded(opened, true)
    const line = only(addTo([opened], 'sales', BELT, RED_M).items)
    expect(line).toMatchObject({ quantity: 1, isExpanded: true, specMode: 'single' })
    const closed = { ...line }
    applySetRefinementExpanded(closed, false)
    expect(closed).toMatchObject({ quantity: 5, isExpanded: false, skuState: { mode: 'single' } })
    applySetRefinementExpanded(closed, true)
    expect(closed.quantity).toBe(1)
  })

  it('sells at the typed price, else the last one of the customer, else that of the catalogue', () => {
    const known = only(addTo([], 'sales', BELT, {}, { belt: 50 }).items)
    expect(getCartLineUnitPrice(known)).toBe(50)
    expect(getCartLineUnitPrice(only(fill('sales', [BELT])))).toBe(59)
    const typed = addTo([], 'sales', BELT, { unitPrice: 45 }, { belt: 50 })
    expect(getCartLineUnitPrice(only(typed.items))).toBe(45)
    const shirt = only(addTo([], 'sales', SHIRT, RED_M, { shirt: 80 }).items)
    expect(getCartLineUnitPrice(shirt)).toBe(80)
  })

  it('asks for colour and size when pieces of goods with both are wanted', () => {
    const line = only(fill('sales', [SHIRT, RED_M]))
    const plan = { quantityPlan: { kind: 'set_single', quantity: 10 } } as const
    expect(applyProductLineSpecCommandToCartItem({ ...line }, plan)).toMatchObject({
      ok: false,
      error: { code: 'single_required' },
    })
  })

  it('gives a new colour the price that the others were given', () => {
    const priced = { '红色/M': { quantity: 1, entered: 60 } }
    const line = only(fill('sales', [SHIRT, { skuState: matrixOf(priced), unitPrice: 60 }]))
    const addGreen = {
      axisChanges: [{ op: 'add', axis: 'axis1', value: { id: '绿', name: '绿' } }],
    } as const
    applyProductLineSpecCommandToCartItem(line, addGreen)
    expect(cellsOf(line.skuState, 'entered')).toMatchObject({ '绿/M': 60 })
  })
})

describe('an inventory check', () => {
  it('starts at the book stock, whatever was scanned', () => {
    const line = only(fill('inventoryCheck', [SHIRT, { ...RED_M, quantity: 1 }]))
    expect(cellsOf(line.skuState, 'quantity')).toEqual({
      '红色/M': 4,
      '红色/L': 6,
      '蓝/M': 8,
      '蓝/L': 0,
    })
    expect([hasInventoryCheckSkuLevelDiff(line), getInventoryCheckDiffAmount(line)]).toEqual([
      false,
      0,
    ])
    const redM = { axis1Value: '红色', axis2Value: 'M', quantity: 5 }
    const quantityPlan = { kind: 'patch_cells', cells: [redM] } as const
    applyProductLineSpecCommandToCartItem(line, { quantityPlan })
    expect(getInventoryCheckDiffAmount(line)).toBe(40)
  })

  it('counts goods without colours by the stock of their own SKU', () => {
    const line = only(fill('inventoryCheck', [BELT]))
    expect(line).toMatchObject({
      quantity: 30,
      bookQuantitySnapshot: 30,
      skuBusinessId: '均色/均码',
    })
    expect(getCartLineUnitPrice(line)).toBe(20)
    expect(only(fill('inventoryCheck', [BELT, RED_M])).quantity).toBe(30)
  })

  it.each([
    [10, true],
    [12, false],
  ])('counts 30 pieces in packs of %d by the pack: %s', (packRatio, isPackPrice) => {
    const boxes = { ...BELT, readPack: { isPackPrice: true, packRatio } }
    const line = only(fill('inventoryCheck', [boxes], [boxes]))
    expect(line).toMatchObject({ quantity: 30, isPackPrice })
  })

  it('takes what was counted with the goods', () => {
    const initialQuantityPlan = { kind: 'set_single', quantity: 28 } as const
    expect(only(fill('inventoryCheck', [BELT, { initialQuantityPlan }])).quantity).toBe(28)
    expect(addTo([], 'sales', BELT, { initialQuantityPlan }).result.outcome).toBe('rejected')
  })
})

describe('rows of a document', () => {
  const copied = (quantity: number, unitPrice: number, fields: CartAddOptions = {}) => ({
    quantityDenomination: 'base' as const,
    quantity,
    unitPrice,
    linePricing: { entered: unitPrice },
    ...fields,
  })

  it.each<[CartScene, number, number]>([
    ['purchaseReturn', 1, 110],
    ['sales', 1, 110],
    ['purchase', 2, 110],
  ])('of one style at two prices keep their amount in a cart of %s', (scene, lineCount, total) => {
    const lines = fill(scene, [BELT, copied(10, 5)], [BELT, copied(10, 6)])
    expect([lines.length, totalOf(lines)]).toEqual([lineCount, total])
  })

  it('join the colours and sizes that the cart has, pieces and amounts of both', () => {
    const row = (cells: Parameters<typeof matrixOf>[0]) =>
      copied(0, 0, { skuState: matrixOf(cells), unitPrice: undefined, linePricing: undefined })
    const lines = fill(
      'salesExchangeOut',
      [SHIRT, row({ '红/M': { quantity: 3, entered: 10 } })],
      [
        SHIRT,
        row({ '红色/M': { quantity: 2, entered: 12 }, '蓝/M': { quantity: 1, entered: 20 } }),
      ],
    )
    const line = only(lines)
    expect(cellsOf(line.skuState, 'quantity')).toEqual({
      '红色/M': 5,
      '红色/L': 0,
      '蓝/M': 1,
      '蓝/L': 0,
    })
    expect([line.quantity, totalOf(lines)]).toEqual([6, 74])
  })

  it('join the cell that they name', () => {
    const row = (quantity: number, price: number) => copied(quantity, price, RED_M)
    const lines = fill('sales', [SHIRT, row(3, 10)], [SHIRT, row(2, 12)])
    expect([only(lines).quantity, totalOf(lines)]).toEqual([5, 54])
  })
})

it('sells what hang tags name without a product of their own, each style by itself', () => {
  const request = (productCode: string) => ({
    kind: 'inventorySale' as const,
    inventoryProduct: { productBusinessId: 'stock', defaultSkuId: 'stock sku' },
    payload: { productCode, colorName: '红', sizeName: 'M' },
  })
  const add = policyOf('sales').addNonSearchLine
  if (!add) throw new Error('sales take no tags')
  const { items } = add(add(add([], request('K7')).items, request('K9')).items, request('K7'))
  expect(items.map((line) => [line.customFields?.displaySku, line.quantity])).toEqual([
    ['K7 · 红 · M', 2],
    ['K9 · 红 · M', 1],
  ])
  const [line] = items
  if (!line) throw new Error('no line')
  setCartLineQuantity(line, 10)
  expect([line.quantity, allCells(line.skuState)[0]?.quantity]).toEqual([10, 10])
  const [long] = add([], request('K'.repeat(120))).items
  expect(long?.customFields?.displaySku).toBe(`${'K'.repeat(97)}...`)
})

it.each(ALL_CART_SCENES)(
  'brings the lines of a cart of %s back from storage as they were',
  (scene) => {
    const cells = { skuState: matrixOf({ '蓝/M': { quantity: 2, entered: 0 }, '绿/XL': 1 }) }
    const filled = fill(
      scene,
      [SHIRT, RED_M],
      [BELT, { quantity: 5, unitPrice: 45 }],
      [SHIRT, cells],
    )
    const { ids, byId } = normalizeCartScene(filled)
    const lines = toCartSceneItems({ ids, byId })
    const stored: CartItem[] = JSON.parse(JSON.stringify(lines))
    expect(toCartSceneItems(normalizeCartScene(stored))).toEqual(lines)
    expect(lines.map((line) => line.quantity)).toEqual(filled.map((line) => line.quantity))
    expect(totalOf(lines)).toBe(totalOf(filled))
  },
)

describe('wanted cells', () => {
  const wanted = {
    skuState: matrixOf({ '红/M': 1, '红色/M': 2, '蓝/m': 3, '绿/XL': 4 }),
    quantityDenomination: 'base' as const,
  }

  it('join the colours that mean the same and the sizes that are the same, and bring their own', () => {
    const line = only(fill('sales', [SHIRT, wanted]))
    const counted = Object.entries(cellsOf(line.skuState, 'quantity')).filter(([, count]) => count)
    expect(Object.fromEntries(counted)).toEqual({ '红色/M': 3, '蓝/m': 3, '绿/XL': 4 })
  })

  it('only name what there is when they were spoken', () => {
    const line = only(fill('sales', [SHIRT, { ...wanted, hintMatchPolicy: 'spoken' }]))
    expect(cellsOf(line.skuState, 'quantity')).toEqual({
      '红色/M': 3,
      '红色/L': 0,
      '蓝/M': 3,
      '蓝/L': 0,
    })
  })
})

it('buys at the price that the chosen supplier is known for', () => {
  const allSuppliers = [{ id: 'a', price: 30 }, { id: 'b' }]
  const product = { ...BELT, costPrice: 40, supplierId: 'b', supplierPrice: 35, allSuppliers }
  const priceFrom = (preferredSupplierId?: string) =>
    policyOf('purchase').resolveUnitPrice({
      product: { ...product, skus: [] },
      preferredSupplierId,
    })
  expect(['a', 'b', 'c', undefined].map(priceFrom)).toEqual([30, 35, 40, 40])
})
