/** The colours and sizes of goods that are bought for the first time, and how the agent speaks of these. */

import {
  type AddProductParams,
  collectAddProductMatrixDimensionNames,
  type NormalizedMatrixEntry,
  normalizeAddProductMatrixQuantities,
} from '@corvane/shared/ai'
import {
  formatVisibleSkuSpecParts,
  isSkipSkuAttributeName,
  type SkuCatalogColor,
} from '@corvane/shared/catalog'
import { hasExplicitSpokenProductMatrixAxis, type SpecProfile } from '@corvane/shared/recognition'
import type { SpokenCells } from '../../cart/purchaseDraft/spoken'
import type { TenantAttributes } from '../../cart/specFillers'
import type { AttributeActions } from '../../cart/ui/attributes/useAttributeActions'
import { PURCHASE_NEW_PRODUCT_OPTION_ID } from '../decision/replies'
import { presentProducts } from './productPresentation'
import { addedValues, prepareSpecChanges } from './specChanges'

export interface PurchaseDraftAttributes {
  readonly cells: SpokenCells | undefined
  /** Keeps the colours and sizes that were made up: once their product is on the purchase. */
  readonly commit: () => void
}

export interface AttributePort extends TenantAttributes {
  readonly onCreateAttributes: AttributeActions['onCreateAttributes']
}

/** Throws a code when the cells can't be told apart, or when a colour can't be made. */
export async function preparePurchaseDraftAttributes(
  port: AttributePort,
  goods: AddProductParams,
  profile: SpecProfile,
): Promise<PurchaseDraftAttributes> {
  if (!hasExplicitSpokenProductMatrixAxis(goods.matrixQuantities ?? [])) {
    return { cells: undefined, commit: () => undefined }
  }
  const entries = normalizeAddProductMatrixQuantities(goods, profile)
  const colorNames = [...new Set(entries.map(({ colorName }) => colorName))]
  const sizeNames = [...new Set(entries.map(({ sizeName }) => sizeName))]
  const added = [
    ...colorNames.map((name) => ({ op: 'add', axis: 'axis1', valueName: name }) as const),
    ...sizeNames.map((name) => ({ op: 'add', axis: 'axis2', valueName: name }) as const),
  ].filter(({ valueName }) => !isSkipSkuAttributeName(valueName))
  const prepared = await prepareSpecChanges(added, port.onCreateAttributes)
  if (!prepared.ok) throw new Error(prepared.error)
  const values = addedValues(prepared)
  const recordOf = (axis: 'axis1' | 'axis2', name: string) => {
    const place = added.findIndex((change) => change.axis === axis && change.valueName === name)
    return values[place] ?? findUnsplit(axis === 'axis1' ? port.globalColors : port.globalSizes)
  }
  const colors = colorNames.map((name) => recordOf('axis1', name))
  const sizes = sizeNames.map((name) => ({ sortOrder: 0, ...recordOf('axis2', name) }))
  return { cells: { colors, sizes, entries }, commit: prepared.commit }
}

export const purchaseProductPresentation = presentProducts(
  PURCHASE_NEW_PRODUCT_OPTION_ID,
  ({ newProductCells }, code) =>
    newProductCells && `已添加新商品：${code}${buildMatrixFlashSuffixFromEntries(newProductCells)}`,
)

/** "（红/黑 × S/M，各 2 件）", or every cell with its own number. */
export function buildMatrixFlashSuffixFromEntries(
  entries: readonly NormalizedMatrixEntry[],
): string {
  const { colorNames, sizeNames } = collectAddProductMatrixDimensionNames(entries)
  const axes = [colorNames, sizeNames].filter((names) => names.length > 0)
  const [first] = entries
  if (!first) return ''
  const isGrid = entries.length === axes.reduce((cells, names) => cells * names.length, 1)
  const isEven = entries.every(({ quantity }) => quantity === first.quantity)
  if (entries.length > 1 && !(isGrid && isEven)) {
    return `（${entries.map(describeCell).join('，')}）`
  }
  if (axes.length === 0) return ''
  const each = first.quantity > 0 ? `，各 ${first.quantity} 件` : ''
  return `（${axes.map((names) => names.join('/')).join(' × ')}${each}）`
}

function describeCell(cell: NormalizedMatrixEntry): string {
  return `${formatVisibleSkuSpecParts(cell).join('')}${cell.quantity}件`
}

/** The business's own record for goods that aren't split by colour, or by size. */
function findUnsplit(values: readonly SkuCatalogColor[]): SkuCatalogColor {
  const unsplit = values.find(({ name }) => isSkipSkuAttributeName(name))
  if (!unsplit) throw new Error('skip_attribute_unavailable')
  return unsplit
}
