/** Small cart lines for tests. The id of a colour or size is its name, that of a SKU its cell: 黑/M. */

import { isMatrixSkuState, type SkuState } from '@corvane/shared/catalog'
import { quantitiesOf } from '@corvane/shared/catalog/testMatrix'
import type { CartItem, CartSku } from './line'

export function lineOf(fields: Partial<CartItem> = {}): CartItem {
  return {
    id: 'line',
    scene: 'sales',
    productBusinessId: 'product',
    productCode: 'K1',
    specMode: 'single',
    quantity: 1,
    ...fields,
  }
}

/** { '黑/M': { retailPrice: 99 } } */
export function skusOf(rows: Readonly<Record<string, Partial<CartSku>>>): CartSku[] {
  return Object.entries(rows).map(([id, fields]) => {
    const [color = '', size = ''] = id.split('/')
    return { id, colorId: color, colorName: color, sizeId: size, sizeName: size, ...fields }
  })
}

/** One field of every cell, by colour and size name; cells without it are left out. */
export function cellsOf(
  skuState: SkuState | undefined,
  field: 'entered' | 'history' | 'catalog' | 'archiveRetailPrice' | 'quantity' | 'inventory',
): Record<string, number | null> {
  if (!isMatrixSkuState(skuState)) throw new Error('the line has no cells')
  if (field === 'quantity') return quantitiesOf(skuState)
  const values = Object.values(skuState.allocations).flatMap((cell) => {
    const value = cell[field]
    return value === undefined ? [] : [[`${cell.colorName}/${cell.sizeName}`, value] as const]
  })
  return Object.fromEntries(values)
}
