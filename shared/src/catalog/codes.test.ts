/*
 * Fixes the form of product and SKU codes, whose parts are joined by a double underscore. Codes
 * are composed, cleaned and taken apart again, and the tables show which parts are dropped or
 * changed on the way.
 */
import { describe, expect, it } from 'vitest'
import {
  cleanCode,
  composeSkuCode,
  composeSpuCode,
  generateDefaultSkuCode,
  isPurchaseOcrSkuAbsentRow,
  isSkipSkuAttributeName,
  parseProductCode,
  parseSKU,
} from './codes'

describe('product and SKU codes', () => {
  // 均色 and 均码 add no part, and 默认 stands in when both are given. An empty colour does keep its
  // place, hence four underscores. A double underscore inside a value shrinks to one, so it cannot
  // pass for a separator.
  it.each([
    [generateDefaultSkuCode('P1'), 'P1__默认'],
    [composeSkuCode('P1', '均色', '均码'), 'P1__默认'],
    [composeSkuCode('P1', '红', '均码'), 'P1__红'],
    [composeSkuCode('P1', '均色', 'XL'), 'P1__XL'],
    [composeSkuCode('P1', '红__蓝', 'M'), 'P1__红_蓝__M'],
    [composeSkuCode('P1', '', 'M'), 'P1____M'],
    [composeSpuCode('K123', '连衣裙'), 'K123__连衣裙'],
  ])('%s', (code, expected) => {
    expect(code).toBe(expected)
  })

  // A bracket is cut only where the code ends with one, and then from the first opening bracket
  // on: X（红）Y（蓝） loses Y as well, while X（红）Y stays whole.
  it.each([
    ['特价K123#2', 'K123'],
    ['补新K1（红）', 'K1'],
    ['K1 (old)', 'K1'],
    ['X（红）Y（蓝）', 'X'],
    ['X（红）Y', 'X（红）Y'],
    ['X  1', 'X 1'],
    ['X___1', 'X__1'],
    [' 新K1\u3000', '新K1'],
  ])('cleans %j to %j', (code, cleaned) => {
    expect(cleanCode(code)).toBe(cleaned)
  })

  it('refuses a product code whose descriptor cleans to nothing', () => {
    expect(() => composeSpuCode('K123', '（赠品）')).toThrow(
      'secondarySegment is required when composing SPU code',
    )
  })

  it('takes codes apart at their first separator', () => {
    expect(parseProductCode('X__Y__Z')).toEqual({ primary: 'X', secondary: 'Y__Z' })
    expect(parseProductCode('K123')).toEqual({ primary: 'K123', secondary: undefined })
    expect(parseSKU('P1__默认')).toEqual({ primary: 'P1', isDefault: true })
    expect(parseSKU('P1__红__M')).toEqual({ primary: 'P1', isDefault: false })
  })

  it('takes either "not split" name on either axis', () => {
    expect(isSkipSkuAttributeName(' 不分码 ')).toBe(true)
    expect(isSkipSkuAttributeName(undefined)).toBe(false)
    // Both axes must say "not split"; one real value such as M is enough to make it a SKU row.
    expect(isPurchaseOcrSkuAbsentRow('不分码', '不分色')).toBe(true)
    expect(isPurchaseOcrSkuAbsentRow('不分色', 'M')).toBe(false)
  })
})
