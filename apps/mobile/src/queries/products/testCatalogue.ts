/** A small catalogue for tests, of tenant "a", with its goods in shop "s". */

import type { Database } from '@nozbe/watermelondb'
import { INVENTORY_PROJECTION_VERSION } from '../../database/projections/meta'
import { openTestDatabase, storeRows, type TestRows } from '../../database/testDatabase'

const mine = { tenant_id: 'a' }
const live = { ...mine, is_latest: true }

/**
 * The business id is put together from its parts, as in coat/red/S, and movements refer to a SKU
 * by it. Prices are spread last and left out where a SKU has none.
 */
const sku = (product: string, color: string, size: string, prices: object = {}) => ({
  ...live,
  business_id: `${product}/${color}/${size}`,
  product_business_id: product,
  sku: `${product}__${color}__${size}`,
  color_id: color,
  size_id: size,
  ...prices,
})
/**
 * Each movement is in shop "s"; a test row for another shop overrides that after the call.
 */
const movement = (skuBusinessId: string, quantity: number) => ({
  ...mine,
  shop_id: 's',
  sku_business_id: skuBusinessId,
  quantity,
  type: 'init',
})

/**
 * The coat's one real picture. In its images it stands behind a plain string, which is no such
 * record.
 */
const IMAGE = {
  assetId: '5ca1ab1e-0000-4000-8000-00000000000a',
  originalKey: 'coat.jpg',
  originalUrl: 'https://pictures/coat.jpg',
}

/**
 * The coat has two live SKUs with 5 and 2 pieces in shop "s", so 7 in all; the 9 pieces belong to
 * another shop. Its red is deleted but still named. The scarf bears a deleted category and a pack
 * of one piece, and the hat a deleted colour and a deleted pack. Tests expect these very figures,
 * so a change here reaches all of them.
 */
const CATALOGUE: TestRows = {
  product_categories: [
    { ...mine, id: 'coats', name: '大衣' },
    { ...mine, id: 'gone', name: '旧类', is_deleted: true },
  ],
  colors: [
    { ...mine, id: 'none', name: '均色' },
    { ...mine, id: 'red', name: '红', is_deleted: true },
    { ...mine, id: 'old none', name: '均色', is_deleted: true },
  ],
  sizes: [
    { ...mine, id: 'one', name: '均码' },
    { ...mine, id: 'S', name: 'S' },
  ],
  products: [
    {
      ...live,
      id: 'coat row',
      business_id: 'coat',
      code: ' K1__大衣 ',
      barcode: '690',
      category_id: 'coats',
      status: 'inactive',
      spec_mode: 'multi',
      cost_price: 60,
      retail_price: 120,
      images: JSON.stringify(['no picture', IMAGE]),
      is_pack_price: true,
      created_at: 7,
    },
    { ...live, business_id: 'scarf', code: 'K2', category_id: 'gone', spec_mode: 'single' },
    { ...live, business_id: 'hat', code: 'K3' },
    { ...live, business_id: 'deleted', code: 'K4', is_deleted: true },
  ],
  product_skus: [
    sku('coat', 'red', 'S', { cost_price: 50, retail_price: 100 }),
    sku('coat', 'none', 'one', { cost_price: 60 }),
    { ...sku('coat', 'red', 'one'), is_deleted: true },
    sku('scarf', 'red', 'one'),
    sku('hat', 'old none', 'one'),
  ],
  stock_movements: [
    movement('coat/red/S', 5),
    movement('coat/none/one', 2),
    { ...movement('coat/red/S', 9), shop_id: 'other' },
  ],
  product_unit_conversions: [
    { ...mine, product_business_id: 'coat', pack_ratio: 6, pack_unit_name: '盒', last_modified: 1 },
    {
      ...mine,
      product_business_id: 'coat',
      pack_ratio: 12,
      pack_unit_name: '箱',
      last_modified: 2,
    },
    { ...mine, product_business_id: 'scarf', pack_ratio: 1, pack_unit_name: '盒' },
    { ...mine, product_business_id: 'hat', pack_ratio: 6, pack_unit_name: '盒', is_deleted: true },
  ],
}

export async function openTestCatalogue(rows: TestRows = {}): Promise<Database> {
  const database = await openTestDatabase()
  // A table that is given replaces the one of the catalogue as a whole: passing products drops
  // coat, scarf and hat, while passing suppliers only adds, as there are none here.
  await storeRows(database, { ...CATALOGUE, ...rows })
  return database
}

/** From now on stock comes from the balances, which tell other figures than the movements. */
export function showBalances(database: Database): Promise<void> {
  // Stores just the mark that the first build is complete, in the current projection version. It
  // writes no balances itself.
  return storeRows(database, {
    inventory_projection_meta: [
      {
        ...mine,
        projection_version: INVENTORY_PROJECTION_VERSION,
        initial_build_completed: true,
      },
    ],
  })
}
