/** Sizes for the density where an element is drawn. */

import { useMemo } from 'react'
import { useContentDensity } from './ContentDensityProvider'
import { actionButtonChromeStyles, settlementChromeStyles } from './chromeStyles'
import type { ContentDensity } from './density'
import {
  AMOUNT_INPUT_LAYOUT_BY_DENSITY,
  BROWSE_LAYOUT_BY_DENSITY,
  CART_FORMULA_FONT_CAPS,
  CART_MONEY_LAYOUT_BY_DENSITY,
  cartFormulaQtyStepperChromeWidth,
  cartMetaStyles,
  INVENTORY_CHECK_FONT_CAPS,
  INVENTORY_CHECK_LAYOUT_BY_DENSITY,
  OPS_FORM_LAYOUT_BY_DENSITY,
  resolveQtyStepButtonChrome,
  SETTINGS_CHROME_LAYOUT_BY_DENSITY,
  SETTLEMENT_FONT_CAPS,
  SIZE_PANEL_FORMULA_FONT_CAPS,
  SIZE_PANEL_LAYOUT_BY_DENSITY,
  scaleCompactFontSize,
  settingsChromeLayoutMetrics,
  settlementLayoutMetrics,
  type TypeRole,
  typeRoleStyle,
} from './tables'

/** Keeps the result until the density changes. `compute` is a function of the module, not of the draw. */
function useByDensity<Result>(compute: (density: ContentDensity) => Result): Result {
  // Makes the calling component redraw when its scope or the layout facts change.
  const density = useContentDensity()
  return useMemo(() => compute(density), [compute, density])
}

/**
 * Needs no memo: the rows are built once with the module, so the same density gives the same
 * object. Rows of the layout tables hold undefined in compact; those of the font caps hold numbers
 * in every density.
 */
function useRow<Row>(table: Readonly<Record<ContentDensity, Row>>): Row {
  return table[useContentDensity()]
}

/**
 * Builds a new object at each draw, so it shouldn't stand as a whole in a dependency list; its two
 * numbers can.
 */
export function useTypeRoleStyle(role: TypeRole) {
  return typeRoleStyle(useContentDensity(), role)
}

export const useCartMetaStyles = () => useByDensity(cartMetaStyles)

/**
 * 18 stays 18 on a phone and becomes 22 in split and 29 in comfortable.
 */
export function useScaledCompactFont(size: number): number {
  return scaleCompactFontSize(useContentDensity(), size)
}

/** An icon or a box that grows with the letters beside it. */
export const useChromeSize = useScaledCompactFont

/**
 * Memoized on the two numbers, so callers can pass literals. For 13 and 9 it gives 13 and 9, then
 * 16 and 11, then 21 and 14. Both ends are scaled, unlike the font caps, whose lower bounds are
 * set by hand.
 */
export function useScaledCompactFontPair(max: number, min: number) {
  const density = useContentDensity()
  return useMemo(
    () => ({
      max: scaleCompactFontSize(density, max),
      min: scaleCompactFontSize(density, min),
    }),
    [density, max, min],
  )
}

export const useSizePanelLayoutTokens = () => useRow(SIZE_PANEL_LAYOUT_BY_DENSITY)
export const useCartMoneyLayoutTokens = () => useRow(CART_MONEY_LAYOUT_BY_DENSITY)
export const useAmountInputLayoutTokens = () => useRow(AMOUNT_INPUT_LAYOUT_BY_DENSITY)
export const useInventoryCheckLayoutTokens = () => useRow(INVENTORY_CHECK_LAYOUT_BY_DENSITY)
export const useBrowseLayoutTokens = () => useRow(BROWSE_LAYOUT_BY_DENSITY)
export const useOpsFormLayoutTokens = () => useRow(OPS_FORM_LAYOUT_BY_DENSITY)
export const useSettingsChromeLayoutTokens = () => useRow(SETTINGS_CHROME_LAYOUT_BY_DENSITY)
export const useSettlementFontCaps = () => useRow(SETTLEMENT_FONT_CAPS)
export const useCartFormulaFontCaps = () => useRow(CART_FORMULA_FONT_CAPS)
export const useSizePanelFormulaFontCaps = () => useRow(SIZE_PANEL_FORMULA_FONT_CAPS)
export const useInventoryCheckFontCaps = () => useRow(INVENTORY_CHECK_FONT_CAPS)

/**
 * Gives numbers in compact as well, where useSettingsChromeLayoutTokens gives undefined and leaves
 * the baseline to the caller.
 */
export const useSettingsChromeMetrics = () => useByDensity(settingsChromeLayoutMetrics)
export const useSettlementLayoutMetrics = () => useByDensity(settlementLayoutMetrics)
export const useSettlementChromeStyles = () => useByDensity(settlementChromeStyles)
export const useActionButtonChromeStyles = () => useByDensity(actionButtonChromeStyles)
/**
 * Goes through the named function below because an arrow written here would be new at each draw
 * and defeat the memo.
 */
export const useQtyStepButtonChrome = () => useByDensity(qtyStepButtonChrome)
export const useCartFormulaQtyStepperChromeWidth = () =>
  useByDensity(cartFormulaQtyStepperChromeWidth)

/**
 * Picks the row first, since resolveQtyStepButtonChrome takes a row and not a density.
 */
function qtyStepButtonChrome(density: ContentDensity) {
  return resolveQtyStepButtonChrome(SIZE_PANEL_LAYOUT_BY_DENSITY[density])
}
