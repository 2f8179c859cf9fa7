/**
 * A document may tell goods apart that the catalogue doesn't: those sold by their hang tag, and the colours of a plain
 * product. Where its rows are copied, each keeps its name and its price on a line of its own.
 */

import {
  isInventorySaleProductCode,
  isSystemSeedColorName,
  isSystemSeedSizeName,
  matrixOfNamedCells,
} from '@corvane/shared/catalog'
import { addedTo, type CartAddResult } from '../addResult'
import type { CartItem } from '../line'
import { policyOf } from '../policies/policies'
import { describeTagSale, type TagLabels } from '../policies/tagSale'
import type { CartScene } from '../scenes'
import { addExistingProductToItems } from './addProduct'
import { buildCartAddRequest, type CartAddOptions } from './request'

type NamedGoods = Parameters<typeof buildCartAddRequest>[0]

/** Nothing for goods that the catalogue, or the cells of a line, tell apart. */
export function addNamedGoods(request: NamedGoods): CartAddResult | undefined {
  const { scene, lines, product, options } = request
  const labels = options.rowLabels && withoutDefaults(options.rowLabels)
  if (!labels || product.specMode !== 'single' || !hasOwnName(scene, product.productCode, labels)) {
    return undefined
  }
  const { payload, attributes } = buildCartAddRequest({
    ...request,
    lines: [],
    options: { ...options, ...cellOf(labels, options) },
  })
  const isTag = isInventorySaleProductCode(product.productCode)
  const named = {
    ...payload,
    ...(isTag ? describeTagSale(labels) : { customFields: { inventorySale: true } }),
  }
  const { items, result } = addExistingProductToItems([], scene, named, attributes)
  const all = [...lines, ...items]
  return result.success ? addedTo(all, all.length - 1, false) : { items: lines, result }
}

function hasOwnName(
  scene: CartScene,
  productCode: CartItem['productCode'],
  { colorName, sizeName, productCode: calledCode }: TagLabels,
): boolean {
  const isSplit = colorName !== undefined || sizeName !== undefined
  return isInventorySaleProductCode(productCode)
    ? isSplit || calledCode !== productCode
    : isSplit && !policyOf(scene).allowSingleSpecRefinement
}

function withoutDefaults({ productCode, colorName, sizeName }: TagLabels): TagLabels {
  return {
    productCode,
    colorName: isSystemSeedColorName(colorName) ? undefined : colorName || undefined,
    sizeName: isSystemSeedSizeName(sizeName) ? undefined : sizeName || undefined,
  }
}

function cellOf(
  { colorName = '', sizeName = '' }: TagLabels,
  { quantity = 1, unitPrice }: CartAddOptions,
): Pick<CartAddOptions, 'skuState' | 'tagOcrHint'> {
  if (!colorName && !sizeName) return { tagOcrHint: null }
  const color = { id: `named_color_${colorName}`, name: colorName }
  const size = { id: `named_size_${sizeName}`, name: sizeName }
  const cell = { color, size, quantity, entered: unitPrice }
  return { skuState: matrixOfNamedCells('optional', [cell]) }
}
