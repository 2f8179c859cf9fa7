/*
 * Paints rectangles as pen strokes and follows them through the reading of ink: finding marks
 * beside ruled lines, grouping them by cell, telling pairs of strokes apart and parting stacked
 * lines. The price table needs no pixels and gives boxes straight to putDecimalPoint. Strokes are
 * measured against a letter height of 20, so findInk's shares become pixels: marks under 6 long
 * are dropped, and gaps under 9 join within a cell.
 */
import { expect, it, test } from 'vitest'
import type { Corners } from '../page/picture'
import { type Box, boundingBox } from '../page/sheet'
import { separateLines } from '../page/stackedLines'
import { findInk, groupMarks } from './ink'
import { putDecimalPoint } from './raisedDigits'
import { readPair, readShape } from './strokes'

const LETTER = 20
const SHEET = { toSheet: <Point>(point: Point) => point, toPhoto: <Point>(point: Point) => point }

type Stroke = readonly [left: number, top: number, width: number, height: number]

/** Dark strokes on grey paper. */
function draw(strokes: readonly Stroke[]) {
  const [width, height] = [300, 100]
  const data = new Uint8Array(width * height * 4).fill(200)
  for (const [left, top, wide, high] of strokes) {
    for (let y = top; y < top + high; y++) {
      // Alpha keeps its 200, which doesn't matter: findInk takes the darkest of the three colours.
      // Ink at 40 is 160 below the paper, far beyond the least difference of 20.
      for (let x = left; x < left + wide; x++)
        data.fill(40, (y * width + x) * 4, (y * width + x) * 4 + 3)
    }
  }
  return { width, height, data }
}

// The lying rules at 10 and 80 are outside the area of 15 to 75, yet inside the strip that is cut,
// which reaches half a letter further, from 5 to 85.
it('finds strokes between ruled lines, and which of them stand in one cell', () => {
  const rules: readonly Stroke[] = [
    [0, 10, 300, 2],
    [0, 80, 300, 2],
    // The pen leaves gaps.
    [100, 0, 2, 40],
    [100, 42, 2, 58],
    [200, 0, 2, 100],
  ]
  // The bar is 3 high, just enough for a lying stroke where there are rules.
  const picture = draw([
    ...rules,
    [40, 35, 3, 20],
    [92, 35, 3, 20],
    [106, 35, 3, 20],
    [240, 45, 16, 3],
  ])
  const { marks } = findInk(picture, SHEET, { left: 0, right: 300, top: 15, bottom: 75 }, LETTER)
  expect(groupMarks(marks, LETTER).map((mark) => readShape([mark], LETTER))).toEqual([
    '1',
    '1',
    '1',
    '-',
  ])
})

// The second stroke covers the rule at 100. It starts 6 after the first one ends, less than 9, so
// it takes the cell of that stroke instead of one by its own middle; otherwise the 11 could fall
// into two cells.
it('keeps a stroke that lies on a ruled line, with the text that runs up to it', () => {
  const picture = draw([
    [0, 10, 300, 2],
    [0, 80, 300, 2],
    [100, 0, 2, 100],
    [88, 35, 4, 20],
    [98, 35, 5, 20],
  ])
  const { marks } = findInk(picture, SHEET, { left: 0, right: 300, top: 15, bottom: 75 }, LETTER)
  expect(readShape(marks, LETTER)).toBe('11')
  expect(groupMarks(marks, LETTER)).toHaveLength(1)
})

it('leaves out what a faint ruled line has left between the texts', () => {
  // The one upright stroke makes the pen 5 broad, so a lying stroke has to be 2.5 thick. The bar
  // of 5 stays and those of 2 go, although they are longer.
  const picture = draw([
    [40, 35, 5, 20],
    [90, 45, 16, 5],
    [20, 60, 18, 2],
    [60, 60, 25, 2],
    [120, 61, 30, 2],
  ])
  const { marks } = findInk(picture, SHEET, { left: 0, right: 300, top: 15, bottom: 75 }, LETTER)
  expect(marks.map(({ left }) => left)).toEqual([40, 90])
})

// Ditto marks and the small price have the same ink, so the text already read has to decide.
// Undefined means that readPair offers no other reading.
test.each<[name: string, text: string, strokes: readonly Stroke[], read: string | undefined]>([
  [
    'ditto marks that were overlooked',
    '',
    [
      [40, 35, 6, 13],
      [50, 35, 6, 13],
    ],
    '〃',
  ],
  [
    'a small price',
    '78',
    [
      [40, 35, 6, 13],
      [50, 35, 6, 13],
    ],
    undefined,
  ],
  [
    'eleven beside a spot',
    '11.',
    [
      [40, 30, 6, 20],
      [50, 30, 6, 20],
      [60, 45, 6, 6],
    ],
    '11',
  ],
  ['a single one', '1', [[40, 30, 4, 20]], undefined],
])('reads two strokes: %s', (_name, text, strokes, read) => {
  // The spot beside the eleven is 6 by 6, just large enough to pass findInk, so readPair gets
  // three marks there.
  const area = { left: 0, right: 300, top: 15, bottom: 75 }
  expect(readPair(text, findInk(draw(strokes), SHEET, area, LETTER).marks, LETTER)).toBe(read)
})

it('separates lines of large digits that were found as one text', () => {
  const picture = draw([
    [20, 10, 4, 20],
    [28, 10, 4, 20],
    [20, 45, 4, 20],
    [28, 45, 4, 20],
    [80, 10, 4, 20],
  ])
  const areaOf = (left: number, top: number, right: number, bottom: number): Corners => [
    { x: left, y: top },
    { x: right, y: top },
    { x: right, y: bottom },
    { x: left, y: bottom },
  ]
  // The column is 70 high and holds two lines, the word 32 and one. The word is given twice and
  // has to come back twice, unparted.
  const [column, word] = [areaOf(10, 2, 42, 72), areaOf(70, 4, 94, 36)]
  const lines = separateLines(picture, [column, word, word])
  // The column's lines come first, the upper before the lower: strokes from 10 to 30 have their
  // middle at 20, those from 45 to 65 at 55.
  expect(lines.map(boundingBox).map(({ top, bottom }) => Math.round((top + bottom) / 2))).toEqual([
    20, 55, 20, 20,
  ])
})

// Shape alone doesn't settle a price: the same raised box of 8 by 12 gives 39.5 for a 5, but ? for
// a single nought. The 5 in two strokes has three boxes for two digits; its strokes share columns
// 17 to 23.
test.each<[name: string, price: string, digits: readonly Stroke[], read: string]>([
  [
    'of one size',
    '395',
    [
      [0, 0, 12, 20],
      [15, 0, 12, 20],
      [30, 0, 12, 20],
    ],
    '395',
  ],
  [
    'with a raised one',
    '395',
    [
      [0, 0, 12, 20],
      [15, 0, 12, 20],
      [30, -2, 8, 12],
    ],
    '39.5',
  ],
  [
    'with two raised ones',
    '1280',
    [
      [0, 0, 4, 20],
      [8, 0, 12, 20],
      [24, -2, 8, 11],
      [34, -2, 8, 11],
    ],
    '12.80',
  ],
  [
    'with a raised 5 in two strokes',
    '95',
    [
      [0, 0, 12, 20],
      [15, 0, 8, 10],
      [17, -3, 8, 4],
    ],
    '9.5',
  ],
  [
    'of which the last may be raised, large as it is',
    '395',
    [
      [0, 0, 12, 20],
      [15, 0, 12, 20],
      [30, -8, 12, 18],
    ],
    '?',
  ],
  [
    'of which the last is small and hardly raised',
    '635',
    [
      [0, 0, 12, 20],
      [15, 0, 12, 20],
      [30, 2, 9, 14],
    ],
    '?',
  ],
  [
    'with a raised nought alone',
    '150',
    [
      [0, 0, 4, 20],
      [8, 0, 12, 20],
      [24, -2, 8, 12],
    ],
    '?',
  ],
  [
    'after a one that reaches lower',
    '150',
    [
      [0, 0, 4, 28],
      [8, 0, 12, 20],
      [24, -1, 12, 18],
    ],
    '150',
  ],
  [
    'of which one is set lower',
    '48',
    [
      [0, 0, 12, 20],
      [15, 4, 12, 20],
    ],
    '48',
  ],
])('reads a price in digits %s', (_name, price, digits, read) => {
  const marks = digits.map(
    ([left, top, width, height]): Box => ({
      left,
      top,
      right: left + width,
      bottom: top + height,
    }),
  )
  const reader = { letterHeight: LETTER, findInk: () => ({ marks: [], rules: [], lying: [] }) }
  expect(putDecimalPoint(price, marks, reader)).toBe(read)
})
