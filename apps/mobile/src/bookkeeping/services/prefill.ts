/** A document as the start of a new one: its newest version, and its lines with their goods and prices. */

import { ValidationError } from '@corvane/shared/records'
import type { DocumentHeaderTable, DocumentLineTable } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import {
  buildPrefillItems,
  type DocumentDetailRow,
  type SnapshotPrefillItem,
} from '../../cart/prefill'
import { recordsOf } from '../../database/models'
import {
  findLatestHeaderByBillNo,
  findOptionalById,
  listLatestDetailsByBillNo,
} from '../../database/queries/versionedRows'
import type { RecordOf } from '../../database/recordClass'

/**
 * The type of `order` follows from the table that was asked for, so callers get the fields of that
 * header without a cast.
 */
export interface PrefillData<Header extends DocumentHeaderTable> {
  readonly order: RecordOf<Header>
  readonly items: readonly SnapshotPrefillItem[]
}

/** Of a document with one list of lines. */
export async function readPrefill<Header extends DocumentHeaderTable>(
  database: Database,
  table: Header,
  lineTable: DocumentLineTable,
  id: string,
): Promise<PrefillData<Header>>
export async function readPrefill(
  database: Database,
  table: DocumentHeaderTable,
  lineTable: DocumentLineTable,
  id: string,
) {
  // The header has to come first: the lines are found by its tenant and bill number, not by the id
  // that was passed in.
  const order = await readDocument(database, table, id)
  return { order, items: buildPrefillItems(await readLines(database, lineTable, order)) }
}

/** The id may be that of any version. */
export async function readDocument<Header extends DocumentHeaderTable>(
  database: Database,
  table: Header,
  id: string,
): Promise<RecordOf<Header>>
export async function readDocument(database: Database, table: DocumentHeaderTable, id: string) {
  // Two steps, because the id may point to an old version: it yields the tenant and bill number,
  // and those lead to the newest header. An unknown id skips the second lookup and ends in the
  // same error as a bill without a newest version.
  const version = await findOptionalById(recordsOf(database, table), id)
  const head = version && (await findLatestHeaderByBillNo(database, table, version))
  if (!head) throw new ValidationError('找不到单据，请同步后重试')
  return head
}

/**
 * Needs just the tenant and the bill number, so a header of whatever version leads to the same
 * newest lines.
 */
export function readLines(
  database: Database,
  table: DocumentLineTable,
  document: { readonly tenantId: string; readonly billNo: string },
): Promise<readonly DocumentDetailRow[]> {
  return listLatestDetailsByBillNo(database, table, document)
}
