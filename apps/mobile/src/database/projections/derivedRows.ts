import type { Database, Model } from '@nozbe/watermelondb'
import type { RecordOf } from '../recordClass'
import type { StoredRow } from '../schema/tables'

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
  const keyOf = (read: (column: (typeof keyColumns)[number]) => unknown) =>
    keyColumns.map(read).join(':')
  const missing = new Map(wanted.map((row) => [keyOf((column) => row[column]), row]))
  const operations: Model[] = []
  for (const record of stored) {
    const key = keyOf((column) => record._getRaw(column))
    const row = missing.get(key)
    missing.delete(key)
    if (!row) {
      operations.push(record.prepareDestroyPermanently())
      continue
    }
    const changes = Object.entries(row).filter(
      ([column, value]) => record._getRaw(column) !== value,
    )
    if (changes.length === 0) continue
    operations.push(
      record.prepareUpdate(() => {
        for (const [column, value] of changes) record._setRaw(column, value)
        record._setRaw('updated_at', updatedAt)
      }),
    )
  }
  const rows = database.get(table)
  const creations = [...missing.values()].map((row) =>
    rows.prepareCreateFromDirtyRaw({ ...row, updated_at: updatedAt }),
  )
  return [...operations, ...creations]
}
