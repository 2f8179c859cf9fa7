/** How large a text can be drawn in the width it has. */

export const FITTING_TEXT_LINE_HEIGHT_OFFSET = 6

export interface FontLimits {
  readonly maxFont: number
  readonly minFont: number
  /** Width that other content takes from the box. */
  readonly fixedOverhead: number
}

export interface MeasuredWidths {
  /** Of the text on one line at the largest font. */
  readonly textWidth: number
  readonly containerWidth: number
}

export interface TextLayoutReport {
  readonly nativeEvent: { readonly lines: readonly { readonly width: number }[] }
}

export function widestLine(layout: TextLayoutReport): number {
  return Math.max(0, ...layout.nativeEvent.lines.map((line) => line.width))
}

export function fitFontSize(limits: FontLimits, widths: MeasuredWidths): number {
  if (!isMeasured(widths)) return limits.maxFont
  return Math.max(limits.minFont, Math.round(Math.min(limits.maxFont, exactFont(limits, widths))))
}

export interface FittingRules extends FontLimits {
  /** How far below its fitted size a text may still shrink to stay on one line. */
  readonly minimumFontScale: number
  readonly mayWrap: boolean
}

/**
 * The size that keeps a text whole on one line. The fitted size is rounded and may be half a point
 * too large, which would cost an amount its last digit.
 */
export function fitText(rules: FittingRules, widths: MeasuredWidths) {
  const fitted = fitFontSize(rules, widths)
  if (!isMeasured(widths)) return { fontSize: fitted, isWrapped: false }
  const exact = exactFont(rules, widths)
  if (exact >= fitted) return { fontSize: fitted, isWrapped: false }
  const smallest = Math.min(rules.minFont, fitted * rules.minimumFontScale)
  if (rules.mayWrap && exact < smallest) return { fontSize: fitted, isWrapped: true }
  return { fontSize: Math.max(smallest, exact * UNEVEN_SCALING), isWrapped: false }
}

/** Letters don't shrink quite as evenly as their size. */
const UNEVEN_SCALING = 0.99

export interface TextStyle {
  readonly fontSize?: unknown
  readonly lineHeight?: unknown
  readonly height?: unknown
}

/** A text never gets a fixed height, which would cut its letters. */
export function resolveFittingTextDisplayStyle<Style extends TextStyle>(text: {
  readonly style?: Style | undefined
  readonly fontSize: number
  readonly lineHeightOffset?: number | undefined
}) {
  const { style, fontSize, lineHeightOffset = FITTING_TEXT_LINE_HEIGHT_OFFSET } = text
  const lineHeight = fontSize + lineHeightOffset
  if (!style) return { fontSize, lineHeight }
  const { fontSize: _size, lineHeight: _line, height, ...rest } = style
  return {
    ...rest,
    fontSize,
    lineHeight,
    ...(isLower(height, lineHeight) && { minHeight: lineHeight }),
  }
}

export function resolveFittingTextContainerStyle<Style extends { readonly height?: unknown }>(
  style: Style | undefined,
  lineHeight: number,
) {
  if (!isLower(style?.height, lineHeight)) return style
  return { ...style, height: undefined, minHeight: lineHeight }
}

function isLower(height: unknown, lineHeight: number): boolean {
  return typeof height === 'number' && height < lineHeight
}

function isMeasured({ textWidth, containerWidth }: MeasuredWidths): boolean {
  return textWidth > 0 && containerWidth > 0
}

function exactFont({ maxFont, fixedOverhead }: FontLimits, widths: MeasuredWidths): number {
  return (maxFont * Math.max(0, widths.containerWidth - fixedOverhead)) / widths.textWidth
}
