/** One list for each kind of document, newest first. Where no tenant is given it is that of the session. */

import type { RecordOf } from '../../database/recordClass'
import type { DocumentListQuery, DocumentListTable } from '../../queries/documents/listQuery'
import { useSessionShop } from '../../services/session/useSessionShop'
import type {
  ExpenseListFilters,
  InventoryCheckListFilters,
  InventoryTransferListFilters,
  OrderListFilters,
  PaymentListFilters,
  PurchaseReturnListFilters,
  ReceiptListFilters,
  SalesExchangeListFilters,
} from './listFilters'
import {
  buildBaseOrderListQuery,
  buildExpenseListQuery,
  buildInventoryCheckListQuery,
  buildInventoryTransferListQuery,
  buildPaymentListQuery,
  buildPurchaseReturnListQuery,
  buildReceiptListQuery,
  buildSalesExchangeListQuery,
} from './querySpecs'
import { useDocumentListPage } from './useDocumentListPage'
import type { DocumentPageWindowResult } from './useDocumentPageWindow'
import { useVisibleSalesCreator } from './useVisibleSalesCreator'
import { useVoidedOriginalBillNos } from './useVoidedOriginals'

/** A page has 50 documents unless `limit` says otherwise. */
type Paged<Filters> = Filters & { readonly limit?: number | undefined }

/**
 * `partnerId` is left out because callers name a customer or a supplier instead, and `createdBy`
 * because the hook for sales sets it itself.
 */
type OrdersOptions = Paged<
  Omit<OrderListFilters, 'tenantId' | 'partnerId' | 'createdBy'> & {
    readonly tenantId?: string | undefined
  }
>

/**
 * The result of a page window with its `data` renamed after the kind of document, so
 * `DocumentList<'orders', ...>` has `orders` and no `data`.
 */
type DocumentList<Name extends string, Table extends DocumentListTable> = Omit<
  DocumentPageWindowResult<RecordOf<Table>>,
  'data'
> & { readonly [Key in Name]: readonly RecordOf<Table>[] }

/** Who may not see the sales of others gets their own. */
export function useSalesOrders({
  tenantId = '',
  customerId,
  ...filters
}: OrdersOptions & { readonly customerId?: string | undefined }) {
  const createdBy = useVisibleSalesCreator()
  // `createdBy` comes after the spread, so nothing in `filters` can widen the list beyond what the
  // user may see. It is undefined when everybody's sales may be shown.
  const order = { ...filters, tenantId, partnerId: customerId, createdBy }
  return useList('orders', buildBaseOrderListQuery('sales_orders', order), filters)
}

/**
 * Not narrowed by creator, unlike sales. Otherwise both go through the same query builder, with
 * the supplier as the partner.
 */
export function usePurchaseOrders({
  tenantId = '',
  supplierId,
  ...filters
}: OrdersOptions & { readonly supplierId?: string | undefined }) {
  const order = { ...filters, tenantId, partnerId: supplierId }
  return useList('orders', buildBaseOrderListQuery('purchase_orders', order), filters)
}

/**
 * The tenant is that of the session and goes to the query builder beside the filters, as in the
 * hooks below except the one for transfers.
 */
export function useSalesExchanges(filters: Paged<SalesExchangeListFilters>) {
  const { tenantId } = useSessionShop()
  return useList('exchanges', buildSalesExchangeListQuery(tenantId, filters), filters)
}

export function usePurchaseReturns(filters: Paged<PurchaseReturnListFilters>) {
  const { tenantId } = useSessionShop()
  return useList('returns', buildPurchaseReturnListQuery(tenantId, filters), filters)
}

export function useReceipts(filters: Paged<ReceiptListFilters>) {
  const { tenantId } = useSessionShop()
  const list = useList('receipts', buildReceiptListQuery(tenantId, filters), filters)
  // Runs after the list because it asks for the voidings of just the rows loaded so far. When
  // `loadMore` brings further receipts, the numbers asked for change and the set is read again.
  const voidedOriginalBillNos = useVoidedOriginalBillNos('receipts', tenantId, list.receipts)
  return { ...list, voidedOriginalBillNos }
}

export function usePayments(filters: Paged<PaymentListFilters>) {
  const { tenantId } = useSessionShop()
  const list = useList('payments', buildPaymentListQuery(tenantId, filters), filters)
  // The table is named again here because receipts and payments each have their own pattern of
  // numbers.
  const voidedOriginalBillNos = useVoidedOriginalBillNos('payments', tenantId, list.payments)
  return { ...list, voidedOriginalBillNos }
}

export function useExpenses(filters: Paged<ExpenseListFilters>) {
  const { tenantId } = useSessionShop()
  return useList('expenses', buildExpenseListQuery(tenantId, filters), filters)
}

export function useInventoryChecks(filters: Paged<InventoryCheckListFilters>) {
  const { tenantId } = useSessionShop()
  return useList('checks', buildInventoryCheckListQuery(tenantId, filters), filters)
}

/**
 * The query is built from the filters alone, so the session is not asked for a tenant.
 */
export function useInventoryTransfers(filters: Paged<InventoryTransferListFilters>) {
  return useList('transfers', buildInventoryTransferListQuery(filters), filters)
}

/**
 * The overload ties the name and the table to the result. TypeScript can't derive this from the
 * body, where a computed key has just the type string.
 */
function useList<Name extends string, Table extends DocumentListTable>(
  name: Name,
  query: DocumentListQuery<Table> | undefined,
  options: { readonly limit?: number | undefined },
): DocumentList<Name, Table>
function useList(
  name: string,
  query: DocumentListQuery | undefined,
  { limit: pageSize }: { readonly limit?: number | undefined },
) {
  // An absent limit gives the default page size further down. A limit of 0 does not: it switches
  // reading off and the list stays empty.
  const { data, ...list } = useDocumentListPage({ query, pageSize })
  return { ...list, [name]: data }
}
