/** For tests: what a shop writes besides its sales. */

import { generateId } from '@corvane/shared/catalog'
import { buildDeleteInducedInventoryCheckRemark } from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import { prepareInventoryCheckOps } from '../../../bookkeeping/check/operations'
import { createEventStore, type EventStore } from '../../../bookkeeping/eventStore'
import type { Entry } from '../../../bookkeeping/moneyRows'
import {
  loadProductSoftDeleteEntries,
  prepareProductSoftDeleteOps,
} from '../../../bookkeeping/product/deletion'
import { deleteProductsWithInventoryZeroing } from '../../../bookkeeping/product/zeroing'
import { createStockWriteCostPolicyService } from '../../../bookkeeping/services/costs'
import { prepareOpeningBalance } from '../../../bookkeeping/services/openingBalance'
import { createOperationLogService } from '../../../bookkeeping/services/operationLog'
import { writeWithProjections } from '../../../database/projections/engine/writeContext'
import type { PreparedDocument } from '../../../database/queries/documentVersion'
import type { StoredRow, TableName } from '../../../database/schema/tables'
import type { Assignments } from '../mutations/plan'
import { clerkOf, type Goods, SHIRT_IN_RED, writeDocumentHere } from './testOrders'
import { type CreateRow, firstVersion, shopOf, write } from './testRows'

/** Answers the customer's id. `debt` is what the customer owed before. */
export async function addCustomer(
  database: Database,
  customer: Partial<StoredRow<'customers'>>,
  debt = 0,
): Promise<string> {
  // write answers nothing, so the id is carried out of the callback and is set once the write has
  // been awaited.
  let id = ''
  await write(database, (create) => {
    // The tags are a default that the given customer can replace.
    const record = create('customers', { tags: '[]', ...customer })
    id = record.id
    const owner = { type: 'customer', id } as const
    // The opening balance names the customer by the id just prepared, and both go into the same
    // write.
    return [record, ...prepareOpeningBalance(database, entryOf(database), owner, debt)]
  })
  return id
}

/** With what the shop owed before. */
export function addSupplier(database: Database, name: string, debt = 0): Promise<void> {
  return write(database, (create) => {
    const record = create('suppliers', { name, phone: '' })
    const owner = { type: 'supplier', id: record.id } as const
    // As for a customer, the balance is written together with its owner, here under the type
    // 'supplier'.
    return [record, ...prepareOpeningBalance(database, entryOf(database), owner, debt)]
  })
}

/** A product of one SKU with so many pieces of it. */
export async function addProduct(database: Database, code: string, pieces: number): Promise<Goods> {
  // Made before the write, so that the product, its SKU, the first stock and the answer all carry
  // the same ids.
  const [productBusinessId, skuBusinessId] = [generateId(), generateId()]
  await write(database, (create) => {
    const product = create('products', {
      ...firstVersion(),
      business_id: productBusinessId,
      code,
      status: 'active',
      spec_mode: 'multi',
    })
    // Points to the product twice: product_id holds the id of its row, product_business_id the id
    // that sales and stocktakes use. For a code of A2 the text is A2__红__M.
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
  // No pieces means no movement at all, rather than one with a quantity of 0.
  if (pieces === 0) return []
  // Above 0, as the pieces come in. The reference is the product's business id, since there is no
  // bill, so unsentRows lists the movement under that id.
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
  return write(database, (create) => {
    // The text is the same for whichever product is given, so two such colours differ by
    // skuBusinessId and not by their text.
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
  // With pieces of 12, one 包 counts as 12 pieces.
  return write(database, (create) => [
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
  // No new version is made, unlike for orders. The id is that of the row, not a business id, and
  // find rejects when there is no such row, so nothing is committed then. The changes are assigned
  // to the record itself and so go by its property names, such as isLatest, not by column names.
  return writeWithProjections(database, 'test', async (context) => {
    const record = await database.get(table).find(id)
    await context.commit([record.prepareUpdate((row) => Object.assign(row, changes))])
  })
}

/** A stocktake of one SKU. */
export function countStock(
  database: Database,
  billNo: string,
  goods: Goods,
  count: { readonly book: number; readonly actual: number },
): Promise<void> {
  // The book quantity is what the test says it is. It isn't read from the stock, so the test has
  // to pass a number that fits what it wrote before.
  return writeDocumentHere(database, billNo, (store, entry) =>
    prepareCheck(store, entry, goods, count),
  )
}

/** With the stocktake that takes the pieces of its one SKU to 0. */
export async function removeProduct(
  database: Database,
  billNo: string,
  goods: Goods,
  book: number,
): Promise<void> {
  const { tenantId, userId } = shopOf(database)
  // Loaded ahead of the document, because the callback of writeDocumentHere can't wait for a
  // query.
  const { found } = await loadProductSoftDeleteEntries(database, tenantId, [
    goods.productBusinessId,
  ])
  const productCodes = found.map(({ current }) => current.code)
  // Built from the codes of the products that were found, and put on the stocktake through its
  // entry below.
  const remark = buildDeleteInducedInventoryCheckRemark({ productCodes })
  const operationLogService = createOperationLogService(database)
  const removal = { operationLogService, tenantId, userId, entries: found }
  await writeDocumentHere(database, billNo, (store, entry) => {
    const [first, ...others] = prepareProductSoftDeleteOps(removal)
    // Without an entry to delete there is no first operation. Throwing here ends the callback
    // before it returns any rows to write.
    if (!first) throw new Error('The product is gone already')
    const count = { book, actual: 0 }
    // A book of 0 needs no stocktake. With a book of 5, the count goes from 5 to 0, and its rows
    // are returned together with the deletion, as one document.
    const check = book === 0 ? [] : prepareCheck(store, { ...entry, remark }, goods, count)
    return [first, ...others, ...check]
  })
}

/** As the product list does, with a stocktake in each shop that has some. */
export async function removeProducts(
  database: Database,
  productBusinessIds: readonly string[],
  shopIds: readonly string[],
  permissions: readonly string[] = ['*'],
): Promise<void> {
  // shop still holds the permissions of clerkOf. The parameter is spread after it below and
  // replaces them, so a test can remove products as someone with fewer rights.
  const { operatedBy: userId, ...shop } = clerkOf(database)
  // The same permissions are given for each of the shops, and the names of the shops are left
  // empty.
  const answer = await deleteProductsWithInventoryZeroing(servicesOf(database), {
    ...shop,
    userId,
    permissions,
    productBusinessIds,
    permissionsByShop: Object.fromEntries(shopIds.map((shopId) => [shopId, permissions])),
    shopNameById: new Map(),
  })
  // The service reports a refusal in its answer. Turning it into an error keeps a test from going
  // on as if the products were gone.
  if (!answer.success) throw new Error(answer.message)
}

/**
 * Makes new services on each call. What they share is the database, so a test can call this again
 * at any point.
 */
export function servicesOf(database: Database) {
  return {
    database,
    eventStore: createEventStore(database),
    operationLogService: createOperationLogService(database),
    stockWriteCostPolicyService: createStockWriteCostPolicyService(database),
  }
}

function prepareCheck(
  eventStore: EventStore,
  entry: Entry,
  { productBusinessId, skuBusinessId }: Goods,
  {
    book: bookQuantity,
    actual: actualQuantity,
  }: { readonly book: number; readonly actual: number },
): PreparedDocument {
  // The date of the stocktake is the moment of the entry. The snapshot is keyed by the same SKU id
  // as the detail and carries the texts of SHIRT_IN_RED, whichever goods are counted. The cost map
  // is empty, so no cost is passed in for the SKU.
  const { ops } = prepareInventoryCheckOps({
    database: eventStore.database,
    eventStore,
    tenantId: entry.tenantId,
    header: { ...entry, checkDate: entry.occurredAt },
    details: [{ skuBusinessId, bookQuantity, actualQuantity }],
    snapshotBySkuBusinessId: new Map([
      [skuBusinessId, { ...SHIRT_IN_RED, productBusinessId, skuBusinessId }],
    ]),
    costMap: new Map(),
  })
  return ops
}

/**
 * For rows prepared outside writeDocument, which hands its own entry to the callback. The time is
 * taken anew on each call.
 */
function entryOf(database: Database) {
  return { ...clerkOf(database), occurredAt: new Date() }
}
