/** From a recognised table to lines of a purchase, with all that the user has to check. */

import { SKIP_SKU_ATTRIBUTE_NAMES } from '../../catalog/codes/codes'
import { lineAmount } from '../../money/cents'
import {
  checkDataQuality,
  cleanBusinessPrefixes,
  DATA_ISSUE_MESSAGES,
  type FieldCorrection,
  isPurchaseOcrStyleIdentifierField,
  PURCHASE_OCR_SUSPECTED_RETURN_MARKER_WARNING,
  processBusinessFields,
  validateBusinessAmount,
} from './businessFields'
import type { OcrTableData, SlipDoubt } from './ocrTable'
import { readSlipHeaders, type SlipHeaders } from './readSlipHeaders'
import { isPurchaseOcrExcludedIdentifierFieldName } from './slipColumns'
import {
  AMOUNT_HEADERS,
  REQUIRED_HEADERS,
  readFields,
  type SlipFields,
  separateTables,
} from './slipFields'
import { readSlipLine } from './slipLines'
import { preparePurchaseOcrMatrixTable } from './slipMatrix'
import { type CountedGoods, countGoods, findWrongTotal } from './slipTotals'
import { detectPurchaseOcrHeaderRowIndex } from './tableMatrix'
import { findUnreadSpecs } from './unreadSpecs'
import {
  findDoubts,
  findPartsReturned,
  markReturns,
  readWrittenLines,
  tellNotes,
} from './writtenLines'

export type OcrIssueCode =
  | 'SUSPECTED_RETURN_PREFIX'
  | 'INVALID_QUANTITY'
  | 'INVALID_PRICE'
  | 'AMOUNT_MISMATCH'
  | 'SAME_SKU_MIXED_PRICE'
  | 'DOUBTFUL_TEXT'

export interface OcrIssue {
  readonly code: OcrIssueCode
  readonly message: string
  readonly sourceRowIndex: number
}

export interface SlipField {
  readonly name: string
  readonly value: string
}

export interface PurchaseOcrParsedLine {
  /** Its row in the table. */
  readonly sourceRowIndex: number
  readonly quantityMissing: boolean
  readonly productIdentifier: string
  readonly productFields: readonly SlipField[]
  readonly quantity: number
  readonly unitPrice: number | undefined
  /** As written on the slip, or what the goods cost. */
  readonly amount: number | undefined
  readonly issues: readonly OcrIssue[]
  readonly colorName: string
  readonly sizeName: string
}

export interface PurchaseOcrParseResult {
  readonly items: readonly PurchaseOcrParsedLine[]
  readonly corrections: readonly FieldCorrection[]
  /** Of lines that were left out, too. */
  readonly warnings: readonly string[]
  /** Lines that may be goods, and are not among the items: returns, and what can't be read. */
  readonly leftOut: number
  /** Why there are no lines. */
  readonly errors: readonly string[]
}

export function parsePurchaseOcrTable(recognised: OcrTableData): PurchaseOcrParseResult {
  const writtenHeader = detectPurchaseOcrHeaderRowIndex(recognised).rowIndex
  const written = readWrittenLines(
    recognised,
    writtenHeader,
    readSlipHeaders(recognised, writtenHeader).headers,
  )
  const prepared = preparePurchaseOcrMatrixTable(markReturns(recognised, written))
  const { table, headerDetection } = prepared
  const headerRow = headerDetection.rowIndex
  const { headers, corrections: headerCorrections } = readSlipHeaders(table, headerRow)
  const missing = REQUIRED_HEADERS.filter((header) => !headers.includes(header))
  const errors =
    headers.length === 0 ? ['无法识别表头'] : missing.map((header) => `缺少必需列: ${header}`)
  if (errors.length > 0) {
    return { items: [], corrections: headerCorrections, warnings: [], leftOut: 0, errors }
  }
  const hasAmounts = AMOUNT_HEADERS.some((header) => headers.includes(header))
  const rows = separateTables(headers).flatMap((own) =>
    Array.from({ length: table.rows - headerRow - 1 }, (_, index) => {
      const sourceRowIndex = headerRow + 1 + index
      const cells = table.cells.filter(({ startRow }) => startRow === sourceRowIndex)
      return parseRow(readFields(cells, own), sourceRowIndex, own)
    }),
  )
  const items = addDoubts(
    rows.flatMap(({ line }) => line ?? []),
    findDoubts(recognised, written),
  )
  const [kept, suspected] = [false, true].map((isWanted) =>
    items.filter(({ issues }) => issues.some(isSuspectedReturn) === isWanted),
  )
  const wrongTotal = findWrongTotal(
    written.map(({ line }) => line),
    countGoods(kept ?? []),
    countGoods([
      ...(suspected ?? []),
      ...rows.flatMap(({ returned }) => returned ?? []),
      ...findPartsReturned(written),
    ]),
  )
  return {
    items,
    corrections: [...headerCorrections, ...rows.flatMap(({ corrections }) => corrections)],
    warnings: distinct([
      ...(hasAmounts ? [] : ['未找到金额列，将根据数量×单价计算']),
      ...(wrongTotal ? [wrongTotal] : []),
      ...prepared.warnings,
      ...findUnreadSpecs(items),
      ...tellNotes(written),
      ...rows.flatMap(({ warnings }) => warnings),
    ]),
    leftOut: rows.filter(({ line, warnings }) => !line && warnings.length > 0).length,
    errors,
  }
}

const DOUBTS: Readonly<Record<SlipDoubt['reason'], string>> = {
  unclear: '看不清',
  unusual: '可能看错了',
  miscounted: '与数量不符',
}

/** Each stands beside the first line of its goods. */
function addDoubts(
  items: readonly PurchaseOcrParsedLine[],
  doubts: ReturnType<typeof findDoubts>,
): readonly PurchaseOcrParsedLine[] {
  const isOf = ({ productFields }: PurchaseOcrParsedLine, code: string) =>
    productFields.some(({ name, value }) => value === cleanBusinessPrefixes(code, name).value)
  return items.map((item) => ({
    ...item,
    issues: [
      ...item.issues,
      ...doubts
        .filter(({ code }) => items.find((other) => isOf(other, code)) === item)
        .map(({ header, text, reason }) => ({
          code: 'DOUBTFUL_TEXT' as const,
          message: `${[header, text].filter(Boolean).join(' ')} ${DOUBTS[reason]}，请核对`,
          sourceRowIndex: item.sourceRowIndex,
        })),
    ],
  }))
}

/** A remark may stand beside each colour. */
function distinct(warnings: readonly string[]): readonly string[] {
  return [...new Set(warnings)]
}

function isSuspectedReturn({ code }: OcrIssue): boolean {
  return code === 'SUSPECTED_RETURN_PREFIX'
}

interface ParsedRow {
  readonly line?: PurchaseOcrParsedLine
  readonly returned?: CountedGoods
  readonly corrections: readonly FieldCorrection[]
  readonly warnings: readonly string[]
}

function parseRow(
  fields: SlipFields,
  sourceRowIndex: number,
  headers: SlipHeaders['headers'],
): ParsedRow {
  if (readSlipLine(fields).kind !== 'goods') return NOTHING_READ
  const { texts, numbers, isReturn, corrections, warnings } = processBusinessFields(fields)
  const tell = (message: string) => `第${sourceRowIndex + 1}行: ${message}`
  const read = { corrections, warnings: warnings.map(tell) }
  const quantity = numbers.get('数量') ?? 0
  const unitPrice = numbers.get('单价')
  if (isReturn) return { ...read, returned: { quantity: Math.abs(quantity), unitPrice } }

  const quantityMissing = !fields.get('数量')?.trim()
  const written = AMOUNT_HEADERS.map((header) => numbers.get(header)).find(Boolean)
  const problem = checkDataQuality(
    quantityMissing && unitPrice !== undefined ? 1 : quantity,
    unitPrice,
  )
  // A colour or size would be missing from goods that the user corrects.
  const isOfSpec = !quantityMissing && Boolean(texts.get('颜色') || texts.get('尺码'))
  if (problem === 'both_invalid' && !isOfSpec) {
    const words = [...texts.values()].filter(Boolean).join(' ')
    const reason = tell(`${DATA_ISSUE_MESSAGES[problem]}：${words}`)
    return { ...read, warnings: [...read.warnings, reason] }
  }
  const mismatch = written && validateBusinessAmount(quantity, unitPrice, written)
  const issueOf = (code: OcrIssueCode, message: string) => ({
    code,
    message: tell(message),
    sourceRowIndex,
  })
  const issues: readonly OcrIssue[] = [
    ...warnings
      .filter((warning) => warning === PURCHASE_OCR_SUSPECTED_RETURN_MARKER_WARNING)
      .map((warning) => issueOf('SUSPECTED_RETURN_PREFIX', warning)),
    ...FAULTS.filter(([fault]) => problem === fault || problem === 'both_invalid').map(
      ([fault, code]) => issueOf(code, DATA_ISSUE_MESSAGES[fault]),
    ),
    ...(mismatch ? [issueOf('AMOUNT_MISMATCH', mismatch)] : []),
  ]
  const productFields = identifyingFields(texts, headers)
  return {
    corrections,
    // They stand beside the line.
    warnings: [],
    line: {
      sourceRowIndex,
      quantityMissing,
      productIdentifier: productFields.map(({ value }) => value).join('__'),
      productFields,
      quantity,
      unitPrice,
      amount: written ?? (unitPrice === undefined ? undefined : lineAmount(unitPrice, quantity)),
      issues,
      colorName: texts.get('颜色') || SKIP_SKU_ATTRIBUTE_NAMES.COLOR,
      sizeName: texts.get('尺码') || SKIP_SKU_ATTRIBUTE_NAMES.SIZE,
    },
  }
}

const FAULTS = [
  ['invalid_quantity', 'INVALID_QUANTITY'],
  ['invalid_price', 'INVALID_PRICE'],
] as const

const NOTHING_READ: ParsedRow = { corrections: [], warnings: [] }

/** All that tells the goods apart from others, as the columns stand. */
function identifyingFields(
  texts: ReadonlyMap<string, string>,
  headers: SlipHeaders['headers'],
): readonly SlipField[] {
  return headers.flatMap((name) => {
    if (!name || isPurchaseOcrExcludedIdentifierFieldName(name)) return []
    const text = texts.get(name) ?? ''
    const value = isPurchaseOcrStyleIdentifierField(name)
      ? cleanBusinessPrefixes(text, name).value
      : text
    return value === '' ? [] : [{ name, value }]
  })
}
