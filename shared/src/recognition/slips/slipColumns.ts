/** What the columns of a supplier's slip mean, and how a line's identity is read from them. */

import { CODE_SEPARATOR } from '../../catalog/codes/codes'
import { ownValue } from '../../sync/rows/ownValue'
import { normalizeSpokenSizeText } from '../text/sizeWords'
import { OCR_SIZE_TERMS } from './ocrDictionaries'
import {
  DEFAULT_PURCHASE_OCR_EXCLUDED_FIELD_NAMES,
  PURCHASE_OCR_COLUMN_MAPPINGS,
  PURCHASE_OCR_DESCRIPTOR_FIELD_NAME_SET,
  PURCHASE_OCR_REJECTED_TABLE_HEADER_NAMES,
  PURCHASE_OCR_SPLIT_PATTERNS,
  PURCHASE_OCR_STYLE_FIELD_NAME_SET,
  type PurchaseOcrColumn,
} from './slipHeaderNames'

/** A column header with the text that stands under it. */
export interface IdentifierField {
  readonly name: string
  readonly value?: string | null | undefined
}

/** People read and type a slash where a stored product code has its separator. */
export const PURCHASE_OCR_DISPLAY_CODE_SEPARATOR = '/'

const DEFAULT_EXCLUDED_NAMES: ReadonlySet<string> = new Set(
  DEFAULT_PURCHASE_OCR_EXCLUDED_FIELD_NAMES,
)

/** The sizes that may head the columns of a slip with one quantity for each size. */
export const PURCHASE_OCR_SIZE_MATRIX_HEADER_NAMES: ReadonlySet<string> = new Set(OCR_SIZE_TERMS)

const SIZE_BY_HEADER_FORM: ReadonlyMap<string, string> = new Map(
  OCR_SIZE_TERMS.flatMap((size) => headerForms(size).map((form) => [form, size] as const)),
)

const SIZE_LIKE = /^(?:\d{2,3}|\d?X*[SML](?:\/\d{2,3})?|均码|[小中大]码|[加特]大码?)$/

/** A header outside the vocabulary keeps its own text. */
export function normalizePurchaseOcrTableHeader(header: string): string {
  return findColumn(header) ?? header.trim()
}

/** A header outside the vocabulary means nothing. */
export function resolvePurchaseOcrAllowedTableHeader(header: string): PurchaseOcrColumn | null {
  return findColumn(header) ?? null
}

export function isPurchaseOcrRejectedTableHeader(header: string): boolean {
  return PURCHASE_OCR_REJECTED_TABLE_HEADER_NAMES.includes(header.trim())
}

export function splitPurchaseOcrCompoundHeader(header: string): readonly [string, string] | null {
  return ownValue(PURCHASE_OCR_SPLIT_PATTERNS, header.trim()) ?? null
}

export function matchPurchaseOcrSizeMatrixHeader(header: string): string | null {
  const form = headerForms(header).find((candidate) => SIZE_BY_HEADER_FORM.has(candidate))
  return (form !== undefined && SIZE_BY_HEADER_FORM.get(form)) || null
}

export function isPurchaseOcrSizeMatrixHeader(header: string): boolean {
  return readSizeHeader(header) !== null
}

/** Also sizes that the vocabulary lacks, such as 165 and 7XL, and those written as S码. */
export function readSizeHeader(header: string): string | null {
  const size = normalizeSpokenSizeText(header)
  return (
    matchPurchaseOcrSizeMatrixHeader(header) ??
    matchPurchaseOcrSizeMatrixHeader(size) ??
    (SIZE_LIKE.test(size) ? size : null)
  )
}

/** XL can only be a size; 42 may as well be a quantity or a number in a sequence. */
export function isUnambiguousPurchaseOcrLetterSizeHeader(header: string): boolean {
  const size = matchPurchaseOcrSizeMatrixHeader(header)
  return size !== null && /^(?:\d{0,2}X{0,3}[SML]|X{1,4}[SML]|F)$/i.test(size.replace(/\s/g, ''))
}

export function normalizePurchaseOcrFieldName(name: string): string {
  return name.trim()
}

export function isPurchaseOcrStyleFieldName(name: string): boolean {
  return PURCHASE_OCR_STYLE_FIELD_NAME_SET.has(normalizePurchaseOcrFieldName(name))
}

export function isPurchaseOcrDescriptorFieldName(name: string): boolean {
  return PURCHASE_OCR_DESCRIPTOR_FIELD_NAME_SET.has(normalizePurchaseOcrFieldName(name))
}

/** The first field under one of the names decides, even when it is empty. */
export function readPurchaseOcrFieldValue(
  fields: readonly IdentifierField[],
  names: readonly string[],
): string {
  const field = fields.find(({ name }) => names.includes(normalizePurchaseOcrFieldName(name)))
  return field?.value?.trim() ?? ''
}

export function isPurchaseOcrExcludedIdentifierFieldName(name: string): boolean {
  return isExcludedField(name, DEFAULT_EXCLUDED_NAMES)
}

/** Builds a product code from all that identifies a line: style number, name and whatever else. */
export function joinExcludedIdentifierFieldsToCode(
  fields: readonly IdentifierField[],
  options: { readonly excludedNormalizedNames?: ReadonlySet<string> | undefined } = {},
): string {
  const { excludedNormalizedNames: excluded = DEFAULT_EXCLUDED_NAMES } = options
  const values = fields
    .filter(({ name }) => !isExcludedField(name, excluded))
    .map(({ value }) => value?.trim() ?? '')
    .filter((value) => value !== '')
  const code = values.join(CODE_SEPARATOR)
  return values.length === 1 ? parseDisplayInputToCanonical(code) : code
}

export function formatIdentifierCodeForDisplay(code: string | null | undefined): string {
  return (code ?? '').replaceAll(CODE_SEPARATOR, PURCHASE_OCR_DISPLAY_CODE_SEPARATOR)
}

/** In a list to choose from, where goods without a code must be called something too. */
export function nameProductCode(code: string | null | undefined): string {
  return formatIdentifierCodeForDisplay(code).trim() || '（无款号）'
}

export function parseDisplayInputToCanonical(text: string | null | undefined): string {
  return (text ?? '').trim().replaceAll(PURCHASE_OCR_DISPLAY_CODE_SEPARATOR, CODE_SEPARATOR)
}

function findColumn(header: string): PurchaseOcrColumn | undefined {
  return ownValue(PURCHASE_OCR_COLUMN_MAPPINGS, header.trim())
}

function isExcludedField(name: string, excluded: ReadonlySet<string>): boolean {
  return excluded.has(normalizePurchaseOcrFieldName(name)) || isPurchaseOcrSizeMatrixHeader(name)
}

/** Slips write sizes in any case and with stray spaces. */
function headerForms(header: string): string[] {
  const name = header.trim()
  const joined = name.replace(/\s/g, '')
  return [name, name.toUpperCase(), joined, joined.toUpperCase()]
}
