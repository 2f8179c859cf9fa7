/** The pickers of the documents that a partner has not settled yet. */

import { resolvePartnerDisplayName } from '@corvane/shared/ledger'
import { useMemo } from 'react'
import type { UnsettledPurchaseOrder, UnsettledSalesOrder } from '../../../handoff/unsettledOrder'
import { useSelectionSearchState } from '../../../partners/pickers/useSelectionSearchState'
import {
  usePurchaseOrders,
  useSalesExchanges,
  useSalesOrders,
} from '../../../screenData/lists/useDocumentLists'
import { useOpenAmounts } from '../../../screenData/lists/useOpenAmounts'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { OrderSelector, type OrderSelectorProps } from './OrderSelector'
import {
  projectUnsettledExchangeListItems,
  projectUnsettledOrderListItems,
  type UnsettledAmounts,
} from './unsettled'
import type { ReceivableDocument } from './useSelectionResultConsumer'

/**
 * What a caller has to supply. Each selector fills in the rest: texts, rows, loading and search.
 */
type Selection<Order extends UnsettledSalesOrder | UnsettledPurchaseOrder> = Pick<
  OrderSelectorProps<Order>,
  'visible' | 'onClose' | 'selectedOrders' | 'onConfirm'
>

/** What is settled is left out once it is read: of 50 documents, all might be, and the one looked for come after them. */
const READ = { limit: 1_000 } as const

/**
 * Shared by the picker of sales and the one that mixes sales with exchanges, so both use the same
 * words for the amounts.
 */
const SALES_TEXTS = {
  amountLabelTotal: '应收',
  amountLabelUnpaid: '未收',
  voiceFeedbackLabel: '搜索销售单号',
} as const

/**
 * Reads the customer's sales, then the open amounts for them, and projects both into rows. The
 * search text is part of the read, so typing changes what is fetched and not just what is shown.
 */
export function SalesOrderSelector({
  customerId,
  ...selection
}: Selection<UnsettledSalesOrder> & { readonly customerId: string }) {
  const search = useSelectionSearchState(selection.visible)
  const list = useSalesOrders({ ...useSessionShop(), ...search, ...READ, customerId })
  const { openAmounts, loading } = useOpenAmounts('customer', list.orders)
  // No row is made before the open amounts are there. The projection would otherwise fall back on
  // the order's own figures: a total of 9 with 0.1 paid would briefly offer 8.9, even if the open
  // amount turned out to be 0. salesRow is declared outside the component, so it needs no place
  // among the dependencies.
  const orders = useMemo(
    () => (loading ? [] : projectUnsettledOrderListItems(list.orders, openAmounts, salesRow)),
    [list.orders, openAmounts, loading],
  )
  return (
    <OrderSelector
      {...selection}
      {...SALES_TEXTS}
      title="选择销售单"
      searchInputId="sales-order-selector-search"
      secondaryLine={customerLine}
      emptyText="暂无待收款的销售单"
      orders={orders}
      loading={list.loading || loading}
      searchQuery={search.searchQuery}
      onSearchChange={search.setSearchQuery}
    />
  )
}

/**
 * Takes the same path as SalesOrderSelector, with the supplier's purchases and open amounts. Its
 * second line is the supplier's name as it stands, since the row type has no null there.
 */
export function PurchaseOrderSelector({
  supplierId,
  ...selection
}: Selection<UnsettledPurchaseOrder> & { readonly supplierId: string }) {
  const search = useSelectionSearchState(selection.visible)
  const list = usePurchaseOrders({ ...useSessionShop(), ...search, ...READ, supplierId })
  const { openAmounts, loading } = useOpenAmounts('supplier', list.orders)
  const orders = useMemo(
    () => (loading ? [] : projectUnsettledOrderListItems(list.orders, openAmounts, purchaseRow)),
    [list.orders, openAmounts, loading],
  )
  return (
    <OrderSelector
      {...selection}
      title="选择采购单"
      searchInputId="purchase-order-selector-search"
      voiceFeedbackLabel="搜索进货单号"
      secondaryLine={({ supplierName }) => supplierName}
      amountLabelTotal="应付"
      amountLabelUnpaid="未付"
      emptyText="暂无待付款的采购单"
      orders={orders}
      loading={list.loading || loading}
      searchQuery={search.searchQuery}
      onSearchChange={search.setSearchQuery}
    />
  )
}

/** Sales and exchanges after which the customer still has something to pay. */
export function ReceivableDocumentSelector({
  customerId,
  selectedDocuments,
  ...selection
}: Omit<Selection<ReceivableDocument>, 'selectedOrders'> & {
  readonly customerId: string
  /**
   * Renamed to selectedOrders for OrderSelector. Each one carries its documentType, so a confirmed
   * choice can still be told apart by kind.
   */
  readonly selectedDocuments: readonly ReceivableDocument[]
}) {
  const search = useSelectionSearchState(selection.visible)
  // One set of filters for both reads, so a search narrows sales and exchanges alike. The limit
  // holds for each read on its own, not for the two together.
  const filters = { ...useSessionShop(), ...search, ...READ, customerId }
  const sales = useSalesOrders(filters)
  const exchanges = useSalesExchanges(filters)
  // Puts both kinds into one request for open amounts. It is a new array at every render, which is
  // why the memo below depends on the two source lists instead.
  const listed = [...sales.orders, ...exchanges.exchanges]
  const { openAmounts, loading } = useOpenAmounts('customer', listed)
  const documents = useMemo(() => {
    // Waits for the open amounts for the same reason as the sales picker.
    if (loading) return []
    // Each row is marked with its kind before the two lists are merged, because the amounts and
    // names alone don't show it. The newest comes first. Comparing the dates as text works because
    // rowOf writes them all as ISO strings in UTC: 2024-05-10 sorts after 2024-05-09, so it is
    // listed before it.
    return [
      ...projectUnsettledOrderListItems(sales.orders, openAmounts, (order, amounts) => ({
        ...salesRow(order, amounts),
        documentType: 'sales_order' as const,
      })),
      ...projectUnsettledExchangeListItems(
        exchanges.exchanges,
        openAmounts,
        (exchange, amounts) => ({
          ...salesRow(exchange, amounts),
          documentType: 'sales_exchange' as const,
        }),
      ),
    ].sort((one, other) => other.billDate.localeCompare(one.billDate))
  }, [sales.orders, exchanges.exchanges, openAmounts, loading])
  return (
    <OrderSelector
      {...selection}
      {...SALES_TEXTS}
      selectedOrders={selectedDocuments}
      title="选择应收单据"
      searchInputId="receivable-document-selector-search"
      secondaryLine={({ documentType }) => (documentType === 'sales_order' ? '销售' : '退换货')}
      emptyText="暂无待收款的单据"
      orders={documents}
      loading={sales.loading || exchanges.loading || loading}
      searchQuery={search.searchQuery}
      onSearchChange={search.setSearchQuery}
    />
  )
}

/**
 * What sales, exchanges and purchases have in common before they become rows; here the date is
 * still a Date.
 */
interface Header {
  readonly id: string
  readonly billNo: string
  readonly billDate: Date
}

/**
 * Turns the date into the text that the row types and the sorting need. toISOString throws on an
 * invalid Date, so the documents must come with a valid one.
 */
function rowOf({ id, billNo, billDate }: Header, amounts: UnsettledAmounts) {
  return { id, billNo, billDate: billDate.toISOString(), ...amounts }
}

function salesRow(
  order: Header & { readonly customerName: string | null },
  amounts: UnsettledAmounts,
): UnsettledSalesOrder {
  return { ...rowOf(order, amounts), customerName: order.customerName }
}

function purchaseRow(
  order: Header & { readonly supplierName: string },
  amounts: UnsettledAmounts,
): UnsettledPurchaseOrder {
  return { ...rowOf(order, amounts), supplierName: order.supplierName }
}

/**
 * The customer of a sale may be null; resolvePartnerDisplayName decides what is shown then.
 */
function customerLine({ customerName }: UnsettledSalesOrder): string {
  return resolvePartnerDisplayName('customer', customerName)
}
