/**
 * Rows priced by the pack had stored what a pack costs. Now every stored price is the price of a piece,
 * and the pack is only how it is shown.
 */

export const PIECE_PRICE_SINGLE_AXIS_FRESH_INSTALL_EQUIVALENT =
  'A new device pulls rows whose prices the server has already brought down to the piece.'

export const PIECE_PRICE_SINGLE_AXIS_SQL: readonly string[] = [
  divideByOwnPack('product_suppliers', ['supplier_price']),
  divideByOwnPack('product_sku_suppliers', ['supplier_price']),
  divideByOwnPack('sales_order_details', ['unit_price'], 'unit_cost_snapshot'),
  divideByOwnPack('purchase_order_details', ['unit_price']),
  divideByOwnPack('purchase_return_details', ['unit_price'], 'unit_cost_snapshot'),
  divideByOwnPack('sales_exchange_out_details', ['unit_price'], 'unit_cost_snapshot'),
  divideByOwnPack('sales_exchange_return_details', ['unit_price'], 'unit_cost_snapshot'),
  divideByOwnPack('inventory_check_details', ['cost_price']),
  divideByOwnPack('inventory_transfer_details', [], 'unit_cost_snapshot'),
  divideByOwnPack('stock_movements', ['unit_cost', 'unit_price']),
  divideByPackOfProduct('products', 'business_id'),
  divideByPackOfProduct('product_skus', 'product_business_id'),
]

/** A cost written together with a total cost was per piece from the start. */
function divideByOwnPack(table: string, prices: readonly string[], cost?: string): string {
  const changes = prices.map((price) => `${price} = ${piecePrice(price, 'pack_ratio')}`)
  if (cost) {
    const pieceCost = piecePrice(cost, 'pack_ratio')
    changes.push(`${cost} = CASE WHEN total_cost IS NULL THEN ${pieceCost} ELSE ${cost} END`)
  }
  return `UPDATE ${table} SET ${changes.join(', ')} WHERE is_pack_price = 1 AND pack_ratio >= 2;`
}

function divideByPackOfProduct(table: string, productBusinessId: string): string {
  // The plus signs keep SQLite from walking through a whole tenant for each product.
  const ratio = `(SELECT c.pack_ratio FROM product_unit_conversions c
    WHERE c.product_business_id = ${table}.${productBusinessId} AND +c.tenant_id = ${table}.tenant_id
      AND +c.is_deleted = 0 AND c.pack_ratio >= 2
    ORDER BY +c.last_modified DESC LIMIT 1)`
  return `UPDATE ${table} SET cost_price = ${piecePrice('cost_price', ratio)},
    retail_price = ${piecePrice('retail_price', ratio)}
    WHERE is_pack_price = 1 AND ${ratio} IS NOT NULL;`
}

function piecePrice(price: string, ratio: string): string {
  return `ROUND(${price} / CAST(${ratio} AS REAL), 8)`
}
