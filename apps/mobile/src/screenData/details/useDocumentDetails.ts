/** One document of each kind with its lines, as it stands now. */

import type { DocumentHeaderTable } from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import { catchError, map, NEVER, type Observable, of, switchMap } from 'rxjs'
import { readExchangesOfSale } from '../../bookkeeping/exchangesOfSale'
import { useDatabase } from '../../database/DatabaseProvider'
import { type PurchaseOrder, recordsOf } from '../../database/models'
import { observeRows, observeTables } from '../../database/objectLayer/liveQueries'
import type { RecordOf } from '../../database/recordClass'
import { useObservable } from '../../queries/useObservable'
import { ErrorHandler } from '../../services/errors/errorHandler'
import { useAuthStore } from '../../services/session/authState'
import {
  inventoryCheckHeaderSnapshot,
  inventoryTransferHeaderSnapshot,
  purchaseOrderHeaderSnapshot,
  purchaseReturnHeaderSnapshot,
  salesExchangeHeaderSnapshot,
  salesOrderHeaderSnapshot,
} from './headerSnapshots'
import {
  type DocumentKind,
  type LineTables,
  observeDocument,
  observeDocumentById,
  type ShownDocument,
} from './observeDocument'

/**
 * The key under lines is the name under which the rows appear in the shown document. The table
 * names stay literal types through as const, and the row types follow from them.
 */
const SALES_ORDER = {
  headerTable: 'sales_orders',
  snapshot: salesOrderHeaderSnapshot,
  lines: { details: 'sales_order_details' },
} as const
const PURCHASE_ORDER = {
  headerTable: 'purchase_orders',
  snapshot: purchaseOrderHeaderSnapshot,
  lines: { details: 'purchase_order_details' },
} as const
/**
 * Two sets of lines, each with its own query. The document is shown once the header and both sets
 * have been read.
 */
const SALES_EXCHANGE = {
  headerTable: 'sales_exchanges',
  snapshot: salesExchangeHeaderSnapshot,
  lines: {
    returnDetails: 'sales_exchange_return_details',
    outDetails: 'sales_exchange_out_details',
  },
} as const
const PURCHASE_RETURN = {
  headerTable: 'purchase_returns',
  snapshot: purchaseReturnHeaderSnapshot,
  lines: { details: 'purchase_return_details' },
} as const
const INVENTORY_CHECK = {
  headerTable: 'inventory_checks',
  snapshot: inventoryCheckHeaderSnapshot,
  lines: { details: 'inventory_check_details' },
} as const
const INVENTORY_TRANSFER = {
  headerTable: 'inventory_transfers',
  snapshot: inventoryTransferHeaderSnapshot,
  lines: { details: 'inventory_transfer_details' },
} as const

/**
 * One shared array for every empty result, so a view that compares by identity sees no change
 * between renders.
 */
const NONE: readonly never[] = []
/**
 * For the two reads that watch whole tables instead of the rows of a query.
 */
const QUIET_MS = 150

/** The id may be that of any version of the order, as with purchase orders. */
export function useSalesOrder(orderId: string | null | undefined) {
  // The state covers only the order and its lines. The original's number and the exchanges are
  // read separately and may still be empty when loading has ended.
  const { shown, ...state } = useBaseOrderDetail(SALES_ORDER, orderId)
  const order = shown?.header
  return {
    order,
    details: shown?.details ?? NONE,
    originalOrderBillNo: useSalesOrderBillNo(order?.originalOrderId),
    exchangeBillNos: useExchangesOfSale(order),
    ...state,
  }
}

export function usePurchaseOrder(orderId: string | null | undefined) {
  const { shown, ...state } = useBaseOrderDetail(PURCHASE_ORDER, orderId)
  const order = shown?.header
  // Takes the id of the version now shown, not the one passed in, so the lookup starts again when
  // a new version takes its place.
  const recreatedOrders = useRecreatedOrders(order?.id)
  return { order, details: shown?.details ?? NONE, recreatedOrders, ...state }
}

/**
 * Opened by bill number, so it can wait for an exchange that hasn't been written yet: the header
 * is undefined until then and the lists are empty.
 */
export function useSalesExchangeDetails(billNo: string | undefined) {
  const { shown, ...state } = useEventDocumentDetail(SALES_EXCHANGE, billNo)
  const exchange = shown?.header
  return {
    exchange,
    returnDetails: shown?.returnDetails ?? NONE,
    outDetails: shown?.outDetails ?? NONE,
    originalOrderBillNo: useSalesOrderBillNo(exchange?.originalOrderId),
    ...state,
  }
}

export function usePurchaseReturnDetails(billNo: string | undefined) {
  const { shown, ...state } = useEventDocumentDetail(PURCHASE_RETURN, billNo)
  return { purchaseReturn: shown?.header, details: shown?.details ?? NONE, ...state }
}

export function useInventoryCheckDetails(checkId: string | undefined) {
  const { shown, ...state } = useBaseOrderDetail(INVENTORY_CHECK, checkId)
  return { check: shown?.header, details: shown?.details ?? NONE, ...state }
}

export function useInventoryTransferDetails(transferId: string | undefined) {
  const { shown, ...state } = useBaseOrderDetail(INVENTORY_TRANSFER, transferId)
  return { transfer: shown?.header, details: shown?.details ?? NONE, ...state }
}

/**
 * For documents opened by the id of any of their versions. The kind isn't among the dependencies
 * of the subscription, so a caller has to pass the same constant on every render.
 */
function useBaseOrderDetail<
  Table extends DocumentHeaderTable,
  Field extends keyof RecordOf<Table>,
  Lines extends LineTables,
>(kind: DocumentKind<Table, Field, Lines>, orderId: string | null | undefined) {
  return useShown(orderId, (database, id) => observeDocumentById(database, kind, id))
}

function useEventDocumentDetail<
  Table extends DocumentHeaderTable,
  Field extends keyof RecordOf<Table>,
  Lines extends LineTables,
>(kind: DocumentKind<Table, Field, Lines>, billNo: string | undefined) {
  // Bill numbers are looked up within a tenant. Without a signed-in user the key below is missing
  // too, and nothing is read; the fallback inside the callback is only there for the type.
  const tenantId = useAuthStore(({ user }) => user?.tenantId)
  return useShown<ShownDocument<Table, Field, Lines>>(tenantId && billNo, (database, bill) =>
    observeDocument(database, kind, { tenantId: tenantId ?? '', billNo: bill }),
  )
}

/** While another document is read, the one before is not shown in its place. */
function useShown<Shown>(
  key: string | null | undefined,
  observe: (database: Database, key: string) => Observable<Shown | undefined>,
) {
  const database = useDatabase()
  // Subscribes anew when the database or the key changes, but not when the observe function does,
  // which is a new one on each render. A missing key gives undefined at once.
  const { value, ...reading } = useObservable<Shown | undefined>(
    () => (key ? observe(database, key) : of(undefined)),
    [database, key],
    undefined,
  )
  // After an error the document is hidden as well, and the caller finds the reason in the rest of
  // the state.
  return { shown: reading.loading || reading.error ? undefined : value, ...reading }
}

/** The orders that were written in place of this one. */
function useRecreatedOrders(orderId: string | undefined): readonly RecordOf<'purchase_orders'>[] {
  const database = useDatabase()
  const { value } = useObservable<readonly RecordOf<'purchase_orders'>[]>(
    () => {
      if (!orderId) return of(NONE)
      // A further change to the table while a read is under way drops that read, so an older
      // answer can't overwrite a newer one. WatermelonDB's find rejects when there is no such row,
      // and that ends in reportSilently.
      return observeTables(database, ['purchase_orders'], QUIET_MS).pipe(
        switchMap(() => database.get<PurchaseOrder>('purchase_orders').find(orderId)),
        switchMap((order) => order.getRecreatedOrders()),
        reportSilently('[usePurchaseOrder] lineage error'),
      )
    },
    [database, orderId],
    NONE,
  )
  return value
}

/** By which goods of a sale have come back already. */
function useExchangesOfSale(
  order: { readonly tenantId: string; readonly billNo: string } | undefined,
): readonly string[] {
  const database = useDatabase()
  // Split into strings for the dependencies. The order is a new object with every version, but its
  // tenant and number stay the same, so a payment doesn't start the reading again.
  const { tenantId, billNo } = order ?? {}
  const { value } = useObservable<readonly string[]>(
    () => {
      if (!tenantId || !billNo) return of(NONE)
      // Reads once more whenever the exchanges change, so that one made or voided while the sale
      // is open shows up in its list.
      return observeTables(database, ['sales_exchanges'], QUIET_MS).pipe(
        switchMap(() => readExchangesOfSale(database, { tenantId, billNo })),
        reportSilently('The exchanges of a sale were not read'),
      )
    },
    [database, tenantId, billNo],
    NONE,
  )
  return value
}

/**
 * Any version will do, as all versions of an order share its number. An empty number counts as
 * none, and a missing id reads nothing.
 */
function useSalesOrderBillNo(orderId: string | null | undefined): string | undefined {
  const { shown } = useShown<string>(orderId, (database, id) =>
    observeRows([recordsOf(database, 'sales_orders').query(Q.where('id', id))], ['bill_no']).pipe(
      map(([order]) => order?.billNo || undefined),
      reportSilently('Fetch sales exchange original order failed'),
    ),
  )
  return shown
}

/** For what a screen can do without. */
function reportSilently<Value>(context: string) {
  // NEVER neither emits nor completes, so the screen keeps the value it had and learns of no
  // error. The failed source has ended, and updates come again only with a new subscription.
  return catchError<Value, Observable<never>>((error) => {
    ErrorHandler.handleSilent(error, context)
    return NEVER
  })
}
