/** Money in whole cents: every sum, difference and line amount of the shop is formed here. */

export type Cents = number & { readonly unit: 'cents' }
/** A number of single pieces, never of packs. */
export type BaseQty = number & { readonly unit: 'pieces' }
/** Yuan for one piece, never for a pack. */
export type PiecePrice = number & { readonly unit: 'yuan a piece' }
export type ProductBusinessId = string & { readonly unit: 'product' }

export interface PricedQuantity {
  readonly unitPrice: number
  readonly quantity: number
}

export const MONEY_CENTS_SCALE = 100

export const asCents = (value: number) => value as Cents
export const asBaseQty = (value: number) => value as BaseQty
export const asPiecePrice = (value: number) => value as PiecePrice
export const asProductBusinessId = (value: string) => value as ProductBusinessId

export function toCents(yuan: number): Cents {
  return asCents(roundHalfUp(yuan * MONEY_CENTS_SCALE))
}

export function centsToYuan(cents: Cents): number {
  return cents / MONEY_CENTS_SCALE
}

export function safeAdd(...amounts: readonly number[]): number {
  return centsToYuan(sumCents(amounts.map(toCents)))
}

export function safeSubtract(a: number, b: number): number {
  return centsToYuan(asCents(toCents(a) - toCents(b)))
}

/** ¥160.20 becomes ¥160, and ¥218 becomes ¥210. Of less than ¥50 only the cents are small. */
export function withoutOddChange(yuan: number): number {
  const whole = Math.floor(yuan)
  return whole < yuan || whole < 50 ? whole : whole - (whole % 10)
}

/** What goes back over the counter; negative while the customer has paid too little. */
export function calculateChange(paid: number, due: number): number {
  return safeSubtract(paid, due)
}

/** The rate is what stays: 0.85 keeps 85 %. */
export function applyDiscount(amount: number, rate: number): number {
  return centsToYuan(asCents(roundHalfUp(toCents(amount) * rate)))
}

/** A division by zero gives 0: an average over nothing. */
export function safeDivide(a: number, b: number, digits = 2): number {
  if (b === 0) return 0
  const scale = 10 ** digits
  return roundHalfUp((a / b) * scale) / scale
}

const PRICE_SCALE = 1e8
const QUANTITY_SCALE = 1e4
const PRODUCT_PER_CENT = 1e10

/** Quantities have four decimals; what lies beyond is dust of binary arithmetic. */
export function roundQuantity(quantity: number): number {
  return Number(quantity.toFixed(4))
}

/** The exact product of price (8 decimals) and quantity (4 decimals), half a cent going away from zero. */
export function lineAmountCents(unitPrice: number, quantity: number): Cents {
  const price = roundHalfUp(unitPrice * PRICE_SCALE)
  const pieces = roundHalfUp(quantity * QUANTITY_SCALE)
  if (!Number.isFinite(price) || !Number.isFinite(pieces)) return asCents(0)
  const product = price * pieces
  const size = Math.abs(product)
  // Nearly every line stays below 2^53, where plain numbers are exact and much faster than BigInt.
  const cents = Number.isSafeInteger(size)
    ? centsOfProduct(size)
    : centsOfHugeProduct(BigInt(price) * BigInt(pieces))
  return asCents(product < 0 ? 0 - cents : cents)
}

export function lineAmount(unitPrice: number, quantity: number): number {
  return centsToYuan(lineAmountCents(unitPrice, quantity))
}

export const safeMultiply = lineAmount

export function lineAmountFromItem(item: PricedQuantity): number {
  return lineAmount(item.unitPrice, item.quantity)
}

export function sumLineAmounts(items: readonly PricedQuantity[]): number {
  return centsToYuan(sumCents(items.map((item) => lineAmountCents(item.unitPrice, item.quantity))))
}

export const calculateCartTotal = sumLineAmounts

export function sumCents(amounts: readonly Cents[]): Cents {
  return asCents(amounts.reduce<number>((sum, amount) => sum + amount, 0))
}

/** Reads the number a text begins with; what can't be read is 0. */
export function parseMoney(text: string | null | undefined): number {
  return Number.parseFloat(text ?? '') || 0
}

/** Exact halves go up; adding 0 keeps a negative zero from leaving. */
function roundHalfUp(value: number): number {
  return Math.round(value) + 0
}

function centsOfProduct(product: number): number {
  const rest = product % PRODUCT_PER_CENT
  const whole = (product - rest) / PRODUCT_PER_CENT
  return 2 * rest >= PRODUCT_PER_CENT ? whole + 1 : whole
}

function centsOfHugeProduct(product: bigint): number {
  const size = product < 0n ? -product : product
  const perCent = BigInt(PRODUCT_PER_CENT)
  const whole = size / perCent
  return Number(2n * (size % perCent) >= perCent ? whole + 1n : whole)
}
