/*
 * Checks what countLateSalesOnce makes of sales that were stored while a product was removed, once
 * the product is back. Each case writes a product, its SKU and a list of stock movements to a test
 * database, runs the function in a transaction and adds up the pieces of all movements stored
 * afterwards. The expected number is thus the final stock, including whatever the function has
 * added, and not the size of its correction.
 */
import { buildDeleteInducedInventoryCheckRemark } from '@corvane/shared/sync'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { writeRows } from '../rows/storedRows'
import { openTestDatabase, type TestDatabase } from '../testDatabase'
import { makeCaller, makeMovement, makeProduct, makeSku } from '../testRows'
import { countLateSalesOnce } from './lateSales'

/**
 * All cases share this database and nothing here clears it between them, so the sums hold only as
 * long as makeCaller gives each case a tenant of its own.
 */
let server: TestDatabase

beforeAll(async () => {
  server = await openTestDatabase()
})
afterAll(() => server.close())

/**
 * Stamps up to 10 belong to the time before the product went, 12 to the time it was gone, and 21
 * or 22 to the time after its return.
 */
const [REMOVAL, RETURN] = [10, 20]
/** When it was stored, by which document, how many pieces, and who wrote it unless it was the owner. */
type Moved = readonly [stamp: number, referenceType: string, pieces: number, writer?: string]

// Moves are listed in the order in which they were made, which their stamps may contradict. In the
// first case they add up to 5 - 5 - 2 + 2 = 0, so 2 pieces have to be added to reach 2. In the
// third, 2 - 2 is 0 already and nothing may be added: the owner sold after buying, though the sale
// has the lower stamp. The second differs in that a clerk made the sale, and there 2 are expected.
it.each<[string, number, readonly Moved[]]>([
  [
    'what was bought since, though as many were sold before',
    2,
    [
      [1, 'product_init', 5],
      [REMOVAL, 'removal', -5],
      [21, 'sales', -2],
      [21, 'purchase', 2],
    ],
  ],
  [
    'what was bought since, though somebody else sold as many after that',
    2,
    [
      [1, 'product_init', 5],
      [REMOVAL, 'removal', -5],
      [21, 'purchase', 2],
      [12, 'sales', -2, 'clerk'],
    ],
  ],
  [
    'nothing when all that came in was sold, though that sale was stored first',
    0,
    [
      [21, 'purchase', 2],
      [12, 'sales', -2],
    ],
  ],
  [
    'nothing when a purchase was voided, and written anew with less',
    0,
    [
      [1, 'purchase', 10],
      [2, 'sales', -7],
      [REMOVAL, 'removal', -3],
      [12, 'purchase_cancellation', -10],
      [21, 'purchase', 8],
    ],
  ],
  [
    'what a customer has brought back since, though the books had been below 0',
    1,
    [
      [1, 'sales', -3],
      [REMOVAL, 'removal', 3],
      [12, 'sales', -2],
      [21, 'sales_exchange_in', 1],
    ],
  ],
  [
    'what an older sale gives back that is voided',
    1,
    [
      [1, 'product_init', 5],
      [2, 'sales', -1],
      [REMOVAL, 'removal', -4],
      [12, 'sales', -2],
      [21, 'sales_cancellation', 1],
    ],
  ],
  [
    'what the late sale itself gives back, less what is sold of that',
    1,
    [
      [1, 'product_init', 5],
      [REMOVAL, 'removal', -5],
      [12, 'sales', -2],
      [21, 'sales_cancellation', 2],
      [22, 'sales', -1],
    ],
  ],
  [
    'what is left of a purchase after an earlier removal',
    1,
    [
      [1, 'product_init', 5],
      [2, 'removal', -5],
      [3, 'purchase', 2],
      [4, 'sales', -2],
      [21, 'purchase', 3],
      [22, 'sales', -2],
    ],
  ],
  [
    'only what was bought after the removal, not with it',
    3,
    [
      [1, 'product_init', 5],
      // As an older server stored it, which made good for late sales at once.
      [11, 'purchase', 2],
      [12, 'removal', -7],
      [13, 'sales', -2],
      [14, 'removal', 2],
      [21, 'purchase', 3],
    ],
  ],
])('of a product that is back there is %s', async (_, expected, moves) => {
  const owner = makeCaller()
  const product = makeProduct(owner)
  const sku = makeSku(owner, product, { lastModified: RETURN })
  const remark = buildDeleteInducedInventoryCheckRemark({ productCodes: ['A100'] })
  // The place in the list becomes createdAt, and the stamp becomes lastModified: this is how a
  // sale can be made after a purchase and yet be stored before it.
  const movements = moves.map(([lastModified, referenceType, quantity, writer], createdAt) => {
    const isRemoval = referenceType === 'removal'
    // A removal has no reference type of its own in the books: it is an inventory check, told from
    // others by its remark.
    const document = isRemoval ? { referenceType: 'inventory_check', remark } : { referenceType }
    const operatedBy = writer ?? owner.userId
    const stored = { skuBusinessId: sku.businessId, quantity, operatedBy, createdAt, lastModified }
    return makeMovement(owner, 'X1', { ...document, ...stored })
  })
  await writeRows(
    server.database,
    new Map([
      ['products', [product]],
      ['product_skus', [sku]],
      ['stock_movements', movements],
    ]),
  )
  // The database holds the SKU with the stamp of its return, 20, while the function is given it
  // with that of its removal, 10. Both ends of the absence are needed to tell late sales from
  // others.
  const removed = { ...sku, lastModified: REMOVAL }
  await server.database.transaction((sql) => countLateSalesOnce(sql, owner.tenantId, [removed]))
  const stored = await server.readTable(owner, 'stock_movements')
  // Only the total is compared, so a case holds however many movements the correction is spread
  // over.
  expect(stored.reduce((pieces, { quantity }) => pieces + Number(quantity), 0)).toBe(expected)
})
