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
  const codeColumn = findCodes(names)
  const lines = rows.map((row) => describeRow(row, names))
  const headings = lines.map((line, at) => (isHeading(line, lines[at + 1]) ? line : undefined))
  const isPricedOnce = lines.every(({ code, price }) => code !== '' || !/\d/.test(price))
  let above: { readonly texts: Line; readonly isHeaded: boolean } = { texts: [], isHeaded: false }
  return lines.flatMap((line, at) => {
    if (headings[at]) {
      const texts = line.texts.map((text, own) => (own === codeColumn ? text || UNREAD : text))
      above = { texts, isHeaded: true }
      return []
    }
    const { texts, doubts, isBelow } = readBelow(line, headings[at - 1], above.isHeaded, names)
    // Pieces that share a cell with their size may be what can't be read.
    const hasUnclearSpecs = line.doubts.some(({ header }) => header === '颜色' || header === '尺码')
    if (!isBelow && !isGoods(texts, names) && !hasUnclearSpecs) return [{ texts, doubts }]
    const isHeaded = above.isHeaded && !texts[codeColumn]
    above = { texts: repeatLine(texts, above.texts, names, isPricedOnce || isHeaded), isHeaded }
    return [{ texts: above.texts, doubts }]
  })
}

function findCodes(names: readonly string[]): number {
  return names.findIndex((name) => name === '款号' || name === '商品')
}

/** With what tells headings from the lines below them. */
function describeRow(row: SlipRow, names: readonly string[]) {
  const code = row.texts[findCodes(names)] ?? ''
  const price = row.texts[names.indexOf('单价')] ?? ''
  const specs = readSpecs(code)
  const filled = names.filter((_, column) => !hasNoPieces(row.texts[column] ?? ''))
  const isNamed = filled.every((name) => OF_HEADINGS.includes(name))
  const isCounted = filled.some(isOfCounts)
  // Pieces without a price of their own stand beside a colour, whatever was read.
  const isMisread =
    isCounted && !price && !specs && code !== '' && !hasCode(code) && !mayBeDitto(code)
  return { ...row, code, price, specs, isNamed, isCounted, isMisread }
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
function readBelow(
  { texts, doubts, code, specs, isMisread }: DescribedRow,
  heading: DescribedRow | undefined,
  isHeaded: boolean,
  names: readonly string[],
) {
  const own = isHeaded && (specs ?? (isMisread && { 颜色: code, 尺码: '' }))
  // A colour that stands below no code has lost the one above it.
  const isUnclear = own ? isMisread : readSpecs(code.replace(/[A-Z]+$/, ''))?.颜色
  return {
    isBelow: Boolean(own),
    texts: texts.map((text, column) => {
      const name = names[column]
      if (name === '备注') return [heading?.texts[column], text].filter(Boolean).join(' ')
      if (!own) return text
      if (column === findCodes(names)) return ''
      return text || (name === '颜色' || name === '尺码' ? own[name] : '')
    }),
    doubts: [
      ...(heading?.doubts ?? []),
      ...(heading?.code === '' ? [unclear('款号', '')] : []),
      ...doubts,
      ...(isUnclear ? [unclear('颜色', code)] : []),
    ],
  }
}

function isGoods(line: Line, names: readonly string[]): boolean {
  return readSlipLine(new Map(names.map((name, at) => [name, line[at] ?? '']))).kind === 'goods'
}

function repeatLine(
  line: Line,
  above: Line,
  names: readonly string[],
  isPricedOnce: boolean,
): Line {
  const isRepeated = (text: string, column: number) =>
    isDitto(text) ||
    (IDENTITY.includes(names[column] ?? '') &&
      mayBeDitto(text) &&
      (/\D/.test(text) || /^$|\D|\d{3}/.test(above[column] ?? '1')))
  const codeColumn = findCodes(names)
  const code = line[codeColumn] ?? ''
  const isSameStyle = code === '' || isRepeated(code, codeColumn)
  // Only goods take a code, and a line with a number of its own is another colour or size at least.
  const takesCode = line.some((text, column) => {
    const name = names[column] ?? ''
    if (text === '') return false
    if (name === '单价') return !line[names.indexOf('序')]
    return name === '颜色' || name === '尺码' || readSizeHeader(name) !== null
  })
  return (isSameStyle ? fillPrice(line, above, names, isPricedOnce) : line).map((text, column) => {
    const isLeftOut =
      text === '' && isSameStyle && takesCode && IDENTITY.includes(names[column] ?? '')
    return isLeftOut || isRepeated(text, column) ? (above[column] ?? '') : text
  })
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
