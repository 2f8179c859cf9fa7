/*
 * Pins the density rules and the size tables to worked numbers. The first group goes from window
 * sizes to a density, the second from phone baselines to scaled sizes, control chrome and font
 * bounds. A change to a scale, a baseline or the line spacing shows up here as a changed number.
 */
import { describe, expect, it } from 'vitest'
import { isTabletWindow, isWideWindow, resolveScopedDensity } from './density'
import {
  actionButtonLayoutMetrics,
  cartFormulaQtyStepperChromeWidth,
  chromeHeight,
  INVENTORY_CHECK_FONT_CAPS,
  resolveQtyStepButtonChrome,
  SIZE_PANEL_FORMULA_FONT_CAPS,
  SIZE_PANEL_LAYOUT_BY_DENSITY,
  settlementLayoutMetrics,
  typeRoleStyle,
} from './tables'

/**
 * The expected arrays below follow this order: phone, split, comfortable.
 */
const DENSITIES = ['compact', 'split', 'comfortable'] as const

describe('the density', () => {
  it.each([
    { device: 'a phone', width: 411, height: 891, isTablet: false, isWide: false },
    { device: 'a phone on its side', width: 891, height: 411, isTablet: false, isWide: false },
    { device: 'a small tablet', width: 600, height: 960, isTablet: true, isWide: false },
    { device: 'a tablet on its side', width: 1280, height: 800, isTablet: true, isWide: true },
  ])('of $device', ({ width, height, isTablet, isWide }) => {
    // The shorter side decides: 891 by 411 is still a phone, while 600 by 960 just reaches the
    // tablet limit of 600.
    expect(isTabletWindow(width, height)).toBe(isTablet)
    // The small tablet is 600 wide, below 768, so it is a tablet without being wide.
    expect(isWideWindow(isTablet, width)).toBe(isWide)
  })

  it('goes by the scope before the device', () => {
    const tablet = { isTablet: true, isWideLayout: true, hasMouse: false }
    expect(resolveScopedDensity(tablet, { isSplitPane: false })).toBe('comfortable')
    expect(resolveScopedDensity(tablet, { isSplitPane: true })).toBe('split')
    expect(resolveScopedDensity({ ...tablet, hasMouse: true }, { isSplitPane: false })).toBe(
      'split',
    )
    // The override is taken before the split pane is even looked at.
    expect(resolveScopedDensity(tablet, { isSplitPane: true, override: 'compact' })).toBe('compact')
  })
})

describe('sizes', () => {
  it('are rounded except on phones', () => {
    // 13.5 stays as it is on the phone; 16.2 and 21.6 are rounded to 16 and 22.
    expect(DENSITIES.map((density) => chromeHeight(density, 13.5))).toEqual([13.5, 16, 22])
    expect(typeRoleStyle('comfortable', 'display')).toEqual({ fontSize: 42, lineHeight: 48 })
    expect(typeRoleStyle('split', 'label')).toEqual({ fontSize: 14, lineHeight: 20 })
  })

  it('of controls follow from the phone', () => {
    const rows = DENSITIES.map((density) => SIZE_PANEL_LAYOUT_BY_DENSITY[density])
    // The compact row holds undefined, not 34: whoever reads it falls back to the baseline.
    expect(rows.map((row) => row.rowMinHeight)).toEqual([undefined, 41, 54])
    expect(rows.map(resolveQtyStepButtonChrome)).toEqual([
      { size: 24, iconSize: 14 },
      { size: 29, iconSize: 17 },
      { size: 38, iconSize: 22 },
    ])
    // Two buttons of 24, 29 or 38 plus a fixed 16 that doesn't scale.
    expect(DENSITIES.map(cartFormulaQtyStepperChromeWidth)).toEqual([64, 74, 92])
    expect(DENSITIES.map((density) => settlementLayoutMetrics(density).labelRowHeight)).toEqual([
      16, 19, 26,
    ])
    const buttons = DENSITIES.map(actionButtonLayoutMetrics)
    expect(buttons.map((button) => button.footerConfirmLargeMinHeight)).toEqual([52, 62, 83])
    // The scaled 44 wins each time over line plus padding, which comes to 40, 47 and 60.
    expect(buttons.map((button) => button.dockPrimaryContentMinHeight)).toEqual([44, 53, 70])
  })

  it('of fitted numbers have their bounds', () => {
    expect(SIZE_PANEL_FORMULA_FONT_CAPS.split).toEqual({ formula: 16, retail: 16, min: 10 })
    expect(INVENTORY_CHECK_FONT_CAPS.comfortable).toEqual({ label: 19, valueMax: 27, valueMin: 12 })
  })
})
