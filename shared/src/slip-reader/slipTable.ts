/** From the lines of text on a photographed slip to its table of goods. */

import { isPackOfPieces } from '../recognition/slips/handwrittenNumbers'
import type { OcrTableData } from '../recognition/slips/ocrTable'
import {
  isPurchaseOcrSizeMatrixHeader,
  normalizePurchaseOcrTableHeader,
} from '../recognition/slips/slipColumns'
import { isOfNumbers, separateTables } from '../recognition/slips/slipFields'
import { isItemNoLackingDigit } from '../recognition/slips/slipIdentity'
import { mayBeDitto } from '../recognition/slips/slipLines'
import { inferPurchaseOcrStyleColumnFromHeaders } from '../recognition/slips/slipStyleColumn'
import { matrixToOcrTableData } from '../recognition/slips/tableMatrix'
import { separateColours } from './colourColumns'
import { UNREAD } from './ink'
import { addsUp } from './lineSums'
import { isOddPrice } from './raisedDigits'
import { repeatFromAbove } from './repeats'
import type { SlipGrid } from './slipGrid'
import { separateSpecs } from './specs'
import {
  findOtherCode,
  isKnownHeader,
  isUnlikeOtherCodes,
  spellCode,
  spellHeaders,
  spellNumber,
  spellSizes,
  toAscii,
} from './spelling'
import { readStrokes } from './strokes'
import { isOneColour, readColourCounts, splitWrittenCounts } from './writtenCounts'

type Columns = Pick<SlipGrid, 'columns' | 'rows'>
type Line = readonly string[]

/** They tell nothing of what is bought. */
const UNUSED_HEADERS: readonly string[] = ['单位', '吊牌价', '零售价', '库位', '包数', '每包']
/** What stands in other columns, or in place of a code, may belong there. */
const ADDED_HEADERS: readonly string[] = ['颜色', '尺码', '数量', '备注']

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
  const code = known.find(({ text }) => normalizePurchaseOcrTableHeader(text) === '款号')
  const writtenAs = (row: SlipGrid['rows'][number]) =>
    spellCode(toAscii((code && row[code.columnIndex]?.text) ?? ''))
  // Among codes with digits a mere stroke is none, but what is left of a ruled line.
  const hasDigits = rows.filter((row) => /\d{2}/.test(writtenAs(row))).length > 1
  const isSpot = (text: string) => hasDigits && /^[IL]$/.test(text)
  const isUnsure = (row: SlipGrid['rows'][number]) =>
    Boolean(code && row[code.columnIndex]?.isDoubtful)
  const priceColumn = known.find(({ text }) => normalizePurchaseOcrTableHeader(text) === '单价')
  const prices = rows.map((row) =>
    toAscii((priceColumn && row[priceColumn.columnIndex]?.text) ?? ''),
  )
  const codes = tellCodesApart(
    rows.map((row, at) => ({
      text: isSpot(writtenAs(row)) ? '' : writtenAs(row),
      isUnsure: isUnsure(row),
      price: prices[at] ?? '',
    })),
  )
  const unsure = codes.filter((_, at) => isUnsure(rows[at] ?? []))
  // One that was misread hides what the others have in common.
  const sure = codes.filter((own) => !unsure.includes(own))
  const shortest = Math.min(...sure.filter(Boolean).map((own) => own.length))
  const mayBeNone = (own: string | undefined) =>
    own &&
    unsure.includes(own) &&
    /^[ -~]+$/.test(own) &&
    !mayBeDitto(own) &&
    own.length <= shortest / 2
  const written = rows.map((row, at) => {
    const own = codes[at] ?? ''
    const textAt = (head: Head) => {
      const text = toAscii(row[head.columnIndex]?.text ?? '')
      return head === code && (isSpot(text) || own === UNREAD) ? own : text
    }
    const line = countedBy(
      unit && textAt(unit),
      [...known.map(textAt), ...added.map(() => '')],
      names,
    )
    const doubts = heads.flatMap(({ columnIndex, text: header }) => {
      const cell = row[columnIndex]
      return cell?.isDoubtful && header !== '序'
        ? [{ header, text: `${cell.text} 看不清，请核对` }]
        : []
    })
    // Pieces that are missing beside a code may have been read as its end.
    const mostAdded = code && !row[code.columnIndex + 1] ? 2 : 0
    const otherCode = findOtherCode(own, codes)
    if (otherCode) doubts.push({ header: '款号', text: `也可能是 ${otherCode}，请核对` })
    else if ([codes, sure].some((others) => isUnlikeOtherCodes(own, others, mostAdded))) {
      doubts.push({ header: '款号', text: `${own} 与其他款号写法不同，请核对` })
    }
    // What is left of a ruled line may seem to be a code: then the colour below belongs to these goods.
    if (mayBeNone(codes[at + 1]))
      doubts.push({ header: '款号', text: '下一行可能也是这一款，请核对' })
    const price = line[names.indexOf('单价')] ?? ''
    if (addsUp(line, names) !== true && isOddPrice(price, prices)) {
      doubts.push({ header: '单价', text: `${price} 与其他单价相差很多，请核对` })
    }
    // 7403衬衫 below the names is no more of the code above.
    const joined =
      code &&
      !own &&
      row.find((cell) => /^(?=.?\d)[A-Z\d]{3,}\p{Script=Han}/u.test(cell?.text ?? ''))
    if (joined) doubts.push({ header: '款号', text: `${joined.text} 看不清，请核对` })
    // What was read as G55 may be more of G556.
    const short = unsure.find((other) => !mayBeDitto(other) && isItemNoLackingDigit(other, own))
    if (short) doubts.push({ header: '款号', text: `${short} 也可能是 ${own}，请核对` })
    const rest = [...others.map((head) => ({ header: head.text, text: textAt(head) })), ...doubts]
    return addOthers(line, names, rest)
  })
  const split = repeatFromAbove(spellLines(written, names), names).flatMap((line) =>
    splitWrittenCounts(line, names).map((own) => separateSpecs(own, names)),
  )
  const lines = askForPieces(split, names)
  const used = names.flatMap((name, column) =>
    column < known.length || lines.some((line) => line[column])
      ? [{ header: known[column]?.text ?? name, column }]
      : [],
  )
  const read = rows.flat().flatMap((cell) => (cell ? [cell.confidence] : []))
  const confidence = Math.min(mean(read), shareOfRightSums(names, lines))
  return matrixToOcrTableData(
    {
      prefixRows: [],
      rawHeaders: used.map(({ header }) => header),
      dataRows: lines.map((line) => used.map(({ column }) => line[column] ?? '')),
    },
    { metadata: { source: 'slip-reader', confidence, duration } },
  )
}

interface WrittenCode {
  readonly text: string
  readonly isUnsure: boolean
  readonly price: string
}

/** Goods have one price: what seems to be their code again, beside another price, is that of others. */
function tellCodesApart(codes: readonly WrittenCode[]): readonly string[] {
  return codes.map(({ text, isUnsure, price }, at) => {
    const isOfOthers = codes.some(
      (other, place) =>
        other.text === text &&
        (place < at || !other.isUnsure) &&
        /\d/.test(other.price) &&
        other.price !== price,
    )
    return isUnsure && !mayBeDitto(text) && /\d/.test(price) && isOfOthers ? UNREAD : text
  })
}

/** Of tables that stand side by side each goes on where the one before it ends. */
function stackTables({ columns, rows }: Columns): Columns {
  const names = spellHeaders(columns.map(({ header }) => header)).map(
    normalizePurchaseOcrTableHeader,
  )
  const tables = separateTables(names).map((own) =>
    own.flatMap((name, column) => (name === undefined ? [] : [column])),
  )
  const headersOf = (own: readonly number[]) => own.map((column) => names[column]).join()
  const [first = []] = tables
  if (tables.some((own) => headersOf(own) !== headersOf(first))) return { columns, rows }
  return {
    columns: columns.filter((_, column) => first.includes(column)),
    rows: tables.flatMap((own) => rows.map((row) => own.map((column) => row[column]))),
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
    if (!filled[colour] && colours.length > 0 && colours.every(({ name }) => isOneColour(name))) {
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
function askForPieces(lines: readonly Line[], names: readonly string[]): readonly Line[] {
  const quantity = names.indexOf('数量')
  const isOfSpec = (line: Line) =>
    Boolean(line[names.indexOf('颜色')] || line[names.indexOf('尺码')])
  const listed = lines.filter(isOfSpec)
  const counted = listed.filter((line) => line[quantity])
  if (names.some(isPurchaseOcrSizeMatrixHeader) || counted.length <= listed.length / 2) return lines
  return lines.map((line) =>
    !line[quantity] && isOfSpec(line) && line[names.indexOf('单价')]
      ? line.map((text, column) => (column === quantity ? UNREAD : text))
      : line,
  )
}

/** Texts as they are meant, each by its column. */
function spellLines(lines: readonly Line[], names: readonly string[]): readonly Line[] {
  const sizes = spellSizes(lines.map((line) => line[names.indexOf('尺码')] ?? ''))
  return lines.map((line, row) => {
    const spelled = line.map((text, column) => {
      const name = names[column] ?? ''
      if (name === '尺码') return sizes[row] ?? ''
      if (name === '款号') return spellCode(text)
      return isOfNumbers(name) ? spellNumber(text) : text
    })
    return readStrokes(spelled, names)
  })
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
