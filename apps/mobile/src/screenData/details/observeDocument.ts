/**
 * Follows one document. Each change of it is a new row of its header, and its lines name the first of these:
 * what belongs together has the same bill number.
 */

import type { DocumentHeaderTable, DocumentLineTable } from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import {
  combineLatest,
  distinctUntilChanged,
  map,
  type Observable,
  of,
  scan,
  switchMap,
} from 'rxjs'
import { recordsOf } from '../../database/models'
import { observeRows } from '../../database/objectLayer/liveQueries'
import { observeLatestDocumentRows$ } from '../../database/queries/liveDocuments'
import {
  type BillKey,
  latestByTenant,
  latestDetailsByBillNo,
} from '../../database/queries/versionedRows'
import type { RecordOf } from '../../database/recordClass'
import { type RecordSnapshotDefinition, retainEqualSnapshot } from './recordSnapshot'

export interface DocumentKind<
  Table extends DocumentHeaderTable,
  Field extends keyof RecordOf<Table>,
  Lines extends LineTables,
> {
  readonly headerTable: Table
  readonly snapshot: RecordSnapshotDefinition<RecordOf<Table>, Field>
  readonly lines: Lines
}

/** By the name under which the screen gets the lines. */
export type LineTables = Readonly<Record<string, DocumentLineTable>>

export type ShownDocument<
  Table extends DocumentHeaderTable,
  Field extends keyof RecordOf<Table>,
  Lines extends LineTables,
> = {
  /** Undefined until there is such a document. */
  readonly header: Readonly<Pick<RecordOf<Table>, Field>> | undefined
} & { readonly [Name in keyof Lines]: readonly RecordOf<Lines[Name]>[] }

export function observeDocument<
  Table extends DocumentHeaderTable,
  Field extends keyof RecordOf<Table>,
  Lines extends LineTables,
>(
  database: Database,
  kind: DocumentKind<Table, Field, Lines>,
  bill: BillKey,
): Observable<ShownDocument<Table, Field, Lines>>
export function observeDocument<Table extends DocumentHeaderTable>(
  database: Database,
  { headerTable, snapshot, lines }: DocumentKind<Table, keyof RecordOf<Table>, LineTables>,
  bill: BillKey,
): Observable<object> {
  const linesByName = Object.entries(lines).map(([name, table]) => {
    const query = latestDetailsByBillNo(database, table, bill)
    return [name, observeLatestDocumentRows$(query, 'detail')] as const
  })
  return combineLatest({
    header: observeHeader(database, headerTable, snapshot, bill),
    ...Object.fromEntries(linesByName),
  })
}

/** Where the bill number isn't known: of the document that has, or had, a header with this id. */
export function observeDocumentById<
  Table extends DocumentHeaderTable,
  Field extends keyof RecordOf<Table>,
  Lines extends LineTables,
>(
  database: Database,
  kind: DocumentKind<Table, Field, Lines>,
  id: string,
): Observable<ShownDocument<Table, Field, Lines> | undefined> {
  const versions = recordsOf<DocumentHeaderTable>(database, kind.headerTable).query(
    Q.where('id', id),
  )
  return observeRows([versions], ['bill_no']).pipe(
    map(([version]) => version && { tenantId: version.tenantId, billNo: version.billNo }),
    // That version may give way to another device's.
    scan((known, bill) => bill ?? known),
    distinctUntilChanged((a, b) => a?.billNo === b?.billNo),
    switchMap((bill) => (bill ? observeDocument(database, kind, bill) : of(undefined))),
  )
}

/** Two devices may both have changed it: until that is settled, the longer history counts. */
function observeHeader<Table extends DocumentHeaderTable, Field extends keyof RecordOf<Table>>(
  database: Database,
  table: Table,
  { observeColumns, fromRecord }: RecordSnapshotDefinition<RecordOf<Table>, Field>,
  { tenantId, billNo }: BillKey,
): Observable<Readonly<Pick<RecordOf<Table>, Field>> | undefined> {
  const ofBill = [Q.where('bill_no', billNo), Q.sortBy('sequence', Q.desc)]
  const heads = latestByTenant(database, table, tenantId, ...ofBill)
  return observeRows([heads], observeColumns).pipe(
    map(([head]) => head && fromRecord(head)),
    scan(retainEqualSnapshot),
    distinctUntilChanged(),
  )
}
