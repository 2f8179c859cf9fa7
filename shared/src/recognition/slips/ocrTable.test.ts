import { describe, expect, it } from 'vitest'
import {
  isCamelCaseCell,
  isSnakeCaseCell,
  normalizeOcrTableCell,
  normalizeOcrTableData,
  parseOcrTableResponse,
} from './ocrTable'

const metadata = { source: 'qwen', confidence: 0.9 }

describe('what a recogniser hands over', () => {
  it.each([
    [
      { start_row: 2, start_col: 1, text: 'A' },
      { startRow: 2, startCol: 1, endRow: 2, endCol: 1, text: 'A', confidence: 0 },
    ],
    [
      { startRow: 0, start_row: 3, startCol: null, start_col: 4, end_col: 5, confidence: 0.5 },
      { startRow: 0, startCol: 4, endRow: 0, endCol: 5, text: '', confidence: 0.5 },
    ],
  ])('has one form for its cells: %o', (raw, cell) => {
    expect(normalizeOcrTableCell(raw)).toStrictEqual(cell)
  })

  it('tells the two ways of writing a cell apart', () => {
    const cells = [{ startCol: undefined }, { start_row: 1 }, { text: 'A' }]
    expect(cells.map(isCamelCaseCell)).toEqual([true, false, false])
    expect(cells.map(isSnakeCaseCell)).toEqual([false, true, false])
  })

  it.each([
    ['with_line', { type: 'with_line' }],
    ['table_without_line', { type: 'without_line' }],
    ['grid', {}],
  ])('keeps of a table what the slip reader understands: %s', (type, kept) => {
    const engineNotes = { ...metadata, engine: 'v3' }
    expect(
      normalizeOcrTableData({ rows: 0, cols: 0, cells: [], type, metadata: engineNotes }),
    ).toStrictEqual({ rows: 0, cols: 0, cells: [], metadata, ...kept })
  })
})

describe('the answer of the recognition service', () => {
  const cell = { startRow: 0, startCol: 0, endRow: 0, endCol: 0, text: '款号', confidence: 1 }
  const data = { rows: 1, cols: 1, cells: [cell], metadata }

  it('gives its table', () => {
    expect(parseOcrTableResponse({ success: true, data })).toEqual(data)
  })

  it.each([
    ['a refusal', { success: false, message: '未识别到表格' }],
    ['half a row', { success: true, data: { ...data, rows: 1.5 } }],
    [
      'a cell left of the paper',
      { success: true, data: { ...data, cells: [{ ...cell, startCol: -1 }] } },
    ],
    [
      'a cell without text',
      { success: true, data: { ...data, cells: [{ ...cell, text: undefined }] } },
    ],
  ])('is refused when it is %s', (_, body) => {
    expect(() => parseOcrTableResponse(body)).toThrow()
  })
})
