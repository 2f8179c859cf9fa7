/** Suppliers write a code once for all its colours: above them, or in the first line. */

import { hasNoPieces } from '../../recognition/slips/sizeMatrix'
import { readSizeHeader } from '../../recognition/slips/slipColumns'
import { isOfCounts } from '../../recognition/slips/slipFields'
import { hasCode, isDitto, mayBeDitto, readSlipLine } from '../../recognition/slips/slipLines'
import { addsUp } from '../cells/lineSums'
import { UNREAD } from '../ink/ink'
import { type Doubt, unclear } from './doubts'
import { readSpecs } from './specs'

type Line = readonly string[]

/** A line of the slip, and what is doubtful about it. */
export interface SlipRow {
  readonly texts: Line
  readonly doubts: readonly Doubt[]
}

const IDENTITY: readonly string[] = ['款号', '名称', '商品']
const OF_HEADINGS: readonly string[] = [...IDENTITY, '序', '单价', '备注']

/** Each line with its own code. Lines that only head others are gone. */
export function repeatFromAbove(
  rows: readonly SlipRow[],
  names: readonly string[],
): readonly SlipRow[] {
  const written = rows.map((row) => describeRow(row, names))
  const lines = readHeadings(written, names)
  const isPricedOnce = lines.every(({ code, price }) => code !== '' || !/\d/.test(price))
  const hasCodes = hasCode(written.find(({ code }) => code !== '')?.code ?? '')
  let last: Line = []
  return lines.map(({ texts, doubts, code, price, isGoods, heading }) => {
    if (!isGoods) return { texts, doubts }
    const above = heading ?? last
    const isSameStyle = goesOn(texts, above, names)
    last = (isSameStyle ? fillGaps(texts, above, names, isPricedOnce) : texts).map(
      (text, column) =>
        isRepeated(text, names[column], above[column]) ? (above[column] ?? '') : text,
    )
    if (isSameStyle) return { texts: last, doubts }
    // Among codes, goods without one may be a charge, and a small eleven looks like a ditto mark.
    const isOdd = hasCodes && !hasCode(code) && doubts.length === 0
    const isGuessed = isDitto(price) && !addsUp(last, names)
    const own = [
      ...(isOdd ? [unclear('款号', code)] : []),
      ...(isGuessed ? [unclear('单价', price)] : []),
    ]
    return { texts: last, doubts: [...doubts, ...own] }
  })
}

function findCodes(names: readonly string[]): number {
  return names.findIndex((name) => name === '款号' || name === '商品')
}

/** With what tells headings from the lines below them. */
function describeRow(row: SlipRow, names: readonly string[]) {
  const { kind } = readSlipLine(new Map(names.map((name, at) => [name, row.texts[at] ?? ''])))
  const code = row.texts[findCodes(names)] ?? ''
  const price = row.texts[names.indexOf('单价')] ?? ''
  // 押金 is no golden colour.
  const specs = kind === 'charge' ? undefined : readSpecs(code)
  const filled = names.filter((_, column) => !hasNoPieces(row.texts[column] ?? ''))
  const isNamed = filled.every((name) => OF_HEADINGS.includes(name))
  const isCounted = filled.some(isOfCounts)
  // Pieces that share a cell with their size may be what can't be read.
  const isGoods =
    kind === 'goods' || row.doubts.some(({ header }) => header === '颜色' || header === '尺码')
  // Pieces without a price of their own stand beside a colour, whatever was read.
  const isMisread =
    isGoods && isCounted && !price && !specs && code !== '' && !hasCode(code) && !mayBeDitto(code)
  return { ...row, code, price, specs, isNamed, isCounted, isGoods, isMisread }
}
type DescribedRow = ReturnType<typeof describeRow>

function isHeading(
  { code, price, specs, isNamed }: DescribedRow,
  next: DescribedRow | undefined,
): boolean {
  if (!next || !isNamed || (!code && !price)) return false
  if (!next.code) return hasCode(code) && !price && next.isCounted
  if (!next.specs && !(hasCode(code) && next.isMisread)) return false
  // A colour without a price has lost its pieces.
  return price ? !next.price : !specs
}

/** Below a heading, colour and size stand where the code would. What it says besides is told with its first line. */
function readHeadings(lines: readonly DescribedRow[], names: readonly string[]) {
  const codes = findCodes(names)
  let heading: DescribedRow | undefined
  return lines.flatMap((line, at) => {
    if (isHeading(line, lines[at + 1])) {
      heading = line
      return []
    }
    const { code, isMisread } = line
    const specs = heading && (line.specs ?? (isMisread ? { 颜色: code, 尺码: '' } : undefined))
    // A colour that stands below no code has lost the one above it.
    const isUnclear = specs ? isMisread : readSpecs(code.replace(/[A-Z]+$/, ''))?.颜色
    const above = lines[at - 1] === heading ? heading : undefined
    if (line.isGoods && !specs && code !== '') heading = undefined
    return [
      {
        ...line,
        isGoods: Boolean(line.isGoods || specs || above),
        heading: above?.texts.map((text, column) => (column === codes ? text || UNREAD : text)),
        texts: line.texts.map((text, column) => {
          const name = names[column]
          if (name === '备注') return [above?.texts[column], text].filter(Boolean).join(' ')
          if (!specs) return text
          if (column === codes) return ''
          return text || (name === '颜色' || name === '尺码' ? specs[name] : '')
        }),
        doubts: [
          ...(above?.doubts ?? []),
          ...(above?.code === '' ? [unclear('款号', '')] : []),
          ...line.doubts,
          ...(isUnclear ? [unclear('颜色', code)] : []),
        ],
      },
    ]
  })
}

/** Where goods are named, the reader takes ditto marks for ones. */
function isRepeated(text: string, name = '', above = '1'): boolean {
  const mayBeMark = IDENTITY.includes(name) && mayBeDitto(text)
  return isDitto(text) || (mayBeMark && (/\D/.test(text) || /^$|\D|\d{3}/.test(above)))
}

/** Whether it is of the goods above. Gifts have no code, either, but names of their own. */
function goesOn(line: Line, above: Line, names: readonly string[]): boolean {
  const isAsAbove = (column: number) =>
    line[column] === above[column] || isRepeated(line[column] ?? '', names[column], above[column])
  const [codes, called] = [findCodes(names), names.indexOf('名称')]
  return line[codes] ? isAsAbove(codes) : !line[called] || isAsAbove(called)
}

/** What is left out is as above. */
function fillGaps(line: Line, above: Line, names: readonly string[], isPricedOnce: boolean): Line {
  // A line with a number of its own is another colour or size at least.
  const isSpec = (name: string) =>
    name === '颜色' || name === '尺码' || readSizeHeader(name) !== null
  const takesCode =
    !line[names.indexOf('序')] || names.some((name, column) => line[column] && isSpec(name))
  return fillPrice(line, above, names, isPricedOnce).map((text, column) =>
    text === '' && takesCode && IDENTITY.includes(names[column] ?? '')
      ? (above[column] ?? '')
      : text,
  )
}

/**
 * Among numbers a ditto mark may as well be eleven, and a blank overlooked: the amount tells, or that the slip has each
 * price but once.
 */
function fillPrice(line: Line, above: Line, names: readonly string[], isPricedOnce: boolean): Line {
  const column = names.indexOf('单价')
  const price = line[column] ?? ''
  if ((price !== '' && !mayBeDitto(price)) || addsUp(line, names)) return line
  const filled = line.map((text, own) => (own === column ? (above[own] ?? '') : text))
  return (addsUp(filled, names) ?? (price !== '' || isPricedOnce)) ? filled : line
}
