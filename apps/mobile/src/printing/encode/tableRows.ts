/** A row of a table as lines of text. */

import type { PrintCell, TableRowCommand } from '../paper/commands'
import { centerText, padLeft, padRight, wrapTextToLineWidth } from '../paper/texts'
import { getDisplayWidth } from '../paper/width'

/** Figures stand whole at the right of their column; other texts go on below. */
export function renderTableRowLines(
  cells: readonly PrintCell[],
  variant: TableRowCommand['variant'],
  columns: number,
): readonly string[] {
  const stacked = stackPair(cells, variant, columns)
  if (stacked) return stacked
  const isBordered = variant === 'bordered'
  const separators = isBordered ? cells.length + 1 : cells.length - 1
  const widths = columnWidths(cells, columns - separators)
  const texts = cells.map((cell, index) => wrapCell(cell.text, widths[index] ?? 0))
  const lineCount = Math.max(1, ...texts.map((lines) => lines.length))
  return Array.from({ length: lineCount }, (_, line) => {
    const aligned = cells.map((cell, index) =>
      ALIGN[cell.align ?? 'left'](texts[index]?.[line] ?? '', widths[index] ?? 0),
    )
    return isBordered ? `|${aligned.join('|')}|` : aligned.join(' ').trimEnd()
  })
}

const ALIGN = { left: padRight, center: centerText, right: padLeft } as const

/** A name and its value that have no room beside each other stand below each other. */
function stackPair(
  [name, value, ...others]: readonly PrintCell[],
  variant: TableRowCommand['variant'],
  columns: number,
): readonly string[] | undefined {
  if (!name || value?.align !== 'right' || others.length > 0 || variant === 'bordered')
    return undefined
  if (getDisplayWidth(name.text) + 1 + getDisplayWidth(value.text) <= columns) return undefined
  return [
    ...wrapCell(name.text, columns),
    ...wrapCell(value.text, columns).map((line) => padLeft(line, columns)),
  ]
}

/** By their shares, except that no figure is cut: an amount without its last digit is another amount. */
function columnWidths(cells: readonly PrintCell[], room: number): readonly number[] {
  const widths = shareOut(cells, room)
  cells.forEach(({ text, align }, index) => {
    if (align !== 'right') return
    const missing = getDisplayWidth(text) - (widths[index] ?? 0)
    for (let column = 0; column < missing; column += 1) {
      const giver = widestGiver(cells, widths)
      if (giver === undefined) return
      widths[giver] = (widths[giver] ?? 0) - 1
      widths[index] = (widths[index] ?? 0) + 1
    }
  })
  return widths
}

/** What is left after whole columns goes to the first of the widest. */
function shareOut(cells: readonly PrintCell[], room: number): number[] {
  const total = cells.reduce((sum, { flex }) => sum + flex, 0) || 1
  const widths = cells.map(({ flex }) => Math.floor((room * flex) / total))
  const widest = widths.indexOf(Math.max(...widths))
  const rest = room - widths.reduce((sum, width) => sum + width, 0)
  return widths.map((width, index) => (index === widest ? width + rest : width))
}

/** A text that can go on below, or else a figure with room to spare. */
function widestGiver(cells: readonly PrintCell[], widths: readonly number[]): number | undefined {
  const widest = (isGiver: (cell: PrintCell, width: number) => boolean) => {
    const givers = cells.flatMap((cell, index) =>
      isGiver(cell, widths[index] ?? 0) ? [{ index, width: widths[index] ?? 0 }] : [],
    )
    return givers.sort((a, b) => b.width - a.width)[0]?.index
  }
  return (
    widest(({ align }, width) => align !== 'right' && width > LEAST_WIDTH) ??
    widest(({ text, align }, width) => align === 'right' && width > getDisplayWidth(text))
  )
}

/** One Chinese character. */
const LEAST_WIDTH = 2

/** Colours and sizes stay together with their quantity as far as they fit: "红 M/3, 红 L/2". */
function wrapCell(text: string, width: number): readonly string[] {
  const fits = (part: string) => getDisplayWidth(part.trimEnd()) <= width
  const split = (part: string, ends: RegExp, next: (part: string) => readonly string[]) =>
    part.split(ends).flatMap((piece) => (fits(piece) ? piece : next(piece)))
  const pieces = split(text, AFTER_COMMA, (part) =>
    split(part, AFTER_BLANK, (word) => wrapTextToLineWidth(word, width)),
  )
  const lines: string[] = []
  for (const piece of pieces) {
    const last = lines.at(-1)
    if (last !== undefined && fits(last + piece)) lines[lines.length - 1] = last + piece
    else lines.push(piece)
  }
  return lines.map((line) => line.trimEnd())
}

const AFTER_COMMA = /(?<=[,，;；]\s?)(?=\S)/u
const AFTER_BLANK = /(?<=\s)(?=\S)/u
