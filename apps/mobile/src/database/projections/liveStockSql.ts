/** Only SKUs that exist, of products that exist, have a balance. */

import { buildInOutStockCentsSqlExpressions } from '@corvane/shared/ledger'

/** What each movement `m` adds to stock in and to stock out. */
export const MOVED = buildInOutStockCentsSqlExpressions({
  quantity: 'm.quantity',
  type: 'm.type',
  referenceType: 'm.reference_type',
})

// A "+" keeps SQLite from choosing an index by that column, which would tell few rows apart.
export const IS_LIVE_SKU = `+s.is_latest = 1 AND +s.is_deleted = 0 AND EXISTS (
    SELECT 1 FROM products p WHERE p.business_id = s.product_business_id
    AND +p.tenant_id = s.tenant_id AND +p.is_latest = 1 AND +p.is_deleted = 0
  )`

/** Whether a movement `m` is of such a SKU. */
export const IS_LIVE_MOVEMENT = `+m.sku_business_id IN (
    SELECT s.business_id FROM product_skus s WHERE ${IS_LIVE_SKU}
  )`
