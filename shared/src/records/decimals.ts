/** Money and quantity fields of records. Prices share the rule of amounts, so both may have 8 decimals. */

import { z } from 'zod'
import { fitsDecimalBounds, getDecimalMax, hasAtMostDecimals } from '../money/decimalBounds'

const amount = z
  .number('请填写金额')
  .refine((value) => Math.abs(value) <= getDecimalMax(15, 2), '金额超出范围')
  .refine((value) => hasAtMostDecimals(value, 8), '金额最多保留8位小数')

export const PART_OF_A_CENT_MESSAGE = '金额最多保留2位小数'

/** Prices may have parts of a cent; with money that changes hands the server refuses the whole document. */
export function isWholeCents(value: number): boolean {
  return hasAtMostDecimals(value, 2)
}

const quantity = (scale: 3 | 4) =>
  z
    .number('请填写数量')
    .refine((value) => fitsDecimalBounds(value, 15, scale), `数量超出范围或小数超过${scale}位`)

export const signedDecimalAmountSchema = amount
export const decimalAmountSchema = amount.min(0, '金额不能小于0')
export const positiveDecimalAmountSchema = amount.gt(0, '金额必须大于0')

export const signedDecimalQuantitySchema3 = quantity(3)
export const nonNegativeDecimalQuantitySchema3 = quantity(3).min(0, '数量不能小于0')
export const decimalQuantitySchema3 = quantity(3).gt(0, '数量必须大于0')
export const decimalQuantitySchema4 = quantity(4).gt(0, '数量必须大于0')
