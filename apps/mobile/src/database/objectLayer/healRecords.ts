/**
 * Every reader of a row shares one record. A batch that failed leaves its values in them, values that were
 * never stored: here they go back to what the file has.
 */

import type { Database, Model } from '@nozbe/watermelondb'
import { sanitizedRaw } from '@nozbe/watermelondb/RawRecord'
import type { SqliteRow } from '../../platform/sqlite/connection'
import { fetchStoredRows } from './storedRows'

type HealLog = Pick<Console, 'info' | 'warn'>

/** Heals the given records and all others that were prepared for a batch; answers how many. */
export async function healPreparedModelsFromDisk(
  database: Database,
  records: readonly Model[] = [],
  log: HealLog = console,
): Promise<number> {
  const leftOver = Object.values(database.collections.map).flatMap((collection) =>
    [...collection._cache.map.values()].filter(isUncommitted),
  )
  const unhealed = new Set([...records, ...leftOver])
  for (const table of new Set([...unhealed].map((record) => record.table))) {
    const ofTable = [...unhealed].filter((record) => record.table === table)
    await healTable(database, table, ofTable, log)
  }
  if (unhealed.size > 0) log.info(`Healed ${unhealed.size} uncommitted cached model(s) from disk`)
  return unhealed.size
}

/** Never fails: the error that matters is the write's. */
export async function healPreparedModelsAfterFailedWrite(
  database: Database,
  records: readonly Model[] = [],
  log: HealLog = console,
): Promise<void> {
  try {
    await healPreparedModelsFromDisk(database, records, log)
  } catch (error) {
    log.warn('healPreparedModelsFromDisk threw after a failed write', { error })
  }
}

async function healTable(
  database: Database,
  table: string,
  records: readonly Model[],
  log: HealLog,
): Promise<void> {
  const contexts = records.map((record) => ({
    table,
    id: record.id,
    preparedState: record._preparedState,
    isEditing: record._isEditing,
    rawStatus: record._raw._status,
  }))
  for (const record of records) {
    record._preparedState = null
    record._isEditing = false
  }
  try {
    const ids = records.map((record) => record.id)
    const rows = await fetchStoredRows(database, table, ids)
    records.forEach((record, position) => {
      const message = reload(record, rows.get(record.id))
      log.warn(message, contexts[position])
    })
  } catch (error) {
    log.warn('Failed to reload uncommitted cached model from disk', { records: contexts, error })
  }
}

function reload(record: Model, row: SqliteRow | undefined): string {
  if (!row) return 'Uncommitted cached model has no persisted row; cleared prepared state only'
  Object.assign(record._raw, sanitizedRaw(row, record.collection.schema))
  return 'Reloaded uncommitted cached model from disk'
}

function isUncommitted(record: Model): boolean {
  return record._preparedState !== null || record._isEditing
}
