/*
 * Draws or lists plain rectangles in place of handwriting and checks what is made of them. One
 * test paints strokes and ruled lines into pixels and follows them through findInk, groupMarks and
 * readShape; the price table skips the pixels and hands finished boxes to putDecimalPoint. Both
 * take 20 as the height of a letter.
 */
import { expect, it, test } from 'vitest'
import { findInk, groupMarks, type Mark } from './ink'
import { putDecimalPoint } from './raisedDigits'
import { readShape } from './strokes'

const LETTER = 20
/**
 * Paper and photo share one set of coordinates, so the numbers of a stroke are its pixels as well
 * as its place on the sheet.
 */
const SHEET = { toSheet: <Point>(point: Point) => point, toPhoto: <Point>(point: Point) => point }

type Stroke = readonly [left: number, top: number, width: number, height: number]

/** Dark strokes on grey paper. */
function draw(strokes: readonly Stroke[]) {
  const [width, height] = [300, 100]
  const data = new Uint8Array(width * height * 4).fill(200)
  for (const [left, top, wide, high] of strokes) {
    for (let y = top; y < top + high; y++) {
      for (let x = left; x < left + wide; x++)
        data.fill(40, (y * width + x) * 4, (y * width + x) * 4 + 3)
    }
  }
  return { width, height, data }
}

it('finds strokes between ruled lines, and which of them stand in one cell', () => {
  const rules: readonly Stroke[] = [
    [0, 10, 300, 2],
    [0, 80, 300, 2],
    [100, 0, 2, 100],
    [200, 0, 2, 100],
  ]
  // The strokes at 92 and 106 are only 11 pixels apart, but the rule at 100 runs between them, so
  // they have to stay two texts.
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

// Tops count downwards, so a negative one lies above the line. The raised 5 of 39.5 ends at 10
// where its neighbours end at 20; a ? is expected where size and height leave the price open.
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
    ([left, top, width, height]): Mark => ({
      left,
      top,
      right: left + width,
      bottom: top + height,
      cell: 0,
    }),
  )
  // Finds no further ink wherever it is asked, so the result rests on the boxes of the row alone.
  const reader = { letterHeight: LETTER, findInk: () => ({ marks: [], rules: [] }) }
  expect(putDecimalPoint(price, marks, reader)).toBe(read)
})
