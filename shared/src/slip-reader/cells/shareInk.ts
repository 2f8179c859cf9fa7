/** Which column the ink of a line belongs to: the finder takes texts for one that stand in several. */

import { isOfNumbers } from '../../recognition/slips/slipFields'
import { cellOf, groupMarks, type Ink, type Mark } from '../ink/ink'
import type { Box } from '../page/sheet'
import { nearestColumn, type SlipGrid } from '../table/slipGrid'

type Row = SlipGrid['rows'][number]

interface Line {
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
    const below = ruled ?? nearestColumn(group, columns)
    const column = found >= 0 && !isNumber(found) ? found : below
    const share = shares[column]
    if (!share) continue
    const isBetween = ruled === undefined && isBetweenColumns(group, column, columns)
    if (isNumber(column) && isBetween) share.isDisputed = true
    share.marks.push(...own)
  }
  return shares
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

function isWithin({ left, right }: Box, span: Pick<Box, 'left' | 'right'> | undefined): boolean {
  const middle = (left + right) / 2
  return span !== undefined && middle > span.left && middle < span.right
}
