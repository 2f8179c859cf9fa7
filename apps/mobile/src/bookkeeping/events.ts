/**
 * Documents and their lines are never changed in place: each change adds a version that carries everything,
 * and retires the one before. Here versions are prepared for the batch of their document.
 */

import { generateId } from '@corvane/shared/catalog'
import {
  buildCancelEventData,
  buildModifyEventData,
  type DocumentHeaderTable,
} from '@corvane/shared/sync'
import type { Model } from '@nozbe/watermelondb'
import { recordsOf } from '../database/models'
import {
  type DocumentTable,
  type DocumentVersion,
  pickVersionFields,
  snapshotVersion,
} from '../database/queries/documentVersion'
import type { RecordOf } from '../database/recordClass'
import type { DocumentState, EventStore } from './eventStore'

type GivenToFirstVersions = 'sequence' | 'eventType' | 'eventId' | 'isLatest' | 'isDeleted'

type OptionalFields<Fields> = {
  [Name in keyof Fields]-?: null extends Fields[Name] ? Name : Name & GivenToFirstVersions
}[keyof Fields]

/** Data for a new row. It is the first version, in force, unless it says otherwise. */
export type EventData<Table extends DocumentTable> = Omit<
  DocumentVersion<Table>,
  OptionalFields<DocumentVersion<Table>>
> & {
  readonly [Name in OptionalFields<DocumentVersion<Table>>]?:
    | DocumentVersion<Table>[Name]
    | undefined
}

export interface DocumentEvents<Table extends DocumentTable> {
  /** The new row comes first; its id is what the document's lines refer to. */
  prepareEvent(store: EventStore, data: EventData<Table>): readonly [RecordOf<Table>]
  /** One row for each, in their order, and behind them the prior operations. */
  prepareEvents(
    store: EventStore,
    data: readonly EventData<Table>[],
    priorOperations?: readonly Model[],
  ): readonly Model[]
  snapshot(row: RecordOf<Table>): DocumentVersion<Table>
}

/** The new version, and the one that it retires. */
export type NextVersion<Table extends DocumentTable> = readonly [RecordOf<Table>, RecordOf<Table>]

/** What a receipt or payment changes, of whatever kind the order is. */
export interface PaymentChange {
  readonly paidAmount: number
  readonly status: string
  readonly operatedBy: string
}

export interface DocumentHeaderEvents<Table extends DocumentHeaderTable>
  extends DocumentEvents<Table> {
  readonly table: Table
  prepareModify(
    store: EventStore,
    state: DocumentState<Table>,
    changes: Partial<DocumentVersion<Table>> | PaymentChange,
  ): NextVersion<Table>
  prepareCancel(
    store: EventStore,
    state: DocumentState<Table>,
    cancel: { readonly operatedBy: string; readonly reason?: string | undefined },
  ): NextVersion<Table>
}

export const salesOrderEvents = defineHeaderEvents('sales_orders')
export const salesOrderDetailEvents = defineEvents('sales_order_details')
export const purchaseOrderEvents = defineHeaderEvents('purchase_orders')
export const purchaseOrderDetailEvents = defineEvents('purchase_order_details')
export const salesExchangeEvents = defineHeaderEvents('sales_exchanges')
export const salesExchangeReturnDetailEvents = defineEvents('sales_exchange_return_details')
export const salesExchangeOutDetailEvents = defineEvents('sales_exchange_out_details')
export const inventoryCheckEvents = defineHeaderEvents('inventory_checks')
export const inventoryCheckDetailEvents = defineEvents('inventory_check_details')
export const purchaseReturnEvents = defineHeaderEvents('purchase_returns')
export const purchaseReturnDetailEvents = defineEvents('purchase_return_details')
export const inventoryTransferEvents = defineHeaderEvents('inventory_transfers')
export const inventoryTransferDetailEvents = defineEvents('inventory_transfer_details')

function defineHeaderEvents<Table extends DocumentHeaderTable>(
  table: Table,
): DocumentHeaderEvents<Table> {
  const prepareNext = (
    store: EventStore,
    { head }: DocumentState<Table>,
    data: object,
  ): NextVersion<Table> => [
    prepareVersion(store, table, data),
    head.prepareUpdate((row) => Object.assign(row, { isLatest: false })),
  ]
  return {
    ...defineEvents(table),
    table,
    prepareModify: (store, state, changes) =>
      prepareNext(store, state, buildModifyEventData(state, changes)),
    prepareCancel: (store, state, cancel) =>
      prepareNext(store, state, buildCancelEventData(state, cancel)),
  }
}

function defineEvents<Table extends DocumentTable>(table: Table): DocumentEvents<Table> {
  return {
    prepareEvent: (store, data) => [prepareVersion(store, table, data)],
    prepareEvents: (store, data, priorOperations = []) => [
      ...data.map((version) => prepareVersion(store, table, version)),
      ...priorOperations,
    ],
    snapshot: (row) => snapshotVersion(table, row),
  }
}

function prepareVersion<Table extends DocumentTable>(
  { database }: EventStore,
  table: Table,
  data: object,
): RecordOf<Table> {
  const first = { sequence: 1, eventType: 'created', isLatest: true, isDeleted: false }
  return recordsOf(database, table).prepareCreate((row) => {
    Object.assign(row, first, { eventId: generateId() }, pickVersionFields(table, data))
  })
}
