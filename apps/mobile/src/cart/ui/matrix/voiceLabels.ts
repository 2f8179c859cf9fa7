/** What fields of quantities and prices are called when something is spoken into them. */

import { type SpecAxis, specAxisNoun } from '@corvane/shared/catalog'
import { DEFAULT_SPEC_AXIS_LABELS, type SpecAxisLabels } from '@corvane/shared/records'

/**
 * The plain words, kept in one place so that the composed names below use the same ones.
 */
export const voiceField = {
  quantity: '数量',
  unitPrice: '单价',
  retailPrice: '零售价',
  subtotal: '小计',
  amount: '金额',
  remark: '备注',
  search: '搜索',
} as const

/**
 * Without a colour the kind of field comes first, as in 数量·M; with one it comes last, as in
 * 红·M·数量.
 */
export const allocationSizeQuantity = (size: string) => join('分配数量', size)
export const refinementSizeQuantity = (size: string) => join(voiceField.quantity, size)
export const refinementSizeQuantityWithColor = (color: string, size: string) =>
  join(color, size, voiceField.quantity)
/** A row of the product selection. */
export const selectionQuantity = (name: string) => join(voiceField.quantity, name)
export const inventoryCheckSizeActual = (size: string) => join('实际', size)
export const inventoryCheckSizeActualWithColor = (color: string, size: string) =>
  join(color, size, '实际')
/**
 * Also the last part of the name for a single size, so 红·M·期初库存 changes along with it.
 */
export const productInitialInventory = () => '期初库存'
export const productSkuInitialInventory = (color: string, size: string) =>
  join(color, size, productInitialInventory())
export const productQuickFillCostPrice = () => join('快速填价', '进价')
export const productQuickFillRetailPrice = () => join('快速填价', '售价')
export const productSkuCostPrice = (color: string, size: string) => join(color, size, '进价')
export const productSkuRetailPrice = (color: string, size: string) => join(color, size, '售价')

/**
 * Missing labels take the defaults, and a blank one gives the default noun, as in 新建尺码. The words
 * run together here without the dot.
 */
export function attributePickerNewName(
  axis: SpecAxis,
  labels: SpecAxisLabels = DEFAULT_SPEC_AXIS_LABELS,
): string {
  return `新建${specAxisNoun(labels, axis)}`
}

/**
 * Holds the separator for all composed names; the words keep the order in which they are passed.
 */
function join(...words: readonly string[]): string {
  return words.join('·')
}
