/**
 * What is written on the lines of goods, by its ink: the finder overlooks single digits, and takes those of two columns
 * for one text. Where the sums of a line confirm its numbers, they stay as they were read.
 */

import { isPurchaseOcrSizeMatrixHeader } from '../../recognition/slips/slipColumns'
import { isOfCounts, isOfNumbers } from '../../recognition/slips/slipFields'
import { mayBeDitto, readSlipLine } from '../../recognition/slips/slipLines'
import { around, findInk, type Ink, type InkReader, UNREAD } from '../ink/ink'
import { readStrokes } from '../ink/strokes'
import { median } from '../page/median'
import type { Picture } from '../page/picture'
import type { ReadBox } from '../page/readings'
import type { Box } from '../page/sheet'
import { nameHolders } from '../table/colourColumns'
import type { SlipCell, SlipGrid } from '../table/slipGrid'
import { readSpecs } from '../table/specs'
import { toAscii } from '../table/spelling'
import { decide, isSure } from './decide'
import { readCode, readWords } from './inkText'
import { addsUp } from './lineSums'
import { readNumber } from './numberInk'
import { shareInk } from './shareInk'

type Row = SlipGrid['rows'][number]

/** The finder's areas are higher than the letters in them. */
const LETTER_HEIGHT = 0.62
/** Of a letter's height: ruled lines run farther from the middle of a text. */
const MIDDLE = 0.25

export async function readCells(
  picture: Picture,
  grid: SlipGrid,
  read: ReadBox,
): Promise<readonly Row[]> {
  const { columns, rows, sheet, head } = grid
  const names = nameHolders(columns)
  const cells = rows.flat().filter((cell) => cell !== undefined)
  // Ditto marks are lower than letters.
  const heights = cells
    .filter(({ text }) => !mayBeDitto(text))
    .map(({ top, bottom }) => bottom - top)
  const letterHeight = median(heights) * LETTER_HEIGHT
  // Short headers stand far from codes that begin at the edge of their column.
  const { left, right } = around([...columns.map((column) => ({ ...column, ...head })), ...cells])
  const findIn = (area: Box) => findInk(picture, sheet, area, letterHeight)
  const complete: Row[] = []
  for (const [index, row] of rows.entries()) {
    const isNamed = isOnlyNamed(row, names)
    if (!isNamed && !mayBeGoods(row, names)) {
      complete.push(row)
      continue
    }
    const ink = findIn({
      left: left - letterHeight,
      right: right + letterHeight,
      ...spaceOf(grid, index),
    })
    const written = { names, columns, ink, letterHeight, findInk: findIn, read }
    const own = await readRow(row, written)
    const isCounted = own.some((cell, column) => cell && isOfNumbers(names[column] ?? ''))
    complete.push(
      isNamed && !isCounted ? row : own.map((cell, at) => doubtGone(cell, names[at], written)),
    )
  }
  return complete
}

/** Goods that didn't come are struck out with a line through all that was printed of them. */
function doubtGone(
  cell: SlipCell | undefined,
  name: string | undefined,
  { ink, letterHeight }: Written,
): SlipCell | undefined {
  if (!cell || (name !== '款号' && name !== '名称')) return cell
  const middle = (cell.top + cell.bottom) / 2
  const isGone = ink.lying.some((y) => Math.abs(y - middle) < letterHeight * MIDDLE)
  return isGone ? { ...cell, isDoubtful: true } : cell
}

interface Written extends InkReader {
  readonly names: readonly string[]
  readonly columns: SlipGrid['columns']
  /** Of the whole line. */
  readonly ink: Ink
}

async function readRow(row: Row, written: Written): Promise<Row> {
  const { names } = written
  const inks = shareInk(row, written)
  const hasSizes = names.some(isPurchaseOcrSizeMatrixHeader)
  const isDivided = row.some(
    (cell, column) => cell && isPurchaseOcrSizeMatrixHeader(names[column] ?? ''),
  )
  const isConfirmed = hasSizes === isDivided && addsUp(textsOf(row), names) === true
  const cells: (SlipCell | undefined)[] = []
  for (const [column, cell] of row.entries()) {
    const header = names[column] ?? ''
    // Below 款号颜色 stand codes, each with its colours below it.
    const isCode = /^款号.*颜色$/.test(header) && /\d{2}/.test(cell?.text ?? '')
    const name = isCode ? '款号' : header
    const { marks = [], isDisputed = false } = inks[column] ?? {}
    if (isConfirmed && (isOfNumbers(name) || isSure(cell))) cells.push(cell)
    else if (marks.length === 0) cells.push(decide(cell, name))
    else if (isDisputed) cells.push(decide({ ...around(marks), text: '', confidence: 0 }, name))
    else cells.push(decide(await readerOf(name)(cell, marks, name, written), name))
  }
  if (isConfirmed) return cells
  // Where the slip adds up, its sums tell spots from strokes.
  const doubtful = cells.map((cell, column) => {
    if (cell?.text === UNREAD) return row[column]
    if (!cell || cell.text === row[column]?.text) return cell
    const stroke = isOfCounts(names[column] ?? '') && ['-', '=', '三'][cell.text.length - 1]
    return stroke && /^1+$/.test(cell.text) ? { ...cell, text: stroke } : cell
  })
  return addsUp(readStrokes(textsOf(doubtful), names), names) === true ? doubtful : cells
}

function readerOf(name: string) {
  if (isOfNumbers(name)) return readNumber
  return name === '款号' ? readCode : readWords
}

/** Also a colour whose pieces were all overlooked; but no sum, and no thanks below the table. */
function mayBeGoods(row: Row, names: readonly string[]): boolean {
  const texts = textsOf(row)
  const fields = new Map(names.map((name, column) => [name, texts[column] ?? '']))
  // A whole line that was found as one text begins with its code, wherever its middle lies.
  const isJoined = texts.some(
    (text, column) => isOfNumbers(names[column] ?? '') && /^[A-Z]\d{3}/.test(text),
  )
  return (
    isJoined ||
    readSlipLine(fields).kind === 'goods' ||
    texts.every(
      (text, column) =>
        text === '' ||
        // A single digit may be read as anything.
        (text.length === 1 && isOfNumbers(names[column] ?? '')) ||
        /^[\d.]+$|^[A-Z\d]{1,4}$/.test(text) ||
        mayBeDitto(text) ||
        readSpecs(text) !== undefined,
    )
  )
}

/** Goods of which nothing but the name was found, or words below the table. */
function isOnlyNamed(row: Row, names: readonly string[]): boolean {
  return row.every((cell, column) => !cell || (names[column] === '名称' && !/\d/.test(cell.text)))
}

/** Halfway to the lines above and below. */
function spaceOf({ rows, head }: SlipGrid, index: number): Pick<Box, 'top' | 'bottom'> {
  const [above = head, own = head, below] = [index - 1, index, index + 1].map((at) => {
    const cells = rows[at]?.filter((cell) => cell !== undefined) ?? []
    return cells.length > 0 ? around(cells) : undefined
  })
  const top = (above.bottom + own.top) / 2
  // The number of pages comes last, wherever it stands.
  const bottom =
    below && below.top > own.top ? (own.bottom + below.top) / 2 : own.bottom + own.top - top
  return { top, bottom }
}

function textsOf(row: Row): readonly string[] {
  return row.map((cell) => toAscii(cell?.text ?? ''))
}
