/** What the DECIMAL columns of the shop's records can hold. */

import { lineAmount } from './cents'

/** Keyed by precision and scale: DECIMAL(15,2) is "15_2". */
export const DECIMAL_MAX = {
  '19_8': 10 ** 11 - 10 ** -8,
  '15_2': 10 ** 13 - 10 ** -2,
  '15_3': 10 ** 12 - 10 ** -3,
  '15_4': 10 ** 11 - 10 ** -4,
  '12_2': 10 ** 10 - 10 ** -2,
  '10_2': 10 ** 8 - 10 ** -2,
  '5_4': 10 - 10 ** -4,
  '5_2': 10 ** 3 - 10 ** -2,
} as const

export type DecimalKey = keyof typeof DECIMAL_MAX

/** The most pieces that one line of a mini-program order may ask for. */
export const MAX_WECHAT_MINI_ORDER_LINE_QUANTITY = 100_000_000

export class DecimalBoundsError extends Error {
  override name = 'DecimalBoundsError'
}

export function decimalKey(precision: number, scale: number): DecimalKey {
  const key = `${precision}_${scale}`
  if (!isDecimalKey(key)) throw new Error(`Unsupported DECIMAL(${precision},${scale})`)
  return key
}

export function getDecimalMax(precision: number, scale: number): number {
  return DECIMAL_MAX[decimalKey(precision, scale)]
}

/** Decimals beyond the scale don't fit: the column would round them and the devices would disagree. */
export function fitsDecimalBounds(value: number, precision: number, scale: number): boolean {
  return Math.abs(value) <= getDecimalMax(precision, scale) && hasAtMostDecimals(value, scale)
}

/** Lets the dust of binary arithmetic pass: 10.1 + 0.2 has one decimal. */
export function hasAtMostDecimals(value: number, scale: number): boolean {
  const scaled = Math.abs(value * 10 ** scale)
  const dust = Math.max(1e-6, scaled * 8 * Number.EPSILON)
  return Math.abs(scaled - Math.round(scaled)) <= dust
}

export function assertFitsDecimalBounds(
  value: number,
  precision: number,
  scale: number,
  fieldName: string,
): void {
  if (!fitsDecimalBounds(value, precision, scale)) refuse(fieldName, precision, scale)
}

export function assertDecimalSumFits(
  values: readonly number[],
  precision: number,
  scale: number,
  fieldName: string,
): void {
  const sum = values.reduce((total, value) => total + value, 0)
  const stored = Math.round(sum * 10 ** scale) / 10 ** scale
  if (!(Math.abs(stored) <= getDecimalMax(precision, scale))) refuse(fieldName, precision, scale)
}

/** Judges the amount that is written, which is rounded to the cent: 3 pieces at 33.33333333 fit. */
export function assertDecimalMultiplyFits(
  a: number,
  b: number,
  precision: number,
  scale: number,
): void {
  const max = getDecimalMax(precision, scale)
  // The amount of numbers too large to reckon with is 0, which would fit.
  const fits = Math.abs(a * b) < max + 1 && Math.abs(lineAmount(a, b)) <= max
  if (!fits) refuse('金额', precision, scale)
}

export function safeMultiplyDecimal15_2(unitPrice: number, quantity: number): number {
  assertDecimalMultiplyFits(unitPrice, quantity, 15, 2)
  return lineAmount(unitPrice, quantity)
}

export function formatDecimalBoundsMessage(
  fieldName: string,
  precision: number,
  scale: number,
): string {
  return `${fieldName}超出范围：整数最多${precision - scale}位，小数最多${scale}位`
}

function isDecimalKey(key: string): key is DecimalKey {
  return Object.hasOwn(DECIMAL_MAX, key)
}

function refuse(fieldName: string, precision: number, scale: number): never {
  throw new DecimalBoundsError(formatDecimalBoundsMessage(fieldName, precision, scale))
}
