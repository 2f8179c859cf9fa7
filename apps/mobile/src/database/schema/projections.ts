import type { Tables } from '@corvane/shared/sync'

/** Sums of the ledgers, kept on this device so that lists need not add them up. */
export const PROJECTION_TABLES = {
  sku_inventory_balances: {
    tenant_id: 'text indexed',
    shop_id: 'text indexed',
    sku_business_id: 'text indexed',
    product_business_id: 'text indexed',
    quantity: 'number',
    total_in_quantity: 'number',
    /** A positive number. */
    total_out_quantity: 'number',
    updated_at: 'time',
  },
  product_inventory_balances: {
    tenant_id: 'text indexed',
    shop_id: 'text indexed',
    product_business_id: 'text indexed',
    /** Copied from the product, as are the columns that stock lists sort and filter by. */
    product_code: 'text indexed',
    total_quantity: 'number indexed',
    total_in_quantity: 'number',
    total_out_quantity: 'number',
    product_created_at: 'time indexed',
    category_id: 'text optional indexed',
    status: 'text optional indexed',
    updated_at: 'time',
  },
  inventory_projection_meta: {
    tenant_id: 'text indexed',
    projection_version: 'number',
    initial_build_completed: 'boolean',
    needs_rebuild: 'boolean indexed',
    updated_at: 'time',
  },
  /** Debts are positive: a customer's to the shop, the shop's to a supplier. */
  partner_account_balances: {
    tenant_id: 'text indexed',
    shop_id: 'text indexed',
    partner_type: 'text indexed',
    partner_id: 'text indexed',
    balance: 'number',
    updated_at: 'time',
  },
  partner_account_projection_meta: {
    tenant_id: 'text indexed',
    projection_version: 'number',
    initial_build_completed: 'boolean',
    needs_rebuild: 'boolean indexed',
    updated_at: 'time',
  },
} as const satisfies Tables
