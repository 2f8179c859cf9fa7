/*
 * Gives each database table a record class and a way to reach its records with the right type. The
 * classes get their fields from recordClass, called with the table's name; apart from the purchase
 * order, which can look up its replacements, they add nothing of their own. The list at the end
 * gathers the classes for WatermelonDB, where a table has a collection only if its class was
 * registered. Callers then use recordsOf, which ties a table's name to its record type.
 */
import type { Collection, Database, Model } from '@nozbe/watermelondb'
import { fetchLiveVersions, listHistoryByBillNo } from './queries/versionedRows'
import { type RecordOf, recordClass } from './recordClass'
import type { TableName } from './schema/tables'

/**
 * The string picks the table and, through it, the fields and their types: SalesOrder, for example,
 * has a billNo that is a string and a customerId that may be null. A new table needs a class here
 * and an entry in the list below.
 */
export class Tenant extends recordClass('tenants') {}
export class Shop extends recordClass('shops') {}
export class Draft extends recordClass('drafts') {}
export class ProductCategory extends recordClass('product_categories') {}
export class Brand extends recordClass('brands') {}
export class Size extends recordClass('sizes') {}
export class Color extends recordClass('colors') {}
export class ProductUnitConversion extends recordClass('product_unit_conversions') {}
export class Product extends recordClass('products') {}
export class ProductSku extends recordClass('product_skus') {}
export class ProductSupplier extends recordClass('product_suppliers') {}
export class ProductSkuSupplier extends recordClass('product_sku_suppliers') {}
export class Supplier extends recordClass('suppliers') {}
export class MemberLevel extends recordClass('member_levels') {}
export class Customer extends recordClass('customers') {}
export class CustomerTag extends recordClass('customer_tags') {}
export class StockMovement extends recordClass('stock_movements') {}
export class SkuInventoryBalance extends recordClass('sku_inventory_balances') {}
export class ProductInventoryBalance extends recordClass('product_inventory_balances') {}
export class InventoryProjectionMeta extends recordClass('inventory_projection_meta') {}
export class StockAlert extends recordClass('stock_alerts') {}
export class InventoryCheck extends recordClass('inventory_checks') {}
export class InventoryCheckDetail extends recordClass('inventory_check_details') {}
export class InventoryTransfer extends recordClass('inventory_transfers') {}
export class InventoryTransferDetail extends recordClass('inventory_transfer_details') {}
export class WarehouseLocation extends recordClass('warehouse_locations') {}
/**
 * Has a method because the link between a voided purchase and its replacement is stored on the
 * replacement, in original_order_id, so the voided order has to search for it.
 */
export class PurchaseOrder extends recordClass('purchase_orders') {
  /** The orders that were written in place of this one. They name the version that was its latest then. */
  async getRecreatedOrders(): Promise<readonly RecordOf<'purchase_orders'>[]> {
    const { database, tenantId } = this
    // Versions of a purchase are rows with different ids, and a replacement may name one that is
    // no longer the latest. Searching for this order's id alone would miss it: in the tests
    // 'second' names 'written', while the order asked is 'voided'.
    const versions = await listHistoryByBillNo(database, 'purchase_orders', this)
    // The history includes this order's own id, so replacements that name the current version are
    // found too.
    const ids = versions.map(({ id }) => id)
    // Older versions of a replacement and deleted replacements are left out, so each one appears
    // as its live row. An order that nothing replaced gives an empty list.
    return fetchLiveVersions(database, 'purchase_orders', tenantId, 'original_order_id', ids)
  }
}
export class PurchaseOrderDetail extends recordClass('purchase_order_details') {}
export class PurchaseReturn extends recordClass('purchase_returns') {}
export class PurchaseReturnDetail extends recordClass('purchase_return_details') {}
export class SalesOrder extends recordClass('sales_orders') {}
export class SalesOrderDetail extends recordClass('sales_order_details') {}
export class SalesExchange extends recordClass('sales_exchanges') {}
export class SalesExchangeReturnDetail extends recordClass('sales_exchange_return_details') {}
export class SalesExchangeOutDetail extends recordClass('sales_exchange_out_details') {}
export class Receipt extends recordClass('receipts') {}
export class Payment extends recordClass('payments') {}
export class Expense extends recordClass('expenses') {}
export class PartnerArFlow extends recordClass('partner_ar_flows') {}
export class SettlementAllocation extends recordClass('settlement_allocations') {}
export class PartnerWalletFlow extends recordClass('partner_wallet_flows') {}
export class PartnerAccountBalance extends recordClass('partner_account_balances') {}
export class PartnerAccountProjectionMeta extends recordClass('partner_account_projection_meta') {}
export class User extends recordClass('users') {}
export class UserShop extends recordClass('user_shops') {}
export class Role extends recordClass('roles') {}
export class Session extends recordClass('sessions') {}
export class OperationLog extends recordClass('operation_logs') {}
export class PrintTemplate extends recordClass('print_templates') {}
/**
 * Belongs to sales_drafts, which is a different table from the drafts of the Draft class.
 */
export class SalesDraftRecord extends recordClass('sales_drafts') {}
export class AiConversation extends recordClass('ai_conversations') {}
export class AiMessage extends recordClass('ai_messages') {}

/**
 * A class left out here still compiles, but a database built from this list then has no collection
 * for its table. The order is free; the tests compare the table names with the keys of TABLES, so
 * a missing or repeated class fails there.
 */
export const MOBILE_MODEL_CLASSES: readonly (typeof Model)[] = [
  Tenant,
  Shop,
  Draft,
  ProductCategory,
  Brand,
  Size,
  Color,
  ProductUnitConversion,
  Product,
  ProductSku,
  ProductSupplier,
  ProductSkuSupplier,
  Supplier,
  MemberLevel,
  Customer,
  CustomerTag,
  StockMovement,
  SkuInventoryBalance,
  ProductInventoryBalance,
  InventoryProjectionMeta,
  StockAlert,
  InventoryCheck,
  InventoryCheckDetail,
  InventoryTransfer,
  InventoryTransferDetail,
  WarehouseLocation,
  PurchaseOrder,
  PurchaseOrderDetail,
  PurchaseReturn,
  PurchaseReturnDetail,
  SalesOrder,
  SalesOrderDetail,
  SalesExchange,
  SalesExchangeReturnDetail,
  SalesExchangeOutDetail,
  Receipt,
  Payment,
  Expense,
  PartnerArFlow,
  SettlementAllocation,
  PartnerWalletFlow,
  PartnerAccountBalance,
  PartnerAccountProjectionMeta,
  User,
  UserShop,
  Role,
  Session,
  OperationLog,
  PrintTemplate,
  SalesDraftRecord,
  AiConversation,
  AiMessage,
]

/** A table's records, typed by its name: `recordsOf(database, 'sales_orders').query(…)`. */
export function recordsOf<Table extends TableName>(
  database: Database,
  table: Table,
): Collection<RecordOf<Table>> {
  // The type argument of get is not compared with the name at run time. Using Table for both keeps
  // 'products' from being paired with the record type of another table.
  return database.get<RecordOf<Table>>(table)
}
