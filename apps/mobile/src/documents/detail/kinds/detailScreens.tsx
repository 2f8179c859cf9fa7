/** The detail of each kind of document as a screen of its own. Beside a list, its view stands alone. */

import { useRouteParams } from '../../../ui/navigation/useMainNavigation'
import { FinancialDocumentDetailView } from './FinancialDocumentDetailView'
import { InventoryCheckDetailView } from './InventoryCheckDetailView'
import { InventoryTransferDetailView } from './InventoryTransferDetailView'
import { PurchaseOrderDetailView } from './PurchaseOrderDetailView'
import { PurchaseReturnDetailView } from './PurchaseReturnDetailView'
import { SalesExchangeDetailView } from './SalesExchangeDetailView'
import { SalesOrderDetailView } from './SalesOrderDetailView'

/**
 * The route's params are spread into the view's props, so their names must match: here orderId.
 */
export function SalesOrderDetailScreen() {
  return <SalesOrderDetailView {...useRouteParams('SalesOrderDetail')} />
}

/**
 * Takes billNo, as pushed by SettledDocumentRow and by the exchange links of a sales order.
 */
export function SalesExchangeDetailScreen() {
  return <SalesExchangeDetailView {...useRouteParams('SalesExchangeDetail')} />
}

/**
 * Expects the order's id; its bill number would not find the order.
 */
export function PurchaseOrderDetailScreen() {
  return <PurchaseOrderDetailView {...useRouteParams('PurchaseOrderDetail')} />
}

/**
 * Goes by billNo, unlike the purchase order, so the params of the two routes cannot be swapped.
 */
export function PurchaseReturnDetailScreen() {
  return <PurchaseReturnDetailView {...useRouteParams('PurchaseReturnDetail')} />
}

/**
 * Needs the type beside the number, as in the browser test, which passes 'receipt' with a billNo.
 */
export function FinancialDocumentDetailScreen() {
  return <FinancialDocumentDetailView {...useRouteParams('FinancialDocumentDetail')} />
}

export function InventoryCheckDetailScreen() {
  return <InventoryCheckDetailView {...useRouteParams('InventoryCheckDetail')} />
}

export function InventoryTransferDetailScreen() {
  return <InventoryTransferDetailView {...useRouteParams('InventoryTransferDetail')} />
}
