/**
 * What a device has written is stored even if it looks wrong: refused, it would take back a sale that a customer has
 * paid for. Whoever runs the server reads of it in the log.
 */

import {
  groupBy,
  type PersistenceValidationResult,
  snakeToCamel,
  validateInventoryTransferForPersistence,
  validatePurchaseOrderForPersistence,
  validatePurchaseReturnForPersistence,
  validateSalesExchangeForPersistence,
  validateSalesOrderForPersistence,
} from '@corvane/shared/records'
import { REFERENCES, type SyncTableName } from '@corvane/shared/sync'
import type { FastifyBaseLogger } from 'fastify'
import type { Sql, SqlValue } from '../database/database'
import { pauseAfterMany } from './pauseAfterMany'
import { withoutEmptyFields } from './rows/fields'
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
  readonly problems: readonly string[]
}

interface DocumentCheck {
  readonly validate: (document: object) => PersistenceValidationResult<object>
  /** The tables of its lines, by the names under which the check expects them. */
  readonly lines: Readonly<Record<string, SyncTableName>>
}

const DOCUMENT_CHECKS: Readonly<Partial<Record<SyncTableName, DocumentCheck>>> = {
  sales_orders: {
    validate: validateSalesOrderForPersistence,
    lines: { items: 'sales_order_details' },
  },
  sales_exchanges: {
    validate: validateSalesExchangeForPersistence,
    lines: {
      returnItems: 'sales_exchange_return_details',
      exchangeItems: 'sales_exchange_out_details',
    },
  },
  purchase_orders: {
    validate: validatePurchaseOrderForPersistence,
    lines: { items: 'purchase_order_details' },
  },
  purchase_returns: {
    validate: validatePurchaseReturnForPersistence,
    lines: { items: 'purchase_return_details' },
  },
  inventory_transfers: {
    validate: validateInventoryTransferForPersistence,
    lines: { items: 'inventory_transfer_details' },
  },
}

const LINE_TABLES = new Set(
  Object.values(DOCUMENT_CHECKS).flatMap(({ lines }): readonly string[] => Object.values(lines)),
)

function findOddDocuments(writes: readonly Write[]): readonly OddDocument[] {
  const keyOf = (table: string, billNo: unknown) => `${table}/${billNo}`
  const rows = groupBy(
    writes.filter(({ table }) => LINE_TABLES.has(table)),
    ({ table, row }) => keyOf(table, row.billNo),
  )
  return writes.flatMap(({ table, row }) => {
    const check = DOCUMENT_CHECKS[table]
    // Later versions need not bring lines, nor does the first one when it only ceases to be the latest.
    if (!check || row.eventType !== 'created' || row.isLatest === false) return []
    const lines = Object.entries(check.lines).map(([name, lineTable]) => [
      name,
      rows.get(keyOf(lineTable, row.billNo))?.map((line) => withoutEmptyFields(line.row)) ?? [],
    ])
    const result = check.validate({ ...withoutEmptyFields(row), ...Object.fromEntries(lines) })
    if (result.ok) return []
    const problems = result.issues.map(({ path, message }) => `${path.join('.')}: ${message}`)
    return [{ table, id: row.id, problems }]
  })
}
