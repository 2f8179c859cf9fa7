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
  const lines = rows.map(({ texts }) => texts)
  const codeColumn = names.findIndex((name) => name === '款号' || name === '商品')
  const codeOf = (line: Line) => line[codeColumn] ?? ''
  const isGoods = (line: Line) =>
    readSlipLine(new Map(names.map((name, column) => [name, line[column] ?? '']))).kind === 'goods'
  const isPricedOnce = lines.every(
    (line) => codeOf(line) !== '' || !/\d/.test(line[names.indexOf('单价')] ?? ''),
  )
  const price = names.indexOf('单价')
  let above: Line = []
  let isHeaded = false
  let remark = ''
  let doubtsAbove: SlipRow['doubts'] = []

  const isCounted = (line: Line) =>
    line.some((text, column) => !hasNoPieces(text) && isOfCounts(names[column] ?? ''))

  const specsOf = (line: Line) => readSpecs(codeOf(line))
  /** Pieces without a price of their own stand beside a colour, whatever was read. */
  const isMisread = (line: Line) =>
    codeOf(line) !== '' &&
    !specsOf(line) &&
    !hasCode(codeOf(line)) &&
    !mayBeDitto(codeOf(line)) &&
    !line[price] &&
    isCounted(line)

  const isHeading = (line: Line, next: Line | undefined) => {
    const isNamed = line.every(
      (text, column) => hasNoPieces(text) || OF_HEADINGS.includes(names[column] ?? ''),
    )
    if (!next || !isNamed || (codeOf(line) === '' && !line[price])) return false
    if (codeOf(next) === '') return hasCode(codeOf(line)) && !line[price] && isCounted(next)
    if (!specsOf(next) && !(hasCode(codeOf(line)) && isMisread(next))) return false
    // A colour without a price has lost its pieces.
    return line[price] ? !next[price] : !specsOf(line)
  }

  /** Below a heading, colour and size stand where the code would. */
  const withSpecs = (line: Line) => {
    const text = codeOf(line)
    const specs = specsOf(line) ?? (isMisread(line) ? { 颜色: text, 尺码: '' } : undefined)
    if (!isHeaded || !specs) return line
    return line.map((own, column) => {
      const name = names[column]
      if (column === codeColumn) return ''
      return own || (name === '颜色' || name === '尺码' ? specs[name] : '')
    })
  }

  const repeat = (line: Line) => {
    const isRepeated = (text: string, column: number) =>
      isDitto(text) ||
      (IDENTITY.includes(names[column] ?? '') &&
        mayBeDitto(text) &&
        (/\D/.test(text) || /^$|\D|\d{3}/.test(above[column] ?? '1')))
    const isSameStyle = codeOf(line) === '' || isRepeated(codeOf(line), codeColumn)
    // Only goods take a code, and a line with a number of its own is another colour or size at least.
    const takesCode = line.some((text, column) => {
      const name = names[column] ?? ''
      if (text === '') return false
      if (name === '单价') return !line[names.indexOf('序')]
      return name === '颜色' || name === '尺码' || readSizeHeader(name) !== null
    })
    return (isSameStyle ? fillPrice(line, above, names, isPricedOnce || isHeaded) : line).map(
      (text, column) => {
        const isLeftOut =
          text === '' && isSameStyle && takesCode && IDENTITY.includes(names[column] ?? '')
        return isLeftOut || isRepeated(text, column) ? (above[column] ?? '') : text
      },
    )
  }

  return rows.flatMap(({ texts: written, doubts }, row) => {
    if (isHeading(written, lines[row + 1])) {
      above = written.map((text, column) => (column === codeColumn ? text || UNREAD : text))
      isHeaded = true
      remark = written[names.indexOf('备注')] ?? ''
      doubtsAbove = codeOf(written) === '' ? [...doubts, unclear('款号', '')] : doubts
      return []
    }
    const line = withSpecs(written).map((text, column) =>
      names[column] === '备注' ? [remark, text].filter(Boolean).join(' ') : text,
    )
    const isBelow = isHeaded && codeOf(line) !== codeOf(written)
    // A colour that stands below no code has lost the one above it.
    const isLost = !isBelow && readSpecs(codeOf(written).replace(/[A-Z]+$/, ''))?.颜色
    const isUnclear = isLost || (isHeaded && isMisread(written))
    const doubt = isUnclear ? [unclear('颜色', codeOf(written))] : []
    const own = { doubts: [...doubtsAbove, ...doubts, ...doubt] }
    remark = ''
    doubtsAbove = []
    // Pieces that share a cell with their size may be what can't be read.
    const hasUnclearSpecs = doubts.some(({ header }) => header === '颜色' || header === '尺码')
    if (!isBelow && !isGoods(line) && !hasUnclearSpecs) return [{ ...own, texts: line }]
    if (codeOf(line) !== '') isHeaded = false
    above = repeat(line)
    return [{ ...own, texts: above }]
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
