/** From a recognised table to lines of a purchase, with all that the user has to check. */

import { SKIP_SKU_ATTRIBUTE_NAMES } from '../../catalog/codes/codes'
import { lineAmount } from '../../money/cents'
import {
  checkDataQuality,
  cleanBusinessPrefixes,
  DATA_ISSUE_MESSAGES,
  type DataIssue,
  type FieldCorrection,
  isPurchaseOcrStyleIdentifierField,
  PURCHASE_OCR_SUSPECTED_RETURN_MARKER_WARNING,
  processBusinessFields,
  validateBusinessAmount,
  withoutNoteWords,
} from './businessFields'
import type { OcrTableCell, OcrTableData } from './ocrTable'
import { readSlipHeaders, type SlipHeaders } from './readSlipHeaders'
import { isPurchaseOcrExcludedIdentifierFieldName } from './slipColumns'
import { preparePurchaseOcrMatrixTable } from './slipMatrix'

export type OcrIssueCode =
  | 'SUSPECTED_RETURN_PREFIX'
  | 'INVALID_QUANTITY'
  | 'INVALID_PRICE'
  | 'AMOUNT_MISMATCH'
  | 'SAME_SKU_MIXED_PRICE'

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

const REQUIRED_HEADERS = ['款号', '数量', '单价']
const AMOUNT_HEADERS = ['金额', '小计', '合计']
const NO_GOODS = /合计|总计|小计|备注|说明|注：|欠款|金额/

export function parsePurchaseOcrTable(recognised: OcrTableData): PurchaseOcrParseResult {
  const prepared = preparePurchaseOcrMatrixTable(recognised)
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
  return {
    items: rows.flatMap(({ line }) => line ?? []),
    corrections: [...headerCorrections, ...rows.flatMap(({ corrections }) => corrections)],
    warnings: [
      ...(hasAmounts ? [] : ['未找到金额列，将根据数量×单价计算']),
      ...prepared.warnings,
      ...rows.flatMap(({ warnings }) => warnings),
    ],
    leftOut: rows.filter(({ line, warnings }) => !line && warnings.length > 0).length,
    errors,
  }
}

/** Where two tables stand side by side, the goods of one would take the place of the other's. */
function separateTables(headers: SlipHeaders['headers']): readonly SlipHeaders['headers'][] {
  const first = headers.find(Boolean)
  const starts = headers.flatMap((header, column) => (header === first ? [column] : []))
  const tables = starts.map((start, place) => {
    const end = starts[place + 1] ?? headers.length
    return headers.map((header, column) => (column >= start && column < end ? header : undefined))
  })
  const areWhole = tables.every((own) => REQUIRED_HEADERS.every((header) => own.includes(header)))
  return areWhole ? tables : [headers]
}

/** A text that has run into the next columns, which are empty, is spread over them. */
function readFields(
  cells: readonly OcrTableCell[],
  headers: SlipHeaders['headers'],
): ReadonlyMap<string, string> {
  const fields = new Map<string, string>()
  const textAt = (column: number) =>
    cells.find(({ startCol, text }) => startCol === column && text.trim() !== '')?.text.trim() ?? ''
  for (const { startCol: column, text } of cells) {
    const header = headers[column]
    if (!header) continue
    const value = text.trim()
    const parts = value.split(/\s+/)
    const next = headers[column + 1]
    const isSpilled =
      parts.length > 1 &&
      next !== undefined &&
      !fields.get(next) &&
      parts.slice(1).every((_, index) => textAt(column + 1 + index) === '')
    if (isSpilled) {
      for (const [index, part] of parts.entries()) {
        const target = headers[column + index]
        if (target && (index === 0 || !fields.get(target))) fields.set(target, part)
      }
    } else if (value !== '' || !fields.has(header)) fields.set(header, value)
  }
  return fields
}

interface ParsedRow {
  readonly line?: PurchaseOcrParsedLine
  readonly corrections: readonly FieldCorrection[]
  readonly warnings: readonly string[]
}

function parseRow(
  fields: ReadonlyMap<string, string>,
  sourceRowIndex: number,
  headers: SlipHeaders['headers'],
): ParsedRow {
  const { texts, numbers, isReturn, corrections, warnings } = processBusinessFields(fields)
  const tell = (message: string) => `第${sourceRowIndex + 1}行: ${message}`
  const read = { corrections, warnings: warnings.map(tell) }
  if (isReturn) return read

  const quantityMissing = !fields.get('数量')?.trim()
  const quantity = numbers.get('数量') ?? 0
  const unitPrice = numbers.get('单价')
  const written = AMOUNT_HEADERS.map((header) => numbers.get(header)).find(Boolean)
  const problem = checkDataQuality(
    quantityMissing && unitPrice !== undefined ? 1 : quantity,
    unitPrice,
  )
  const said = [...texts].map(([field, text]) =>
    problem === 'both_invalid' ? text : withoutNoteWords(text, field),
  )
  if (NO_GOODS.test(said.join(' '))) return read
  if (problem === 'both_invalid') {
    // An empty line is none that was left out.
    const isBlank = [...texts.values()].every((text) => text === '')
    const reason = tell(DATA_ISSUE_MESSAGES[problem])
    return isBlank ? NOTHING_READ : { ...read, warnings: [...read.warnings, reason] }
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
    ...(problem ? [issueOf(CODE_OF_PROBLEM[problem], DATA_ISSUE_MESSAGES[problem])] : []),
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

const CODE_OF_PROBLEM: Readonly<Record<Exclude<DataIssue, 'both_invalid'>, OcrIssueCode>> = {
  invalid_quantity: 'INVALID_QUANTITY',
  invalid_price: 'INVALID_PRICE',
}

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
