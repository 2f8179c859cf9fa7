/** Suppliers write a code once for all its colours: above them, or in the first line. */

import { readSizeHeader } from '../recognition/slips/slipColumns'
import { isOfNumbers } from '../recognition/slips/slipFields'
import { hasCode, isDitto, mayBeDitto, readSlipLine } from '../recognition/slips/slipLines'
import { addsUp } from './lineSums'
import { readSpecs } from './specs'

type Line = readonly string[]

const IDENTITY: readonly string[] = ['款号', '名称', '商品']

/** Each line with its own code. Lines that only head others are gone. */
export function repeatFromAbove(lines: readonly Line[], names: readonly string[]): readonly Line[] {
  const codeColumn = names.findIndex((name) => name === '款号' || name === '商品')
  const codeOf = (line: Line) => line[codeColumn] ?? ''
  const isGoods = (line: Line) =>
    readSlipLine(new Map(names.map((name, column) => [name, line[column] ?? '']))).kind === 'goods'
  const isPricedOnce = lines.every(
    (line) => codeOf(line) !== '' || !/\d/.test(line[names.indexOf('单价')] ?? ''),
  )
  let above: Line = []
  let isHeaded = false

  const isHeading = (line: Line, next: Line | undefined) =>
    next !== undefined &&
    codeOf(line) !== '' &&
    line.every((text, column) => text === '' || IDENTITY.includes(names[column] ?? '')) &&
    next.some((text, column) => /\d/.test(text) && isOfNumbers(names[column] ?? '')) &&
    (codeOf(next) === '' ? hasCode(codeOf(line)) : readSpecs(codeOf(next)) !== undefined)

  /** Below a heading, colour and size stand where the code would. */
  const withSpecs = (line: Line) => {
    const specs = isHeaded ? readSpecs(codeOf(line)) : undefined
    if (!specs) return line
    return line.map((text, column) => {
      if (column === codeColumn) return ''
      const name = names[column]
      return text || (name === '颜色' || name === '尺码' ? specs[name] : '')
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
    return (isSameStyle ? fillPrice(line, above, names, isPricedOnce) : line).map(
      (text, column) => {
        const isLeftOut =
          text === '' && isSameStyle && takesCode && IDENTITY.includes(names[column] ?? '')
        return isLeftOut || isRepeated(text, column) ? (above[column] ?? '') : text
      },
    )
  }

  return lines.flatMap((written, row) => {
    if (isHeading(written, lines[row + 1])) {
      above = written
      isHeaded = true
      return []
    }
    const line = withSpecs(written)
    if (!isGoods(line)) return [line]
    if (codeOf(line) !== '') isHeaded = false
    above = repeat(line)
    return [above]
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
