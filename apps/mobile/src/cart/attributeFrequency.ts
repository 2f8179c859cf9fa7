/** Puts the colours and sizes first that the shop has bought most of late. */

import { type Database, Q } from '@nozbe/watermelondb'
import { databaseSupportsUnsafeSqlQuery } from '../database/instance'
import { readEffectiveRows } from '../database/queries/effectiveRows'
import { measureSessionDiagnostic, recordSessionDiagnostic } from '../log/sessionDiagnostics'
import { buildEffectiveBusinessSql } from '../queries/documents/effectiveSql'
import { BusinessReadContext } from '../queries/readContext'

export type FrequencyMap = ReadonlyMap<string, number>

export interface PurchaseAttributeFrequencies {
  readonly colors: FrequencyMap
  readonly sizes: FrequencyMap
}

const TABLE = 'purchase_order_details'
const DIAGNOSTIC = 'startup.purchase_attribute_frequency'
const COLUMNS: readonly string[] = ['color_name', 'size_name']

/** Chosen ones first, then frequent ones, then in the tenant's own order. */
export function sortAttributes<
  Attribute extends { readonly id: string; readonly name: string; readonly sortOrder?: number },
>(
  attributes: readonly Attribute[],
  selectedIds: readonly string[],
  frequencies: FrequencyMap,
): Attribute[] {
  const selected = new Set(selectedIds)
  const countOf = ({ name }: Attribute) => frequencies.get(name) ?? 0
  return [...attributes].sort(
    (a, b) =>
      Number(selected.has(b.id)) - Number(selected.has(a.id)) ||
      countOf(b) - countOf(a) ||
      (a.sortOrder ?? 0) - (b.sortOrder ?? 0),
  )
}

/** Counts on lines of purchases in force that were made after the time given. */
export function fetchPurchaseAttributeFrequencyMaps(
  database: Database,
  tenantId: string,
  sinceMs: number,
  readContext?: BusinessReadContext,
): Promise<PurchaseAttributeFrequencies> {
  const backend = databaseSupportsUnsafeSqlQuery(database) ? 'sql' : 'rows'
  const fields = { tenantId, sinceMs, backend }
  const count = backend === 'sql' ? countInSql : countRows
  return measureSessionDiagnostic(DIAGNOSTIC, fields, async () => {
    readContext?.assertActive(database)
    const start = performance.now()
    const context = readContext ?? new BusinessReadContext(database)
    return context.withConsistentRead(() => {
      const waitMs = Math.round(performance.now() - start)
      recordSessionDiagnostic(`${DIAGNOSTIC}.read_acquired`, { ...fields, waitMs })
      return count(database, tenantId, sinceMs)
    })
  })
}

export function buildPurchaseAttributeFrequencySql(
  tenantId: string,
  sinceMs: number,
  column: string,
): { readonly sql: string; readonly params: readonly (string | number)[] } {
  if (!COLUMNS.includes(column)) {
    throw new Error(`buildPurchaseAttributeFrequencySql: unsupported column "${column}"`)
  }
  // Every header shares these values: an index on them would lead through the whole table.
  const inForce = buildEffectiveBusinessSql({
    table: TABLE,
    alias: 'd',
    tenantId,
  }).replace(/bv_header\.(?:tenant_id|is_latest|is_deleted)\b/g, '+$&')
  const sql = `
    SELECT d.${column} AS name, COUNT(*) AS cnt
    FROM ${TABLE} d
    WHERE d.tenant_id = ? AND d.created_at > ? AND ${inForce}
      AND d.${column} IS NOT NULL AND d.${column} != ''
    GROUP BY d.${column}
  `
  return { sql: sql.trim(), params: [tenantId, sinceMs] }
}

export function mapPurchaseAttributeFrequencyRows(
  rows: readonly { readonly name?: unknown; readonly cnt?: unknown }[],
): FrequencyMap {
  const counts = new Map<string, number>()
  for (const { name, cnt } of rows) {
    const count = Number(cnt)
    if (typeof name === 'string' && name && Number.isFinite(count) && count > 0) {
      counts.set(name, count)
    }
  }
  return counts
}

export function buildFreqMap<Field extends string>(
  rows: readonly { readonly [field in Field]?: string | null | undefined }[],
  field: Field,
): FrequencyMap {
  const counts = new Map<string, number>()
  for (const row of rows) {
    const name = row[field]
    if (name) counts.set(name, (counts.get(name) ?? 0) + 1)
  }
  return counts
}

async function countInSql(
  database: Database,
  tenantId: string,
  sinceMs: number,
): Promise<PurchaseAttributeFrequencies> {
  const countColumn = async (column: string) => {
    const { sql, params } = buildPurchaseAttributeFrequencySql(tenantId, sinceMs, column)
    const query = database.get(TABLE).query(Q.unsafeSqlQuery(sql, [...params]))
    const fields = { tenantId, sinceMs, column }
    const rows: readonly Readonly<Record<string, unknown>>[] = await measureSessionDiagnostic(
      `${DIAGNOSTIC}.sql`,
      fields,
      () => query.unsafeFetchRaw(),
    )
    recordSessionDiagnostic(`${DIAGNOSTIC}.groups`, { tenantId, column, groupCount: rows.length })
    return mapPurchaseAttributeFrequencyRows(rows)
  }
  const [colors, sizes] = await Promise.all([countColumn('color_name'), countColumn('size_name')])
  return { colors, sizes }
}

/** For a database that takes no SQL. */
function countRows(
  database: Database,
  tenantId: string,
  sinceMs: number,
): Promise<PurchaseAttributeFrequencies> {
  return measureSessionDiagnostic(`${DIAGNOSTIC}.rows`, { tenantId, sinceMs }, async () => {
    const clauses = [Q.where('created_at', Q.gt(sinceMs))]
    const rows = await readEffectiveRows(database, { table: TABLE, tenantId, clauses })
    return { colors: buildFreqMap(rows, 'colorName'), sizes: buildFreqMap(rows, 'sizeName') }
  })
}
