/** Slips with a column for each colour, as others have one for each size. */

import { hasNoPieces } from '../../recognition/slips/sizeMatrix'
import {
  isPurchaseOcrSizeMatrixHeader,
  normalizePurchaseOcrTableHeader,
} from '../../recognition/slips/slipColumns'
import { addsUp } from '../cells/lineSums'
import type { SlipCell, SlipGrid } from './slipGrid'
import { spellHeaders, toAscii } from './spelling'
import { isColourHeader, isSpelledAsColour } from './writtenCounts'

type Columns = Pick<SlipGrid, 'columns' | 'rows'>

/** Stands for a colour where sizes are counted. */
const COUNTED = '均码'
const FEWEST_COLOURS = 2

/** The columns by what they hold: pieces of a colour are counted as those of a size. */
export function nameHolders(columns: SlipGrid['columns']): readonly string[] {
  const names = spellHeaders(columns.map(({ header }) => header)).map(
    normalizePurchaseOcrTableHeader,
  )
  const colours = names.filter(isColourHeader)
  const isDivided = colours.length >= FEWEST_COLOURS && !names.includes('颜色')
  return isDivided ? names.map((name) => (isColourHeader(name) ? COUNTED : name)) : names
}

/** A line for each colour that has pieces. */
export function separateColours({ columns, rows }: Columns): Columns {
  const names = nameHolders(columns)
  const isColour = ({ header }: SlipGrid['columns'][number], column: number) =>
    names[column] === COUNTED && isColourHeader(header)
  if (!columns.some(isColour)) return { columns, rows }
  // What seems to be a size among them is a colour that was misread.
  const colours = names.flatMap((name, column) =>
    isPurchaseOcrSizeMatrixHeader(name) ? [column] : [],
  )
  const place = { left: 0, right: 0 }
  const isOfAll = (column: number) =>
    ['数量', '金额', '小计', '合计'].includes(names[column] ?? '') ||
    isPurchaseOcrSizeMatrixHeader(names[column] ?? '')
  const others = columns.flatMap((_, column) => (isOfAll(column) ? [] : [column]))
  return {
    columns: [
      ...others.flatMap((column) => columns[column] ?? []),
      { ...place, header: '颜色' },
      { ...place, header: '数量' },
    ],
    rows: rows.flatMap((row) => {
      const texts = row.map((cell) => toAscii(cell?.text ?? ''))
      const isWrong = addsUp(texts, names) === false
      const own = others.map((column) => row[column])
      const counted = colours.flatMap((column) => {
        const cell = row[column]
        const isNone = !cell || (!cell.isDoubtful && hasNoPieces(toAscii(cell.text)))
        return !isNone ? [{ cell, colour: columns[column]?.header ?? '' }] : []
      })
      if (counted.length === 0) return [[...own, undefined, undefined]]
      return counted.map(({ cell, colour }): readonly (SlipCell | undefined)[] => [
        ...own,
        { ...cell, text: colour, isDoubtful: !isSpelledAsColour(colour) },
        { ...cell, isDoubtful: cell.isDoubtful || isWrong },
      ])
    }),
  }
}
