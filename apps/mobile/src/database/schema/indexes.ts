/** Indexes over several columns. Those of a single column are declared with the column. */

import { PRODUCT_AGGREGATE_TABLE_LIST } from '@corvane/shared/sync'
import type { AppSchemaUnsafeSqlKind } from '@nozbe/watermelondb/Schema'

/**
 * Column order is part of the definition: SQLite can seek on the leading columns a query fixes by
 * equality, then use the next one for a range or a sort. Moving a column changes which queries the
 * index serves, even if the set stays the same.
 */
export interface CompositeIndexDefinition {
  readonly name: string
  readonly table: string
  readonly columns: readonly IndexedColumn[]
  /**
   * Besides adding UNIQUE to the SQL, this decides the list an index falls into: unique ones go to
   * PRODUCT_HEAD_UNIQUE_INDEX_CREATE_SQL, the others to V15_COMPOSITE_INDEX_CREATE_SQL.
   */
  readonly unique?: boolean
  /** The condition of an index over some of the rows. */
  readonly where?: string
}

/**
 * A plain name leaves the direction to SQLite, which sorts ascending.
 */
export type IndexedColumn = string | { readonly column: string; readonly order: 'asc' | 'desc' }

/**
 * Both flags are compared for equality, so they stand before a date or another sort column: the
 * live rows then lie together, already in that column's order. The helpers below read this
 * constant while the lists are being built, so it has to be declared above them.
 */
const LIVE = ['is_latest', 'is_deleted']

/** Serves the product list, newest first. */
export const PRODUCTS_ORIGIN_ROW_BROWSE_INDEX: CompositeIndexDefinition = {
  name: 'idx_products_created_event_browse',
  table: 'products',
  columns: ['tenant_id', ...LIVE, { column: 'created_at', order: 'desc' }, 'business_id'],
}

/** Serve the count of what was sold of a product. */
export const PRODUCT_SALES_QUANTITY_INDEXES: readonly CompositeIndexDefinition[] = [
  salesQuantityByProduct('sales_order_details'),
  salesQuantityByProduct('sales_exchange_return_details'),
  salesQuantityByProduct('sales_exchange_out_details'),
  latestDocumentByBillNo('sales_orders'),
  latestDocumentByBillNo('sales_exchanges'),
]

/**
 * The setup SQL and both filtered lists are derived from this one, so an entry added here reaches
 * a new database and, unless it is unique, the version 15 list too. Each name must differ from the
 * others: with IF NOT EXISTS a second index of the same name is skipped without an error.
 */
export const MOBILE_DB_COMPOSITE_INDEXES: readonly CompositeIndexDefinition[] = [
  PRODUCTS_ORIGIN_ROW_BROWSE_INDEX,
  {
    name: 'idx_products_latest_facet',
    table: 'products',
    columns: ['tenant_id', ...LIVE, 'category_id', 'status'],
  },
  {
    name: 'idx_products_latest_barcode',
    table: 'products',
    columns: ['tenant_id', ...LIVE, 'barcode'],
  },
  latestDocumentByDate('sales_orders', 'bill_date'),
  latestDocumentByDate('sales_exchanges', 'bill_date'),
  latestDocumentByDate('purchase_orders', 'bill_date'),
  latestDocumentByDate('purchase_returns', 'bill_date'),
  latestDocumentByDate('inventory_checks', 'check_date'),
  latestDocumentByDate('inventory_transfers', 'bill_date'),
  {
    name: 'idx_sales_orders_tenant_customer_latest_bill_date',
    table: 'sales_orders',
    columns: ['tenant_id', 'customer_id', ...LIVE, 'bill_date'],
  },
  {
    name: 'idx_sales_exchanges_tenant_customer_latest_bill_date',
    table: 'sales_exchanges',
    columns: ['tenant_id', 'customer_id', ...LIVE, 'bill_date'],
  },
  flowByDate('receipts', 'receipt_date'),
  flowByDate('payments', 'payment_date'),
  flowByDate('expenses', 'expense_date'),
  {
    name: 'idx_receipts_tenant_customer_deleted_receipt_date',
    table: 'receipts',
    columns: ['tenant_id', 'customer_id', 'is_deleted', 'receipt_date'],
  },
  {
    name: 'idx_partner_ar_flows_tenant_partner_occurred_at',
    table: 'partner_ar_flows',
    columns: ['tenant_id', 'partner_id', 'occurred_at'],
  },
  {
    name: 'idx_partner_wallet_flows_tenant_partner_occurred_at',
    table: 'partner_wallet_flows',
    columns: ['tenant_id', 'partner_id', 'occurred_at'],
  },
  {
    name: 'idx_stock_movements_tenant_sku_shop',
    table: 'stock_movements',
    columns: ['tenant_id', 'sku_business_id', 'shop_id'],
  },
  {
    name: 'idx_stock_movements_tenant_reference_no',
    table: 'stock_movements',
    columns: ['tenant_id', 'reference_no'],
  },
  {
    name: 'idx_product_inventory_balances_tenant_shop_stock',
    table: 'product_inventory_balances',
    columns: [
      'tenant_id',
      'shop_id',
      'total_quantity',
      'category_id',
      'status',
      'product_business_id',
    ],
  },
  {
    name: 'idx_partner_account_balances_tenant_shop_type_partner',
    table: 'partner_account_balances',
    columns: ['tenant_id', 'shop_id', 'partner_type', 'partner_id', 'balance'],
  },
  {
    name: 'idx_customers_tenant_deleted_created_at',
    table: 'customers',
    columns: ['tenant_id', 'is_deleted', 'created_at'],
  },
  ...PRODUCT_SALES_QUANTITY_INDEXES,
  ...PRODUCT_AGGREGATE_TABLE_LIST.map(oneLiveHead),
]

export const MOBILE_DB_COMPOSITE_INDEX_CREATE_SQL = MOBILE_DB_COMPOSITE_INDEXES.map(
  buildCreateCompositeIndexSql,
)
/** An index over a table or column that is younger than version 15 has to be left out here. */
export const V15_COMPOSITE_INDEX_CREATE_SQL = MOBILE_DB_COMPOSITE_INDEXES.filter(
  (index) => !index.unique,
).map(buildCreateCompositeIndexSql)
/**
 * The drop has to come first. The create statement says IF NOT EXISTS, so a file that holds an
 * older index under this name would otherwise keep its old columns.
 */
export const PRODUCTS_ORIGIN_ROW_BROWSE_INDEX_REBUILD_SQL = [
  buildDropCompositeIndexSql(PRODUCTS_ORIGIN_ROW_BROWSE_INDEX),
  buildCreateCompositeIndexSql(PRODUCTS_ORIGIN_ROW_BROWSE_INDEX),
]
/**
 * These indexes are also in the full list. A database that already has them passes over the
 * statements, because each says IF NOT EXISTS.
 */
export const PRODUCT_SALES_QUANTITY_INDEX_CREATE_SQL = PRODUCT_SALES_QUANTITY_INDEXES.map(
  buildCreateCompositeIndexSql,
)
/**
 * SQLite refuses to build a unique index over rows that already break it, so a table with two live
 * rows of one tenant_id and business_id makes its statement fail. Such rows have to be settled
 * before this SQL runs.
 */
export const PRODUCT_HEAD_UNIQUE_INDEX_CREATE_SQL = MOBILE_DB_COMPOSITE_INDEXES.filter(
  (index) => index.unique,
).map(buildCreateCompositeIndexSql)

/**
 * For sales_orders by bill_date this gives CREATE INDEX IF NOT EXISTS
 * "idx_sales_orders_tenant_latest_bill_date" ON "sales_orders" ("tenant_id", "is_latest",
 * "is_deleted", "bill_date"); and the closing semicolon lets callers join statements without a
 * separator. An existing index of that name is left as it is, whatever its columns.
 */
export function buildCreateCompositeIndexSql(index: CompositeIndexDefinition): string {
  const { name, table, unique, where } = index
  const columns = index.columns.map(indexedColumnSql).join(', ')
  // The condition goes in as written, with no quoting or escaping, so it must already be valid SQL
  // about columns of this table.
  const condition = where ? ` WHERE ${where}` : ''
  return `CREATE ${unique ? 'UNIQUE ' : ''}INDEX IF NOT EXISTS "${name}" ON "${table}" (${columns})${condition};`
}

export function buildDropCompositeIndexSql({ name }: CompositeIndexDefinition): string {
  return `DROP INDEX IF EXISTS "${name}";`
}

/**
 * The indexes follow the incoming SQL because the tables they name must exist first. Nothing is
 * put between the two, so that SQL has to end its own last statement.
 */
export function appendCompositeIndexSql(sql: string, kind: AppSchemaUnsafeSqlKind): string {
  return kind === 'setup' ? sql + MOBILE_DB_COMPOSITE_INDEX_CREATE_SQL.join('') : sql
}

/** Adds the indexes to a new database. No write, however large, drops them for its time. */
export function mobileSchemaUnsafeSql(sql: string, kind: AppSchemaUnsafeSqlKind): string {
  // What is returned replaces the library's own statements. Both kinds must stay blank together:
  // if the drops ran and the creates did not, the single-column indexes would be gone after the
  // first large write.
  if (kind === 'drop_indices' || kind === 'create_indices') return ''
  return appendCompositeIndexSql(sql, kind)
}

/**
 * An entry for created_at with order desc becomes "created_at" DESC, and the plain string bill_no
 * becomes "bill_no".
 */
function indexedColumnSql(indexed: IndexedColumn): string {
  if (typeof indexed === 'string') return `"${indexed}"`
  return `"${indexed.column}" ${indexed.order.toUpperCase()}`
}

/**
 * With tenant and both flags fixed, the entries lie in date order, so a span of dates is one
 * stretch of the index and a list sorted by date needs no separate sort.
 */
function latestDocumentByDate(table: string, date: string): CompositeIndexDefinition {
  return {
    name: `idx_${table}_tenant_latest_${date}`,
    table,
    columns: ['tenant_id', ...LIVE, date],
  }
}

/**
 * The number stands before the flags here, since a lookup starts from a known bill_no and the
 * flags then pick the live version among the few rows that share it.
 */
function latestDocumentByBillNo(table: string): CompositeIndexDefinition {
  return {
    name: `idx_${table}_tenant_bill_no_latest`,
    table,
    columns: ['tenant_id', 'bill_no', ...LIVE],
  }
}

/**
 * Unlike the document indexes this has no is_latest: a query fixes tenant_id and is_deleted, and
 * the date follows at once.
 */
function flowByDate(table: string, date: string): CompositeIndexDefinition {
  return {
    name: `idx_${table}_tenant_deleted_${date}`,
    table,
    columns: ['tenant_id', 'is_deleted', date],
  }
}

/**
 * Within one product the live lines come out ordered by SKU, so they can be joined or grouped by
 * sku_business_id without sorting.
 */
function salesQuantityByProduct(table: string): CompositeIndexDefinition {
  return {
    name: `idx_${table}_tenant_product_latest_sku`,
    table,
    columns: ['tenant_id', 'product_business_id', ...LIVE, 'sku_business_id'],
  }
}

/** Refuses a second live row of the same product, SKU or supplier price. */
function oneLiveHead(table: string): CompositeIndexDefinition {
  // Older versions and deleted rows fall outside the condition, so any number of them may share a
  // business_id with the live row. SQLite checks uniqueness as each row is written, not at commit:
  // when a new version takes over, the old row must lose is_latest or be deleted before the new
  // one is inserted, even inside one transaction.
  return {
    name: `idx_${table}_tenant_business_live`,
    table,
    columns: ['tenant_id', 'business_id'],
    unique: true,
    where: "is_latest = 1 AND is_deleted = 0 AND business_id != ''",
  }
}
