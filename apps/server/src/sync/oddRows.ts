/**
 * What a device has written is stored even if it looks wrong: refused, it would take back a sale that a customer has
 * paid for. Whoever runs the server reads of it in the log.
 */

import { summarizeDocument } from '@corvane/shared/ledger'
import { groupBy, snakeToCamel } from '@corvane/shared/records'
import {
  isDocumentEventSourcedHeaderTable,
  isEventSourcedTable,
  REFERENCES,
  type SyncTableName,
} from '@corvane/shared/sync'
import type { FastifyBaseLogger } from 'fastify'
import type { Sql, SqlValue } from '../database/database'
import { linesOf } from './documents/expectedRows'
import { pauseAfterMany } from './pauseAfterMany'
import type { Write } from './rows/storedRows'

/** A faulty device may write thousands; a few show what is wrong with it. */
const MOST_NOTED = 5

export type SyncLog = Pick<FastifyBaseLogger, 'warn'>

export async function logOddRows(
  sql: Sql,
  tenantId: string,
  writes: readonly Write[],
  log: SyncLog,
): Promise<void> {
  try {
    const missing = await findMissing(sql, tenantId, writes)
    await pauseAfterMany(writes)
    if (missing.length > 0) {
      log.warn({ tenantId, missing }, 'Stored rows name others that the server does not have')
    }
    for (const odd of findOddDocuments(writes).slice(0, MOST_NOTED)) {
      log.warn({ tenantId, ...odd }, 'A stored document contradicts itself')
    }
  } catch (error) {
    // The push is stored: its answer must not say otherwise.
    log.warn({ err: error }, 'Stored rows could not be looked at again')
  }
}

interface Missing {
  readonly table: SyncTableName
  readonly ids: readonly string[]
  readonly count: number
}

async function findMissing(
  sql: Sql,
  tenantId: string,
  writes: readonly Write[],
): Promise<readonly Missing[]> {
  const values: SqlValue[] = [tenantId]
  const questions = REFERENCES.flatMap(([column, table, key]) => {
    const field = snakeToCamel(column)
    const named = new Set(writes.map(({ row }) => row[field]).filter(Boolean))
    if (named.size === 0) return []
    values.push(JSON.stringify([...named]))
    return `select '${table}' as "table", to_json((array_agg(named.id))[:${MOST_NOTED}]) as ids,
        count(*) as count
      from json_array_elements_text($${values.length}::json) as named (id)
      where not exists (select from ${table} where tenant_id = $1 and ${key} = named.id)
      having count(*) > 0`
  })
  return questions.length === 0 ? [] : sql.query(questions.join(' union all '), values)
}

interface OddDocument {
  readonly table: string
  readonly id: string
  /** By the names of the fields. */
  readonly problems: readonly string[]
}

/** Their header says something else than their lines, or than a device writes. */
function findOddDocuments(writes: readonly Write[]): readonly OddDocument[] {
  const ofDocuments = writes.filter(({ table }) => isEventSourcedTable(table))
  const written = groupBy(ofDocuments, ({ table, row }) => `${table}/${row.billNo}`)
  const rowsOf = (table: string, billNo: string) =>
    (written.get(`${table}/${billNo}`) ?? []).map(({ row }) => row)
  return ofDocuments.flatMap(({ table, row }) => {
    // Later versions need not bring lines, nor does the first one when it only ceases to be the latest.
    const isWhole = row.eventType === 'created' && row.isLatest !== false
    if (!isDocumentEventSourcedHeaderTable(table) || !isWhole) return []
    const says = summarizeDocument(table, row, linesOf(table, String(row.billNo), rowsOf))
    const problems = Object.keys(row).filter(
      (field) => (says[field] || null) !== (row[field] || null),
    )
    return problems.length === 0 ? [] : [{ table, id: row.id, problems }]
  })
}
