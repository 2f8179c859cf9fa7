/*
 * Pins the written form of product and SKU codes through pure string functions, so no case depends
 * on another. Codes are composed and cleaned here, then renamed and taken apart again at the
 * double underscore.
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
  renameSkuCode,
} from './codes'

describe('product and SKU codes', () => {
  it('name the colour and size of a SKU, unless it has no split', () => {
    expect(composeSkuCode('P1', '红', '均码')).toBe('P1__红')
    expect(composeSkuCode('P1', '均色', 'XL')).toBe('P1__XL')
    expect(composeSkuCode('P1', '红__蓝', 'M')).toBe('P1__红_蓝__M')
    // Only a missing colour falls back to the default; an empty one is a part of its own, so two
    // separators meet.
    expect(composeSkuCode('P1', '', 'M')).toBe('P1____M')
    expect(composeSkuCode('P1', '均色', '均码')).toBe('P1__默认')
    expect(generateDefaultSkuCode('P1')).toBe('P1__默认')
  })

  // Prefixes go first, then suffixes, replacements and finally outer blanks. That is why the
  // leading space in the last row shields 新. Brackets are cut from the first opening one, but only
  // if the text ends in a closing one.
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

  it('of SKUs follow their product, unless somebody wrote them', () => {
    // The new code is joined on, not used as a replacement pattern, so $& stays literal.
    expect(renameSkuCode('P1__裙__红', 'P1__裙', '$&')).toBe('$&__红')
    // P12 begins with P1 but not with P1__, so it belongs to another product.
    expect(renameSkuCode('P12__红', 'P1', 'P2')).toBe('P12__红')
    expect(renameSkuCode('我的P1__红', 'P1', 'P2')).toBe('我的P1__红')
  })

  it('join a style number and its descriptor, which may not clean to nothing', () => {
    expect(composeSpuCode('K123', '连衣裙')).toBe('K123__连衣裙')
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
    expect(isPurchaseOcrSkuAbsentRow('不分码', '不分色')).toBe(true)
    expect(isPurchaseOcrSkuAbsentRow('不分色', 'M')).toBe(false)
  })
})
