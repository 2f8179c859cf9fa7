/** Products, SKUs and supplier prices had rows for their history; one row is left of each. */

import { PRODUCT_AGGREGATE_TABLE_LIST } from '@corvane/shared/sync'

export const PRODUCT_LWW_COLLAPSE_FRESH_INSTALL_EQUIVALENT =
  'A new device pulls latest rows only: the server keeps no others.'

export const PRODUCT_LWW_HEAD_CONVERGENCE_FRESH_INSTALL_EQUIVALENT =
  'A new device pulls one row for each business id, and what refers to it refers to that row.'

export const PRODUCT_LWW_COLLAPSE_SQL: readonly string[] = PRODUCT_AGGREGATE_TABLE_LIST.map(
  (table) => `DELETE FROM ${table} WHERE is_latest = 0;`,
)

export const PRODUCT_LWW_HEAD_CONVERGENCE_SQL: readonly string[] = [
  ...PRODUCT_LWW_COLLAPSE_SQL,
  `UPDATE stock_alerts SET sku_id = (
    SELECT winner.id FROM product_skus loser
      JOIN product_skus winner ON ${sameLiveHead('winner', 'loser')}
    WHERE loser.id = stock_alerts.sku_id ORDER BY ${precedence('winner')} LIMIT 1
  ) WHERE sku_id IN (
    SELECT loser.id FROM product_skus loser WHERE ${isBeaten('product_skus', 'loser')});`,
  deleteLosers('product_suppliers'),
  deleteLosers('product_sku_suppliers'),
  deleteLosers('product_skus'),
  deleteLosers('products'),
  `UPDATE product_skus SET product_id = product.id FROM products product
    WHERE product_skus.is_latest = 1 AND product.business_id = product_skus.product_business_id
      AND product.business_id != ''
      AND +product.tenant_id = product_skus.tenant_id
      AND +product.is_latest = 1 AND +product.is_deleted = 0;`,
  `DELETE FROM stock_alerts
    WHERE NOT EXISTS (SELECT 1 FROM product_skus WHERE product_skus.id = stock_alerts.sku_id);`,
]

function deleteLosers(table: string): string {
  return `DELETE FROM ${table} WHERE ${isBeaten(table, table)};`
}

function isBeaten(table: string, row: string): string {
  return `${row}.is_latest = 1 AND ${row}.is_deleted = 0 AND ${row}.business_id != '' AND EXISTS (
    SELECT 1 FROM ${table} better WHERE ${sameLiveHead('better', row)}
      AND (${precedence('better')}) < (${precedence(row)}))`
}

/** The plus signs keep SQLite from walking through a whole tenant for each row. */
function sameLiveHead(other: string, row: string): string {
  return `${other}.business_id = ${row}.business_id AND +${other}.tenant_id = ${row}.tenant_id
      AND +${other}.is_latest = 1 AND +${other}.is_deleted = 0`
}

/** Of two live rows of one product the device's own unsent one stays, then the one changed last. */
function precedence(row: string): string {
  return `CASE ${row}._status
    WHEN 'created' THEN 0 WHEN 'deleted' THEN 0 WHEN 'updated' THEN 1 ELSE 2 END,
    -${row}.last_modified, ${row}.rowid`
}
