/**
 * What is written on the lines of goods, by its ink: the finder overlooks single digits, and takes those of two columns
 * for one text. Where the sums of a line confirm its numbers, they stay as they were read.
 */

import { isPurchaseOcrSizeMatrixHeader } from '../recognition/slips/slipColumns'
import { isOfNumbers } from '../recognition/slips/slipFields'
import { mayBeDitto, readSlipLine } from '../recognition/slips/slipLines'
import { findCodesAlike } from './codesAlike'
import { nameHolders } from './colourColumns'
import { findCountedColumn, findSlashes, mayBeCounted, readCounts } from './countedInk'
import { around, findInk, type Ink, type InkReader, UNREAD } from './ink'
import { mayBe } from './inkLetters'
import { readCode, readSizeNumber, readWords } from './inkText'
import { addsUp } from './lineSums'
import { findConfirmed, findDisputed, mayBeginWithLetter, type WrittenCell } from './lookAlikes'
import { median } from './median'
import { readNumber } from './numberInk'
import type { Picture } from './picture'
import { putDecimalPoint } from './raisedDigits'
import type { ReadBox } from './readings'
import { settleTexts } from './settledTexts'
import { isWithin, shareInk } from './shareInk'
import type { Box } from './sheet'
import { nearestColumn, type SlipCell, type SlipGrid } from './slipGrid'
import { readSpecs } from './specs'
import { spellCode, toAscii } from './spelling'
import { isOfCounts, isStroke, readStrokes } from './strokes'

type Row = SlipGrid['rows'][number]

/** With the sums of its line right, a text that was read so well is not read again. */
const SURE = 0.97
/** The finder's areas are higher than the letters in them. */
const LETTER_HEIGHT = 0.62
/** Of a letter's height: letters of one text stand so close. */
const CLOSE = 0.3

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
  const sizes = rows.map((row) => row[names.indexOf('尺码')]?.text ?? '')
  const hasNumberSizes =
    sizes.filter((size) => /^\d{2,3}$/.test(size)).length >
    sizes.filter((size) => /[SMLXF]/i.test(size)).length
  // Short headers stand far from codes that begin at the edge of their column.
  const { left, right } = around([...columns.map((column) => ({ ...column, ...head })), ...cells])
  const findIn = (area: Box) => findInk(picture, sheet, area, letterHeight)
  const complete: Row[] = []
  const unconfirmed: WrittenCell[] = []
  const codes: WrittenCell[] = []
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
    const written = { names, columns, hasNumberSizes, ink, letterHeight, findInk: findIn, read }
    const { cells: own, inks, numbers, code } = await readRow(row, written)
    unconfirmed.push(
      ...inks.map(({ marks }, column) => ({
        cell: own[column],
        marks,
        isShare: isPurchaseOcrSizeMatrixHeader(names[column] ?? ''),
      })),
      ...numbers,
    )
    codes.push(code)
    const isCounted = own.some((cell, column) => cell && isOfNumbers(names[column] ?? ''))
    complete.push(isNamed && !isCounted ? row : own)
  }
  const confirmed = findConfirmed(unconfirmed, letterHeight)
  const disputed = new Set([
    ...findDisputed(unconfirmed, letterHeight),
    ...findSlashes(unconfirmed).map(({ cell }) => cell),
    ...(mayBeginWithLetter(codes, letterHeight) ? codes.map(({ cell }) => cell) : []),
  ])
  const alike = findCodesAlike(codes.map(({ cell }) => cell))
  return complete.map((row) =>
    row.map((cell) => {
      if (!cell) return cell
      const code = alike.get(cell)
      if (code) return { ...cell, text: code }
      if (confirmed.has(cell)) return { ...cell, isDoubtful: false }
      if (cell.isGuess && !cell.isDoubtful) return { ...cell, text: UNREAD }
      return disputed.has(cell) ? { ...cell, isDoubtful: true } : cell
    }),
  )
}

interface Written extends InkReader {
  readonly names: readonly string[]
  readonly columns: SlipGrid['columns']
  /** 27, 28 and 29 below each other, and not M and L. */
  readonly hasNumberSizes: boolean
  /** Of the whole line. */
  readonly ink: Ink
}

interface ReadRow {
  readonly cells: Row
  readonly code: WrittenCell
  /** None where the sums of the line confirm it. */
  readonly inks: readonly Pick<WrittenCell, 'marks'>[]
  /** Behind their colours or sizes. */
  readonly numbers: readonly WrittenCell[]
}

async function readRow(found: Row, written: Written): Promise<ReadRow> {
  const { names } = written
  const { row, ink } = settleTexts(found, written)
  const inks = shareInk(row, { ...written, ink })
  const pointed = row.map((cell, column) => {
    const isMoney = isOfNumbers(names[column] ?? '') && !isOfCounts(names[column] ?? '')
    if (!cell || !isMoney) return cell
    return {
      ...cell,
      text: putDecimalPoint(toAscii(cell.text), inks[column]?.marks ?? [], written),
    }
  })
  const hasSizes = names.some(isPurchaseOcrSizeMatrixHeader)
  const isDivided = row.some(
    (cell, column) => cell && isPurchaseOcrSizeMatrixHeader(names[column] ?? ''),
  )
  const confirmed = [pointed, row].find(
    (cells) => hasSizes === isDivided && addsUp(textsOf(cells), names) === true,
  )
  const counted = findCountedColumn(names)
  const numbers: WrittenCell[] = []
  const cells: (SlipCell | undefined)[] = []
  for (const [column, cell] of (confirmed ?? row).entries()) {
    const header = names[column] ?? ''
    // Below 款号颜色 stand codes, each with its colours below it.
    const isCode = /^款号.*颜色$/.test(header) && /\d{2}/.test(cell?.text ?? '')
    const name = isCode ? '款号' : header
    const { marks = [], isDisputed = false } = inks[column] ?? {}
    // The sums of a line say nothing of its code: the slash in L40/4 is a one that leans.
    const isLeaning = name === '款号' && /\d[/|\\.,·]/.test(cell?.text ?? '')
    const isRead = cell !== undefined && cell.confidence >= SURE && !isLeaning
    const code = name === '款号' ? spellCode(toAscii(cell?.text ?? '')) : ''
    const isOther =
      isRead && confirmed && /^[A-Z]*\d+$/.test(code) && !mayBe(code, marks, written.letterHeight)
    const isKnown = confirmed && (isOfNumbers(name) || (isRead && !isOther))
    // What has too little ink may be anything: a one, a dash or a speck.
    const isLost =
      cell && !confirmed && isOfNumbers(name) && (cell.confidence < SURE || isStroke(cell.text))
    if (marks.length === 0 && isLost) cells.push({ ...cell, text: UNREAD })
    else if (marks.length === 0 && cell && !confirmed && name === '款号')
      cells.push({ ...cell, isDoubtful: true })
    else if (marks.length === 0 || isKnown) cells.push(cell)
    else if (isDisputed) cells.push({ ...around(marks), text: UNREAD, confidence: 1 })
    else if (isOfNumbers(name)) {
      // A text that runs over several columns says nothing of one.
      const isShared = inks.some(
        (ink, other) => other !== column && ink.marks.some((mark) => isWithin(mark, cell)),
      )
      cells.push(await readNumber(isShared ? undefined : cell, marks, name, written))
    } else if (name === '款号') {
      const code = await readCode(cell, marks, written)
      // The pieces beside a long code are read as its end.
      const runsOver = marks.some((mark) => {
        const below = nearestColumn(mark, written.columns)
        return below !== column && !row[below] && isOfNumbers(names[below] ?? '')
      })
      // Without a gap nothing tells where the code ends.
      const end = around(marks).right
      const [next = Number.POSITIVE_INFINITY] = inks
        .slice(column + 1)
        .flatMap((ink) => ink.marks.map((mark) => mark.left))
      const isDoubtful = runsOver || next - end < written.letterHeight * CLOSE
      cells.push(code && isDoubtful ? { ...code, isDoubtful } : code)
    } else if (column === counted) {
      const read = await readCounts(cell, marks, name, written)
      cells.push(read.cell)
      numbers.push(...read.numbers)
    } else if (name === '尺码' && written.hasNumberSizes) {
      cells.push(await readSizeNumber(cell, marks, written))
    } else cells.push(await readWords(cell, marks, name, written))
  }
  const codeAt = names.indexOf('款号')
  const code = { cell: cells[codeAt], marks: inks[codeAt]?.marks ?? [], isShare: false }
  if (confirmed) return { cells, inks: [], numbers, code }
  // Where the slip adds up, its sums tell spots from strokes.
  const doubtful = cells.map((cell, column) => {
    if (cell && (cell.text === UNREAD || cell.isGuess)) return row[column]
    if (!cell || cell.text === row[column]?.text) return cell
    const stroke = isOfCounts(names[column] ?? '') && ['-', '=', '三'][cell.text.length - 1]
    return stroke && /^1+$/.test(cell.text) ? { ...cell, text: stroke } : cell
  })
  const isRight = addsUp(readStrokes(textsOf(doubtful), names), names) === true
  return isRight ? { cells: doubtful, inks: [], numbers, code } : { cells, inks, numbers, code }
}

/** Also a colour whose pieces were all overlooked; but no sum, and no thanks below the table. */
function mayBeGoods(row: Row, names: readonly string[]): boolean {
  const texts = textsOf(row)
  const fields = new Map(names.map((name, column) => [name, texts[column] ?? '']))
  // A whole line that was found as one text begins with its code, wherever its middle lies.
  const isJoined = texts.some(
    (text, column) => isOfNumbers(names[column] ?? '') && /^[A-Z]\d{3}/.test(text),
  )
  const counted = findCountedColumn(names)
  const isCounted = mayBeCounted(texts[counted] ?? '', names[counted] ?? '')
  return (
    isJoined ||
    isCounted ||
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
