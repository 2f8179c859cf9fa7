import { isDocumentTerminalCancelled } from '@corvane/shared/ledger'
import { ValidationError } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { recordsOf } from '../database/models'
import {
  findLatestHeaderByBillNo,
  findOptionalById,
  listHistoryByBillNo,
} from '../database/queries/versionedRows'

/**
 * An order that is written anew takes the place of a voided one. While its goods were entered, the void may have been
 * refused: another device was paid for the order before. With both, the customer would owe twice.
 *
 * Answers the version that the void has replaced. It is sent with that, and so ties both orders together; the one that
 * the user began with may have been replaced earlier.
 */
export async function readVoidedVersion(
  database: Database,
  table: 'sales_orders' | 'purchase_orders',
  originalOrderId: string | undefined,
): Promise<string | undefined> {
  const seen =
    originalOrderId && (await findOptionalById(recordsOf(database, table), originalOrderId))
  const original = seen && (await findLatestHeaderByBillNo(database, table, seen))
  if (!original) return originalOrderId
  if (isDocumentTerminalCancelled(original)) {
    const versions = await listHistoryByBillNo(database, table, original)
    const voided = versions.find(({ eventId }) => eventId === original.prevEventId)
    return voided?.id ?? originalOrderId
  }
  throw new ValidationError(`原单 ${original.billNo} 的作废未生效，请先作废原单再重开`)
}
