/** Sells goods from stock by what their hang tag says, when no product of that code exists. */

import {
  allCells,
  changeCell,
  cleanAttributeName,
  createSingleSkuState,
  matrixOfNamedCells,
  type SkuState,
} from '@corvane/shared/catalog'
import { addedTo, type CartAddResult } from '../addResult'
import type { CartItem } from '../line'
import { generateShortId } from '../tempIds'

export interface InventorySaleRequest {
  readonly kind: 'inventorySale'
  /** The product that stands for all unnamed stock. */
  readonly inventoryProduct: { readonly productBusinessId: string; readonly defaultSkuId: string }
  readonly payload: TagLabels
}

export interface TagLabels {
  readonly productCode: string
  readonly colorName?: string | undefined
  readonly sizeName?: string | undefined
}

const LONGEST_DISPLAY_SKU = 100

/** The same tag again is one piece more; another style is another line, whatever its colour and size. */
export function addInventorySaleLine(
  lines: readonly CartItem[],
  request: InventorySaleRequest,
): CartAddResult {
  if (request.kind !== 'inventorySale') {
    throw new Error(`[salesPolicy] unsupported non-search kind: ${request.kind}`)
  }
  const index = lines.findIndex((line) => isSaleOfTag(line, request))
  if (index < 0) return addedTo([...lines, createTagSaleLine(request)], lines.length, false)
  const items = lines.map((line) => ({ ...line }))
  const line = items[index]
  if (line) {
    setTagSaleQuantity(line, line.quantity + 1)
    line.source = 'inventory_tag_ocr'
  }
  return addedTo(items, index, true)
}

/** The one cell of such a line only tells colour and size; it always holds what the line holds. */
export function setTagSaleQuantity(line: CartItem, quantity: number): void {
  line.quantity = quantity
  const [cell] = allCells(line.skuState)
  if (!line.skuState || !cell) return
  line.skuState = changeCell(line.skuState, cell.key, (only) => ({ ...only, quantity }))
}

/** What makes a line one of goods that only their tag names. */
export function describeTagSale({ productCode, colorName, sizeName }: TagLabels) {
  const displaySku = [productCode, colorName, sizeName].filter(Boolean).join(' · ')
  return {
    productCode,
    badges: [{ type: 'inventory_sale' }],
    customFields: { inventorySale: true, displaySku: shorten(displaySku) },
  } satisfies Partial<CartItem>
}

function createTagSaleLine({ inventoryProduct, payload }: InventorySaleRequest): CartItem {
  return {
    ...describeTagSale(payload),
    id: generateShortId(10),
    scene: 'sales',
    productBusinessId: inventoryProduct.productBusinessId,
    skuBusinessId: inventoryProduct.defaultSkuId,
    specMode: 'single',
    skuState: buildInventorySaleSkuState(payload),
    quantity: 1,
    linePricing: {},
    source: 'inventory_tag_ocr',
  }
}

function isSaleOfTag(
  line: CartItem,
  {
    inventoryProduct,
    payload: { productCode, colorName = '', sizeName = '' },
  }: InventorySaleRequest,
): boolean {
  const [labels] = allCells(line.skuState)
  return (
    line.customFields?.inventorySale === true &&
    line.productBusinessId === inventoryProduct.productBusinessId &&
    line.productCode === productCode &&
    (labels?.colorName ?? '') === colorName &&
    (labels?.sizeName ?? '') === sizeName
  )
}

function buildInventorySaleSkuState({ colorName = '', sizeName = '' }: TagLabels): SkuState {
  if (!colorName && !sizeName) return createSingleSkuState()
  const color = { id: `invsale_color_${cleanAttributeName(colorName)}`, name: colorName }
  const size = { id: `invsale_size_${cleanAttributeName(sizeName)}`, name: sizeName }
  return matrixOfNamedCells('optional', [{ color, size, quantity: 1 }])
}

function shorten(text: string): string {
  return text.length > LONGEST_DISPLAY_SKU ? `${text.slice(0, LONGEST_DISPLAY_SKU - 3)}...` : text
}
