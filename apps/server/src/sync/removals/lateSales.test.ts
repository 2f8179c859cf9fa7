import { buildDeleteInducedInventoryCheckRemark } from '@corvane/shared/sync'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { writeRows } from '../rows/storedRows'
import { openTestDatabase, type TestDatabase } from '../testDatabase'
import { makeCaller, makeMovement, makeProduct, makeSku } from '../testRows'
import { countLateSalesOnce } from './lateSales'

let server: TestDatabase

beforeAll(async () => {
  server = await openTestDatabase()
})
afterAll(() => server.close())

const REMOVAL = 10
/** When, by which document, and how many pieces. */
type Moved = readonly [stamp: number, referenceType: string, pieces: number]

it.each<[string, number, readonly Moved[]]>([
  [
    'what was bought since, though as many were sold before the removal was heard of',
    2,
    [
      [1, 'product_init', 5],
      [REMOVAL, 'removal', -5],
      [12, 'sales', -2],
      [12, 'purchase', 2],
    ],
  ],
  [
    'nothing when all of it was sold, and nothing had been written off',
    0,
    [
      [12, 'purchase', 2],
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
      [13, 'purchase', 8],
    ],
  ],
  [
    'what a customer has brought back since',
    1,
    [
      [1, 'product_init', 5],
      [REMOVAL, 'removal', -5],
      [12, 'sales', -2],
      [13, 'sales_exchange_in', 1],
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
      [12, 'purchase', 3],
      [13, 'sales', -2],
    ],
  ],
  [
    'only what was bought after the removal, not with it',
    3,
    [
      [1, 'product_init', 5],
      [REMOVAL, 'purchase', 2],
      [REMOVAL, 'removal', -7],
      [12, 'purchase', 3],
    ],
  ],
])('of a product that is back there is %s', async (_, expected, moves) => {
  const owner = makeCaller()
  const product = makeProduct(owner)
  const sku = makeSku(owner, product, { lastModified: REMOVAL })
  const remark = buildDeleteInducedInventoryCheckRemark({ productCodes: ['A100'] })
  const movements = moves.map(([lastModified, referenceType, quantity]) => {
    const isRemoval = referenceType === 'removal'
    const document = isRemoval ? { referenceType: 'inventory_check', remark } : { referenceType }
    const skuBusinessId = sku.businessId
    return makeMovement(owner, 'X1', { ...document, skuBusinessId, quantity, lastModified })
  })
  await writeRows(
    server.database,
    new Map([
      ['products', [product]],
      ['product_skus', [sku]],
      ['stock_movements', movements],
    ]),
  )
  await server.database.transaction((sql) => countLateSalesOnce(sql, owner.tenantId, [sku]))
  const stored = await server.readTable(owner, 'stock_movements')
  expect(stored.reduce((pieces, { quantity }) => pieces + Number(quantity), 0)).toBe(expected)
})
