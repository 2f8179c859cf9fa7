import { DOCUMENT_CANCELLED_STATUS } from '../../ledger/referenceTypes'
import { isTerminalDocumentEventType } from '../tables/tableSets'
import { readSentRecordField, type SyncRow, trimmedText } from './recordFields'

/** Cancelled or deleted, whatever the version calls itself: none follows such a one. */
export function isTerminalRow(row: SyncRow | null | undefined): boolean {
  const read = (field: string) => readSentRecordField(row ?? undefined, field)
  return (
    isTerminalDocumentEventType(trimmedText(read('eventType'))) ||
    trimmedText(read('status')) === DOCUMENT_CANCELLED_STATUS ||
    (read('cancelledAt') ?? '') !== '' ||
    read('isDeleted') === true
  )
}
