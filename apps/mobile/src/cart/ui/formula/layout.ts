/**
 * How wide quantity and price of a line are, and whether "quantity × price = amount" stands on one line. Texts
 * are measured by their length: measuring them on screen would draw every line twice.
 */

import { formatAmountCompact } from '@corvane/shared/money'

export interface FormulaTexts {
  readonly quantityText: string
  readonly priceText: string
  readonly subtotalText: string
  readonly fontSize: number
  readonly showSubtotal: boolean
  readonly hasQuantity: boolean
  readonly hasQuantityStepper: boolean
  /** Its two buttons with their gaps. */
  readonly qtyStepperChromeWidth?: number | undefined
  readonly quantityUnitWidth?: number | undefined
}

export interface FormulaRow extends FormulaTexts {
  /** 0 until the row has been drawn. */
  readonly rowWidth: number
  readonly currentlyStacked?: boolean | undefined
}

export interface FormulaLayout {
  /** The amount stands below the price. */
  readonly stacked: boolean
  readonly quantityInputWidth: number
  readonly priceInputWidth: number
}

export const QTY_INPUT_MIN_WIDTH = 44
export const CART_FORMULA_QTY_STEPPER_CHROME_WIDTH = 68
export const CART_FORMULA_SLOT_GAP = 4
export const CART_FORMULA_CURRENCY_GAP = 2
export const CART_FORMULA_OPERATOR_MIN_WIDTH = 8
export const CART_FORMULA_STACKED_OPERATOR_WIDTH = 24
export const CART_FORMULA_ROW_EDGE_INSET = 4
/** What a stacked row needs to spare before it is put on one line again. */
export const CART_FORMULA_STACK_HYSTERESIS_PX = 12

const PRICE_INPUT_MIN_WIDTH = 56
const LONG_PRICE_INPUT_MIN_WIDTH = 64
const LONG_PRICE_LENGTH = 5
/** Enough for 1234567.89 in the letters of phones. */
const INPUT_MAX_WIDTH = 120
const LETTERS_OF_PHONES = 14
const UNIT_GAP = 6

export function buildInlineQuantityInputWidth(
  text: string,
  fontSize = 12,
  maxWidth = largestInputWidth(fontSize),
): number {
  const width = Math.ceil(text.length * fontSize * 0.72 + 10)
  return Math.min(
    maxWidth,
    text === '' ? QTY_INPUT_MIN_WIDTH : Math.max(QTY_INPUT_MIN_WIDTH, width),
  )
}

export function buildInlinePriceInputWidth(
  text: string,
  fontSize: number,
  maxWidth = largestInputWidth(fontSize),
): number {
  const shown = toShownPrice(text)
  if (shown === '') return Math.min(maxWidth, PRICE_INPUT_MIN_WIDTH)
  const isLong = shown.length >= LONG_PRICE_LENGTH
  const smallest = isLong ? LONG_PRICE_INPUT_MIN_WIDTH : PRICE_INPUT_MIN_WIDTH
  const width = Math.ceil(shown.length * fontSize * 0.74 + 12)
  return Math.min(maxWidth, Math.max(smallest, width))
}

export function estimateCartFormulaQuantityInputWidth(text: string, fontSize: number): number {
  return buildInlineQuantityInputWidth(text, fontSize, Number.POSITIVE_INFINITY)
}

export function estimateCartFormulaPriceInputWidth(text: string, fontSize: number): number {
  return buildInlinePriceInputWidth(text, fontSize, Number.POSITIVE_INFINITY)
}

export function estimateCartFormulaQuantityUnitWidth(labelWidth: number): number {
  return Math.ceil(labelWidth) + UNIT_GAP
}

export function estimateCartFormulaSingleLineNeed(row: FormulaTexts): number {
  const { priceText, quantityText, subtotalText, fontSize, showSubtotal, hasQuantity } = row
  const operator = Math.max(CART_FORMULA_OPERATOR_MIN_WIDTH, Math.ceil(fontSize * 0.55))
  const figures = subtotalText.replace(/[^\d.]/g, '') || subtotalText
  const slots = [
    currencyWidth(fontSize) + estimateCartFormulaPriceInputWidth(priceText, fontSize),
    ...(hasQuantity
      ? [
          stepperWidth(row) + estimateCartFormulaQuantityInputWidth(quantityText, fontSize),
          operator,
        ]
      : []),
    ...(showSubtotal ? [operator, estimateCartFormulaPriceInputWidth(figures, fontSize + 2)] : []),
  ]
  const gaps = (slots.length - 1) * CART_FORMULA_SLOT_GAP
  return slots.reduce((total, width) => total + width, gaps)
}

export function resolveCartFormulaLayout(row: FormulaRow): FormulaLayout {
  const { quantityText, priceText, fontSize, showSubtotal, rowWidth, currentlyStacked } = row
  const oneLine = {
    stacked: false,
    quantityInputWidth: buildInlineQuantityInputWidth(quantityText, fontSize),
    priceInputWidth: buildInlinePriceInputWidth(priceText, fontSize),
  }
  if (rowWidth <= 0 || !showSubtotal) return oneLine
  const spare = currentlyStacked ? CART_FORMULA_STACK_HYSTERESIS_PX : 0
  if (estimateCartFormulaSingleLineNeed(row) <= rowWidth - spare) return oneLine
  return { stacked: true, ...resolveStackedWidths(row, oneLine) }
}

/** Quantity and price share the room by what they need; neither gets narrower than a "0" takes. */
function resolveStackedWidths(
  row: FormulaRow,
  oneLine: FormulaLayout,
): Omit<FormulaLayout, 'stacked'> {
  const { quantityText, priceText, fontSize, hasQuantity } = row
  const room = stackedRoom(row)
  if (!hasQuantity) {
    const { quantityInputWidth, priceInputWidth } = oneLine
    return { quantityInputWidth, priceInputWidth: Math.max(priceInputWidth, room) }
  }
  const quantityNeed = estimateCartFormulaQuantityInputWidth(quantityText, fontSize)
  const priceNeed = estimateCartFormulaPriceInputWidth(priceText, fontSize)
  const leastQuantity = buildInlineQuantityInputWidth('0', fontSize)
  const leastPrice = buildInlinePriceInputWidth('0', fontSize)

  let quantity = Math.floor((room * quantityNeed) / (quantityNeed + priceNeed))
  if (quantity < leastQuantity) quantity = Math.min(leastQuantity, room)
  let price = Math.max(0, room - quantity)
  const priceFloor = Math.min(priceNeed, Math.max(leastPrice, room - leastQuantity))
  if (price < priceFloor) {
    price = priceFloor
    quantity = Math.max(leastQuantity, room - priceFloor)
  }
  return { quantityInputWidth: quantity, priceInputWidth: price }
}

function stackedRoom(row: FormulaRow): number {
  const { rowWidth, fontSize, hasQuantity } = row
  const quantityChrome = hasQuantity
    ? stepperWidth(row) + CART_FORMULA_STACKED_OPERATOR_WIDTH + 2 * CART_FORMULA_SLOT_GAP
    : 0
  const taken = quantityChrome + currencyWidth(fontSize) + CART_FORMULA_ROW_EDGE_INSET
  return Math.max(0, Math.floor(rowWidth - taken))
}

/** What stands around the quantity: the buttons, if it has any, and its unit. */
function stepperWidth({
  hasQuantityStepper,
  qtyStepperChromeWidth = CART_FORMULA_QTY_STEPPER_CHROME_WIDTH,
  quantityUnitWidth = 0,
}: FormulaTexts): number {
  return (hasQuantityStepper ? qtyStepperChromeWidth : 0) + quantityUnitWidth
}

function largestInputWidth(fontSize: number): number {
  return Math.ceil(INPUT_MAX_WIDTH * Math.max(1, fontSize / LETTERS_OF_PHONES))
}

function currencyWidth(fontSize: number): number {
  return Math.ceil(fontSize * 0.7) + CART_FORMULA_CURRENCY_GAP
}

/** "012.50" will read 12.5 once it is left; a range or "**" stays as it is. */
function toShownPrice(text: string): string {
  const trimmed = text.trim()
  if (trimmed === '' || trimmed === '.') return trimmed
  const price = Number(trimmed)
  return Number.isFinite(price) ? formatAmountCompact(price) : text
}
