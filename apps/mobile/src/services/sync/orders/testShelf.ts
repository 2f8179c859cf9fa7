/** For tests: what a shop writes besides its sales. */

import { generateId } from '@corvane/shared/catalog'
import { buildDeleteInducedInventoryCheckRemark } from '@corvane/shared/sync'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { writeWithProjections } from '../../../database/projections/engine/writeContext'
import { latest } from '../../../database/queries/versionedRows'
import type { StoredRow, TableName } from '../../../database/schema/tables'
import type { Assignments } from '../mutations/plan'
import type { Goods } from './testOrders'
import { type CreateRow, firstVersion, shopOf, write } from './testRows'

/** Answers the customer's id. `debt` is what the customer owed before. */
export async function addCustomer(
  database: Database,
  customer: Partial<StoredRow<'customers'>>,
  debt = 0,
): Promise<string> {
  let id = ''
  await write(database, 'here', (create) => {
    const record = create('customers', { tags: '[]', ...customer })
    id = record.id
    return [record, ...prepareOpening(create, 'customer', id, debt)]
  })
  return id
}

/** With what the shop owed before. */
export function addSupplier(database: Database, name: string, debt = 0): Promise<void> {
  return write(database, 'here', (create) => {
    const record = create('suppliers', { name, phone: '' })
    return [record, ...prepareOpening(create, 'supplier', record.id, 0 - debt)]
  })
}

function prepareOpening(
  create: CreateRow,
  partnerType: 'customer' | 'supplier',
  partnerId: string,
  amount: number,
): readonly Model[] {
  if (amount === 0) return []
  const partner = { partner_type: partnerType, partner_id: partnerId, flow_type: 'adjust' }
  const opening = { reference_type: 'adjustment', reference_no: 'OPEN' }
  return [create('partner_ar_flows', { ...partner, ...opening, amount })]
}

/** A product of one SKU with so many pieces of it. */
export async function addProduct(database: Database, code: string, pieces: number): Promise<Goods> {
  const [productBusinessId, skuBusinessId] = [generateId(), generateId()]
  await write(database, 'here', (create) => {
    const product = create('products', {
      ...firstVersion(),
      business_id: productBusinessId,
      code,
      status: 'active',
      spec_mode: 'multi',
    })
    const sku = create('product_skus', {
      ...firstVersion(),
      business_id: skuBusinessId,
      product_business_id: productBusinessId,
      product_id: product.id,
      sku: `${code}__红__M`,
    })
    const stock = prepareInitialStock(create, productBusinessId, skuBusinessId, pieces)
    return [product, sku, ...stock]
  })
  return { productBusinessId, skuBusinessId }
}

function prepareInitialStock(
  create: CreateRow,
  productBusinessId: string,
  skuBusinessId: string,
  pieces: number,
): readonly Model[] {
  if (pieces === 0) return []
  return [
    create('stock_movements', {
      type: 'init',
      quantity: pieces,
      sku_business_id: skuBusinessId,
      reference_type: 'product_init',
      reference_no: productBusinessId,
    }),
  ]
}

/** A blue one, with so many pieces of it. */
export function addColour(database: Database, productId: string, pieces: number): Promise<void> {
  const skuBusinessId = generateId()
  return write(database, 'here', (create) => {
    const sku = create('product_skus', {
      ...firstVersion(),
      business_id: skuBusinessId,
      product_business_id: productId,
      product_id: productId,
      sku: 'X1__蓝__M',
    })
    return [sku, ...prepareInitialStock(create, productId, skuBusinessId, pieces)]
  })
}

/** How many pieces a pack of the product holds. */
export function addPack(database: Database, productId: string, pieces: number): Promise<void> {
  return write(database, 'here', (create) => [
    create('product_unit_conversions', {
      product_business_id: productId,
      pack_unit_name: '包',
      pack_ratio: pieces,
    }),
  ])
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
  { productBusinessId, skuBusinessId }: Goods,
  { book, actual }: { readonly book: number; readonly actual: number },
): Promise<void> {
  return write(database, 'here', (create) =>
    prepareCheck(create, { billNo, productBusinessId, skuBusinessId, book, actual }),
  )
}

/** With the stocktake that takes the pieces of its one SKU to 0. */
export async function removeProduct(
  database: Database,
  billNo: string,
  goods: Goods,
  book: number,
): Promise<void> {
  const { productBusinessId } = goods
  const [products, skus] = await Promise.all([
    latest(database, 'products', Q.where('business_id', productBusinessId)).fetch(),
    latest(database, 'product_skus', Q.where('product_business_id', productBusinessId)).fetch(),
  ])
  const remark = buildDeleteInducedInventoryCheckRemark({
    productCodes: products.map(({ code }) => code),
  })
  await write(database, 'here', (create) => [
    ...[...products, ...skus].map((record) =>
      record.prepareUpdate((row) => Object.assign(row, { isDeleted: true })),
    ),
    ...(book === 0 ? [] : prepareCheck(create, { ...goods, billNo, book, actual: 0, remark })),
    create('operation_logs', {
      user_id: shopOf(database).userId,
      operation_type: 'delete',
      module: 'product',
      action: 'delete_product',
      resource_type: 'product',
      resource_id: productBusinessId,
    }),
  ])
}

interface Count extends Goods {
  readonly billNo: string
  readonly book: number
  readonly actual: number
  readonly remark?: string
}

function prepareCheck(
  create: CreateRow,
  { billNo, productBusinessId, skuBusinessId, book, actual, remark = '' }: Count,
): readonly Model[] {
  const version = () => ({ ...firstVersion(), bill_no: billNo })
  const difference = actual - book
  const check = create('inventory_checks', {
    ...version(),
    remark,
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
}
