/** Sizes are designed for the phone; the other densities follow from them by two fixed scales. */

import type { ContentDensity } from './density'

/**
 * Both scales must stand above the tables, which are computed from them while the module loads.
 */
export const COMFORTABLE_SCALE = 1.6
export const SPLIT_PANE_SCALE = 1.2

export type TypeRole =
  'display' | 'title' | 'body' | 'formLabel' | 'label' | 'meta' | 'numeric' | 'action'

type ByDensity<Row> = Readonly<Record<ContentDensity, Row>>
/** The compact row is empty: the baseline applies there. */
export type LayoutRow<Key extends string> = Readonly<Record<Key, number | undefined>>

/**
 * Added to the font size unscaled, so small letters get relatively more room: 11 becomes 17, 42
 * becomes 48.
 */
const LINE_SPACING = 6

/**
 * The one place where a phone size becomes that of another density. Compact returns the size
 * untouched, fractions included; the others round to whole numbers, so 34 gives 41 in split (40.8)
 * and 54 in comfortable (54.4).
 */
export function chromeHeight(density: ContentDensity, size: number): number {
  if (density === 'comfortable') return Math.round(size * COMFORTABLE_SCALE)
  return density === 'split' ? Math.round(size * SPLIT_PANE_SCALE) : size
}

/**
 * The same function under a name for letters, so a change to chromeHeight moves fonts and boxes
 * together. As a const it has to come before the font caps, whose helpers call it during loading.
 */
export const scaleCompactFontSize = chromeHeight

const COMPACT_TYPE_SIZES: Readonly<Record<TypeRole, number>> = {
  display: 26,
  title: 16,
  body: 14,
  formLabel: 15,
  label: 12,
  meta: 11,
  numeric: 14,
  action: 14,
}

/**
 * Computed once, at loading. `scaled` is defined further down and can be called here because
 * function declarations are hoisted; written as a const arrow it would throw.
 */
export const TYPE_ROLE_SIZE_BY_DENSITY: ByDensity<Readonly<Record<TypeRole, number>>> = {
  compact: COMPACT_TYPE_SIZES,
  split: scaled('split', COMPACT_TYPE_SIZES),
  comfortable: scaled('comfortable', COMPACT_TYPE_SIZES),
}

export function typeRoleSize(density: ContentDensity, role: TypeRole): number {
  return TYPE_ROLE_SIZE_BY_DENSITY[density][role]
}

export function lineHeightOf(fontSize: number): number {
  return fontSize + LINE_SPACING
}

/**
 * The line height comes from the size already rounded: display in comfortable is 26 × 1.6 = 41.6,
 * so 42, with a line of 48.
 */
export function typeRoleStyle(density: ContentDensity, role: TypeRole) {
  const fontSize = typeRoleSize(density, role)
  return { fontSize, lineHeight: lineHeightOf(fontSize) }
}

/** The colour × size panel. */
export const SIZE_PANEL_LAYOUT_BASELINES = {
  columnHeaderChipHeight: 28,
  qtyControlHeight: 26,
  qtyStepButtonSize: 24,
  qtyStepButtonIconSize: 14,
  qtyInputOnlyHeight: 28,
  compactMoneyMinHeight: 32,
  inventoryCellMinHeight: 32,
  rowMinHeight: 34,
} as const
export const CART_MONEY_LAYOUT_BASELINES = {
  priceBoxHeight: 30,
  priceInputHeight: 28,
  retailInputHeight: 22,
} as const
export const AMOUNT_INPUT_LAYOUT_BASELINES = { inputMinHeight: 44 } as const
export const INVENTORY_CHECK_LAYOUT_BASELINES = { controlHeight: 34 } as const
export const BROWSE_LAYOUT_BASELINES = {
  menuCardMinHeight: 112,
  menuIconWrap: 48,
  rankBadgeSize: 28,
} as const
export const OPS_FORM_LAYOUT_BASELINES = { searchShellHeight: 56 } as const
export const SETTINGS_CHROME_LAYOUT_BASELINES = {
  segmentedTabMinHeight: 36,
  segmentedTabUnderlineMinHeight: 40,
  pillChipHeight: 36,
  pillChipCompactHeight: 32,
  attributeActionBtnSize: 30,
  attributeActionIconSize: 16,
} as const
export const SETTLEMENT_LAYOUT_BASELINES = {
  labelRowHeight: 16,
  valueSlotHeight: 26,
  inputWrapHeight: 26,
  inputFieldHeight: 24,
  actionChipMinHeight: 40,
} as const

/**
 * In these tables the compact row holds undefined for each key, so a reader needs the matching
 * baseline as its fallback, for instance through resolveLayoutHeight.
 */
export const SIZE_PANEL_LAYOUT_BY_DENSITY = layoutByDensity(SIZE_PANEL_LAYOUT_BASELINES)
export const CART_MONEY_LAYOUT_BY_DENSITY = layoutByDensity(CART_MONEY_LAYOUT_BASELINES)
export const AMOUNT_INPUT_LAYOUT_BY_DENSITY = layoutByDensity(AMOUNT_INPUT_LAYOUT_BASELINES)
export const INVENTORY_CHECK_LAYOUT_BY_DENSITY = layoutByDensity(INVENTORY_CHECK_LAYOUT_BASELINES)
export const BROWSE_LAYOUT_BY_DENSITY = layoutByDensity(BROWSE_LAYOUT_BASELINES)
export const OPS_FORM_LAYOUT_BY_DENSITY = layoutByDensity(OPS_FORM_LAYOUT_BASELINES)
export const SETTINGS_CHROME_LAYOUT_BY_DENSITY = layoutByDensity(SETTINGS_CHROME_LAYOUT_BASELINES)
export const SETTLEMENT_LAYOUT_BY_DENSITY = layoutByDensity(SETTLEMENT_LAYOUT_BASELINES)

/**
 * These have no table by density; actionButtonLayoutMetrics scales them on request. The detail and
 * footer confirm buttons have no minimum height here and borrow dockPrimaryMinHeight, so changing
 * that one moves all three.
 */
export const ACTION_BUTTON_LAYOUT_BASELINES = {
  dockPrimaryMinHeight: 44,
  dockPrimaryContentMinHeight: 44,
  dockPrimaryPaddingVertical: 10,
  detailPrimaryPaddingVertical: 12,
  footerConfirmPaddingVertical: 12,
  footerConfirmLargeMinHeight: 52,
  smallMinHeight: 36,
  smallPaddingVertical: 8,
  mediumMinHeight: 42,
  mediumPaddingVertical: 10,
  largeMinHeight: 48,
  largePaddingVertical: 12,
  compactActionMinHeight: 36,
  purchaseBarMinHeight: 48,
} as const

/** Between these a number is drawn as large as its place allows. */
export const SETTLEMENT_FONT_CAPS: ByDensity<{ readonly max: number; readonly min: number }> = {
  compact: { max: 18, min: 8 },
  split: { max: typeRoleSize('split', 'title'), min: 10 },
  comfortable: { max: typeRoleSize('comfortable', 'title'), min: 12 },
}
/**
 * The upper bound follows the numeric role, giving 14, 17 and 22; the lower bounds are set by hand
 * and don't follow the scales.
 */
export const CART_FORMULA_FONT_CAPS: ByDensity<{ readonly max: number; readonly min: number }> = {
  compact: { max: typeRoleSize('compact', 'numeric'), min: 8 },
  split: { max: typeRoleSize('split', 'numeric'), min: 10 },
  comfortable: { max: typeRoleSize('comfortable', 'numeric'), min: 12 },
}
export const SIZE_PANEL_FORMULA_FONT_CAPS = {
  compact: formulaCaps('compact', 8),
  split: formulaCaps('split', 10),
  comfortable: formulaCaps('comfortable', 12),
}
export const INVENTORY_CHECK_FONT_CAPS = {
  compact: inventoryCheckCaps('compact', 10),
  split: inventoryCheckCaps('split', 11),
  comfortable: inventoryCheckCaps('comfortable', 12),
}

export const QTY_COLUMN_HAND_BUTTON_RADIUS = 6

/** 0 counts as a height. */
export function resolveLayoutHeight(value: number | undefined, fallback: number): number {
  return value ?? fallback
}

/** A box never cuts the text in it. */
export function resolveChromeBoxHeight(
  density: ContentDensity,
  role: TypeRole,
  baseline: number,
): number {
  // The box scales, while the line height is the scaled font plus a fixed spacing, so either can
  // win. A baseline of 16 with the title role in split gives a box of 19 against a line of 25, and
  // the result is 25.
  return Math.max(chromeHeight(density, baseline), typeRoleStyle(density, role).lineHeight)
}

/**
 * Each minimum height is the scaled baseline, raised to the line of the role its text is drawn in;
 * paddings are only scaled. The content of the dock button must also hold its line with the
 * padding above and below: in comfortable 28 + 2 × 16 = 60, less than the scaled 70, so 70 stands.
 */
export function actionButtonLayoutMetrics(density: ContentDensity) {
  const base = ACTION_BUTTON_LAYOUT_BASELINES
  const padding = (baseline: number) => chromeHeight(density, baseline)
  const box = (role: TypeRole, baseline: number) => resolveChromeBoxHeight(density, role, baseline)
  const actionLineHeight = typeRoleStyle(density, 'action').lineHeight
  // Kept in a variable because it is both returned and counted in the content height; the two have
  // to agree.
  const dockPrimaryPaddingVertical = padding(base.dockPrimaryPaddingVertical)
  return {
    dockPrimaryMinHeight: box('action', base.dockPrimaryMinHeight),
    dockPrimaryContentMinHeight: Math.max(
      box('action', base.dockPrimaryContentMinHeight),
      actionLineHeight + 2 * dockPrimaryPaddingVertical,
    ),
    dockPrimaryPaddingVertical,
    detailPrimaryMinHeight: box('title', base.dockPrimaryMinHeight),
    detailPrimaryPaddingVertical: padding(base.detailPrimaryPaddingVertical),
    footerConfirmMinHeight: box('title', base.dockPrimaryMinHeight),
    footerConfirmPaddingVertical: padding(base.footerConfirmPaddingVertical),
    footerConfirmLargeMinHeight: box('action', base.footerConfirmLargeMinHeight),
    smallMinHeight: box('action', base.smallMinHeight),
    smallPaddingVertical: padding(base.smallPaddingVertical),
    mediumMinHeight: box('action', base.mediumMinHeight),
    mediumPaddingVertical: padding(base.mediumPaddingVertical),
    largeMinHeight: box('action', base.largeMinHeight),
    largePaddingVertical: padding(base.largePaddingVertical),
    compactActionMinHeight: box('action', base.compactActionMinHeight),
    purchaseBarMinHeight: box('action', base.purchaseBarMinHeight),
    actionLineHeight,
    titleLineHeight: typeRoleStyle(density, 'title').lineHeight,
  }
}

/**
 * Unlike SETTLEMENT_LAYOUT_BY_DENSITY this gives real numbers for compact too, so callers need no
 * fallback.
 */
export function settlementLayoutMetrics(density: ContentDensity) {
  return scaled(density, SETTLEMENT_LAYOUT_BASELINES)
}

export function settingsChromeLayoutMetrics(density: ContentDensity) {
  return scaled(density, SETTINGS_CHROME_LAYOUT_BASELINES)
}

/**
 * Takes a row of the size panel table and fills the holes of the compact one: undefined becomes a
 * button of 24 with an icon of 14. Split gives 29 and 17, comfortable 38 and 22.
 */
export function resolveQtyStepButtonChrome(
  row: Pick<
    LayoutRow<keyof typeof SIZE_PANEL_LAYOUT_BASELINES>,
    'qtyStepButtonSize' | 'qtyStepButtonIconSize'
  >,
) {
  const base = SIZE_PANEL_LAYOUT_BASELINES
  return {
    size: resolveLayoutHeight(row.qtyStepButtonSize, base.qtyStepButtonSize),
    iconSize: resolveLayoutHeight(row.qtyStepButtonIconSize, base.qtyStepButtonIconSize),
  }
}

/** Two step buttons with the gaps around the number between them. */
export function cartFormulaQtyStepperChromeWidth(density: ContentDensity): number {
  // The buttons grow with the density and the 12 + 4 stays fixed: 2 × 29 + 16 = 74 in split.
  return 2 * resolveQtyStepButtonChrome(SIZE_PANEL_LAYOUT_BY_DENSITY[density]).size + 12 + 4
}

export function cartMetaStyles(density: ContentDensity) {
  return {
    refineLink: typeRoleStyle(density, 'title'),
    specMode: typeRoleStyle(density, 'body'),
    retailPrice: typeRoleStyle(density, 'body'),
    badge: typeRoleStyle(density, 'meta'),
    inventory: typeRoleStyle(density, 'title'),
  }
}

/**
 * Half the width as radius makes a circle at any size; 29 gives 14.5.
 */
export function qtyStepButtonBoxStyle(width: number) {
  return { width, height: width, borderRadius: width / 2 }
}

/**
 * A square whose corners keep the same radius however large the button gets.
 */
export function qtyColumnHandButtonBoxStyle(width: number) {
  return { width, height: width, borderRadius: QTY_COLUMN_HAND_BUTTON_RADIUS }
}

function mapValues<Key extends string, Value>(
  record: Readonly<Record<Key, number>>,
  change: (size: number) => Value,
): Readonly<Record<Key, Value>> {
  // Runs `change` on each value and keeps the keys and their order. Object.fromEntries forgets
  // which keys went in, hence the cast on the next line.
  const entries = Object.entries<number>(record).map(([key, size]) => [key, change(size)])
  return Object.fromEntries(entries) as Record<Key, Value>
}

function scaled<Key extends string>(
  density: ContentDensity,
  baselines: Readonly<Record<Key, number>>,
): Readonly<Record<Key, number>> {
  return mapValues(baselines, (size) => chromeHeight(density, size))
}

/**
 * Compact keeps its keys with undefined as their value, so the three rows have the same shape and
 * only the fallback differs.
 */
function layoutByDensity<Key extends string>(
  baselines: Readonly<Record<Key, number>>,
): ByDensity<LayoutRow<Key>> {
  return {
    compact: mapValues(baselines, () => undefined),
    split: scaled('split', baselines),
    comfortable: scaled('comfortable', baselines),
  }
}

/**
 * Formula and retail price share one upper size, 13 on the phone, 16 in split and 21 in
 * comfortable; the caller picks the lower bound.
 */
function formulaCaps(density: ContentDensity, min: number) {
  const size = scaleCompactFontSize(density, 13)
  return { formula: size, retail: size, min }
}

/**
 * The label has a fixed size, that of its role; only the value has a range, up to 17, 20 or 27.
 */
function inventoryCheckCaps(density: ContentDensity, valueMin: number) {
  const valueMax = scaleCompactFontSize(density, 17)
  return { label: typeRoleSize(density, 'label'), valueMax, valueMin }
}
