/** Links that name a screen and what it is opened with, for notes and tickets of developers. No build opens them. */

export const DEV_DEEP_LINK_SCHEME = 'corvane-dev'
/**
 * The two slashes make what follows the host, so `screen` in a link is a host and the route name
 * its path.
 */
export const DEV_DEEP_LINK_PREFIX = `${DEV_DEEP_LINK_SCHEME}://`

/**
 * Trimmed before it is split, as the line breaks at both ends would otherwise give two empty
 * names. A new route has to be added here and in the registry: `registry.browser.ts` compares the
 * two.
 */
const ROUTES = `
  Home OpeningBalanceAdjustment UnifiedReport ReportStaffOrders Sales Purchase ProductList ProductDetail
  ProductCreateEdit StockMovement WarehouseLocationList WarehouseLocationEdit Suppliers SupplierCreate
  SupplierDetail PartnerDeletionWarning PartnerProductList PartnerRelatedDocs SupplierSelect Customers
  CustomerCreate CustomerDetail CustomerSelect DocumentCenter SalesOrderDetail PurchaseOrderDetail
  PurchaseOcrConfirm InventoryCheckDetail InventoryCheckCreate SalesExchangeDetail SalesReturnExchange
  PurchaseReturnDetail PurchaseReturnCreate ReceiptCreate SalesOrderSelect ReceivableDocumentSelect
  PaymentCreate PurchaseOrderSelect ExpenseCreate TopsellerSlowSeller InventoryTransferDetail
  FinancialDocumentDetail InventoryTransferCreate RoleList RoleEdit StaffList StaffDetail AddStaff
  MasterData OcrTest OcrParserTest Profile NewArrivalsFeed NewArrivalsDetail NewArrivalsCreate
  VoiceInputTest PricingSettings SpecAxisLabelsSettings PrinterSettings ShopManagement ShopSwitch
  AccountDeletion BarcodeScannerTest AiChat ProductSelection OrderFilter PartnerLedgerFilter AttributePicker
`
  .trim()
  .split(/\s+/)

/** What links call a screen, and its route. */
const DEV_DEEP_LINK_ROUTES: Readonly<Record<string, string>> = {
  ...Object.fromEntries(ROUTES.map((route) => [route, route])),
  CustomerList: 'Customers',
  SupplierList: 'Suppliers',
}

/**
 * Parameters keep the order in which the object lists them. The route name is written as it is
 * given and isn't looked up among the routes.
 */
export function buildDevDeepLink(
  routeName: string,
  params?: Readonly<Record<string, string | number | boolean>>,
): string {
  // Names and values are escaped before they are joined, so that a `&` or `=` inside a value can't
  // end it: `{ billNo: 'SO 1&2', page: 3 }` becomes `billNo=SO%201%262` and `page=3`.
  const query = Object.entries(params ?? {}).map((pair) => pair.map(encodeURIComponent).join('='))
  return `${DEV_DEEP_LINK_PREFIX}screen/${routeName}${params ? `?${query.join('&')}` : ''}`
}

/**
 * Holds the two other names beside the routes, so Customers and CustomerList are both in it.
 */
export function listDevDeepLinkScreens(): readonly string[] {
  // `Object.keys` makes a new array, so sorting it in place changes nothing shared.
  return Object.keys(DEV_DEEP_LINK_ROUTES).sort()
}
