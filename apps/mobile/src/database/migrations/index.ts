/**
 * The way of an older database file to the present schema. Steps are history: devices in use still need
 * each of them as it is, so a change of the schema gets a new version at the end.
 */

import type { Columns } from '@corvane/shared/sync'
import {
  addColumns,
  createTable,
  type MigrationStep,
  schemaMigrations,
  unsafeExecuteSql,
} from '@nozbe/watermelondb/Schema/migrations'
import { columnSchemas } from '../schema/columns'
import {
  PRODUCT_HEAD_UNIQUE_INDEX_CREATE_SQL,
  PRODUCT_SALES_QUANTITY_INDEX_CREATE_SQL,
  PRODUCTS_ORIGIN_ROW_BROWSE_INDEX_REBUILD_SQL,
  V15_COMPOSITE_INDEX_CREATE_SQL,
} from '../schema/indexes'
import { PIECE_PRICE_SINGLE_AXIS_SQL } from './piecePrice'
import { PRODUCT_LWW_COLLAPSE_SQL, PRODUCT_LWW_HEAD_CONVERGENCE_SQL } from './productHeads'

/**
 * The meta tables of versions 2 and 5 share these columns. Both steps are history, so a column
 * added here would reach only files that still have to pass them; a file already at version 5
 * would never get it. It needs an add step in a new version instead. Version 20 writes
 * needs_rebuild = 1 and initial_build_completed = 0 into the inventory table alone.
 */
const PROJECTION_META: Columns = {
  tenant_id: 'text indexed',
  projection_version: 'number',
  initial_build_completed: 'boolean',
  needs_rebuild: 'boolean indexed',
  updated_at: 'time',
}

/**
 * Versions 11 and 13 add these to tables that may already hold rows. In such rows the two optional
 * columns are null, so no pack is known, and is_pack_price is false, so version 17 leaves their
 * prices alone. products and product_skus get is_pack_price without the other two: version 17
 * finds their ratio in product_unit_conversions. A line that costs 120 for a pack of 12 becomes 10
 * a piece there.
 */
const PACK: Columns = {
  is_pack_price: 'boolean',
  pack_ratio: 'number optional',
  pack_unit_name: 'text optional',
}

/**
 * A file runs the steps of each version above its own, in rising order, and the versions have to
 * follow one another without a gap. Later steps rest on earlier ones: 17 reads the pack columns of
 * 11 and the total_cost of 12, and 9 drops what 8 created, so a file from version 7 passes through
 * both. Version 14 indexes a column that the first version already had, which takes plain SQL. It
 * names the index products_category_id, after table and column, as buildInitialPullHeldIndexes
 * does; findMissingIndexes compares by name.
 */
export const migrations = schemaMigrations({
  migrations: [
    {
      toVersion: 2,
      steps: [
        create('sku_inventory_balances', {
          tenant_id: 'text indexed',
          shop_id: 'text indexed',
          sku_business_id: 'text indexed',
          product_business_id: 'text indexed',
          quantity: 'number',
          updated_at: 'time',
        }),
        create('product_inventory_balances', {
          tenant_id: 'text indexed',
          shop_id: 'text indexed',
          product_business_id: 'text indexed',
          total_quantity: 'number indexed',
          product_created_at: 'time indexed',
          category_id: 'text optional indexed',
          status: 'text optional indexed',
          updated_at: 'time',
        }),
        create('inventory_projection_meta', PROJECTION_META),
      ],
    },
    {
      toVersion: 3,
      steps: [
        create('sales_drafts', {
          tenant_id: 'text indexed',
          shop_id: 'text indexed',
          status: 'text indexed',
          expires_at: 'time indexed',
          created_by: 'text',
          deleted_by: 'text optional',
          deleted_at: 'time optional',
          payload_json: 'text',
          summary_json: 'text',
          created_at: 'time',
          last_modified: 'time indexed',
          is_deleted: 'boolean',
        }),
      ],
    },
    {
      toVersion: 4,
      steps: [
        add('sku_inventory_balances', {
          total_in_quantity: 'number',
          total_out_quantity: 'number',
        }),
        add('product_inventory_balances', {
          product_code: 'text indexed',
          total_in_quantity: 'number',
          total_out_quantity: 'number',
        }),
      ],
    },
    {
      toVersion: 5,
      steps: [
        create('partner_account_balances', {
          tenant_id: 'text indexed',
          shop_id: 'text indexed',
          partner_type: 'text indexed',
          partner_id: 'text indexed',
          balance: 'number',
          updated_at: 'time',
        }),
        create('partner_account_projection_meta', PROJECTION_META),
      ],
    },
    {
      toVersion: 6,
      steps: [
        create('ai_conversations', {
          tenant_id: 'text indexed',
          user_id: 'text indexed',
          title: 'text optional',
          summary: 'text optional',
          created_at: 'time',
          updated_at: 'time indexed',
        }),
        create('ai_messages', {
          conversation_id: 'text indexed',
          role: 'text indexed',
          content: 'text',
          turn_json: 'text optional',
          cards_json: 'text optional',
          created_at: 'time indexed',
        }),
      ],
    },
    {
      toVersion: 7,
      steps: [
        create('product_sku_suppliers', {
          tenant_id: 'text indexed',
          business_id: 'text indexed',
          product_business_id: 'text indexed',
          sku_business_id: 'text indexed',
          supplier_id: 'text indexed',
          sequence: 'number indexed',
          event_type: 'text',
          is_latest: 'boolean indexed',
          event_id: 'text indexed',
          prev_event_id: 'text optional indexed',
          supplier_product_code: 'text optional',
          supplier_price: 'number',
          is_default: 'boolean',
          created_at: 'time',
          last_modified: 'time indexed',
          is_deleted: 'boolean',
        }),
      ],
    },
    {
      toVersion: 8,
      steps: [
        create('customer_order_completions', {
          tenant_id: 'text indexed',
          shop_id: 'text indexed',
          request_id: 'text indexed',
          sales_order_bill_no: 'text',
          status: 'text indexed',
          attempt_count: 'number',
          last_error: 'text optional',
          created_at: 'time',
          last_modified: 'time indexed',
          completed_at: 'time optional',
        }),
      ],
    },
    { toVersion: 9, steps: sql(['DROP TABLE IF EXISTS customer_order_completions;']) },
    {
      // A catalogue price of 0 had meant that there is none.
      toVersion: 10,
      steps: sql([
        'UPDATE products SET cost_price = NULL WHERE cost_price = 0;',
        'UPDATE products SET retail_price = NULL WHERE retail_price = 0;',
        'UPDATE product_skus SET cost_price = NULL WHERE cost_price = 0;',
        'UPDATE product_skus SET retail_price = NULL WHERE retail_price = 0;',
      ]),
    },
    {
      // Packs take the place of free-text units, which stay in the file and are not read any more.
      toVersion: 11,
      steps: [
        create('product_unit_conversions', {
          tenant_id: 'text indexed',
          product_business_id: 'text indexed',
          pack_unit_name: 'text',
          pack_ratio: 'number',
          created_at: 'time',
          last_modified: 'time indexed',
          is_deleted: 'boolean',
        }),
        add('products', { is_pack_price: 'boolean' }),
        add('product_skus', { is_pack_price: 'boolean' }),
        add('sales_order_details', PACK),
        add('purchase_order_details', PACK),
        add('purchase_return_details', PACK),
        add('sales_exchange_out_details', PACK),
        add('sales_exchange_return_details', PACK),
        add('inventory_check_details', PACK),
        add('inventory_transfer_details', PACK),
        add('stock_movements', PACK),
        ...sql(['UPDATE products SET unit_id = NULL;', 'UPDATE units SET is_deleted = 1;']),
      ],
    },
    {
      toVersion: 12,
      steps: [
        'stock_movements',
        'sales_order_details',
        'purchase_return_details',
        'inventory_transfer_details',
        'sales_exchange_return_details',
        'sales_exchange_out_details',
      ].map((table) => add(table, { total_cost: 'number optional' })),
    },
    {
      toVersion: 13,
      steps: [add('product_suppliers', PACK), add('product_sku_suppliers', PACK)],
    },
    {
      toVersion: 14,
      steps: sql(['CREATE INDEX IF NOT EXISTS products_category_id ON products (category_id);']),
    },
    { toVersion: 15, steps: sql(V15_COMPOSITE_INDEX_CREATE_SQL) },
    {
      toVersion: 16,
      steps: [
        create('settlement_allocations', {
          tenant_id: 'text indexed',
          shop_id: 'text indexed',
          direction: 'text',
          source_bill_no: 'text indexed',
          order_table: 'text',
          order_bill_no: 'text indexed',
          order_sequence: 'number',
          order_event_id: 'text optional',
          action: 'text',
          amount: 'number',
          origin: 'text',
          operated_by: 'text optional',
          occurred_at: 'time',
          created_at: 'time',
          last_modified: 'time indexed',
          is_deleted: 'boolean',
        }),
      ],
    },
    {
      toVersion: 17,
      steps: sql([...PIECE_PRICE_SINGLE_AXIS_SQL, ...PRODUCTS_ORIGIN_ROW_BROWSE_INDEX_REBUILD_SQL]),
    },
    { toVersion: 18, steps: sql(PRODUCT_SALES_QUANTITY_INDEX_CREATE_SQL) },
    {
      toVersion: 19,
      steps: sql([...PRODUCT_LWW_COLLAPSE_SQL, ...PRODUCTS_ORIGIN_ROW_BROWSE_INDEX_REBUILD_SQL]),
    },
    {
      toVersion: 20,
      steps: sql([
        ...PRODUCT_LWW_HEAD_CONVERGENCE_SQL,
        ...PRODUCT_HEAD_UNIQUE_INDEX_CREATE_SQL,
        // It was counted with SKUs and products that are gone now.
        'UPDATE inventory_projection_meta SET needs_rebuild = 1, initial_build_completed = 0;',
      ]),
    },
  ],
})

/**
 * Takes columns in their short form, such as 'text optional indexed'; without these words a column
 * is required and has no index. An indexed column gets an index named after table and column, such
 * as sales_drafts_status. WatermelonDB adds id, _status and _changed to the table itself and
 * reserves the names, so they must not be listed.
 */
function create(name: string, columns: Columns): MigrationStep {
  return createTable({ name, columns: columnSchemas(columns) })
}

/**
 * Only for columns that the table lacks: SQLite refuses one that is already there. The type
 * decides what existing rows hold, which is null where it is optional and otherwise an empty value
 * of the type, so total_in_quantity of version 4 starts at 0. With total_cost of version 12 being
 * optional, an older line says that its total is unknown and not that it is 0; version 17 takes a
 * line with a total as one whose cost is already per piece.
 */
function add(table: string, columns: Columns): MigrationStep {
  return addColumns({ table, columns: columnSchemas(columns) })
}

/** The object layer joins the statements of a migration: each has to end in a semicolon. */
function sql(statements: readonly string[]): MigrationStep[] {
  // Each statement becomes a step of its own and the order is kept. Version 20 needs that: its
  // unique index can't be built while duplicates remain, so the statements that remove them come
  // first. These steps carry text without a table or columns to inspect, so tests can judge them
  // only by the resulting file.
  return statements.map(unsafeExecuteSql)
}
