/** Which column the ink of a line belongs to: the finder takes texts for one that stand in several. */

import { isOfNumbers } from '../recognition/slips/slipFields'
import { cellOf, groupMarks, type Ink, type Mark } from './ink'
import type { Box } from './sheet'
import { nearestColumn, type SlipCell, type SlipGrid } from './slipGrid'

/** Of a Chinese letter. */
export const DIGIT_WIDTH = 0.55
/** Of the width of a text, by its letters. */
const FILLED = 0.5

type Row = SlipGrid['rows'][number]

export interface Line {
  readonly names: readonly string[]
  readonly columns: SlipGrid['columns']
  readonly ink: Ink
  readonly letterHeight: number
}

interface ColumnInk {
  readonly marks: readonly Mark[]
  /** Digits far apart below one header, or between two. */
  readonly isDisputed: boolean
}

/** The ink of each column. What was found as one text may be the numbers of several. */
export function shareInk(
  row: Row,
  { columns, names, ink, letterHeight }: Line,
): readonly ColumnInk[] {
  const shares = columns.map(() => ({ marks: [] as Mark[], isDisputed: false }))
  const isNumber = (column: number) => isOfNumbers(names[column] ?? '')
  for (const group of groupMarks(ink.marks, letterHeight)) {
    const own = ink.marks.filter(({ left, right }) => left >= group.left && right <= group.right)
    const found = row.findIndex((cell) => own.some((mark) => cell && isWithin(mark, cell)))
    // Ruled lines tell its column, whatever it stands closest to.
    const inCell = columns.flatMap((column, at) =>
      ink.rules.length > 0 && cellOf(column, ink.rules) === group.cell ? [at] : [],
    )
    const [ruled] = inCell.length === 1 ? inCell : []
    const nearest = nearestColumn(group, columns)
    // Pieces may stand closer to the column of colours than to their own, but not to the colour.
    const colour = shares[nearest]?.marks.at(-1)
    const isNext =
      colour !== undefined &&
      !isNumber(nearest) &&
      isNumber(nearest + 1) &&
      !row[nearest + 1] &&
      group.left > Math.max(columns[nearest]?.right ?? 0, colour.right + letterHeight)
    const below = ruled ?? (isNext ? nearest + 1 : nearest)
    const word = shares[found]?.marks.at(-1)
    const isBehindWord =
      word !== undefined &&
      group.left - word.right > letterHeight &&
      /^\p{Script=Han}+$/u.test(row[found]?.text ?? '')
    const isOverlooked =
      found >= 0 &&
      !row[below] &&
      (isReadInPart(row[found]) || (isNumber(below) && (isBehindWord || isCounted(row[found]))))
    const column = found >= 0 && !isNumber(found) && !isOverlooked ? found : below
    const share = shares[column]
    if (!share) continue
    const before = share.marks.at(-1)
    const isApart = before !== undefined && group.left - before.right > letterHeight
    const isBetween = ruled === undefined && isBetweenColumns(group, column, columns)
    if (isNumber(column) && (isApart || isBetween)) share.isDisputed = true
    share.marks.push(...own)
  }
  return shares
}

/** A text that is far too short for its place: the finder took it for one with that beside it. */
function isReadInPart(cell: SlipCell | undefined): boolean {
  if (!cell) return false
  const letters = [...cell.text].reduce(
    (sum, letter) => sum + (/\p{Script=Han}/u.test(letter) ? 1 : DIGIT_WIDTH),
    0,
  )
  return letters * (cell.bottom - cell.top) < (cell.right - cell.left) * FILLED
}

/** A colour with the pieces of the next column. */
function isCounted(cell: SlipCell | undefined): boolean {
  return /^\p{Script=Han}+\s?\d+$/u.test(cell?.text ?? '')
}

/** Below two headers, or hardly closer to one than to the next. */
function isBetweenColumns(box: Box, own: number, columns: SlipGrid['columns']): boolean {
  const gapTo = ({ left, right }: Pick<Box, 'left' | 'right'>) =>
    Math.max(left - box.right, box.left - right)
  const [gap = 0, ...others] = [own, own - 1, own + 1].map((column) => {
    const span = columns[column]
    return span ? gapTo(span) : Number.POSITIVE_INFINITY
  })
  return others.some((other) => other < 0 || other < gap * 2)
}

export function isWithin(
  { left, right }: Box,
  span: Pick<Box, 'left' | 'right'> | undefined,
): boolean {
  const middle = (left + right) / 2
  return span !== undefined && middle > span.left && middle < span.right
}
