/*
 * Lays out text blocks by hand and checks what parseTag reads from them, which code comes out of
 * it and how a printed size is shortened. Where blocks stand matters as much as their text, since
 * values are sought beside and below their labels.
 */
import { expect, test } from 'vitest'
import { parseTag, resolveHangtagCodeOutcome } from './parseTag'
import type { OcrTextBlock } from './tagRows'
import { normalizeHangtagSizeText } from './tagSpecs'

/** 80 pixels wide and 20 high. */
function block(text: string, x: number, y: number): OcrTextBlock {
  const [right, bottom] = [x + 80, y + 20]
  // Top left and top right come first, because the horizontal middle of a block is taken from the
  // first two corners.
  const corners = [
    { x, y },
    { x: right, y },
    { x: right, y: bottom },
    { x, y: bottom },
  ] as const
  return { text, bbox: corners }
}

/**
 * Blocks 20 high at steps of 40 are far enough apart for each text to become a row of its own.
 */
const column = (...texts: readonly string[]) => texts.map((text, row) => block(text, 0, row * 40))

test.each<[string, OcrTextBlock[], object]>([
  [
    'fields that run together',
    column('款号:K123颜色:红'),
    { primarySegment: 'K123', color: '红色' },
  ],
  ['a value beside its label', [block('货号', 0, 0), block('K-25', 90, 2)], { itemNo: 'K-25' }],
  [
    'a colon between them',
    [block('货号', 0, 0), block(':', 90, 0), block('K-25', 180, 0)],
    { itemNo: 'K-25' },
  ],
  ['a value below its label', [block('货号', 0, 0), block('K-25', 60, 40)], { itemNo: 'K-25' }],
  ['a value too far off', [block('货号', 0, 0), block('K-25', 150, 40)], { itemNo: undefined }],
  ['a size in words', column('SIZE XL', '175'), { rawSizeText: 'XL', sizeName: 'XL' }],
  ['a price that looks like a size', column('零售价 170'), { sizeName: '' }],
  ['height and chest', column('号型 170/92A'), { rawSizeText: '170/92A', sizeName: '170' }],
  ['an unknown colour', column('颜色：奇色'), { color: '奇色' }],
])('reads %s', (_name, blocks, expected) => {
  expect(parseTag(blocks, { colorNames: ['红色', '藏青色'] })).toMatchObject(expected)
})

// K1 counts despite its two characters because it has a label. Without labels AB is too short, the
// second X12 is dropped, and the mixed code goes before letters and digits.
test.each([
  [['款号 K1', '货号 H2'], { kind: 'single', code: 'K1' }],
  [
    ['AB', 'X12', 'HELLO', '8890', 'X12'],
    { kind: 'multiple', candidates: ['X12', 'HELLO', '8890'] },
  ],
  [['X12'], { kind: 'single', code: 'X12' }],
  [['谢谢'], { kind: 'none' }],
])('of %j the code is %j', (texts, outcome) => {
  expect(resolveHangtagCodeOutcome(parseTag(column(...texts)))).toEqual(outcome)
})

test.each([
  ['XL(175/96A)', 'XL'],
  ['170/92A', '170'],
  ['L 170/92A', 'L'],
  ['38/240', '38'],
  ['均码', '均码'],
])('%s is the size %s', (printed, size) => {
  expect(normalizeHangtagSizeText(printed)).toBe(size)
})
