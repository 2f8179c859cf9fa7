/*
 * Finds the money or expense record of a document by its number, and refuses it if it is missing
 * or already voided.
 */
import type { MoneyTable } from '@corvane/shared/ledger'
import { ValidationError } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf } from '../../database/models'
import type { RecordOf } from '../../database/recordClass'
import type { DocumentInput } from './writeDocument'

/** Money and expenses stay as they are: a second record, with a number of its own, voids them. */
export async function readRecordInForce<Table extends MoneyTable | 'expenses'>(
  database: Database,
  table: Table,
  { tenantId, billNo }: Pick<DocumentInput, 'tenantId' | 'billNo'>,
  { number, reversalNumber }: { readonly number: string; readonly reversalNumber: string },
): Promise<RecordOf<Table>> {
  // Asks for both numbers in one query, so the record and its reversal are seen together; deleted
  // rows count as neither.
  const records = await recordsOf(database, table)
    .query(
      Q.where('tenant_id', tenantId),
      Q.where('bill_no', Q.oneOf([number, reversalNumber])),
      Q.where('is_deleted', false),
    )
    .fetch()
  // A reversal found without its record counts as not found.
  const record = records.find((found) => found.billNo === number)
  if (!record) throw new ValidationError(`找不到单据 ${billNo}，请同步后重试`)
  // With the record there, a second row means it is voided: one row found is returned, two throw.
  // The messages name `billNo`, the number of the document, not `number`.
  if (records.length > 1) throw new ValidationError(`单据 ${billNo} 已作废`)
  return record
}
