/*
 * Checks how loose pieces of recognised text become a grid and then a table of goods. Slips are
 * written as rows of strings, which photograph turns into text blocks with boxes, leaning or in
 * perspective. Some tests stop at layOutSlip and compare its rows and headers, others pass its
 * grid on to toOcrTable, and those that need what stands above the table, or a turned slip, go
 * through readSlipOfText. Cells are compared as flat text in reading order, headers first.
 */
import { expect, it, test } from 'vitest'
import type { Corners, Point } from '../page/picture'
import type { TextBlock } from '../page/readings'
import { readSlipOfText } from '../readSlip'
import { nameHolders } from './colourColumns'
import { layOutSlip } from './slipGrid'
import { toOcrTable } from './slipTable'

/** As finders mark short texts: upright boxes on paper that leans, or that goes away from the camera. */
function photograph(
  rows: readonly (readonly string[])[],
  degrees: number,
  depth = 0,
): readonly TextBlock[] {
  const lean = (degrees * Math.PI) / 180
  return rows.flatMap((row, line) =>
    row.flatMap((text, column) => {
      const [across, down] = [50 + column * 160, 100 + line * 55]
      // The divisor grows towards the lower right: with a depth of 0.0001, a cell at 690 across
      // and 1200 down is divided by 1.189, while a negative depth enlarges it. A depth of 0 leaves
      // everything as it is.
      const away = 1 + (across + down) * depth
      const x = (across * Math.cos(lean) - down * Math.sin(lean)) / away
      const y = (across * Math.sin(lean) + down * Math.cos(lean)) / away
      const right = x + (text.length * 20) / away
      const bottom = y + 34 / away
      // Only the upper left corner follows the lean; the box itself stays upright, so the angle
      // can be told only from how boxes stand to each other.
      const bbox: Corners = [
        { x, y },
        { x: right, y },
        { x: right, y: bottom },
        { x, y: bottom },
      ]
      return text === '' ? [] : [{ text, bbox, confidence: 1 }]
    }),
  )
}

it('finds the lines of a long slip that leans either way', () => {
  const goods = Array.from({ length: 40 }, (_, line) => [`K${100 + line}`, 's', '3', '20', '60'])
  const slip = [['华美服饰'], ['款号', '尺码', '数量', '单价', '金额'], ...goods]
  for (const degrees of [-3, 0, 3]) {
    const grid = layOutSlip(photograph(slip, degrees))
    expect(grid?.rows.map((row) => row.map((cell) => cell?.text))).toEqual(goods)
  }
})

it('finds the lines of codes above their colours, though their columns stand far apart', () => {
  // The price stands nine columns, or 1440, to the right of its code. At 2.5 degrees that puts it
  // about 63 lower, more than the 55 between two lines, so matching texts by height alone would
  // give a price to the wrong line.
  const [gap, far] = [Array.from({ length: 2 }, () => ''), Array.from({ length: 5 }, () => '')]
  const goods = [1, 3, 1, 2, 1, 1, 2].flatMap((colours, at) => [
    [`K10${at}`, '', '38'],
    ...['红', '黑', '米白'].slice(0, colours).map((colour) => [colour, '2', '']),
  ])
  const slip = [['款号/颜色', '数量', '单价'], ...goods].map(
    ([code = '', pieces = '', price = '']) => [code, ...gap, pieces, ...far, price],
  )
  for (const degrees of [-3, -2, 1, 2.5]) {
    const grid = layOutSlip(photograph(slip, degrees))
    expect(grid?.rows.map((row) => row.map((cell) => cell?.text ?? ''))).toEqual(goods)
  }
})

it('finds the columns of a slip that was photographed from the side', () => {
  const goods = Array.from({ length: 20 }, (_, line) => [`K${100 + line}`, 'XL', '3', '20', '60'])
  const slip = [['款号', '尺码', '数量', '单价', '金额'], ...goods]
  for (const depth of [-0.00007, 0.0001]) {
    const grid = layOutSlip(photograph(slip, 2, depth))
    expect(grid?.rows.map((row) => row.map((cell) => cell?.text))).toEqual(goods)
  }
})

it('keeps a place for a size whose header was overlooked', () => {
  const slip = [
    ['款号', '', 'M', '数量', '单价'],
    ['K1', '2', '1', '3', '8'],
  ]
  const grid = layOutSlip(photograph(slip, 0))
  expect(grid?.columns.map(({ header }) => header)).toEqual(['款号', '', 'M', '数量', '单价'])
  expect(grid?.rows[0]?.map((cell) => cell?.text)).toEqual(slip[1])
})

it('reads letters that look alike as they are meant', () => {
  const slip = [
    ['款号', '尺码', '件数', '价格'],
    ['wl56l', '5', 'l0', '8'],
    ['K2', 'Xr', '2O', '9'],
    ['T3', 'M', '1', '9'],
  ]
  const grid = layOutSlip(photograph(slip, 0))
  const texts = grid && toOcrTable(grid, 0).cells.map(({ text }) => text)
  expect(texts?.join(' ')).toBe('款号 尺码 数量 单价 W1561 S 10 8 K2 XL 20 9 T3 M 1 9')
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
  // The thanks get no code from above, which is why an empty cell stands before them and two after
  // them.
  expect(texts?.join(' ')).toBe('款号 尺码 数量 单价 K1 S 20 8 K1 M 3 8 K1 L 4 8  谢谢  ')
})

it('finds a table whose colours stand beside the price in one text, and buys nothing for a dash', () => {
  const joined = photograph(
    [
      ['款号', '黑红价格'],
      ['K1', '3'],
    ],
    0,
  )
  expect(layOutSlip(joined)?.columns.map(({ header }) => header)).toEqual(['款号', '黑红价格'])
  const slip = [
    ['款号', '黑', '红', '价格'],
    ['K1', '3', '-', '8'],
  ]
  const texts = readSlipOfText(photograph(slip, 0))?.cells.map(({ text }) => text)
  // The two colour columns become one line for each colour bought. The dash under 红 leaves no line
  // at all, not one with 0 pieces.
  expect(texts?.join(' ')).toBe('款号 单价 颜色 数量 K1 8 黑 3')
})

it('finds a table by whatever its headers call codes and prices, or by its colours', () => {
  for (const header of [
    ['编号', '红', '价格'],
    ['品名', '红', '白', '单价'],
  ]) {
    const slip = [['日期2025.4.3'], header, ['4949B', '1', '2', '18']]
    const found = layOutSlip(photograph(slip, 0))?.columns.map((column) => column.header)
    expect(found).toEqual(header)
  }
})

test.each([
  ['how many pages there are', ['华美服饰', '', '共2页'], 'K1 3 8 共2页'],
  ['that its goods went back', ['华美服饰退货单'], '退货单 K1 3 8'],
])('keeps what stands above the table: %s', (_name, above, read) => {
  const slip = [above, ['款号', '数量', '单价'], ['K1', '3', '8']]
  const texts = readSlipOfText(photograph(slip, 1))?.cells.map(({ text }) => text)
  // The count of pages comes after the goods and the word for returns before them. Empty cells are
  // dropped first, so only this order is compared.
  expect(texts?.filter(Boolean).join(' ')).toBe(`款号 数量 单价 ${read}`)
})

it('is less sure of a slip whose amounts don’t agree, however they are written', () => {
  const confidenceOf = (...line: readonly string[]) => {
    const grid = layOutSlip(photograph([['款号', '数量', '单价', '金额'], line], 0))
    return grid && toOcrTable(grid, 0).metadata.confidence
  }
  // 12⁵ is meant as 12.5, and 10 × 12.5 = 125 agrees. Below, 10 × 12 = 120 does not, and as that
  // is the only sum on the slip, confidence falls from 1 to 0.
  expect(confidenceOf('K1', '2x5=10', '12⁵', '125')).toBe(1)
  expect(confidenceOf('K1', '10', '12', '125')).toBe(0)
})

test.each<[string, (point: Point) => Point]>([
  ['lies on its left side', ({ x, y }) => ({ x: y, y: -x })],
  ['is upside down', ({ x, y }) => ({ x: -x, y: -y })],
  ['lies on its right side', ({ x, y }) => ({ x: -y, y: x })],
])('reads text that a phone has recognised on a slip that %s', (_name, turn) => {
  const slip = photograph(
    [
      ['款号', '数量', '单价'],
      ['K100', '3', '20'],
      ['K200', '4', '30'],
    ],
    1,
  )
  // Corners are turned one by one and keep their order, so the edge from the first to the second
  // still runs along the text and shows which way it reads.
  const turned = slip.map(({ bbox: [a, b, c, d], ...block }) => ({
    ...block,
    bbox: [turn(a), turn(b), turn(c), turn(d)] as const,
  }))
  const texts = readSlipOfText(turned)?.cells.map(({ text }) => text)
  expect(texts?.join(' ')).toBe('款号 数量 单价 K100 3 20 K200 4 30')
})

it('takes a column of codes for one, whatever its header says of the colours below them', () => {
  const namesOf = (header: string) => nameHolders([{ header, left: 0, right: 0 }])
  expect(['款号颜色', '货号/颜色', '编号/颜色', '颜色'].flatMap(namesOf)).toEqual([
    '款号',
    '款号',
    '款号',
    '颜色',
  ])
})
