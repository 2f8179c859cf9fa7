import type { OcrTableData } from '../recognition/slips/ocrTable'
import type { Picture } from './picture'
import { type ReaderModels, readLine, readText, type TextBlock } from './readText'
import { cornersOf, layOutSlip, type SlipCell, type SlipGrid, toOcrTable } from './slipTable'

/** A cell that is read alone has to be certain: paper has spots, too. */
const CERTAIN = 0.8

/** The goods on a photographed slip; undefined when there is no table on it. */
export async function readSlip(
  picture: Picture,
  models: ReaderModels,
  now: () => number,
): Promise<OcrTableData | undefined> {
  const began = now()
  const grid = layOutSlip(await readText(picture, models))
  if (!grid) return undefined
  const whole = { ...grid, rows: await readMissingCells(picture, models, grid) }
  return toOcrTable(whole, now() - began)
}

/** The finder overlooks some single digits. Where a column is filled elsewhere, its cell is read by itself. */
async function readMissingCells(
  picture: Picture,
  models: ReaderModels,
  { rows, columns, angle }: SlipGrid,
): Promise<SlipGrid['rows']> {
  const isFilled = columns.map(
    (_, column) => rows.filter((row) => row[column]).length > rows.length / 2,
  )
  const complete: (readonly (SlipCell | undefined)[])[] = []
  for (const row of rows) {
    const read = row.filter((cell) => cell !== undefined)
    const isLineOfGoods = read.length > columns.length / 2
    const top = Math.min(...read.map((cell) => cell.top))
    const bottom = Math.max(...read.map((cell) => cell.bottom))
    const cells: (SlipCell | undefined)[] = []
    for (const [index, cell] of row.entries()) {
      const column = columns[index]
      if (cell || !column || !isLineOfGoods || !isFilled[index]) {
        cells.push(cell)
        continue
      }
      const box = { left: column.left, right: column.right, top, bottom }
      const { text, confidence } = await readLine(picture, cornersOf(box, angle), models)
      cells.push(text && confidence >= CERTAIN ? { ...box, text, confidence } : undefined)
    }
    complete.push(cells)
  }
  return complete
}

/** The same of text that was read already, for recognisers that read whole pages only. */
export function readSlipOfText(blocks: readonly TextBlock[]): OcrTableData | undefined {
  const grid = layOutSlip(blocks)
  return grid && toOcrTable(grid, 0)
}
