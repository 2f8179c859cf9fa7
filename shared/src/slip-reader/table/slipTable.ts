/** From the lines of text on a photographed slip to its table of goods. */

import { isPackOfPieces } from '../../recognition/slips/handwrittenNumbers'
import type { OcrTableData } from '../../recognition/slips/ocrTable'
import {
  isPurchaseOcrSizeMatrixHeader,
  normalizePurchaseOcrTableHeader,
} from '../../recognition/slips/slipColumns'
import { isOfNumbers, separateTables } from '../../recognition/slips/slipFields'
import { inferPurchaseOcrStyleColumnFromHeaders } from '../../recognition/slips/slipStyleColumn'
import { matrixToOcrTableData } from '../../recognition/slips/tableMatrix'
import { hasColorWord } from '../../recognition/speech/spokenAttributes'
import { wordList } from '../../recognition/text/wordList'
import { addsUp } from '../cells/lineSums'
import { UNREAD } from '../ink/ink'
import { readStrokes } from '../ink/strokes'
import { separateColours } from './colourColumns'
import { findDoubts } from './doubts'
import { repeatFromAbove, type SlipRow } from './repeats'
import type { SlipGrid } from './slipGrid'
import { separateSpecs } from './specs'
import {
  isKnownHeader,
  spellCodes,
  spellHeaders,
  spellNumber,
  spellSizes,
  toAscii,
} from './spelling'
import { readColourCounts, splitWrittenCounts } from './writtenCounts'

type Columns = Pick<SlipGrid, 'columns' | 'rows'>
type Line = readonly string[]

/** They tell nothing of what is bought. */
const UNUSED_HEADERS = wordList('单位, 吊牌价, 零售价, 原价, 库位, 包数, 每包')
/** What stands in other columns, or in place of a code, may belong there. */
const ADDED_HEADERS: readonly string[] = ['颜色', '尺码', '数量', '备注']
const SPECS: readonly string[] = ['颜色', '尺码']

/** The form that the device parses: known headers only, and each line with its own code. */
export function toOcrTable(grid: Columns, duration: number): OcrTableData {
  const { columns, rows } = separateColours(stackTables(grid))
  const heads = nameColumns({ columns, rows })
  const known = heads.filter(({ text }) => isKnownHeader(text))
  const others = heads.filter(({ text }) => !isKnownHeader(text) && !UNUSED_HEADERS.includes(text))
  const knownNames = known.map(({ text }) => normalizePurchaseOcrTableHeader(text))
  const added = ADDED_HEADERS.filter((name) => !knownNames.includes(name))
  const names = [...knownNames, ...added]
  const unit = heads.find(({ text }) => text === '单位')
  const doubts = findDoubts(
    heads.map(({ text }) => text),
    rows,
  )
  const written = rows.map((row, at): SlipRow => {
    const textAt = ({ columnIndex }: Head) => toAscii(row[columnIndex]?.text ?? '')
    const line = countedBy(
      unit && textAt(unit),
      [...known.map(textAt), ...added.map(() => '')],
      names,
    )
    const rest = others.map((head) => ({ header: head.text, text: textAt(head) }))
    return { texts: addOthers(line, names, rest), doubts: doubts[at] ?? [] }
  })
  const split = repeatFromAbove(spellLines(written, names), names)
    .flatMap((row) => splitWrittenCounts(row, names))
    .map((row) => ({ ...row, texts: separateSpecs(row.texts, names) }))
  const lines = askForPieces(split, names)
  const used = names.flatMap((name, column) =>
    column < known.length || lines.some(({ texts }) => texts[column])
      ? [{ header: known[column]?.text ?? name, column }]
      : [],
  )
  const texts = lines.map((line) => line.texts)
  return matrixToOcrTableData(
    {
      prefixRows: [],
      rawHeaders: used.map(({ header }) => header),
      dataRows: texts.map((line) => used.map(({ column }) => line[column] ?? '')),
    },
    {
      doubts: lines.flatMap(({ doubts }, at) => doubts.map((own) => ({ ...own, row: at + 1 }))),
      metadata: { source: 'slip-reader', confidence: confidenceOf(rows, names, texts), duration },
    },
  )
}

/** Of tables that stand side by side each goes on where the one before it ends, in columns of the same names. */
function stackTables({ columns, rows }: Columns): Columns {
  const names = spellHeaders(columns.map(({ header }) => header)).map(
    normalizePurchaseOcrTableHeader,
  )
  const tables = separateTables(names).map((own) =>
    // A size may come twice.
    own.map((name, at) => (name === undefined || own.indexOf(name) === at ? name : name + at)),
  )
  const all = [...new Set(tables.flat())].filter((name) => name !== undefined)
  const placeOf = (name: string) => Math.max(...tables.map((own) => own.indexOf(name)))
  return {
    columns: all.flatMap((name) => columns[placeOf(name)] ?? []),
    rows: tables.flatMap((own) => rows.map((row) => all.map((name) => row[own.indexOf(name)]))),
  }
}

/** What stands below them together is separated by its own words. */
const SHARED_HEADERS: ReadonlyMap<string, string> = new Map([
  ['颜色尺码', '颜色'],
  ['颜色/尺码', '颜色'],
])
const CODES: readonly string[] = ['款号', '商品']

interface Head {
  readonly columnIndex: number
  readonly text: string
}

function nameColumns({ columns, rows }: Columns): readonly Head[] {
  const headers = spellHeaders(columns.map(({ header }) => header))
  const first = rows.flatMap(([cell]) => (cell ? [spellNumber(toAscii(cell.text))] : []))
  const hasNames = headers.some((text) => normalizePurchaseOcrTableHeader(text) === '名称')
  const heads = headers.map((text, columnIndex) => {
    const mayCount =
      !isKnownHeader(columns[columnIndex]?.header ?? '') ||
      (hasNames && normalizePurchaseOcrTableHeader(text) === '款号')
    const isNumbering = columnIndex === 0 && mayCount && countsUp(first)
    return { columnIndex, text: isNumbering ? '序' : (SHARED_HEADERS.get(text) ?? text) }
  })
  // Where goods have no codes, their names tell them apart.
  const style =
    inferPurchaseOcrStyleColumnFromHeaders(heads.filter(({ text }) => !text.includes('日期'))) ??
    (heads.some(({ text }) => CODES.includes(normalizePurchaseOcrTableHeader(text)))
      ? undefined
      : heads.find(({ text }) => normalizePurchaseOcrTableHeader(text) === '名称'))
  return heads.map((head) => (head === style ? { ...head, text: '款号' } : head))
}

/** 1, 2, 3 and so on, or what a second page goes on with; numbers may be missing, and words stand below. */
function countsUp(texts: readonly string[]): boolean {
  const numbers = texts.filter((text) => /^\d+$/.test(text)).map(Number)
  const [first = 100] = numbers
  return (
    first < 100 &&
    numbers.length > texts.length / 2 &&
    numbers.every((number, place) => {
      const step = number - (numbers[place - 1] ?? number - 1)
      return step === 1 || step === 2
    })
  )
}

/** Three packs are never three pieces. */
function countedBy(unit: string | undefined, line: Line, names: readonly string[]): Line {
  if (!unit || !isPackOfPieces(unit)) return line
  return line.map((text, column) => (names[column] === '数量' && text ? text + unit : text))
}

/** Nothing on the paper is lost: what has no column of its own is told as a remark. */
function addOthers(
  line: Line,
  names: readonly string[],
  others: readonly { readonly header: string; readonly text: string }[],
): Line {
  const colour = names.indexOf('颜色')
  const remark = names.indexOf('备注')
  const filled = [...line]
  for (const { header, text } of others) {
    if (text === '') continue
    const colours = readColourCounts(text)
    if (!filled[colour] && colours.length > 0 && colours.every(({ name }) => hasColorWord(name))) {
      filled[colour] = text
      continue
    }
    // 退货 among the remarks would send the whole line back.
    const said = header.includes('退') ? `退 ${text} 件` : [header, text].filter(Boolean).join('：')
    filled[remark] = [filled[remark], said].filter(Boolean).join(' ')
  }
  return filled
}

/** Among lines that are counted, a colour or size whose pieces were overlooked would be missing without a word. */
function askForPieces(rows: readonly SlipRow[], names: readonly string[]): readonly SlipRow[] {
  const [quantity, price] = [names.indexOf('数量'), names.indexOf('单价')]
  const ofSpecs = rows.filter(({ texts }) =>
    names.some((name, column) => SPECS.includes(name) && texts[column]),
  )
  const uncounted = ofSpecs.filter(({ texts }) => !texts[quantity])
  const areCounted = uncounted.length < ofSpecs.length / 2
  if (names.some(isPurchaseOcrSizeMatrixHeader)) return rows
  return rows.map((row) => {
    const isAsked = row.doubts.length > 0 || (areCounted && row.texts[price])
    if (!uncounted.includes(row) || !isAsked) return row
    return { ...row, texts: row.texts.map((text, at) => (at === quantity ? UNREAD : text)) }
  })
}

/** Texts as they are meant, each by its column. */
function spellLines(lines: readonly SlipRow[], names: readonly string[]): readonly SlipRow[] {
  const sizes = spellSizes(lines.map(({ texts }) => texts[names.indexOf('尺码')] ?? ''))
  const codes = spellCodes(lines.map(({ texts }) => texts[names.indexOf('款号')] ?? ''))
  // Among codes with digits a mere stroke is none, but what is left of a ruled line.
  const hasDigits = codes.filter((code) => /\d{2}/.test(code)).length > 1
  return lines.map(({ texts: line, doubts }, row) => {
    const spelled = line.map((text, column) => {
      const name = names[column] ?? ''
      if (name === '尺码') return sizes[row] ?? ''
      if (name === '款号')
        return hasDigits && /^[IL]$/.test(codes[row] ?? '') ? '' : (codes[row] ?? '')
      return isOfNumbers(name) ? spellNumber(text) : text
    })
    return { texts: readStrokes(spelled, names), doubts }
  })
}

/** What is doubtful is told by itself. */
function confidenceOf(
  rows: SlipGrid['rows'],
  names: readonly string[],
  lines: readonly Line[],
): number {
  const told = rows.flatMap((row) =>
    row.flatMap((cell) =>
      cell && !cell.isDoubtful && cell.text !== UNREAD ? [cell.confidence] : [],
    ),
  )
  return Math.min(mean(told), shareOfRightSums(names, lines))
}

/** 1 where the slip has no sums to check. */
function shareOfRightSums(names: readonly string[], lines: readonly Line[]): number {
  const checks = lines.flatMap((line) => {
    const isRight = addsUp(line, names)
    return isRight === undefined ? [] : [isRight ? 1 : 0]
  })
  return checks.length === 0 ? 1 : mean(checks)
}

function mean(values: readonly number[]): number {
  return values.length === 0 ? 0 : values.reduce((sum, value) => sum + value, 0) / values.length
}
