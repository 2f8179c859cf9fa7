/** Puts the texts of a photographed slip into the lines and columns in which they were written. */

import { isPageNumber } from '../../recognition/slips/slipLines'
import { countHeaderKeywords } from '../../recognition/slips/tableMatrix'
import { median } from '../page/median'
import type { Corners } from '../page/picture'
import type { TextBlock } from '../page/readings'
import { type Box, boundingBox, findSheet, type Sheet } from '../page/sheet'
import { CODE_HEADERS, PRICE_HEADERS } from './spelling'
import { isColourHeader } from './writtenCounts'

export interface SlipCell extends Box {
  readonly text: string
  readonly confidence: number
  /** The user has to compare it with the paper. */
  readonly isDoubtful?: boolean
}

export interface SlipColumn {
  readonly header: string
  readonly left: number
  readonly right: number
}

export interface SlipGrid {
  readonly columns: readonly SlipColumn[]
  /** Where the headers stand. */
  readonly head: Pick<Box, 'top' | 'bottom'>
  /** Below the header, each with a place for every column. */
  readonly rows: readonly (readonly (SlipCell | undefined)[])[]
  readonly sheet: Sheet
}

type Line = readonly SlipCell[]
type Span = Pick<Box, 'left' | 'right'>

const FEWEST_HEADERS = 2
const RETURNS = '退货单'
/** Beside a header. */
const SPOTS = /^[\s.,·'‘’、。-]+|[\s.,·'‘’、。-]+$/g

/** Undefined when no line heads a table. */
export function layOutSlip(blocks: readonly TextBlock[]): SlipGrid | undefined {
  const sheet = findSheet(blocks.map(({ bbox }) => bbox))
  const toCell = ({ text, bbox, confidence }: TextBlock): SlipCell => ({
    ...boundingBox(bbox.map(sheet.toSheet)),
    text,
    confidence,
  })
  const lines = groupLines(blocks.map(toCell))
  const counts = lines.map(countHeaders)
  const headerIndex = counts.indexOf(Math.max(...counts))
  const header = lines[headerIndex]
  if (!header || (counts[headerIndex] ?? 0) < FEWEST_HEADERS) return undefined
  const data = lines.slice(headerIndex + 1)
  const columns = findColumns(header, data)
  const above = lines.slice(0, headerIndex)
  // How many pages there are often stands above the table, and that all of it went back.
  const pageNumbers = above
    .map((line) => line.filter(({ text }) => isPageNumber(text)))
    .filter((line) => line.length > 0)
  const isOfReturns = above.flat().some(({ text }) => text.includes(RETURNS))
  const title = isOfReturns ? [header.slice(0, 1).map((cell) => ({ ...cell, text: RETURNS }))] : []
  const rows = [...title, ...data, ...pageNumbers].map((line) => {
    const row = columns.map((): SlipCell | undefined => undefined)
    for (const cell of line) {
      const at = nearestColumn(cell, columns)
      row[at] = join(row[at], cell)
    }
    return row
  })
  const head = {
    top: Math.min(...header.map(({ top }) => top)),
    bottom: Math.max(...header.map(({ bottom }) => bottom)),
  }
  return { columns, head, rows, sheet }
}

/** The finder takes headers that stand close together for one text. */
function countHeaders(line: Line): number {
  const text = line.map((cell) => cell.text).join(' ')
  const isNamedBy = (usual: string, words: readonly string[]) =>
    !text.includes(usual) && words.some((word) => text.includes(word))
  const isOther = [
    isNamedBy('款号', CODE_HEADERS),
    isNamedBy('单价', PRICE_HEADERS),
    // Goods are of one colour a line.
    line.filter((cell) => isColourHeader(cell.text)).length > 1,
  ]
  return countHeaderKeywords(line) + isOther.filter(Boolean).length
}

/** Where a cell of the grid lies on the photo. */
export function cornersOf(
  { left, right, top, bottom }: Box,
  { toPhoto }: Pick<Sheet, 'toPhoto'>,
): Corners {
  return [
    toPhoto({ x: left, y: top }),
    toPhoto({ x: right, y: top }),
    toPhoto({ x: right, y: bottom }),
    toPhoto({ x: left, y: bottom }),
  ]
}

/** From top to bottom, each from left to right. */
function groupLines(cells: readonly SlipCell[]): readonly Line[] {
  const height = median(cells.map(({ top, bottom }) => bottom - top))
  const lines: SlipCell[][] = []
  for (const cell of [...cells].sort((a, b) => middleOf(a) - middleOf(b))) {
    const line = lines.at(-1)
    const last = line?.at(-1)
    if (line && last && middleOf(cell) - middleOf(last) < height / 2) line.push(cell)
    else lines.push([cell])
  }
  return lines.map((line) => line.sort((a, b) => a.left - b.left))
}

function middleOf({ top, bottom }: Box): number {
  return (top + bottom) / 2
}

function findColumns(header: Line, data: readonly Line[]): readonly SlipColumn[] {
  const heads = header.map(({ text, left, right }) => ({
    header: text.replace(SPOTS, ''),
    left,
    right,
  }))
  const named = heads.map((head) => widen(head, heads, data.flat()))
  return [...named, ...findUnnamedColumns(named, data)].sort((a, b) => a.left - b.left)
}

/** A column is as wide as what stands in it and under no other header. */
function widen(head: SlipColumn, heads: readonly SlipColumn[], cells: Line): SlipColumn {
  const own = cells.filter(
    (cell) =>
      overlap(cell, head) > 0 &&
      heads.every((other) => other === head || overlap(cell, other) <= 0),
  )
  return { ...head, ...spanOf([head, ...own]) }
}

/**
 * Texts that stand between two columns and belong to neither have a header that was overlooked: a single letter mostly.
 * Where a column beside them is empty, they are its own, written off to the side.
 */
function findUnnamedColumns(
  named: readonly SlipColumn[],
  data: readonly Line[],
): readonly SlipColumn[] {
  const groups: { span: Span; taken: number; size: number }[] = []
  for (const line of data) {
    for (const cell of line) {
      if (named.some((column) => overlap(cell, column) > 0)) continue
      const before = named.filter(({ right }) => right <= cell.left).at(-1)
      const behind = named.find(({ left }) => left >= cell.right)
      const isTaken = [before, behind].every(
        (column) => column && line.some((other) => overlap(other, column) > 0),
      )
      const group = groups.find(({ span }) => overlap(span, cell) > 0)
      if (group) {
        group.span = spanOf([group.span, cell])
        group.taken += isTaken ? 1 : 0
        group.size++
      } else groups.push({ span: spanOf([cell]), taken: isTaken ? 1 : 0, size: 1 })
    }
  }
  return groups
    .filter(({ taken, size }) => taken > size / 2)
    .map(({ span }) => ({ header: '', ...span }))
}

function spanOf(parts: readonly Span[]): Span {
  return {
    left: Math.min(...parts.map(({ left }) => left)),
    right: Math.max(...parts.map(({ right }) => right)),
  }
}

/** Negative for a gap between the two. */
function overlap(a: Span, b: Span): number {
  return Math.min(a.right, b.right) - Math.max(a.left, b.left)
}

export function nearestColumn(cell: Span, columns: readonly SlipColumn[]): number {
  const overlaps = columns.map((column) => overlap(cell, column))
  return overlaps.indexOf(Math.max(...overlaps))
}

function join(left: SlipCell | undefined, right: SlipCell): SlipCell {
  if (!left) return right
  return {
    text: `${left.text} ${right.text}`,
    confidence: Math.min(left.confidence, right.confidence),
    left: left.left,
    right: right.right,
    top: Math.min(left.top, right.top),
    bottom: Math.max(left.bottom, right.bottom),
  }
}
