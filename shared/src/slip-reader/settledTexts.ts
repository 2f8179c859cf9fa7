/** Texts that were found in the place of others, or together with them, each in its own column. */

import { isOfNumbers } from '../recognition/slips/slipFields'
import { hasColorWord } from '../recognition/speech/spokenAttributes'
import { groupMarks, type Ink, type Mark } from './ink'
import { DIGIT_WIDTH, isWithin, type Line } from './shareInk'
import { nearestColumn, type SlipGrid } from './slipGrid'

type Row = SlipGrid['rows'][number]

interface Settled {
  readonly row: Row
  readonly ink: Ink
}

export function settleTexts(row: Row, line: Line): Settled {
  const separate = separateJoined(dropJoined(row, line), line)
  return { ...separate, row: moveColours(separate.row, line.names) }
}

/** A colour that was written off to the side would take the place of its pieces. */
function moveColours(row: Row, names: readonly string[]): Row {
  const place = names.indexOf('颜色')
  const from = row.findIndex(
    (cell, column) =>
      cell &&
      isOfNumbers(names[column] ?? '') &&
      /^\p{Script=Han}+$/u.test(cell.text) &&
      hasColorWord(cell.text),
  )
  if (place < 0 || from < 0 || row[place]) return row
  return row.map((cell, column) =>
    column === place ? row[from] : column === from ? undefined : cell,
  )
}

const JOINED: ReadonlyMap<string, RegExp> = new Map([
  ['款号', /^[A-Za-z\d\s]+\p{Script=Han}/u],
  ['颜色', /^\p{Script=Han}+\s?[SMLX]/u],
  ['尺码', /^\p{Script=Han}+\s?[SMLX]/u],
])

/** The finder takes a colour and the code or size beside it for one text: each is read anew, in its own column. */
function dropJoined(row: Row, { columns, names, ink, letterHeight }: Line): Row {
  return row.map((cell, column) => {
    const joined = JOINED.get(names[column] ?? '')
    if (!cell || !joined?.test(cell.text)) return cell
    const groups = groupMarks(ink.marks, letterHeight).filter((group) => isWithin(group, cell))
    const own = new Set(groups.map((group) => nearestColumn(group, columns)))
    const isJoined = own.size > 1 && [...own].every((other) => other === column || !row[other])
    return isJoined ? undefined : cell
  })
}

/** A code that runs into the word beside it leaves no gap: their letters tell where one ends. */
function separateJoined(row: Row, written: Line): Settled {
  const { names, ink } = written
  const code = names.indexOf('款号')
  const word = ['颜色', '名称'].map((name) => names.indexOf(name)).find((place) => place >= 0) ?? -1
  const cell = row[code] ?? row[word]
  const [, digits, letters] =
    /^(?=\D*\d)([^\s\p{Script=Han}]+)\s?(\p{Script=Han}{1,5})$/u.exec(cell?.text ?? '') ?? []
  const isJoined = code >= 0 && word >= 0 && !(row[code] && row[word])
  const isColour = names[word] === '名称' || hasColorWord(letters ?? '')
  if (!isJoined || !cell || !digits || !letters || !isColour) return { row, ink }
  const share = (digits.length * DIGIT_WIDTH) / (digits.length * DIGIT_WIDTH + letters.length)
  const border = cell.left + (cell.right - cell.left) * share
  const starts = ink.marks.filter((mark) => isWithin(mark, cell)).map((mark) => mark.left)
  const start = starts.reduce(
    (best, own) => (Math.abs(own - border) < Math.abs(best - border) ? own : best),
    cell.right,
  )
  const isOfWord = (mark: Mark) => mark.left >= start && isWithin(mark, cell)
  return {
    row: row.map((own, column) => {
      if (column === code) return { ...cell, text: digits, right: start }
      return column === word ? { ...cell, text: letters, left: start } : own
    }),
    ink: {
      ...ink,
      // As if a ruled line parted them.
      marks: ink.marks.map((mark) => (isOfWord(mark) ? { ...mark, cell: mark.cell + 0.5 } : mark)),
    },
  }
}
