/**
 * What the list of each kind of document asks for, by the filters that the user has set. Without a tenant
 * there is nothing to ask. Equal filters give equal queries, field by field: lists tell them apart by their text.
 */

import { matchesTextContains } from '@corvane/shared/catalog'
import { EXPENSE_TYPE_LABELS } from '@corvane/shared/ledger'
import { matchesPermission } from '@corvane/shared/records'
import type {
  ColumnComparison,
  ColumnValue,
  DocumentDetailSource,
  DocumentListKeyword,
  DocumentListQuery,
  DocumentListTable,
} from '../../queries/documents/listQuery'
import type {
  DocumentListFilters,
  ExpenseListFilters,
  InventoryCheckListFilters,
  InventoryTransferListFilters,
  OrderListFilters,
  PaymentListFilters,
  PurchaseReturnListFilters,
  ReceiptListFilters,
  SalesExchangeListFilters,
} from './listFilters'
import { buildInclusiveLocalDayRange } from './localDays'

/**
 * The part of a keyword that is fixed for a kind; buildQuery adds the typed text and the detail
 * tables.
 */
type DocumentSearch = Omit<DocumentListKeyword, 'text' | 'detailTables'>

/**
 * Shared by sales orders, exchanges and receipts, so a change here alters the search of all three.
 * For sales orders partnerIdField also names the column of the partner filter.
 */
const CUSTOMER_DOCUMENT_PARTNER_SEARCH = {
  textColumns: ['bill_no', 'customer_name', 'remark'],
  partnerIdField: 'customer_id',
  partnerNameField: 'customer_name',
  partnerMasterEntity: 'customers',
} as const satisfies DocumentSearch

const SUPPLIER_DOCUMENT_PARTNER_SEARCH = {
  textColumns: ['bill_no', 'supplier_name', 'remark'],
  partnerIdField: 'supplier_id',
  partnerNameField: 'supplier_name',
  partnerMasterEntity: 'suppliers',
} as const satisfies DocumentSearch

/**
 * linesInShop may be called here, above its place in the file, because it is a function
 * declaration; as a const arrow it would throw while the module loads.
 */
const ORDERS = {
  sales_orders: {
    search: CUSTOMER_DOCUMENT_PARTNER_SEARCH,
    detailTables: [linesInShop('sales_order_details')],
  },
  purchase_orders: {
    search: SUPPLIER_DOCUMENT_PARTNER_SEARCH,
    detailTables: [linesInShop('purchase_order_details')],
  },
} as const

/**
 * Serves both kinds of order, with their differences taken from ORDERS. The same partnerId thus
 * becomes a condition on customer_id for sales_orders and on supplier_id for purchase_orders. The
 * status goes out as `settled` and not among the `equals`.
 */
export function buildBaseOrderListQuery<Table extends keyof typeof ORDERS>(
  table: Table,
  filters: OrderListFilters,
): DocumentListQuery<Table> | undefined {
  const { tenantId, status, partnerId, createdBy, productBusinessId } = filters
  // buildQuery leaves empty values out of `equals`, so without this line an empty creator would
  // list everybody's orders instead of none. An undefined creator passes and sets no condition.
  if (createdBy === '') return undefined
  const { search, detailTables } = ORDERS[table]
  return buildQuery(tenantId, filters, {
    table,
    latestOnly: true,
    dateColumn: 'bill_date',
    search,
    detailTables,
    settled: status,
    equals: { [search.partnerIdField]: partnerId, created_by: createdBy },
    productBusinessId,
  })
}

/** Whose sales somebody may see: undefined for everybody's, else their own id. */
export function visibleSalesCreator(
  permissions: readonly string[],
  userId: string,
): string | undefined {
  // An empty id is returned as it is. Turning it into undefined would lift the limit, whereas
  // buildBaseOrderListQuery answers an empty one with no query.
  return matchesPermission(permissions, 'sensitive.order.view_others') ? undefined : userId
}

/**
 * Both detail tables go into the keyword and the product filter, so returned lines and lines given
 * out are covered alike. The exchange type isn't compared as a column of its own but expressed
 * through the two totals.
 */
export function buildSalesExchangeListQuery(
  tenantId: string,
  filters: SalesExchangeListFilters,
): DocumentListQuery<'sales_exchanges'> | undefined {
  const { customerId, status, exchangeType, productBusinessId } = filters
  return buildQuery(tenantId, filters, {
    table: 'sales_exchanges',
    latestOnly: true,
    dateColumn: 'bill_date',
    search: CUSTOMER_DOCUMENT_PARTNER_SEARCH,
    detailTables: [
      linesInShop('sales_exchange_return_details'),
      linesInShop('sales_exchange_out_details'),
    ],
    settled: status,
    equals: { customer_id: customerId },
    comparisons: exchangeTypeComparisons(exchangeType),
    productBusinessId,
  })
}

/**
 * Here the status is an ordinary column condition, unlike in orders and exchanges, which pass it
 * as `settled`.
 */
export function buildPurchaseReturnListQuery(
  tenantId: string,
  filters: PurchaseReturnListFilters,
): DocumentListQuery<'purchase_returns'> | undefined {
  const { supplierId, status, productBusinessId } = filters
  return buildQuery(tenantId, filters, {
    table: 'purchase_returns',
    latestOnly: true,
    dateColumn: 'bill_date',
    search: SUPPLIER_DOCUMENT_PARTNER_SEARCH,
    detailTables: [linesInShop('purchase_return_details')],
    equals: { supplier_id: supplierId, status },
    productBusinessId,
  })
}

/**
 * Names no detail tables, so the keyword carries an empty list of them. A product that comes along
 * in the filters has no effect, because buildQuery takes it from the kind and not from the common
 * filters.
 */
export function buildReceiptListQuery(
  tenantId: string,
  filters: ReceiptListFilters,
): DocumentListQuery<'receipts'> | undefined {
  return buildQuery(tenantId, filters, {
    table: 'receipts',
    latestOnly: false,
    dateColumn: 'receipt_date',
    search: CUSTOMER_DOCUMENT_PARTNER_SEARCH,
    equals: { customer_id: filters.customerId },
  })
}

export function buildPaymentListQuery(
  tenantId: string,
  filters: PaymentListFilters,
): DocumentListQuery<'payments'> | undefined {
  return buildQuery(tenantId, filters, {
    table: 'payments',
    latestOnly: false,
    dateColumn: 'payment_date',
    search: SUPPLIER_DOCUMENT_PARTNER_SEARCH,
    equals: { supplier_id: filters.supplierId },
  })
}

export function buildExpenseListQuery(
  tenantId: string,
  filters: ExpenseListFilters,
): DocumentListQuery<'expenses'> | undefined {
  // The search text is used twice: buildQuery makes the keyword of it, and here it also picks the
  // expense types whose label matches.
  return buildQuery(tenantId, filters, {
    table: 'expenses',
    latestOnly: false,
    dateColumn: 'expense_date',
    search: {
      textColumns: ['bill_no', 'expense_type', 'description'],
      labelled: expenseTypesLabelled(filters.searchQuery),
    },
    equals: { expense_type: filters.expenseType },
  })
}

/**
 * The column holds the key of a type while the user may type its label, so the matching labels are
 * translated into column values. The result for a missing or blank text doesn't matter, as
 * buildQuery then makes no keyword.
 */
function expenseTypesLabelled(text = ''): readonly ColumnValue[] {
  return Object.entries(EXPENSE_TYPE_LABELS)
    .filter(([, label]) => matchesTextContains(label, text))
    .map(([value]) => ({ column: 'expense_type', value }))
}

/**
 * Passes detail tables but no product, so they widen the keyword search without giving a product
 * filter.
 */
export function buildInventoryCheckListQuery(
  tenantId: string,
  filters: InventoryCheckListFilters,
): DocumentListQuery<'inventory_checks'> | undefined {
  return buildQuery(tenantId, filters, {
    table: 'inventory_checks',
    latestOnly: true,
    dateColumn: 'check_date',
    search: { textColumns: ['bill_no', 'remark'] },
    detailTables: [linesInShop('inventory_check_details')],
    equals: { status: filters.status },
  })
}

export function buildInventoryTransferListQuery(
  filters: InventoryTransferListFilters,
): DocumentListQuery<'inventory_transfers'> | undefined {
  const { tenantId, status, productBusinessId } = filters
  const route = transferRouteFilters(filters)
  // A transfer has a source and a target shop, so shopId is cleared even if the caller's object
  // happens to carry one, and the conditions of the route take its place. The detail table is
  // marked as not scoped to a shop, hence no linesInShop.
  return buildQuery(
    tenantId,
    { ...filters, shopId: undefined },
    {
      table: 'inventory_transfers',
      latestOnly: true,
      dateColumn: 'bill_date',
      search: { textColumns: ['bill_no', 'remark'] },
      detailTables: [{ table: 'inventory_transfer_details', shopScoped: false }],
      equals: { ...route.equals, status },
      orEquals: route.orEquals,
      productBusinessId,
    },
  )
}

/**
 * What a builder tells buildQuery about its kind, beside the filters that all kinds share.
 */
interface ListedKind<Table extends DocumentListTable> {
  readonly table: Table
  readonly latestOnly: boolean
  readonly dateColumn: string
  readonly search: DocumentSearch
  /**
   * Used for the keyword and, where a product is given, for the product filter as well.
   */
  readonly detailTables?: readonly DocumentDetailSource[]
  /**
   * An empty text counts as not set.
   */
  readonly settled?: string | undefined
  /** By column; a filter that isn't set takes no part. */
  readonly equals: Readonly<Record<string, string | undefined>>
  readonly orEquals?: readonly ColumnValue[] | undefined
  readonly comparisons?: readonly ColumnComparison[]
  readonly productBusinessId?: string | undefined
}

/**
 * Joins the common filters with those of one kind. Different ways of setting nothing end up alike:
 * hideVoided gives undefined whether false or missing, and empty values vanish from `equals`. The
 * conditions stand in the order in which the builder wrote them, not in that of the user's
 * choices, which keeps the text of equal queries equal.
 */
function buildQuery<Table extends DocumentListTable>(
  tenantId: string,
  { shopId, searchQuery, startDate, endDate, hideVoided }: DocumentListFilters,
  { table, latestOnly, dateColumn, search, detailTables = [], ...kind }: ListedKind<Table>,
): DocumentListQuery<Table> | undefined {
  if (tenantId === '') return undefined
  // Trimmed before it is tested, so ' K1 ' and 'K1' give the same keyword and blanks alone give
  // none.
  const text = searchQuery?.trim()
  const { productBusinessId, settled, orEquals = [], comparisons = [] } = kind
  return {
    table,
    tenantId,
    latestOnly,
    dateColumn,
    shopId,
    settled: settled || undefined,
    equals: Object.entries(kind.equals).flatMap(([column, value]) =>
      value ? [{ column, value }] : [],
    ),
    orEquals,
    comparisons,
    dateRange: buildInclusiveLocalDayRange(startDate, endDate),
    excludeVoided: hideVoided || undefined,
    keyword: text ? { text, detailTables, ...search } : undefined,
    productFilter: productBusinessId ? { productBusinessId, detailTables } : undefined,
  }
}

/**
 * Generic so that each table name keeps its literal type, which the typed queries need.
 */
function linesInShop<Table extends DocumentDetailSource['table']>(table: Table) {
  return { table, shopScoped: true } as const
}

/**
 * A type is read from the two totals of a document. With 0 given out and 80 returned it is found
 * as 'return_only', with 50 and 80 as 'exchange', and with 50 and 0 as 'out_only'.
 */
const EXCHANGE_TYPES: ReadonlyMap<string | undefined, readonly ColumnComparison[]> = new Map([
  ['return_only', [{ column: 'out_total_amount', op: '=', value: 0 }]],
  [
    'exchange',
    [
      { column: 'out_total_amount', op: '>', value: 0 },
      { column: 'return_total_amount', op: '>', value: 0 },
    ],
  ],
  ['out_only', [{ column: 'return_total_amount', op: '=', value: 0 }]],
])

function exchangeTypeComparisons(exchangeType: string | undefined): readonly ColumnComparison[] {
  // An unset or unknown type adds no comparison, so the list isn't narrowed.
  return EXCHANGE_TYPES.get(exchangeType) ?? []
}

/**
 * With a direction only one side counts: for 'in', from a to b gives target_shop_id=b and a is
 * ignored. With 'all' and two different shops both conditions are set. A shop that isn't chosen
 * may stay undefined in `equals`, since buildQuery drops it there.
 */
function transferRouteFilters({
  direction = 'all',
  fromShopId,
  toShopId,
}: InventoryTransferListFilters): Pick<ListedKind<'inventory_transfers'>, 'equals' | 'orEquals'> {
  if (direction === 'in') return { equals: { target_shop_id: toShopId } }
  if (direction === 'out') return { equals: { source_shop_id: fromShopId } }
  // Two unset shops are equal as well; without the first test they would reach the end and give
  // conditions without a value, which nothing filters out of `orEquals`.
  if (!fromShopId || fromShopId !== toShopId) {
    return { equals: { source_shop_id: fromShopId, target_shop_id: toShopId } }
  }
  const value = fromShopId
  // Put into `equals`, the two conditions would find only transfers from the shop to itself. As
  // alternatives they find whatever has it on either side, and the caller still adds the status to
  // the empty `equals`.
  return {
    equals: {},
    orEquals: [
      { column: 'source_shop_id', value },
      { column: 'target_shop_id', value },
    ],
  }
}
