/** Suppliers write a code once for all its colours: above them, or in the first line. */

import { readSizeHeader } from '../recognition/slips/slipColumns'
import {
  hasCode,
  isDitto,
  isOfNumbers,
  mayBeDitto,
  readSlipLine,
} from '../recognition/slips/slipLines'
import { hasColorWord } from '../recognition/speech/spokenAttributes'

import { addsUp } from './lineSums'

type Line = readonly string[]

const IDENTITY: readonly string[] = ['款号', '名称', '商品']
/** What only goods have: a line without them takes no code from above. */
const OF_GOODS: readonly string[] = ['单价', '颜色', '尺码']

/** Each line with its own code. Lines that only head others are gone. */
export function repeatFromAbove(lines: readonly Line[], names: readonly string[]): readonly Line[] {
  const codeColumn = names.findIndex((name) => name === '款号' || name === '商品')
  const codeOf = (line: Line) => line[codeColumn] ?? ''
  const isGoods = (line: Line) =>
    readSlipLine(new Map(names.map((name, column) => [name, line[column] ?? '']))).kind === 'goods'
  let above: Line = []
  let isHeaded = false

  const isHeading = (line: Line, next: Line | undefined) =>
    next !== undefined &&
    hasCode(codeOf(line)) &&
    line.every((text, column) => text === '' || IDENTITY.includes(names[column] ?? '')) &&
    next.some((text, column) => /\d/.test(text) && isOfNumbers(names[column] ?? '')) &&
    (codeOf(next) === '' || readSpecs(codeOf(next)) !== undefined)

  /** Below a heading, colour and size stand where the code would. */
  const withSpecs = (line: Line) => {
    const specs = isHeaded ? readSpecs(codeOf(line)) : undefined
    if (!specs) return line
    return line.map((text, column) => {
      if (column === codeColumn) return ''
      return text || (specs[names[column] ?? ''] ?? '')
    })
  }

  const repeat = (line: Line) => {
    const isRepeated = (text: string, column: number) =>
      isDitto(text) ||
      (IDENTITY.includes(names[column] ?? '') &&
        mayBeDitto(text) &&
        /\D|\d{3}/.test(above[column] ?? ''))
    const isSameStyle = codeOf(line) === '' || isRepeated(codeOf(line), codeColumn)
    const takesCode = line.some(
      (text, column) =>
        text !== '' &&
        (OF_GOODS.includes(names[column] ?? '') || readSizeHeader(names[column] ?? '') !== null),
    )
    return (isSameStyle ? fillPrice(line, above, names) : line).map((text, column) => {
      const isLeftOut =
        text === '' && isSameStyle && takesCode && IDENTITY.includes(names[column] ?? '')
      return isLeftOut || isRepeated(text, column) ? (above[column] ?? '') : text
    })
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

/** Among numbers a ditto mark may as well be eleven, and a blank overlooked: the amount tells. */
function fillPrice(line: Line, above: Line, names: readonly string[]): Line {
  const column = names.indexOf('单价')
  const price = line[column] ?? ''
  if ((price !== '' && !mayBeDitto(price)) || addsUp(line, names)) return line
  const filled = line.map((text, own) => (own === column ? (above[own] ?? '') : text))
  return (addsUp(filled, names) ?? price !== '') ? filled : line
}

/** 红 M is a colour and a size, and 110-120 a size; undefined for what names goods. */
function readSpecs(text: string): Readonly<Record<string, string>> | undefined {
  const words = text.split(/[\s/]+|(?<=\p{Script=Han})(?=[A-Za-z\d])/u).filter(Boolean)
  const sizes = words.filter(isSize)
  const colours = words.filter((word) => !isSize(word))
  const isRead =
    words.length > 0 &&
    sizes.length <= 1 &&
    colours.length <= 1 &&
    colours.every((word) => /^\p{Script=Han}{1,4}$/u.test(word) && hasColorWord(word))
  return isRead ? { 颜色: colours[0] ?? '', 尺码: sizes[0] ?? '' } : undefined
}

/** From 200 on it is rather a code. */
function isSize(word: string): boolean {
  return (
    /^\d{2,3}-\d{2,3}$/.test(word) || (readSizeHeader(word) !== null && !/^[2-9]\d\d/.test(word))
  )
}
