/*
 * Follows one customer or supplier in the local database and hands out a plain snapshot instead of
 * the live record. Both hooks go through `observePartner` and differ just in table and snapshot
 * definition. The definition names both the columns to watch and the way to read them, so the two
 * stay in step.
 */
import { type Database, Q } from '@nozbe/watermelondb'
import { map } from 'rxjs'
import { useDatabase } from '../../database/DatabaseProvider'
import { recordsOf } from '../../database/models'
import { observeRows } from '../../database/objectLayer/liveQueries'
import type { RecordOf } from '../../database/recordClass'
import { useObservable } from '../../queries/useObservable'
import type { RecordSnapshotDefinition } from '../../screenData/details/recordSnapshot'
import { customerDetailSnapshot, supplierDetailSnapshot } from './snapshots'

/** The record as it is now; undefined for one that isn't there or was deleted. */
export function useCustomerRecord(customerId: string) {
  const database = useDatabase()
  return useObservable(
    () => observePartner(database, 'customers', customerDetailSnapshot, customerId),
    [database, customerId],
    undefined,
  )
}

export function useSupplierRecord(supplierId: string) {
  const database = useDatabase()
  return useObservable(
    () => observePartner(database, 'suppliers', supplierDetailSnapshot, supplierId),
    [database, supplierId],
    undefined,
  )
}

function observePartner<
  Table extends 'customers' | 'suppliers',
  Field extends keyof RecordOf<Table>,
>(
  database: Database,
  table: Table,
  { observeColumns, fromRecord }: RecordSnapshotDefinition<RecordOf<Table>, Field>,
  id: string,
) {
  // Deleted records are filtered out in the query, so a deletion while the page is open empties
  // the result.
  const partner = recordsOf(database, table).query(Q.where('id', id), Q.where('is_deleted', false))
  // The id matches one row at most. With no row, `record` is undefined and is passed on as it is,
  // without a call to `fromRecord`.
  return observeRows([partner], observeColumns).pipe(
    map(([record]) => record && fromRecord(record)),
  )
}
