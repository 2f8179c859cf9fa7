/*
 * Turns rows of strings into leaning text boxes and runs them through the layout: one test checks
 * the raw cells of the grid, the other the finished table.
 */
import { expect, it } from 'vitest'
import type { Corners } from './picture'
import type { TextBlock } from './readText'
import { layOutSlip, toOcrTable } from './slipTable'

/** As finders mark short texts: upright boxes on paper that leans. */
function photograph(rows: readonly (readonly string[])[], degrees: number): readonly TextBlock[] {
  const lean = (degrees * Math.PI) / 180
  return rows.flatMap((row, line) =>
    row.flatMap((text, column) => {
      const [across, down] = [50 + column * 160, 100 + line * 55]
      // Only the corner is turned about the origin; the box stays upright. At 3 degrees the fifth
      // column sinks by 640 * sin 3° = 33 of the 55 between lines, closer to the next line's start
      // than to its own.
      const x = across * Math.cos(lean) - down * Math.sin(lean)
      const y = across * Math.sin(lean) + down * Math.cos(lean)
      const right = x + text.length * 20
      const bbox: Corners = [
        { x, y },
        { x: right, y },
        { x: right, y: y + 34 },
        { x, y: y + 34 },
      ]
      // An empty string leaves no block at all, so the layout must find the gap by position.
      return text === '' ? [] : [{ text, bbox, confidence: 1 }]
    }),
  )
}

it('finds the lines of a long slip that leans either way', () => {
  // Length matters: at 3 degrees the last line stands about 115 further sideways than the headers,
  // of 160 between columns.
  const goods = Array.from({ length: 40 }, (_, line) => [`K${100 + line}`, 's', '3', '20', '60'])
  const slip = [['华美服饰'], ['款号', '尺码', '数量', '单价', '金额'], ...goods]
  for (const degrees of [-3, 0, 3]) {
    const grid = layOutSlip(photograph(slip, degrees))
    expect(grid?.rows.map((row) => row.map((cell) => cell?.text))).toEqual(goods)
  }
})

it('repeats a code that was written once, and only for goods', () => {
  const slip = [
    ['款号', '尺码', '单位', '数量', '单价'],
    ['K1', 's', '件', '2０', '8'],
    ['〃', 'M', '件', '3', '8'],
    ['', 'L', '件', '4', '8'],
    ['', '谢谢'],
  ]
  const grid = layOutSlip(photograph(slip, 1))
  const texts = grid && toOcrTable(grid, 0).cells.map(({ text }) => text)
  // 单位 is dropped and the wide nought becomes plain. The doubled spaces around 谢谢 are empty cells:
  // its code stays blank.
  expect(texts?.join(' ')).toBe('款号 尺码 数量 单价 K1 S 20 8 K1 M 3 8 K1 L 4 8  谢谢  ')
})
