/*
 * Checks how spoken and written numerals become digits, and which texts must come through
 * unchanged because a unit character belongs to a word or the run is no well-formed numeral.
 */
import { describe, expect, it } from 'vitest'
import {
  chineseToArabic,
  extractAndConvertNumbers,
  normalizeNumericText,
  normalizeSpokenDigitSequences,
} from './chineseNumerals'

describe('spoken numbers', () => {
  it.each([
    ['三十五件', '35件'],
    ['十二', '12'],
    ['一百零五', '105'],
    ['两百五', '250'],
    ['一百一十', '110'],
    ['一千零五十', '1050'],
    ['两千五百', '2500'],
    ['一万二', '12000'],
    ['一万零二', '10002'],
    ['十二万三千', '123000'],
    ['一点五万', '15000'],
    ['4.35千', '4350'],
    ['三十五点五元', '35.5元'],
    ['叁佰伍拾', '350'],
    ['廿五', '25'],
    ['幺三拐', '137'],
    ['1,200', '1200'],
    ['1 2 3', '123'],
    ['', ''],
  ])('reads %s as %s', (spoken, digits) => {
    // 一点五万, for instance, first becomes 1点5万 and is then read as 1.5e4, which gives 15000.
    expect(normalizeNumericText(spoken)).toBe(digits)
  })

  it('survives a stuck key', () => {
    // Splitting at 十 leaves more than two parts, so readNumeral gives up before it recurses.
    const tens = '十'.repeat(10_000)
    expect(normalizeNumericText(tens)).toBe(tens)
  })

  it.each(['2001百褶裙', '8815千鸟格外套', 'K3百搭款', '万达店', '2001十件'])(
    'does not take the words behind a style number for its size: %s',
    (text) => {
      expect(normalizeNumericText(text)).toBe(text)
    },
  )

  it('keeps the units when only digits are replaced', () => {
    expect(normalizeSpokenDigitSequences('三十五')).toBe('3十5')
  })

  it('keeps the point of a price and drops everything that is no number', () => {
    expect(chineseToArabic('售价九十九点五元')).toBe('99.5')
    expect(extractAndConvertNumbers('12.5', true)).toBe('12.5')
    // Without allowDecimal the point separates two runs, 12 and 5, which are joined to 125.
    expect(extractAndConvertNumbers('12.5')).toBe('125')
    expect(extractAndConvertNumbers('连衣裙')).toBe('')
  })
})
