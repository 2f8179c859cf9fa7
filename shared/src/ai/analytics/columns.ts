/** Tables of query results as people read them: Chinese headers, cells that can be shown. */

import { resolveSpecAxisLabels } from '../../catalog/matrix/specAxisText'
import { isPlainRecord, type PlainRecord } from '../../records/keyCase'
import type { SpecAxisLabels } from '../../records/settings/specAxisLabels'
import { isNonBlankText } from '../../records/validation/lineReferences'
import { ownValue } from '../../sync/rows/ownValue'
import { isFilledList } from '../cardFields'
import { ANALYTICS_COLUMN_LABELS } from './columnLabels'

export type ColumnAlign = 'left' | 'right' | 'center'

export interface TableColumn {
  readonly key: string
  readonly label: string
  readonly align?: ColumnAlign | undefined
}

export type TableCell = string | number | null
export type TableRow = Readonly<Record<string, TableCell>>

/**
 * Joined to a column by its exact key, without trimming or folding of case.
 */
export interface ColumnHint {
  readonly key: string
  readonly label?: string | undefined
  readonly align?: ColumnAlign | undefined
}

export interface SqlDisplayColumns {
  readonly columns: readonly Required<TableColumn>[]
  /** Keys that no Chinese label was found for. */
  readonly missingKeys: readonly string[]
}

/** The other fields of the card come along as they are. */
export interface TablePayload extends PlainRecord {
  readonly columns?: readonly TableColumn[]
  readonly rows?: readonly TableRow[]
}

/**
 * Written the way `lookupKey` leaves a name, in lower case and without separators, so `color_name`
 * matches 'colorname'. An entry with an underscore would never match.
 */
const COLOR_KEYS = ['colorid', 'colorname', 'color', '颜色']
const SIZE_KEYS = ['sizeid', 'sizename', 'size', '尺码']

/**
 * Tested against the lower-case key at any position, so a part of a word is enough: 'discount'
 * matches through 'count'.
 */
const NUMERIC_KEY =
  /amount|quantity|count|total|num|price|cost|stock|qty|pct|ratio|share|percent|件|额|数|占比/

/**
 * One character of the range is enough, so a mixed label such as 'A类' counts as Chinese.
 */
export function labelContainsChinese(text: string): boolean {
  return /[\u4e00-\u9fff]/.test(text)
}

/** A Chinese label of the model wins; an English one is translated when the table knows it. */
export function resolveAnalyticsDisplayLabel(key: string, label?: string | null): string {
  const given = label?.trim() ?? ''
  if (labelContainsChinese(given)) return given
  // The label's translation comes before the key's, as it is closer to what the model meant. With
  // key 'x' and label 'Gross-Profit' the result is 毛利; if neither is known, the given label
  // stands, and the key only when that is blank.
  return knownLabel(given) ?? knownLabel(key) ?? (given || key)
}

/**
 * Columns follow the order of `keys`, and hints for other keys are ignored. If two hints share a
 * key, the later one wins.
 */
export function resolveSqlDisplayColumns(
  keys: readonly string[],
  hints: readonly ColumnHint[] = [],
): SqlDisplayColumns {
  const hintOf = new Map(hints.map((hint) => [hint.key, hint]))
  const columns = keys.map((key) => ({
    key,
    label: resolveAnalyticsDisplayLabel(key, hintOf.get(key)?.label),
    align: hintOf.get(key)?.align ?? defaultAlign(key),
  }))
  // Judged by the final label, so a Chinese label in a hint settles a key that the table doesn't
  // know, while a translation such as 'ID' still counts as missing.
  const missing = columns.filter(({ label }) => !labelContainsChinese(label))
  return { columns, missingKeys: missing.map(({ key }) => key) }
}

export function getMissingSqlDisplayLabelKeys(
  keys: readonly string[],
  hints?: readonly ColumnHint[],
): readonly string[] {
  return resolveSqlDisplayColumns(keys, hints).missingKeys
}

/** A table without usable columns loses its rows too, and keeps what else the card says. */
export function normalizeTableCardPayload(payload: unknown): TablePayload {
  if (!isPlainRecord(payload)) return {}
  const { columns, rows, ...others } = payload
  if (!Array.isArray(columns) || !Array.isArray(rows)) return others
  // Unusable columns vanish here, whereas each row keeps its place below: one that is no record
  // becomes an empty row.
  const shown = columns.flatMap(normalizeColumn)
  return shown.length === 0 ? others : { ...others, columns: shown, rows: rows.map(normalizeRow) }
}

/**
 * `variant` comes last so that it overrides whatever the payload carried under that name.
 */
export function normalizeListRowsPayload(payload: unknown) {
  return { ...normalizeTableCardPayload(payload), variant: 'rows' as const }
}

/**
 * Judges the normalised table, so columns without a key or label don't count. A row with no cells
 * does.
 */
export function isRenderableTableCardPayload(payload: unknown): boolean {
  const { columns, rows } = normalizeTableCardPayload(payload)
  return isFilledList(columns) && isFilledList(rows)
}

export const isRenderableListRowsPayload = isRenderableTableCardPayload

/** Colour and size columns bear the shop's own names for its two axes. */
export function remapAnalyticsAxisDisplayLabel(
  key: string,
  label: string,
  specAxisLabels?: SpecAxisLabels | null,
): string {
  const axes = resolveSpecAxisLabels(specAxisLabels)
  const names = [lookupKey(key), lookupKey(label)]
  // Either name can decide, so a column with key 'x' and label 颜色 is still a colour column. Colour
  // is tried first and wins if key and label point to different axes.
  if (names.some((name) => COLOR_KEYS.includes(name))) return axes.color
  if (names.some((name) => SIZE_KEYS.includes(name))) return axes.size
  return label
}

/**
 * Returns copies with a new label and leaves the given columns as they were; other fields of a
 * column are kept.
 */
export function remapAnalyticsAxisColumns<
  Column extends { readonly key: string; readonly label: string },
>(columns: readonly Column[], specAxisLabels?: SpecAxisLabels | null) {
  return columns.map((column) => ({
    ...column,
    label: remapAnalyticsAxisDisplayLabel(column.key, column.label, specAxisLabels),
  }))
}

/**
 * Only the table's own entries count; a plain index would also find inherited members such as
 * `constructor`.
 */
function knownLabel(text: string): string | undefined {
  return ownValue(ANALYTICS_COLUMN_LABELS, lookupKey(text))
}

/**
 * Drops all but ASCII letters, digits and Chinese characters, so 'Gross-Profit', 'gross_profit'
 * and 'grossProfit' meet at 'grossprofit'.
 */
function lookupKey(text: string): string {
  return text.replace(/[^a-zA-Z0-9\u4e00-\u9fff]/g, '').toLowerCase()
}

function defaultAlign(key: string): ColumnAlign {
  return NUMERIC_KEY.test(key.toLowerCase()) ? 'right' : 'left'
}

/**
 * Gives a list of one or none, which lets `flatMap` convert and filter in a single pass.
 */
function normalizeColumn(column: unknown): TableColumn[] {
  if (!isPlainRecord(column)) return []
  const { key, label, align } = column
  if (!isNonBlankText(key) || !isNonBlankText(label)) return []
  const shown = { key: key.trim(), label: resolveAnalyticsDisplayLabel(key.trim(), label) }
  // An unknown alignment is left out rather than costing the column.
  return [isColumnAlign(align) ? { ...shown, align } : shown]
}

function isColumnAlign(align: unknown): align is ColumnAlign {
  return align === 'left' || align === 'right' || align === 'center'
}

function normalizeRow(row: unknown): TableRow {
  if (!isPlainRecord(row)) return {}
  // `Object.fromEntries` defines each key as a field of its own, so a key named `__proto__` can't
  // replace the row's prototype. Cells without a matching column are kept.
  return Object.fromEntries(Object.entries(row).map(([key, value]) => [key, tableCell(value)]))
}

function tableCell(value: unknown): TableCell {
  if (value === null || value === undefined || typeof value === 'string') return value ?? null
  if (typeof value === 'number' && Number.isFinite(value)) return value
  if (typeof value === 'boolean') return value ? '是' : '否'
  // Must come before the test for objects, which would write the date as JSON text with quotes
  // around it. An invalid date gives null, shown as a gap.
  if (value instanceof Date) return value.toJSON()
  // What reaches `String` here includes NaN and the infinities, which JSON would have turned into
  // null.
  return typeof value === 'object' ? nestedText(value) : String(value)
}

/** A hostile cell can be nested deeper than JSON can be written. */
function nestedText(value: object): string {
  // Besides running out of stack, this catches a value that refers to itself; one bad cell then
  // costs only its own text.
  try {
    return JSON.stringify(value)
  } catch {
    return '…'
  }
}
