/** For tests: what a shop writes besides its sales. */

import { generateId } from '@corvane/shared/catalog'
import type { Database } from '@nozbe/watermelondb'
import { writeWithProjections } from '../../../database/projections/engine/writeContext'
import type { StoredRow, TableName } from '../../../database/schema/tables'
import type { Assignments } from '../mutations/plan'
import { write } from './testRows'
import type { SoldGoods } from './testSales'

/** Answers the customer's id. */
export async function addCustomer(
  database: Database,
  customer: Partial<StoredRow<'customers'>>,
): Promise<string> {
  let id = ''
  await write(database, 'here', (create) => {
    const record = create('customers', { tags: '[]', ...customer })
    id = record.id
    return [record]
  })
  return id
}

/** A product of one SKU with so many pieces of it. */
export async function addProduct(
  database: Database,
  code: string,
  pieces: number,
): Promise<Omit<SoldGoods, 'customerId'>> {
  const [productBusinessId, skuBusinessId] = [generateId(), generateId()]
  const version = () => ({
    sequence: 1,
    event_type: 'created',
    event_id: generateId(),
    is_latest: true,
  })
  await write(database, 'here', (create) => {
    const product = create('products', {
      ...version(),
      business_id: productBusinessId,
      code,
      status: 'active',
      spec_mode: 'multi',
    })
    const sku = create('product_skus', {
      ...version(),
      business_id: skuBusinessId,
      product_business_id: productBusinessId,
      product_id: product.id,
      sku: `${code}__红__M`,
    })
    const movement = create('stock_movements', {
      type: 'init',
      quantity: pieces,
      sku_business_id: skuBusinessId,
      reference_type: 'product_init',
      reference_no: productBusinessId,
    })
    return [product, sku, movement]
  })
  return { productBusinessId, skuBusinessId }
}

/** Changes a row in place, as partners and products are. */
export function edit(
  database: Database,
  table: TableName,
  id: string,
  changes: Assignments,
): Promise<void> {
  return writeWithProjections(database, 'test', async (context) => {
    const record = await database.get(table).find(id)
    await context.commit([record.prepareUpdate((row) => Object.assign(row, changes))])
  })
}

/** A stocktake of one SKU. */
export function countStock(
  database: Database,
  billNo: string,
  { productBusinessId, skuBusinessId }: Omit<SoldGoods, 'customerId'>,
  { book, actual }: { readonly book: number; readonly actual: number },
): Promise<void> {
  const version = () => ({
    bill_no: billNo,
    sequence: 1,
    event_type: 'created',
    event_id: generateId(),
    is_latest: true,
  })
  const difference = actual - book
  return write(database, 'here', (create) => {
    const check = create('inventory_checks', {
      ...version(),
      status: 'confirmed',
      diff_quantity: difference,
    })
    const line = create('inventory_check_details', {
      ...version(),
      check_id: check.id,
      line_business_id: generateId(),
      product_business_id: productBusinessId,
      sku_business_id: skuBusinessId,
      product_code: 'A1',
      sku: 'A1__红__M',
      color_name: '红',
      size_name: 'M',
      book_quantity: book,
      actual_quantity: actual,
    })
    const movement = create('stock_movements', {
      type: difference > 0 ? 'check_gain' : 'check_loss',
      quantity: difference,
      sku_business_id: skuBusinessId,
      reference_type: 'inventory_check',
      reference_no: billNo,
    })
    return [check, line, movement]
  })
}
