/** Finds the version of a document that the next one has to follow. */

import type { CancellableHeader } from '@corvane/shared/ledger'
import type { DocumentHead, DocumentHeaderTable } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { type DocumentVersion, pickVersionFields } from '../database/queries/documentVersion'
import { findLatestHeaderByBillNo } from '../database/queries/versionedRows'
import type { RecordOf } from '../database/recordClass'

/** The version in force. Read it in the very write that follows it up: a pull may replace it before. */
export type DocumentState<Table extends DocumentHeaderTable> = DocumentVersion<Table> &
  AnyDocument & { readonly head: RecordOf<Table> }

interface AnyDocument extends DocumentHead, CancellableHeader {
  readonly tenantId: string
  readonly shopId: string
  readonly billNo: string
}

export interface EventStore {
  readonly database: Database
  /** Nothing when the document isn't on this device. */
  getLatestState<Table extends DocumentHeaderTable>(
    table: Table,
    billNo: string,
    tenantId: string,
  ): Promise<DocumentState<Table> | undefined>
}

export function createEventStore(database: Database): EventStore {
  return {
    database,
    async getLatestState(table, billNo, tenantId) {
      const head = await findLatestHeaderByBillNo(database, table, { tenantId, billNo })
      return head && stateOf(table, head)
    },
  }
}

function stateOf<Table extends DocumentHeaderTable>(
  table: Table,
  head: RecordOf<Table>,
): DocumentState<Table>
function stateOf(table: DocumentHeaderTable, head: object): object {
  return { ...pickVersionFields(table, head), head }
}
