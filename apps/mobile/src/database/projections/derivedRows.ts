/*
 * Compares the stored rows of a projection with the wanted ones by key and prepares what has to be
 * destroyed, updated or created. Nothing is stored until the caller passes the returned operations
 * to a batch.
 */
import type { Database, Model } from '@nozbe/watermelondb'
import type { RecordOf } from '../recordClass'
import type { StoredRow } from '../schema/tables'
import type { RawRow } from './engine/types'

type DerivedTable =
  'sku_inventory_balances' | 'product_inventory_balances' | 'partner_account_balances'

/** What a row of a projection must hold. */
export type DerivedRow<Table extends DerivedTable> = Omit<
  StoredRow<Table>,
  'id' | '_status' | '_changed' | 'updated_at'
>

/** The operations that turn the stored rows into the wanted ones. Rows that are right are left alone. */
export function prepareDerivedRows<Table extends DerivedTable>(
  database: Database,
  table: Table,
  keyColumns: readonly (keyof DerivedRow<Table> & string)[],
  stored: readonly RecordOf<Table>[],
  wanted: readonly DerivedRow<Table>[],
): readonly Model[] {
  const updatedAt = Date.now()
  const keyOf = (row: RawRow) => keyColumns.map((column) => row[column]).join(':')
  // If two wanted rows share a key, the later one wins.
  const missing = new Map(wanted.map((row) => [keyOf(row), row]))
  const changes: Model[] = []
  for (const record of stored) {
    const key = keyOf(record._raw)
    const row = missing.get(key)
    // Taking the key out leaves the rows to create, and makes a second stored row with the same
    // key a surplus one. With red, red and blue stored and red and green wanted, the second red
    // and blue are destroyed and green is created.
    missing.delete(key)
    if (!row) changes.push(record.prepareDestroyPermanently())
    else if (differs(record, row)) changes.push(prepareUpdate(record, row, updatedAt))
  }
  const rows = database.get(table)
  const creations = [...missing.values()].map((row) =>
    rows.prepareCreateFromDirtyRaw({ ...row, updated_at: updatedAt }),
  )
  return [...changes, ...creations]
}

function differs(record: Model, row: RawRow): boolean {
  // Looks at the wanted columns alone, so updated_at by itself causes no update.
  return Object.entries(row).some(([column, value]) => record._getRaw(column) !== value)
}

function prepareUpdate(record: Model, row: object, updatedAt: number): Model {
  return record.prepareUpdate(() => {
    for (const [column, value] of Object.entries(row)) record._setRaw(column, value)
    record._setRaw('updated_at', updatedAt)
  })
}
