/*
 * Checks how the headers of a slip turn into columns and sizes, and how the fields that identify a
 * line turn into a product code and back into text for display. The cases pass plain strings or
 * short field lists straight to the functions and share no state, so their order does not matter.
 * They run against the real vocabulary, so a change to its entries can break them without any
 * change to the functions.
 */
import { describe, expect, it } from 'vitest'
import { OCR_COLOR_TERMS, OCR_SIZE_TERMS } from './ocrDictionaries'
import { buildHangtagFieldExtractionRegexes, OCR_FIELD_LABELS } from './ocrLabels'
import {
  formatIdentifierCodeForDisplay,
  isUnambiguousPurchaseOcrLetterSizeHeader,
  joinExcludedIdentifierFieldsToCode,
  matchPurchaseOcrSizeMatrixHeader,
  normalizePurchaseOcrTableHeader,
  parseDisplayInputToCanonical,
  readPurchaseOcrFieldValue,
  resolvePurchaseOcrAllowedTableHeader,
  splitPurchaseOcrCompoundHeader,
} from './slipColumns'
import {
  PURCHASE_OCR_COLUMN_MAPPINGS,
  PURCHASE_OCR_DESCRIPTOR_FIELD_NAMES,
  PURCHASE_OCR_FIELD_LABEL_CORRECTIONS,
  PURCHASE_OCR_HANGTAG_DESCRIPTOR_LABELS,
  PURCHASE_OCR_STYLE_FIELD_NAMES,
  PURCHASE_OCR_STYLE_INFERENCE_EXCLUDED_CANONICALS,
  PURCHASE_OCR_TAG_LINE_FIELD_NAMES,
} from './slipHeaderNames'

const field = (name: string, value?: string) => ({ name, value })

// Catches entries lost or added by accident; whoever changes the vocabulary on purpose must change
// these numbers too. An entry swapped for another passes unnoticed.
it('holds the vocabulary complete', () => {
  expect(Object.keys(PURCHASE_OCR_COLUMN_MAPPINGS)).toHaveLength(60)
  expect(PURCHASE_OCR_FIELD_LABEL_CORRECTIONS).toHaveLength(47)
  expect(PURCHASE_OCR_DESCRIPTOR_FIELD_NAMES).toHaveLength(15)
  expect(PURCHASE_OCR_HANGTAG_DESCRIPTOR_LABELS).toHaveLength(15)
  expect(PURCHASE_OCR_TAG_LINE_FIELD_NAMES).toHaveLength(10)
  expect(PURCHASE_OCR_STYLE_INFERENCE_EXCLUDED_CANONICALS.size).toBe(23)
  expect(OCR_COLOR_TERMS).toHaveLength(243)
  expect(OCR_SIZE_TERMS).toHaveLength(202)
  expect(OCR_FIELD_LABELS.size).toBe(205)
})

describe('column headers', () => {
  // The third value is null for headers outside the vocabulary, which keep their own text as the
  // name. Plain objects inherit a member called constructor, so that row fails if the lookup goes
  // beyond own keys.
  it.each([
    [' 货号 ', '款号', '款号'],
    ['小it', '小计', '小计'],
    ['条码', '条码', null],
    ['客户电话', '客户电话', null],
    ['constructor', 'constructor', null],
    ['', '', null],
  ])('reads "%s" as %s', (header, name, column) => {
    expect(normalizePurchaseOcrTableHeader(header)).toBe(name)
    expect(resolvePurchaseOcrAllowedTableHeader(header)).toBe(column)
  })

  it('splits headers that were read as one', () => {
    expect(splitPurchaseOcrCompoundHeader('颜色尺码')).toEqual(['颜色', '尺码'])
    // Only blanks at the ends are trimmed before the lookup, so a header with a space inside is
    // not split.
    expect(splitPurchaseOcrCompoundHeader('颜色 尺码')).toBeNull()
  })

  // A size can be matched without being a certain one: 42 and Free Size are known, but do not have
  // the form of a letter size.
  it.each([
    [' xl ', 'XL', true],
    ['FREESIZE', 'Free Size', false],
    ['175/92a', '175/92A', false],
    ['42', '42', false],
    ['2xl', '2XL', true],
    ['均码', null, false],
  ])('reads "%s" as the size %s', (header, size, isLetterSize) => {
    expect(matchPurchaseOcrSizeMatrixHeader(header)).toBe(size)
    expect(isUnambiguousPurchaseOcrLetterSizeHeader(header)).toBe(isLetterSize)
  })
})

describe('identifying fields', () => {
  it('lets the first field of a kind decide, even an empty one', () => {
    const read = (...fields: ReturnType<typeof field>[]) =>
      readPurchaseOcrFieldValue(fields, PURCHASE_OCR_STYLE_FIELD_NAMES)
    expect(read(field(' 货号 ', ' K12 '))).toBe('K12')
    // The 款号 field has no value, yet it ends the search, so K12 in the next field is not reached.
    expect(read(field('款号'), field('货号', 'K12'))).toBe('')
  })

  // Colour and size columns stay out of the code. A slash becomes the separator only when a single
  // value is left; beside a second value it stays as written.
  it.each([
    [
      [field('款号', 'K12'), field('名称', '连衣裙'), field('颜色', '红'), field('XL', '3')],
      'K12__连衣裙',
    ],
    [[field('款号', 'K12/连衣裙')], 'K12__连衣裙'],
    [[field('款号', 'K12/连衣裙'), field('名称', '衬衫')], 'K12/连衣裙__衬衫'],
    [[], ''],
  ])('joins %j to a code', (fields, code) => {
    expect(joinExcludedIdentifierFieldsToCode(fields)).toBe(code)
  })

  it('shows and accepts a code with slashes', () => {
    expect(formatIdentifierCodeForDisplay('K12__连衣裙')).toBe('K12/连衣裙')
    expect(parseDisplayInputToCanonical(' K12/连衣裙 ')).toBe('K12__连衣裙')
    expect(parseDisplayInputToCanonical(null)).toBe('')
  })
})

// 名称 is also the end of 商品名称, so the longer label has to win. The wide space after the colon and
// the label that follows are not part of the value.
it('reads the value behind the longest label of a hang tag', () => {
  const { valuePattern } = buildHangtagFieldExtractionRegexes(['名称', '商品名称', '底材/等级'])
  expect(valuePattern.exec('商品名称：　连衣裙 款号')?.[1]).toBe('连衣裙')
})
