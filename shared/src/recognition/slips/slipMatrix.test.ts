/*
 * Writes slips as lines of text, turns them into tables of cells and reads the results back as
 * text, so that each case shows input and outcome side by side. The first group covers the change
 * from a column per size to a line per size: which rows count as goods, what they inherit from
 * above and which slips stay untouched. The second covers finding the header row and the
 * preparation that goes with it. The cases share only the helpers, and each builds its own table.
 */
import { describe, expect, it } from 'vitest'
import type { OcrTableData } from './ocrTable'
import { preparePurchaseOcrMatrixTable, unpivotPurchaseOcrSizeMatrixTable } from './slipMatrix'
import { detectPurchaseOcrHeaderRowIndex } from './tableMatrix'

/** Cells stand between bars; a line without any text has no cells. */
function slip(...lines: string[]): OcrTableData {
  // An empty line yields no cells but still counts as a row, which lets a case leave a gap above
  // the header.
  const rows = lines.map((line) => (line === '' ? [] : line.split('|')))
  const cells = rows.flatMap((texts, row) =>
    texts.map((text, col) => ({
      startRow: row,
      startCol: col,
      endRow: row,
      endCol: col,
      text: ` ${text.trim()} `,
      confidence: 0.5,
    })),
  )
  const cols = Math.max(...rows.map((row) => row.length))
  return { rows: rows.length, cols, cells, metadata: { source: 'qwen', confidence: 0.9 } }
}

function readLines(table: OcrTableData): string[] {
  const lines = Array.from({ length: table.rows }, (): string[] => [])
  for (const { startRow, startCol, text } of table.cells) {
    const line = lines[startRow]
    if (line) line[startCol] = text.trim()
  }
  // Positions without a cell are holes in the array, and join writes them as empty text, so the
  // bars still show the column.
  return lines.map((line) => line.join('|'))
}

/** What the slip's lines say of style, name, colour, size and quantity. */
function readGoods(...lines: string[]): string[] {
  const table = slip(...lines)
  const long = unpivotPurchaseOcrSizeMatrixTable(table)
  // The very same object coming back means that the slip was not taken for a size matrix, which is
  // reported here as no goods.
  if (long === table) return []
  return readLines(long)
    .slice(1)
    .map((line) => line.split('|').slice(0, 5).filter(Boolean).join(' '))
}

describe('a slip with a column for each size', () => {
  it('becomes a line for each size with its own quantity and amount', () => {
    // The second row takes K12 and 连衣裙 from the first, and 12⁵ is read as 12.5, so 4 pieces come
    // to 50. The 150 of the first row covers both sizes and is replaced by 2 × 50 and 1 × 50.
    const table = slip(
      '款号|名称|颜色|S|M|L|数量|单价|金额',
      'K12|连衣裙|红|2||1|3|50|150',
      '||黑||4||4|12⁵|50',
    )
    expect(readLines(unpivotPurchaseOcrSizeMatrixTable(table))).toEqual([
      '款号|名称|颜色|尺码|数量|单价|小计|金额',
      'K12|连衣裙|红|S|2|50|100|100',
      'K12|连衣裙|红|L|1|50|50|50',
      'K12|连衣裙|黑|M|4|12.5|50|50',
    ])
  })

  it('carries the other columns along, the brand last, and leaves remarks out', () => {
    const table = slip('品牌|款号|XL|条码|备注|单价', 'Nuo|[3]K12/连衣裙|2|690|加急|', '|K13|1|||')
    expect(readLines(unpivotPurchaseOcrSizeMatrixTable(table))).toEqual([
      '款号|名称|颜色|尺码|数量|单价|小计|金额|条码|品牌',
      'K12|连衣裙|不分色|XL|2||||690|Nuo',
      'K13||不分色|XL|1|||||',
    ])
  })

  it('keeps goods above the first style code, whose own was not read', () => {
    const rows = ['|红|1||1', 'K12|红|2||2']
    expect(readGoods('款号|颜色|S|M|数量', ...rows)).toEqual(['红 S 1', 'K12 红 S 2'])
  })

  it.each([
    ['a total', 'K12|红|2||2', '合计||2||2'],
    ['a note', 'K12|红|2||2', 'K13 注：次品||1||1'],
    ['a total without a word', 'K12|红|2||2', '||||2'],
  ])('makes no goods of a row with %s', (_, ...rows) => {
    expect(readGoods('款号|颜色|S|M|数量', ...rows)).toEqual(['K12 红 S 2'])
  })

  it.each([
    ['a style bought without sizes', 'K12|||-|300', '||||300', ['K12 不分色 不分码 300']],
    ['colours without sizes', 'K12|红|||5', '|黑|||3', ['K12 红 不分码 5', 'K12 黑 不分码 3']],
    ['but not the sum of the rows below', 'K12||||3', '|黑|1|2|3', ['K12 黑 S 1', 'K12 黑 M 2']],
  ])('keeps the pieces of rows whose sizes are empty: %s', (_, first, second, goods) => {
    // In the last case the 3 beside K12 equals the 1 and 2 of the row below, so counting it as
    // well would double the pieces.
    expect(readGoods('款号|颜色|S|M|数量', first, second)).toEqual(goods)
  })

  it.each([
    ['160|165|170', 'K12|1|2|3', ['160 1', '165 2', '170 3']],
    ['均码|S|M码|7xl', 'K12|1|2|3|4', ['不分码 1', 'S 2', 'M 3', '7XL 4']],
    ['XL|2XI|3XL|条码', 'K12|1|2|3|690', ['XL 1', '2XI 2', '3XL 3']],
  ])('loses no pieces below a size that is rare or misread: %s', (headers, row, sizes) => {
    expect(readGoods(`款号|${headers}`, row)).toEqual(sizes.map((size) => `K12 不分色 ${size}`))
  })

  it('takes a 合计 of pieces for what was bought, and one of money for money', () => {
    expect(readGoods('款号|S|M|合计|单价', 'K12|||5|20')).toEqual(['K12 不分色 不分码 5'])
    // Behind the price, 合计 is money: the 100 of K13 is no quantity, and with empty sizes the row
    // gives no line. Only K12 remains.
    expect(readGoods('款号|S|M|单价|合计', 'K12|1||20|20', 'K13|||20|100')).toHaveLength(1)
  })

  it.each([
    ['货号|货名|S|M', 'K12|连衣裙|1|', 'K12 连衣裙 不分色 S 1'],
    ['商品|款号|S|M', '连衣裙|K12|1|', 'K12 连衣裙 不分色 S 1'],
    ['商品|S|M', '/连衣裙|1|', '连衣裙 不分色 S 1'],
  ])('never loses what identifies the goods: %s', (headers, row, goods) => {
    expect(readGoods(headers, row)).toEqual([goods])
  })

  it('keeps goods apart that share a style code written once', () => {
    expect(readGoods('款号|名称|S|M', 'K12|上衣|1|', '|裤子|2|')).toEqual([
      'K12 上衣 不分色 S 1',
      'K12 裤子 不分色 S 2',
    ])
  })

  it.each([
    ['款号|36|单价', 'K12|5|50'],
    ['款号|尺码|S|M', 'K12|XL|1|2'],
    ['款号|数量|单价', 'K12|5|50'],
    ['款号|S|M', 'K12||'],
    ['款号|S|M'],
  ])('is told from other slips, which stay as they are: %s', (...lines) => {
    const table = slip(...lines)
    // Identity is checked, not equal content, because readGoods relies on it to recognise a slip
    // left alone.
    expect(unpivotPurchaseOcrSizeMatrixTable(table)).toBe(table)
  })

  it('may have a size column whose rows all say that sizes are not split', () => {
    // Compare XL in the same column above, which keeps the slip as it is: only a real size there
    // rules out the size columns.
    expect(readGoods('款号|尺码|S|M', 'K12|不分码|1|2')).toHaveLength(2)
  })
})

describe('the header of a slip', () => {
  it.each([
    [
      'the first of equals',
      ['发货单', '款号|数量|单价', 'K12|1|50', '款号|数量|单价'],
      { rowIndex: 1, keywordCount: 3 },
    ],
    [
      'never below the fifth row',
      ['a', 'b', 'c', 'd', 'e', '款号|数量'],
      { rowIndex: 0, keywordCount: 0 },
    ],
  ])('is the row with most column names: %s', (_, lines, detection) => {
    // Three of the keywords stand in both header rows, and the upper one wins. In the other case
    // the header has index 5, while the scan ends at index 4 and falls back to row 0 with no
    // keywords.
    expect(detectPurchaseOcrHeaderRowIndex(slip(...lines))).toEqual(detection)
  })

  it('is found where it stands after empty rows above it have gone', () => {
    const { table, headerDetection } = preparePurchaseOcrMatrixTable(
      slip('青禾服饰', '', '款号|S|M|单价', 'K12|1||50'),
    )
    // The header stood at index 2; the empty row above it is gone, so an index taken beforehand
    // would point at the goods.
    expect(headerDetection.rowIndex).toBe(1)
    expect(readLines(table)).toEqual([
      '青禾服饰',
      '款号|名称|颜色|尺码|数量|单价|小计|金额',
      'K12||不分色|S|1|50|50|50',
    ])
  })

  it('can be separated where two columns were read as one', () => {
    // The blank header beside 数量单价 lets that column take the price: 50 is already there, while "2
    // 30" has to be divided. 款号颜色 has a named neighbour, so a column is put in and the rest move
    // right.
    const table = slip('款号颜色|数量单价||小计', 'K12 浅 蓝|5|50|250', 'K13 红|2 30||60')
    const prepared = preparePurchaseOcrMatrixTable(table, { expandCompoundHeaders: true })
    expect(readLines(prepared.table)).toEqual([
      '款号|颜色|数量|单价|小计',
      'K12|浅 蓝|5|50|250',
      'K13|红|2|30|60',
    ])
  })
})
