/** The measures of a colour's list of sizes, its quantity heading, and how a row shows its quantity. */

import { ownValue } from '@corvane/shared/sync'
import { buildInlineQuantityInputWidth, QTY_INPUT_MIN_WIDTH } from '../formula/layout'

export const SIZE_PANEL_QTY_STEPPER_GAP = 6
export const SIZE_PANEL_QTY_COLUMN_WIDTH = 104
export const SIZE_PANEL_QTY_INPUT_ONLY_COLUMN_WIDTH = 64
export const SIZE_PANEL_PRICE_COLUMN_MIN_WIDTH = 88
export const SIZE_PANEL_TABLE_COLUMN_GAP = 8
/** How the columns share the room that is left. */
export const SIZE_PANEL_TABLE_FLEX = { name: 1.2, price: 0.95, qty: 1.45, inventory: 0.9 } as const

/**
 * Leaves out "name", which belongs to the column of size names and not to a MatrixColumn.
 */
export type MatrixColumnRole = Exclude<keyof typeof SIZE_PANEL_TABLE_FLEX, 'name'>

export interface SizePanelHeader {
  readonly quantityHeaderLabel?: string | undefined
  readonly quantityMode?: QuantityMode | undefined
  readonly quantityPlacement?: QuantityPlacement | undefined
  /** Used in place of the other label when the quantities stand below the row. */
  readonly headerColumnLabel?: string | undefined
  readonly sizeRowColumnLayout?: 'initStockCreate' | 'standard' | undefined
  readonly inlineActionPlacement?: 'afterQuantity' | 'beforeQuantity' | undefined
  readonly hasInlineAction?: boolean | undefined
  readonly quantityControlVariant?: QuantityControl | undefined
}

/**
 * Worked out in full by buildSizePanelHeaderModel, so a view needs no layout rules of its own.
 */
export interface SizePanelHeaderModel {
  readonly rightLabel: string | undefined
  readonly qtyColumnWidth: number
  readonly useInitStockCreateHeader: boolean
  readonly hasTrailingInlineAction: boolean
  readonly alignQtyHeaderWithControl: boolean
  readonly alignHeaderWithRetailColumn: boolean
}

export interface SizeRowQuantity {
  /** In pieces. */
  readonly quantity: number
  readonly quantityMode?: QuantityMode | undefined
  readonly quantityPlacement?: QuantityPlacement | undefined
  readonly quantityControlVariant?: QuantityControl | undefined
  readonly quantityInputMinWidth?: number | undefined
  readonly formatBaseQuantityDisplay?: ((quantity: number) => string | undefined) | undefined
}

export interface SizeRowQuantityModel {
  readonly displayedQty: string
  readonly useExpandedDetail: boolean
  readonly useInputOnlyQty: boolean
  readonly showInlineQty: boolean
  readonly showExpandedQty: boolean
  readonly qtyInputWidth: number
}

type QuantityMode = 'editable' | 'inventory' | 'none'
type QuantityPlacement = 'inline' | 'expandedDetail'
type QuantityControl = 'inputOnly' | 'stepper'

/**
 * Book stock and difference share the narrow share of plain stock, as all three are figures to
 * read. Keys are plain strings, so callers may pass ones not listed.
 */
const ROLES: Readonly<Record<string, MatrixColumnRole>> = {
  cost: 'price',
  retail: 'price',
  quantity: 'qty',
  inventory: 'inventory',
  book: 'inventory',
  diff: 'inventory',
}

const LABELS: { readonly [mode in QuantityMode]?: string } = { editable: '数量', inventory: '库存' }

/**
 * Unlisted keys are laid out as prices.
 */
export function resolveMatrixColumnFlexRole(key: string): MatrixColumnRole {
  return ownValue(ROLES, key) ?? 'price'
}

/**
 * For example "diff" has the role inventory and so grows by 0.9, while "quantity" grows by 1.45.
 */
export function resolveMatrixColumnFlexGrow(key: string): number {
  return SIZE_PANEL_TABLE_FLEX[resolveMatrixColumnFlexRole(key)]
}

/**
 * The label is settled first because the later flags depend on it: without a label neither the
 * opening-stock header nor any alignment applies.
 */
export function buildSizePanelHeaderModel(header: SizePanelHeader): SizePanelHeaderModel {
  const { quantityMode = 'none', headerColumnLabel, inlineActionPlacement } = header
  const isBelow = header.quantityPlacement === 'expandedDetail'
  // A given label wins over the one for the mode; the mode "none" has no label.
  const inlineLabel = header.quantityHeaderLabel ?? LABELS[quantityMode]
  // Once the quantities stand below the row, the inline label is dropped even if it was given.
  const rightLabel = isBelow ? headerColumnLabel : inlineLabel
  // The layout alone isn't enough: with nothing to put in the heading, the standard header is
  // kept. When it does apply, it rules out the trailing action and the alignment with the control.
  const isInitStock = header.sizeRowColumnLayout === 'initStockCreate' && Boolean(rightLabel)
  const hasTrailingInlineAction =
    !isInitStock && inlineActionPlacement === 'afterQuantity' && header.hasInlineAction === true
  // Any other variant, or none, gets the wide column of 104 rather than 64.
  const isInputOnly = header.quantityControlVariant === 'inputOnly'
  return {
    rightLabel,
    qtyColumnWidth: isInputOnly
      ? SIZE_PANEL_QTY_INPUT_ONLY_COLUMN_WIDTH
      : SIZE_PANEL_QTY_COLUMN_WIDTH,
    useInitStockCreateHeader: isInitStock,
    hasTrailingInlineAction,
    alignQtyHeaderWithControl:
      !isInitStock &&
      !isBelow &&
      Boolean(rightLabel) &&
      (inlineActionPlacement === 'beforeQuantity' || hasTrailingInlineAction),
    alignHeaderWithRetailColumn: isBelow && Boolean(headerColumnLabel),
  }
}

/**
 * Turns a quantity in pieces into the text and width of its field. The inline and expanded forms
 * exclude each other, and neither shows unless the mode is "editable"; a missing mode counts as
 * not editable.
 */
export function buildSizeRowQuantityModel(row: SizeRowQuantity): SizeRowQuantityModel {
  const { quantity, quantityInputMinWidth = QTY_INPUT_MIN_WIDTH } = row
  const useExpandedDetail = row.quantityPlacement === 'expandedDetail'
  const useInputOnlyQty = row.quantityControlVariant === 'inputOnly'
  const isEditable = row.quantityMode === 'editable'
  // Zero or less leaves the field blank, ready for typing. The formatter gets pieces and may
  // return undefined, in which case 12 simply reads "12".
  const displayedQty =
    quantity > 0 ? (row.formatBaseQuantityDisplay?.(quantity) ?? String(quantity)) : ''
  // Measured on the text as shown, not on the number, so that a longer formatted quantity still
  // fits.
  const width = buildInlineQuantityInputWidth(displayedQty)
  // The caller's least width counts for the input-only variant; with a stepper the measured width
  // stands as it is.
  return {
    displayedQty,
    useExpandedDetail,
    useInputOnlyQty,
    showInlineQty: isEditable && !useExpandedDetail,
    showExpandedQty: isEditable && useExpandedDetail,
    qtyInputWidth: useInputOnlyQty ? Math.max(quantityInputMinWidth, width) : width,
  }
}
