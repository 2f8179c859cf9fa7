import type { OcrTableData } from '../recognition/slips/ocrTable'
import { readCells } from './cells/cellInk'
import { separateHeaders } from './cells/headerInk'
import type { Picture } from './page/picture'
import type { ReadBox, TextBlock } from './page/readings'
import { type ReaderModels, readLine, readPage } from './page/readText'
import { layUpright } from './page/upright'
import { cornersOf, layOutSlip, type SlipColumn, type SlipGrid } from './table/slipGrid'
import { toOcrTable } from './table/slipTable'

/** The goods on a photographed slip; undefined when there is no table on it. */
export async function readSlip(
  photo: Picture,
  models: ReaderModels,
  now: () => number,
): Promise<OcrTableData | undefined> {
  const began = now()
  const { picture, blocks } = await readPage(photo, models)
  const begun = layOutSlip(blocks)
  if (!begun) return undefined
  const readOn =
    ({ sheet }: SlipGrid): ReadBox =>
    (box, way) =>
      readLine(picture, cornersOf(box, sheet), models, way)
  const found = layOutSlip(await separateHeaders(picture, blocks, begun, readOn(begun))) ?? begun
  const read = readOn(found)
  const columns: SlipColumn[] = []
  for (const column of found.columns) {
    const header = column.header || (await read({ ...column, ...found.head })).text
    columns.push({ ...column, header })
  }
  const grid = { ...found, columns }
  const rows = await readCells(picture, grid, read)
  return toOcrTable({ ...grid, rows }, now() - began)
}

/** The same of text that was read already, for recognisers that read whole pages only. */
export function readSlipOfText(blocks: readonly TextBlock[]): OcrTableData | undefined {
  const grid = layOutSlip(layUpright(blocks))
  return grid && toOcrTable(grid, 0)
}
