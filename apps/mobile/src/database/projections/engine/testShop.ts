/** For tests: one shop with two SKUs of one product, five pieces of each, and a customer who owes 100. */

import { type Database, type Model, Q } from '@nozbe/watermelondb'
import type {
  PartnerAccountBalance,
  PartnerArFlow,
  ProductSku,
  SkuInventoryBalance,
} from '../../models'
import type { StoredRow } from '../../schema/tables'
import { storeRows } from '../../testDatabase'
import {
  fetchProjectionReadiness,
  INVENTORY_PROJECTION_META,
  PARTNER_ACCOUNT_PROJECTION_META,
} from '../meta'
import { fetchSkuQuantitiesFromMovements, type SkuQuantities } from '../stockFromMovements'
import { SCOPES_PER_PLAN } from './types'
import { writeWithProjections } from './writeContext'

export const TENANT = 'tenant'
const SHOP = 'shop'
/**
 * Spread into the product and SKU rows, which are versioned by is_latest; movements and debts name
 * their tenant themselves.
 */
const live = { tenant_id: TENANT, is_latest: true, is_deleted: false }

export async function fillShop(database: Database): Promise<void> {
  await storeRows(database, {
    products: [{ ...live, business_id: 'shirt', code: 'A1', status: 'active' }],
    partner_ar_flows: [debt(100)],
  })
  await stockUp(database, ['red', 'blue'])
}

/** Five pieces of each new SKU. */
export function stockUp(database: Database, skus: readonly string[]): Promise<void> {
  return storeRows(database, {
    product_skus: skus.map((sku) => ({ ...live, business_id: sku, product_business_id: 'shirt' })),
    stock_movements: skus.map((sku) => movement(sku, 5)),
  })
}

/**
 * The sign chooses the type: 5 becomes a purchase, -2 a sale. Zero would count as a sale too.
 */
export function movement(sku: string, quantity: number): Partial<StoredRow<'stock_movements'>> {
  return {
    tenant_id: TENANT,
    shop_id: SHOP,
    sku_business_id: sku,
    quantity,
    type: quantity > 0 ? 'purchase' : 'sale',
  }
}

/**
 * Every debt goes to the same customer in the same shop, so all of them add up in one account.
 */
export function debt(amount: number): Partial<StoredRow<'partner_ar_flows'>> {
  return {
    tenant_id: TENANT,
    shop_id: SHOP,
    partner_type: 'customer',
    partner_id: 'wang',
    flow_type: 'receivable',
    amount,
  }
}

/** Commits what `prepare` answers, as every writer of the application does. */
export function commit(database: Database, prepare: () => readonly Model[]): Promise<void> {
  // The records are prepared inside the write and handed straight to its commit; until then
  // nothing of them is stored.
  return writeWithProjections(database, 'test', (context) => context.commit(prepare()))
}

/** Touches more than is computed within a write, beside the rows themselves. */
export function commitLarge(database: Database, prepare: () => readonly Model[]): Promise<void> {
  // These are 1000 scopes, other-0 to other-999, for SKUs that the shop doesn't have. They fill a
  // plan by themselves, so the scope of a sold SKU makes 1001 and goes over the limit without
  // changing any expected figure.
  const scopes = Array.from({ length: SCOPES_PER_PLAN }, (_, index) => ({
    type: 'sku' as const,
    id: `other-${index}`,
  }))
  return writeWithProjections(database, 'test', (context) =>
    context.commit(prepare(), [{ kind: 'inventory', tenantId: TENANT, scopes }]),
  )
}

/**
 * Only prepares the two records; the caller must commit them together. Two pieces of red give a
 * movement of -2 and a debt of 20.
 */
export function sell(database: Database, sku: string, pieces: number): readonly Model[] {
  return [
    database.get('stock_movements').prepareCreateFromDirtyRaw(movement(sku, -pieces)),
    database.get('partner_ar_flows').prepareCreateFromDirtyRaw(debt(10 * pieces)),
  ]
}

export interface ShopFigures {
  readonly stock: SkuQuantities
  readonly owed: number
}

/** What a screen shows: the projections where they are ready, else the ledgers. */
export async function readFigures(database: Database): Promise<ShopFigures> {
  // Each kind has its own readiness, so the stock may come from its projection while the debt is
  // still added up from the ledger.
  const stock = await fetchProjectionReadiness(database, INVENTORY_PROJECTION_META, TENANT)
  const accounts = await fetchProjectionReadiness(database, PARTNER_ACCOUNT_PROJECTION_META, TENANT)
  const ledgers = await readLedgers(database)
  return {
    stock: stock.useProjectionTable ? await readProjectedStock(database) : ledgers.stock,
    owed: accounts.useProjectionTable ? await readProjectedDebt(database) : ledgers.owed,
  }
}

/**
 * The truth that the tests compare with: it never looks at the derived tables or their readiness.
 * Only SKUs with a row in product_skus are counted, and the debt is the plain sum of all flows of
 * the tenant.
 */
export async function readLedgers(database: Database): Promise<ShopFigures> {
  const skus = await fetchAll<ProductSku>(database, 'product_skus')
  const ids = skus.map((sku) => sku.businessId)
  const flows = await fetchAll<PartnerArFlow>(database, 'partner_ar_flows')
  return {
    stock: await fetchSkuQuantitiesFromMovements(database, TENANT, SHOP, ids),
    owed: sumOf(flows.map((flow) => flow.amount)),
  }
}

/**
 * Reads the table whether or not it is ready. The key is the SKU alone, which is enough for one
 * shop; with a second shop, the later row would replace the earlier one.
 */
export async function readProjectedStock(database: Database): Promise<SkuQuantities> {
  const rows = await fetchAll<SkuInventoryBalance>(database, 'sku_inventory_balances')
  return Object.fromEntries(rows.map((row) => [row.skuBusinessId, row.quantity]))
}

async function readProjectedDebt(database: Database): Promise<number> {
  const rows = await fetchAll<PartnerAccountBalance>(database, 'partner_account_balances')
  return sumOf(rows.map((row) => row.balance))
}

/**
 * Filters by tenant only, so rows of every shop and rows marked as deleted are answered too.
 */
function fetchAll<Row extends Model>(database: Database, table: string): Promise<Row[]> {
  return database.get<Row>(table).query(Q.where('tenant_id', TENANT)).fetch()
}

/**
 * Starts from 0, so a tenant without flows or accounts owes 0.
 */
function sumOf(amounts: readonly number[]): number {
  return amounts.reduce((sum, amount) => sum + amount, 0)
}
