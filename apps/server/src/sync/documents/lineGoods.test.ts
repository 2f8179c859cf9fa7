/*
 * Pushes sales and exchanges to a server on a test database and reads back the cost that their
 * lines were stored with. The first table of cases sells two coats at a claimed cost, and the
 * stored total shows whether that was kept or reckoned anew from the catalogue. The second sells
 * goods and then takes goods back, so what the return may cost hangs on the sale stored before it.
 * All cases share one database, and each starts from a caller of its own.
 */
import { generateId } from '@corvane/shared/catalog'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openTestDatabase, type TestDatabase } from '../testDatabase'
import {
  makeCaller,
  makeColleague,
  makeFlow,
  makeMovement,
  makeProduct,
  makeSale,
  makeSku,
  pushOf,
  type RowsByTable,
} from '../testRows'

let server: TestDatabase

beforeAll(async () => {
  server = await openTestDatabase()
})
afterAll(() => server.close())

/** Two coats, by somebody with these rights. */
async function sell(
  permissions: readonly string[],
  cost: { totalCost: number | null; skuBusinessId?: string },
  catalogue?: { costPrice: number; retailPrice?: number },
) {
  const owner = makeCaller()
  const clerk = makeColleague(owner, permissions)
  const coat = makeProduct(owner, catalogue)
  const sku = makeSku(owner, coat)
  // Without a catalogue neither product nor SKU is stored, and the cost to compare with is 0.
  if (catalogue) await server.push(owner, pushOf({ products: [coat], product_skus: [sku] }))
  const { skuBusinessId = String(sku.businessId) } = cost
  const sale = makeSale(clerk, { skuBusinessId, productBusinessId: String(coat.businessId) })
  const lines = sale.sales_order_details?.map((line) => ({ ...line, ...cost })) ?? []
  const push = pushOf({ ...sale, sales_order_details: lines })
  // The first answer may have been lost.
  for (const _ of ['first', 'again']) {
    // A corrected line differs from the one pushed, yet the same push must raise no conflict when
    // it comes again.
    expect(await server.push(clerk, push)).toMatchObject({ conflicts: [], heldIds: {} })
  }
  const [line] = await server.readTable(owner, 'sales_order_details')
  return line?.totalCost
}

const CLERK = ['sales.create']
const MANAGER = ['*']
/**
 * Two of them cost 100, and a clerk's total may lie between half and double that: 180 stays, while
 * 0 and 1000 both become 100.
 */
const COAT = { costPrice: 50 }

// Where the catalogue cost is 0, the higher of retail and unit price sets the ceiling: at a retail
// price of 150 two coats may cost at least 300, so 240 stays.
it.each([
  ['what they cost before', CLERK, { totalCost: 180 }, COAT, 180],
  ['nothing', CLERK, { totalCost: 0 }, COAT, 100],
  [
    'nothing, in a colour that nobody knows',
    CLERK,
    { totalCost: 0, skuBusinessId: generateId() },
    COAT,
    100,
  ],
  [
    'what they did until their purchase was voided',
    CLERK,
    { totalCost: 120 },
    { costPrice: 0 },
    120,
  ],
  [
    'more than they sell for, as they are cleared away',
    CLERK,
    { totalCost: 240 },
    { costPrice: 0, retailPrice: 150 },
    240,
  ],
  ['a gain', CLERK, { totalCost: -5_000 }, COAT, 100],
  ['a fortune', CLERK, { totalCost: 1_000 }, COAT, 100],
  ['a fortune each', CLERK, { totalCost: null, unitCostSnapshot: 1_000 }, COAT, 100],
  ['a fortune, though nobody knows them', CLERK, { totalCost: 1_000 }, undefined, 0],
  ['what a manager says', MANAGER, { totalCost: 1_000 }, COAT, 1_000],
])('coats that are sold cost %s', async (_, permissions, cost, catalogue, stored) => {
  expect(await sell(permissions, cost, catalogue)).toBe(stored)
})

it.each([
  ['what they did when they went, though the catalogue has lost it', true, 120],
  ['nothing, whatever other goods did', false, 0],
])('coats that come back cost %s', async (_, areThose, cost) => {
  const clerk = makeColleague(makeCaller(), [...CLERK, 'sales.return'])
  const [customerId, skuBusinessId, billNo] = [generateId(), generateId(), 'EX1']
  const linesOf = ({ sales_order_details: lines = [] }: RowsByTable, fields: object) =>
    lines.map((line) => ({ ...line, unitCostSnapshot: 60, totalCost: 120, ...fields }))
  // Otherwise the sale has another SKU than the return, so its cost doesn't count: the ceiling is
  // 0, and the claimed 120 is stored as 0.
  const sale = makeSale(clerk, areThose ? { skuBusinessId } : {})
  const sold = linesOf(sale, {})
  // This has to be stored first, as the ceiling for the return is read from it: 2 * 2 * 60 = 240,
  // which leaves 120 as it is.
  await server.push(clerk, pushOf({ ...sale, sales_order_details: sold }))

  const { sales_orders: [head] = [], ...back } = makeSale(clerk, { billNo, skuBusinessId })
  const amounts = { customerId, returnTotalAmount: 200, netAmount: -200, status: 'confirmed' }
  const reason = { referenceType: 'sales_exchange_in', referenceNo: billNo }
  const moved = { ...reason, type: 'sale_return', skuBusinessId, quantity: 2 }
  const rows = {
    sales_exchanges: head ? [{ ...head, ...amounts }] : [],
    sales_exchange_return_details: linesOf(back, {
      exchangeId: head?.id,
      originalDetailId: sold[0]?.id,
    }),
    stock_movements: [makeMovement(clerk, billNo, moved)],
    partner_ar_flows: [makeFlow(clerk, customerId, { ...reason, amount: -200 })],
  }
  expect(await server.push(clerk, pushOf(rows))).toMatchObject({ conflicts: [], heldIds: {} })
  const stored = await server.readTable(clerk, 'sales_exchange_return_details')
  expect(stored).toMatchObject([{ totalCost: cost }])
})
