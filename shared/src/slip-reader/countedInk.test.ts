import { expect, test } from 'vitest'
import { findSlashes, readCounts } from './countedInk'
import type { ReadingWay } from './readings'
import type { Box } from './sheet'
import { HEIGHT, write } from './testInk'

/** Reads what is written in ink, each letter by itself; of a whole line it drops the ones. */
async function read(written: string, name: string) {
  const marks = write(written, 1)
  const places = [...written].map((letter, at) => ({ letter, x: 40 + at * HEIGHT }))
  const reader = {
    letterHeight: HEIGHT,
    findInk: () => ({ marks: [], rules: [] }),
    read: async ({ left, right }: Box, { expected }: ReadingWay = {}) => {
      const own = places.filter(({ x }) => x + HEIGHT * 0.3 > left && x + HEIGHT * 0.3 < right)
      const kept = own.filter(({ letter }) => letter !== '1' && (expected?.test(letter) ?? true))
      return {
        text: kept.map(({ letter }) => letter).join(''),
        confidence: 1,
        weakest: 1,
        places: kept.map(({ x }) => (x + HEIGHT * 0.4 - left) / (right - left)),
        likelihoodOf: () => 0,
      }
    },
  }
  const { cell } = await readCounts(undefined, marks, name, reader)
  return (cell.isDoubtful ? '~' : '') + cell.text
}

test.each([
  ['颜色', '米白2', '米白2'],
  ['颜色', '米1白2', '米1 白2'],
  ['颜色', '白1米白1', '白1 米白1'],
  ['颜色', '白2米', '白2 米?'],
  ['尺码', 'M1XL2', 'M1 XL2'],
  ['尺码', 'S4L1XXL6', 'S4 L1 XXL6'],
  ['尺码', 'L2M1', '~?'],
])('pieces stand behind their %s: %s', async (name, written, told) => {
  expect(await read(written, name)).toBe(told)
})

test('a slash before all pieces may have been read as a one', () => {
  const cellsOf = (...texts: readonly string[]) =>
    texts.map((text) => ({ cell: undefined, marks: [], isShare: false, text }))
  expect(findSlashes(cellsOf('13', '15'))).toHaveLength(2)
  expect(findSlashes(cellsOf('13', '5'))).toHaveLength(0)
})
