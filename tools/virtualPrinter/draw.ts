/** A receipt as it would lie on the counter. */

import { printText } from '../printText'
import { columnsOf } from './columns'
import type { PaperRoll, PrintedImage, PrintedItem, PrintedReceipt } from './paper'

const COLUMN = 12
const LINE = 30
const MARGIN = 24

export function drawReceipt({ items, errors, complete }: PrintedReceipt, roll: PaperRoll): string {
  const paper = Math.max(roll.columns * COLUMN, roll.dots)
  const parts: string[] = []
  let y = MARGIN
  for (const item of items) {
    const drawn = drawItem(item, roll, y)
    parts.push(drawn.svg)
    y += drawn.height
  }
  const notes = [...errors.map(({ message }) => message), ...(complete ? [] : ['(not complete)'])]
  for (const note of notes) {
    y += LINE
    parts.push(`<text x="0" y="${y}" fill="#c00" font-size="20">${escapeText(note)}</text>`)
  }
  const width = paper + 2 * MARGIN
  const height = y + MARGIN
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width / 2}" height="${height / 2}" viewBox="${-MARGIN} 0 ${width} ${height}" style="background:#fff">${parts.join('')}</svg>`
}

function drawItem(item: PrintedItem, { columns, dots }: PaperRoll, y: number) {
  if (item.kind === 'qr') {
    const text = `[QR ${escapeText(item.payload)}]`
    return { svg: `<text x="0" y="${y + 24}" font-size="20">${text}</text>`, height: LINE }
  }
  if (item.kind === 'image') return { svg: drawImage(item, y), height: item.rows.length }
  const { text, align, bold, width, height, wrapped } = item
  const room = (columns - item.columns) * COLUMN
  let x = align === 'center' ? room / 2 : align === 'right' ? room : 0
  const rowHeight = LINE * height
  const scale = `scale(${width} ${height})`
  const weight = bold ? ' font-weight="700"' : ''
  const letters = [...text].map((letter) => {
    const at = `translate(${x} ${y + rowHeight - 7 * height}) ${scale}`
    const taken = columnsOf(letter)
    x += taken * COLUMN * width
    if (letter === ' ') return ''
    const print = bold ? 'bold' : 'plain'
    const drawn =
      taken === 1
        ? `<text font-size="20"${weight}>${escapeText(letter)}</text>`
        : printText({ text: letter, x: 0, y: 0, size: 23, print })
    return `<g transform="${at}">${drawn}</g>`
  })
  const mark = wrapped
    ? `<rect x="0" y="${y}" width="${Math.max(columns * COLUMN, dots)}" height="${rowHeight}" fill="#fdd"/>`
    : ''
  return { svg: mark + letters.join(''), height: rowHeight }
}

function drawImage({ rows, widthDots }: PrintedImage, top: number): string {
  const runs: string[] = []
  rows.forEach((row, index) => {
    let begin: number | undefined
    for (let x = 0; x <= widthDots; x += 1) {
      const isBlack = x < widthDots && ((row[x >> 3] ?? 0) >> (7 - (x & 7))) & 1
      if (isBlack) begin ??= x
      else if (begin !== undefined) {
        runs.push(`M${begin} ${top + index}h${x - begin}v1h${begin - x}z`)
        begin = undefined
      }
    }
  })
  return `<path shape-rendering="crispEdges" d="${runs.join('')}"/>`
}

function escapeText(text: string): string {
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;')
}
