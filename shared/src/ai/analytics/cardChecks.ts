/** What is wrong with the payload of a display card, in words for the model. */

import { isPlainRecord, type PlainRecord } from '../../records/keyCase'
import { checkRecords, checkTexts, isFilledList } from '../cardFields'
import { isAnalyticsCardScalar } from './figures'

/**
 * One filled list is enough. With { metrics: [], groups: [group] } only the group is checked,
 * because listOrNone turns the empty or malformed one into nothing to check.
 */
export function validateMetricsCardInput(payload: unknown): string[] {
  const { metrics, groups } = fieldsOf(payload)
  if (!isFilledList(metrics) && !isFilledList(groups)) {
    return ['metrics 需要 metrics[] 或 groups[] 至少一项非空']
  }
  return [
    ...checkRecords(listOrNone(metrics), 'metrics', (metric, path) => [
      ...checkTexts(metric, path, 'label'),
      ...checkScalars(metric, path, 'value'),
    ]),
    ...checkRecords(listOrNone(groups), 'groups', checkGroup),
  ]
}

/**
 * The variant decides which fields count, so faults in fields of another variant go unmentioned.
 */
export function validateListCardInput(payload: unknown): string[] {
  const list = fieldsOf(payload)
  switch (list.variant) {
    case 'document':
      return checkTexts(list, 'list', 'billNo')
    case 'ranked':
      return checkFilledRecords(list.items, 'list.items', 'id', 'title')
    case 'rows':
      return [
        ...checkFilledRecords(list.columns, 'list.columns', 'key', 'label'),
        ...checkRows(list.rows),
      ]
    // A missing variant ends here too, and so does a payload that is no record at all.
    default:
      return ['list.variant 必须是 rows/ranked/document']
  }
}

/**
 * Gathers the faults of kind and series together, so the model hears of both at once. An empty
 * series is accepted, unlike the empty lists of other cards.
 */
export function validateChartCardInput(payload: unknown): string[] {
  const { kind, series } = fieldsOf(payload)
  const isKnownKind = kind === 'bar' || kind === 'pie' || kind === 'line'
  const faults = isKnownKind ? [] : ['chart.kind 必须是 bar/pie/line']
  if (!Array.isArray(series)) return [...faults, 'chart.series 必须是数组']
  // Number.isFinite converts nothing: the text '12' is a fault, just like NaN or Infinity.
  const pointFaults = checkRecords(series, 'chart.series', (point, path) => [
    ...checkTexts(point, path, 'label'),
    ...(Number.isFinite(point.value) ? [] : [`${path}.value 必须是有限 number`]),
  ])
  return [...faults, ...pointFaults]
}

export function validateInsightCardInput(payload: unknown): string[] {
  return checkTexts(fieldsOf(payload), 'insight', 'summary')
}

/**
 * Faults in the two labels are kept even when the metrics are missing. Each metric needs both a
 * baseline and a current value to compare.
 */
function checkGroup(group: PlainRecord, path: string): string[] {
  const faults = checkTexts(group, path, 'baselineLabel', 'currentLabel')
  if (!isFilledList(group.metrics)) return [...faults, `${path}.metrics 必须是非空数组`]
  const metricFaults = checkRecords(group.metrics, `${path}.metrics`, (metric, place) => [
    ...checkTexts(metric, place, 'label'),
    ...checkScalars(metric, place, 'baseline', 'current'),
  ])
  return [...faults, ...metricFaults]
}

/**
 * Stops at a missing or empty list, since there are no records whose text fields could be checked.
 */
function checkFilledRecords(list: unknown, path: string, ...textFields: string[]): string[] {
  if (!isFilledList(list)) return [`${path} 必须是非空数组`]
  return checkRecords(list, path, (record, place) => checkTexts(record, place, ...textFields))
}

function checkRows(rows: unknown): string[] {
  if (!Array.isArray(rows)) return ['list.rows 必须是数组']
  if (rows.length === 0) return ['list.rows 不能为空']
  // Null is allowed as an empty cell. Cells are checked under whatever names the row has, not
  // against the columns, so a column without a cell is no fault here.
  return checkRecords(rows, 'list.rows', (row, path) =>
    Object.entries(row)
      .filter(([, cell]) => cell !== null && !isAnalyticsCardScalar(cell))
      .map(([field]) => `${path}.${field} 必须是 string、number 或 null`),
  )
}

/**
 * Makes no exception for null, unlike checkRows. Each failing field gives a message of its own.
 */
function checkScalars(record: PlainRecord, path: string, ...fields: string[]): string[] {
  return fields
    .filter((field) => !isAnalyticsCardScalar(record[field]))
    .map((field) => `${path}.${field} 必须是 string 或 number`)
}

/**
 * Null or plain text becomes an empty record, so the checks can read fields without throwing and
 * report them as missing.
 */
function fieldsOf(payload: unknown): PlainRecord {
  return isPlainRecord(payload) ? payload : {}
}

/**
 * Hides a malformed list from checkRecords, so callers must first make sure that something else is
 * filled.
 */
function listOrNone(value: unknown): readonly unknown[] {
  return isFilledList(value) ? value : []
}
