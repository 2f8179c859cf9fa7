import { expect, test } from 'vitest'
import { drawText, HEIGHT } from '../ink/testInk'
import type { ReadBox } from '../page/readings'
import { cornersOf } from '../table/slipGrid'
import { separateHeaders } from './headerInk'

test.each([
  ['found as one', '2627', 5],
  ['of which one was overlooked', '26', 2],
])('each header is a text of its own: two %s', async (_name, text, letters) => {
  const written = [...'26 27']
  const sheet = { toSheet: <Point>(own: Point) => own, toPhoto: <Point>(own: Point) => own }
  const head = { top: 15, bottom: 65 }
  const box = { ...head, left: 40, right: 40 + letters * HEIGHT }
  const found = { text, confidence: 1, bbox: cornersOf(box, sheet) }
  const grid = { sheet, head, columns: [{ header: text, left: 40, right: 190 }], rows: [] }
  const read: ReadBox = async ({ left, right }) => {
    const own = written.filter((_, at) => 50 + at * HEIGHT > left && 50 + at * HEIGHT < right)
    return { text: own.join('').trim(), confidence: 1, likelihoodOf: () => -20 }
  }
  const blocks = await separateHeaders(drawText('26 27', 1), [found], grid, read)
  expect(blocks.map((block) => block.text)).toEqual(['26', '27'])
})
