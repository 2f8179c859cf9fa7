/** The texts of a photographed hang tag, in the rows in which they are printed. */

import type { TextBlock } from '../../slip-reader/page/readings'
import { buildHangtagFieldExtractionRegexes, OCR_FIELD_LABELS } from '../slips/ocrLabels'

export type OcrTextBlock = Pick<TextBlock, 'text' | 'bbox'>

/** From left to right. */
export type OcrTextRow = readonly OcrTextBlock[]

/** How far from the middle of its label a value may stand in the row below, in pixels. */
const NEAR = 100

/** A block belongs to the row that its neighbour above opened, unless it stands half a line lower. */
export function groupTextBlocksIntoRows(blocks: readonly OcrTextBlock[]): readonly OcrTextRow[] {
  const placed = blocks
    .map((block) => ({ block, ...levelOf(block) }))
    .sort((a, b) => a.center - b.center)
  const rows: { readonly center: number; readonly blocks: OcrTextBlock[] }[] = []
  placed.forEach(({ block, center, height }, index) => {
    const before = placed.slice(Math.max(0, index - 3), index)
    const usual = before.length === 0 ? height : meanHeight(before)
    const row = rows.at(-1)
    if (row && Math.abs(center - row.center) < usual / 2) row.blocks.push(block)
    else rows.push({ center, blocks: [block] })
  })
  return rows.map((row) => row.blocks.sort((a, b) => topCenterOf(a) - topCenterOf(b)))
}

/** What stands behind one of the labels, beside it or below it. */
export function findLabelledValue(
  rows: readonly OcrTextRow[],
  labels: readonly string[],
): string | undefined {
  const { labelPattern, valuePattern } = buildHangtagFieldExtractionRegexes(labels)
  for (const [rowIndex, row] of rows.entries()) {
    for (const [index, block] of row.entries()) {
      const inline = valueIn(valuePattern.exec(block.text)?.[1] ?? '')
      if (inline && !isFieldLabel(inline)) return inline
      if (!labelPattern.test(block.text)) continue
      const value = findBeside(row.slice(index + 1)) ?? findBelow(block, rows[rowIndex + 1] ?? [])
      if (value) return value
    }
  }
  return undefined
}

function levelOf({ bbox }: OcrTextBlock) {
  const heights = bbox.map(({ y }) => y)
  const [top, bottom] = [Math.min(...heights), Math.max(...heights)]
  return { center: (top + bottom) / 2, height: bottom - top }
}

function meanHeight(blocks: readonly { readonly height: number }[]): number {
  return blocks.reduce((sum, { height }) => sum + height, 0) / blocks.length
}

function topCenterOf({ bbox: [left, right] }: OcrTextBlock): number {
  return (left.x + right.x) / 2
}

function findBeside(blocks: readonly OcrTextBlock[]): string | undefined {
  const end = blocks.findIndex(({ text }) => isFieldLabel(text))
  return firstValue(end < 0 ? blocks : blocks.slice(0, end))
}

function findBelow(label: OcrTextBlock, row: OcrTextRow): string | undefined {
  return firstValue(
    row.filter(
      (block) =>
        !isFieldLabel(block.text) && Math.abs(topCenterOf(block) - topCenterOf(label)) < NEAR,
    ),
  )
}

function firstValue(blocks: readonly OcrTextBlock[]): string | undefined {
  return blocks.map(({ text }) => valueIn(text.trim())).find((value) => value !== '')
}

function isFieldLabel(text: string): boolean {
  return OCR_FIELD_LABELS.has(text.replace(/[:：\s]/g, ''))
}

/** Up to where the next field begins; blank for colons alone. Labels are cut at their first mention only. */
function valueIn(text: string): string {
  const cuts = [...OCR_FIELD_LABELS].map((label) => text.indexOf(label)).filter((at) => at > 0)
  const value = cuts.length === 0 ? text : text.slice(0, Math.min(...cuts))
  return /^[:：\s]*$/.test(value) ? '' : value.trim()
}
