import type { OcrTableData } from '../recognition/slips/ocrTable'
import { readCells } from './cellInk'
import { separateHeaders } from './headerInk'
import type { Picture } from './picture'
import type { ReadBox, TextBlock } from './readings'
import { type ReaderModels, readLine, readPage } from './readText'
import { cornersOf, layOutSlip, type SlipColumn, type SlipGrid } from './slipGrid'
import { toOcrTable } from './slipTable'
import { layUpright } from './upright'

/** The goods on a photographed slip; undefined when there is no table on it. */
export async function readSlip(
  photo: Picture,
  models: ReaderModels,
  now: () => number,
): Promise<OcrTableData | undefined> {
  const began = now()
  const page = await readPage(photo, models)
  const { picture, blocks, unsure } = page
  const begun = layOutSlip(blocks)
  if (!begun) return undefined
  const readOn =
    ({ sheet }: SlipGrid): ReadBox =>
    (box, way) =>
      readLine(picture, cornersOf(box, sheet), models, way)
  const separate = await separateHeaders(picture, page, begun, readOn(begun))
  const found = layOutSlip(separate, unsure) ?? begun
  const read = readOn(found)
  const grid = { ...found, columns: await readMissingHeaders(found, read) }
  return toOcrTable({ ...grid, rows: await readCells(picture, grid, read) }, now() - began)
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
