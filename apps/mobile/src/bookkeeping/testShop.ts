/** For tests: a shop with a customer, a supplier and a shirt in two colours, of which there are ten each. */

import { calculateSkuStateQuantity, generateId } from '@corvane/shared/catalog'
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { calculatePartnerNetBalanceFromArFlows } from '@corvane/shared/ledger'
import { safeAdd, safeSubtract } from '@corvane/shared/money'
import { isSyncTable } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { setGenerator } from '@nozbe/watermelondb/utils/common/randomId'
import type { CartItem } from '../cart/line'
import type { CartScene } from '../cart/scenes'
import { recordsOf } from '../database/models'
import { setUpProjections } from '../database/projections/engine/engine'
import { fetchSkuQuantitiesFromMovementsGroupedByShop } from '../database/projections/stockFromMovements'
import { openTestDatabase, storeRows } from '../database/testDatabase'
import type { Partner } from './moneyRows'
import type { MaterializedItem } from './submitLine'

// As the application does at its start.
setGenerator(generateId)

/**
 * Every row of the shop is stored under this tenant, and the opening stock lies in this shop.
 */
export const SHOP = {
  tenantId: '10000000-0000-4000-8000-000000000001',
  shopId: '20000000-0000-4000-8000-000000000001',
  operatedBy: '30000000-0000-4000-8000-000000000001',
  permissions: ['*'],
} as const

/**
 * Stored as a shop but given no opening movement, so redElsewhere starts at 0 and rises only when
 * goods are moved there.
 */
export const OTHER_SHOP_ID = '20000000-0000-4000-8000-000000000002'

export const CUSTOMER: Partner = {
  type: 'customer',
  id: '40000000-0000-4000-8000-000000000001',
  name: '王姐',
}
export const SUPPLIER: Partner = {
  type: 'supplier',
  id: '41000000-0000-4000-8000-000000000001',
  name: '广州制衣',
}
/**
 * One value serves as row id, event id and business id of the shirt, so a SKU's product_id and
 * product_business_id are equal here. A test that must tell the two apart needs another product.
 */
export const SHIRT = '50000000-0000-4000-8000-000000000001'
export const RED = '60000000-0000-4000-8000-000000000001'
export const BLUE = '60000000-0000-4000-8000-000000000002'
const SIZE_M = '71000000-0000-4000-8000-000000000001'
/**
 * Joins each colour's row to the SKU of the shirt in that colour. The name goes into the SKU code,
 * both when the rows are stored and in lineOf, so the two agree as long as both read it from here.
 */
const COLORS = [
  { id: '70000000-0000-4000-8000-000000000001', name: '红', sku: RED },
  { id: '70000000-0000-4000-8000-000000000002', name: '蓝', sku: BLUE },
] as const

/**
 * The projections are set up before the first row is stored, so they are already in place when the
 * opening stock is written. Their log discards whatever it is told.
 */
export async function openTestShop(): Promise<Database> {
  const database = await openTestDatabase()
  setUpProjections(database, { log: { info() {}, warn() {}, error() {} } })
  await fillTestShop(database)
  return database
}

/**
 * Stock is not stored as a figure: each colour gets one 'init' movement of 10, and figuresOf
 * counts from the movements. Rows that others point to carry fixed ids, such as SIZE_M in both
 * SKUs.
 */
export async function fillTestShop(database: Database): Promise<void> {
  const { tenantId, shopId } = SHOP
  const head = { tenant_id: tenantId, sequence: 1, event_type: 'created', is_latest: true }
  await storeRows(database, {
    customers: [{ id: CUSTOMER.id, tenant_id: tenantId, name: CUSTOMER.name }],
    suppliers: [{ id: SUPPLIER.id, tenant_id: tenantId, name: SUPPLIER.name }],
    shops: [shopId, OTHER_SHOP_ID].map((id) => ({
      id,
      tenant_id: tenantId,
      name: id === shopId ? '总店' : '南门店',
      status: 'active',
    })),
    product_categories: [{ tenant_id: tenantId, name: '未分类' }],
    colors: [...COLORS, { id: generateId(), name: '均色' }].map(({ id, name }) => ({
      id,
      tenant_id: tenantId,
      name,
    })),
    sizes: [
      { id: SIZE_M, tenant_id: tenantId, name: 'M' },
      { tenant_id: tenantId, name: '均码' },
    ],
    products: [
      {
        ...head,
        id: SHIRT,
        business_id: SHIRT,
        event_id: SHIRT,
        code: 'A1',
        status: 'active',
        spec_mode: 'multi',
        cost_price: 20,
      },
    ],
    product_skus: COLORS.map(({ id, name, sku }) => ({
      ...head,
      id: sku,
      event_id: sku,
      business_id: sku,
      product_id: SHIRT,
      product_business_id: SHIRT,
      sku: `A1__${name}__M`,
      color_id: id,
      size_id: SIZE_M,
    })),
    stock_movements: COLORS.map(({ sku }) => ({
      tenant_id: tenantId,
      shop_id: shopId,
      sku_business_id: sku,
      type: 'init',
      quantity: 10,
    })),
  })
}

/** The row of a product that is sold no more. */
export function offSale(tenant_id: string, code: string) {
  // The code doubles as row id, event id and business id, so two such products in one database
  // need different codes.
  const head = { tenant_id, sequence: 1, event_type: 'created', is_latest: true }
  return { ...head, id: code, event_id: code, business_id: code, code, status: 'inactive' }
}

/** A cart line of shirts: { '红/M': 2 } at so much a piece. */
export function shirtsOf(
  scene: CartScene,
  cells: Parameters<typeof matrixOf>[0],
  unitPrice: number,
): CartItem {
  // The quantity is worked out from the cells, so line and matrix cannot disagree: { '红/M': 2,
  // '蓝/M': 1 } gives 3.
  const skuState = matrixOf(cells)
  return {
    id: generateId(),
    scene,
    productBusinessId: SHIRT,
    productCode: 'A1',
    specMode: 'multi',
    skuState,
    quantity: calculateSkuStateQuantity(skuState),
    unitPrice,
  }
}

/**
 * For RED this gives the code "A1__红__M", the same that fillTestShop stores. The line takes the
 * SKU's id as its own, so two lines of one SKU share an id.
 */
export function lineOf(
  skuBusinessId: string,
  quantity: number,
  unitPrice: number,
): MaterializedItem {
  // A SKU that is not in COLORS gets no colour name and the code "A1____M", which belongs to no
  // stored SKU.
  const colorName = COLORS.find(({ sku }) => sku === skuBusinessId)?.name ?? ''
  const code = `A1__${colorName}__M`
  return {
    id: skuBusinessId,
    productBusinessId: SHIRT,
    skuId: skuBusinessId,
    skuBusinessId,
    skuCode: code,
    sku: code,
    costPrice: 20,
    productCode: 'A1',
    colorName,
    sizeName: 'M',
    quantity,
    unitPrice,
  }
}

/** What an owner looks at in the evening. */
export interface ShopFigures {
  readonly red: number
  readonly blue: number
  /** Red ones in the other shop. */
  readonly redElsewhere: number
  /** What the customer owes the shop, and the shop the supplier. */
  readonly customer: number
  readonly supplier: number
  /** What partners have left with the shop. */
  readonly wallet: number
  /**
   * Receipts less payments and expenses: 100 received, 30 paid and 20 spent leave 50.
   */
  readonly cash: number
}

/**
 * Reads the stored rows anew on each call, so a test can take the figures before and after a step
 * and compare them.
 */
export async function figuresOf(database: Database): Promise<ShopFigures> {
  const stock = await fetchSkuQuantitiesFromMovementsGroupedByShop(database, SHOP.tenantId, [
    RED,
    BLUE,
  ])
  // These tables are read whole, without a filter on tenant or shop, so the figures hold only for
  // a database with the rows of one tenant. The wallet is likewise the sum over all partners.
  const [flows, walletFlows, receipts, payments, expenses] = await Promise.all([
    recordsOf(database, 'partner_ar_flows').query().fetch(),
    recordsOf(database, 'partner_wallet_flows').query().fetch(),
    recordsOf(database, 'receipts').query().fetch(),
    recordsOf(database, 'payments').query().fetch(),
    recordsOf(database, 'expenses').query().fetch(),
  ])
  // Flows are picked by the partner's id alone; the type only tells the calculation which side the
  // partner is on.
  const balanceOf = ({ id, type }: Partner) => {
    const own = flows.filter(({ partnerId }) => partnerId === id)
    return calculatePartnerNetBalanceFromArFlows(own, type)
  }
  const sumOf = (rows: readonly { readonly amount: number }[]) =>
    safeAdd(...rows.map(({ amount }) => amount))
  // A shop or SKU without an entry in the stock map counts as 0 pieces, as the other shop does at
  // first.
  return {
    red: stock[SHOP.shopId]?.[RED] ?? 0,
    blue: stock[SHOP.shopId]?.[BLUE] ?? 0,
    redElsewhere: stock[OTHER_SHOP_ID]?.[RED] ?? 0,
    customer: balanceOf(CUSTOMER),
    supplier: balanceOf(SUPPLIER),
    wallet: sumOf(walletFlows),
    cash: safeSubtract(sumOf(receipts), safeAdd(sumOf(payments), sumOf(expenses))),
  }
}

/** Every row that leaves the device, as it is stored; without the flag that a later version takes away. */
export async function sentRows(database: Database): Promise<ReadonlyMap<string, object>> {
  // The tables come from the schema, so a newly synced table is covered without a change here.
  const tables = Object.keys(database.schema.tables).filter((table) => isSyncTable(table))
  const rows = await Promise.all(tables.map((table) => database.get(table).query().fetch()))
  // Spread after the stored columns, these nulls win. The sync state that WatermelonDB keeps in
  // _status and _changed therefore makes no difference when two results are compared, while a
  // change in another column still shows.
  const unchanging = { is_latest: null, last_modified: null, _status: null, _changed: null }
  // Rows of all tables share one map, so an id that stood in two tables would keep only the later
  // row.
  return new Map(rows.flat().map(({ id, _raw }) => [id, { ..._raw, ...unchanging }]))
}
