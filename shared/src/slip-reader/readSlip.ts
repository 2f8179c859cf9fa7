import type { OcrTableData } from '../recognition/slips/ocrTable'
import { isPurchaseOcrSizeMatrixHeader } from '../recognition/slips/slipColumns'
import type { Picture } from './picture'
import { type ReaderModels, readLine, readPage, type TextBlock } from './readText'
import type { Box } from './sheet'
import { cornersOf, layOutSlip, type SlipCell, type SlipColumn, type SlipGrid } from './slipGrid'
import { isSumOfSizes, toOcrTable } from './slipTable'
import { spellHeaders } from './spelling'
import { isOfCounts, keepStrokes } from './strokes'
import { layUpright } from './upright'

/** A cell that is read alone has to be certain: paper has spots, too. */
const CERTAIN = 0.8

type ReadBox = (box: Box) => Promise<{ readonly text: string; readonly confidence: number }>

/** The goods on a photographed slip; undefined when there is no table on it. */
export async function readSlip(
  photo: Picture,
  models: ReaderModels,
  now: () => number,
): Promise<OcrTableData | undefined> {
  const began = now()
  const { picture, blocks } = await readPage(photo, models)
  const found = layOutSlip(blocks)
  if (!found) return undefined
  const read: ReadBox = (box) => readLine(picture, cornersOf(box, found.sheet), models)
  const grid = { ...found, columns: await readMissingHeaders(found, read) }
  return toOcrTable({ ...grid, rows: await readMissingCells(grid, read) }, now() - began)
}

/** The same of text that was read already, for recognisers that read whole pages only. */
export function readSlipOfText(blocks: readonly TextBlock[]): OcrTableData | undefined {
  const grid = layOutSlip(layUpright(blocks))
  return grid && toOcrTable(grid, 0)
}

async function readMissingHeaders(
  { columns, head }: SlipGrid,
  read: ReadBox,
): Promise<readonly SlipColumn[]> {
  const whole: SlipColumn[] = []
  for (const column of columns) {
    const header = column.header || (await read({ ...column, ...head })).text
    whole.push({ ...column, header })
  }
  return whole
}

/**
 * The finder overlooks some single digits. A cell is read by itself where its column is filled elsewhere, and among
 * sizes, where many stay empty, when they don't add up to what the line says.
 */
async function readMissingCells(grid: SlipGrid, read: ReadBox): Promise<SlipGrid['rows']> {
  const { rows, columns } = grid
  const isSize = columns.map(({ header }) => isPurchaseOcrSizeMatrixHeader(header))
  const areCounts = spellHeaders(columns.map(({ header }) => header)).map(isOfCounts)
  const countOthers = (cells: readonly unknown[]) =>
    cells.filter((cell, column) => cell && !isSize[column]).length
  const isFilled = columns.map(
    (_, column) => rows.filter((row) => row[column]).length > rows.length / 2,
  )
  const complete: (readonly (SlipCell | undefined)[])[] = []
  for (const row of rows) {
    const known = row.filter((cell) => cell !== undefined)
    const isLineOfGoods = countOthers(row) > countOthers(columns) / 2
    const top = Math.min(...known.map((cell) => cell.top))
    const bottom = Math.max(...known.map((cell) => cell.bottom))
    const lacksPieces = !isSumOfSizes(columns, row)
    const cells: (SlipCell | undefined)[] = []
    for (const [index, { left, right }] of columns.entries()) {
      const isWanted = isFilled[index] || (lacksPieces && isSize[index])
      if (row[index] || !isLineOfGoods || !isWanted) {
        cells.push(row[index])
        continue
      }
      const box = { left, right, top, bottom }
      const { text, confidence } = await read(box)
      const stroke = areCounts[index] ? keepStrokes(text) : undefined
      const kept = confidence >= CERTAIN ? text : stroke
      cells.push(kept ? { ...box, text: kept, confidence } : undefined)
    }
    complete.push(cells)
  }
  return complete
}
