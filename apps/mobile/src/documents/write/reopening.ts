import { isDocumentTerminalCancelled } from '@corvane/shared/ledger'
import { ValidationError } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { recordsOf } from '../../database/models'
import { findLatestHeaderByBillNo, findOptionalById } from '../../database/queries/versionedRows'

/**
 * An order that is written anew takes the place of a voided one. While its goods were entered, the void may have been
 * refused: another device was paid for the order before. With both, the customer would owe twice.
 */
export async function assertOriginalVoided(
  database: Database,
  table: 'sales_orders' | 'purchase_orders',
  originalOrderId: string | undefined,
): Promise<void> {
  const seen =
    originalOrderId && (await findOptionalById(recordsOf(database, table), originalOrderId))
  const original = seen && (await findLatestHeaderByBillNo(database, table, seen))
  if (!original || isDocumentTerminalCancelled(original)) return
  throw new ValidationError(`原单 ${original.billNo} 的作废未生效，请先作废原单再重开`)
}
