import { buildDeleteInducedInventoryCheckRemark } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, it } from 'vitest'
import { recordsOf } from '../../../database/models'
import { fetchSkuQuantitiesFromMovements } from '../../../database/projections/stockFromMovements'
import type { StoredRow } from '../../../database/schema/tables'
import { storeRows } from '../../../database/testDatabase'
import { readDiscardedWork } from '../discardedWork'
import { openTestShop, TENANT } from '../orders/testOrders'
import {
  discardPendingInventoryChecksWithSnapshotDrift,
  rememberOvertakenChecks,
} from './staleChecks'

const PLACE = { tenant_id: TENANT, shop_id: 'shop' }

let database: Database
beforeEach(async () => {
  database = await openTestShop()
})

/** Another device's, as a pull brings them. */
let pulled = 0
function move(sku: string, quantity: number): Promise<void> {
  pulled += 1
  const type = quantity > 0 ? 'purchase' : 'sale'
  const row = { ...PLACE, sku_business_id: sku, quantity, type }
  return storeRows(database, {
    stock_movements: [{ ...row, id: `pulled-${pulled}`, _status: 'synced' }],
  })
}

/** By SKU, what the books said and what was counted. */
type Counts = Readonly<Record<string, readonly [book: number, actual: number]>>

async function count(
  billNo: string,
  counts: Counts,
  header: Partial<StoredRow<'inventory_checks'>> = {},
): Promise<void> {
  const version = { ...PLACE, bill_no: billNo, event_type: 'created', is_latest: true }
  const lines = Object.entries(counts).map(([sku, [book, actual]]) => ({ sku, book, actual }))
  await storeRows(database, {
    inventory_checks: [{ ...version, completed_at: Number(billNo.slice(2)), ...header }],
    inventory_check_details: lines.map(({ sku, book, actual }) => ({
      ...version,
      sku_business_id: sku,
      book_quantity: book,
      actual_quantity: actual,
      cost_price: 3,
    })),
    stock_movements: lines.map(({ sku, book, actual }) => ({
      ...PLACE,
      sku_business_id: sku,
      reference_type: 'inventory_check',
      reference_no: billNo,
      quantity: actual - book,
      type: actual > book ? 'check_gain' : 'check_loss',
      total_cost: 3 * (actual - book),
    })),
  })
}

async function review(): Promise<readonly string[]> {
  const discarded = await discardPendingInventoryChecksWithSnapshotDrift(database)
  return discarded.map(({ name }) => name)
}

function stock(): Promise<Readonly<Record<string, number>>> {
  return fetchSkuQuantitiesFromMovements(database, TENANT, 'shop', ['red', 'blue'])
}

describe('a stocktake that was not sent yet', () => {
  it('stays while the books still say what they said, also after an earlier one', async () => {
    await move('red', 0.1)
    await move('red', 0.2)
    await count('IC2', { red: [5, 4] })
    await count('IC1', { red: [0.1 + 0.2, 5] })
    expect(await review()).toEqual([])
    expect(await stock()).toEqual({ red: 4, blue: 0 })
  })

  it('stays when its goods were sold here since, and even when another one was voided', async () => {
    const sale = { ...PLACE, sku_business_id: 'red', type: 'sale', reference_type: 'sales' }
    await move('red', 10)
    await count('IC1', { red: [10, 8] })
    await storeRows(database, { stock_movements: [{ ...sale, quantity: -3, created_at: 5 }] })
    await count('IC2', { red: [5, 6] }, { created_at: 6 })
    const undone = { ...sale, type: 'check_gain', reference_type: 'inventory_check_cancellation' }
    await storeRows(database, {
      stock_movements: [
        { ...undone, quantity: 1, created_at: 7 },
        { ...sale, quantity: -1, created_at: 8 },
      ],
    })
    expect(await review()).toEqual([])
    expect(await stock()).toEqual({ red: 6, blue: 0 })
    await move('red', -1)
    expect(await review()).toEqual(['IC1', 'IC2'])
  })

  it('goes whole, and the counts come back to the user, when one of the goods was sold elsewhere', async () => {
    await move('red', 5)
    await move('blue', 5)
    await count('IC1', { red: [5, 4], blue: [5, 6] })
    await count('IC2', { blue: [6, 7] })
    await count('IC3', { red: [5, 5] })
    await move('blue', -1)
    const discarded = await discardPendingInventoryChecksWithSnapshotDrift(database)
    expect(discarded.map(({ name }) => name)).toEqual(['IC1', 'IC2'])
    expect(discarded[0]?.shopId).toBe(PLACE.shop_id)
    expect(discarded[0]?.lines).toMatchObject([
      { skuBusinessId: 'red', quantity: 4, difference: -1 },
      { skuBusinessId: 'blue', quantity: 6, difference: undefined },
    ])
    expect(await stock()).toEqual({ red: 5, blue: 4 })
    expect(await recordsOf(database, 'inventory_check_details').query().fetchCount()).toBe(1)
  })
})

describe('a stocktake that others know', () => {
  const ME = 'me'
  const STORED = { ...PLACE, event_type: 'created', is_latest: true, _status: 'synced' } as const

  async function countThere(
    billNo: string,
    created_at: number,
    header: Partial<StoredRow<'inventory_checks'>> = {},
  ): Promise<void> {
    const version = { ...STORED, bill_no: billNo, created_at, last_modified: 100 }
    const line = { ...version, product_business_id: 'coat', actual_quantity: 4 }
    await storeRows(database, {
      inventory_checks: [{ ...version, id: billNo, operated_by: ME, ...header }],
      inventory_check_details: Object.entries({ red: 6, blue: 6, white: 4 }).map(
        ([sku_business_id, book_quantity]) => {
          return { ...line, id: `${billNo} ${sku_business_id}`, sku_business_id, book_quantity }
        },
      ),
    })
  }

  type Movements = readonly Partial<StoredRow<'stock_movements'>>[]

  async function pull(...movements: Movements): Promise<readonly unknown[]> {
    const updated = movements.map((row, place) => {
      const sale = { ...STORED, id: `sale-${place}`, sku_business_id: 'red', quantity: -2 }
      return { ...sale, created_at: 10, ...row }
    })
    const changes = { stock_movements: { created: [], updated, deleted: [] } }
    await rememberOvertakenChecks(database, changes, ME)
    const works = await readDiscardedWork(database)
    return works.map(({ name, lines = [] }) => [name, ...lines.map((line) => line.skuBusinessId)])
  }

  it.each<[string, number, Movements]>([
    ['were sold after it, for whatever day', 20, [{ created_at: 30, occurred_at: 10 }]],
    ['were sold after it, though its clock was ahead', 900, [{ created_at: 110 }]],
    ['went and came back before it', 20, [{}, { quantity: 2, created_at: 15 }]],
    ['were sold in another shop', 20, [{ shop_id: 'elsewhere' }]],
    ['agreed with the books', 20, [{ sku_business_id: 'white' }]],
    ['were never counted', 20, [{ sku_business_id: 'green' }]],
  ])('holds for goods that %s', async (_, countedAt, moved) => {
    await countThere('IC1', countedAt)
    expect(await pull(...moved)).toEqual([])
  })

  it('is doubtful for what left before it, all of which its user hears at once', async () => {
    await countThere('IC1', 20)
    expect(await pull({}, { created_at: 12 })).toEqual([['IC1', 'red']])
    expect(await pull({ id: 'later', sku_business_id: 'blue' })).toEqual([['IC1', 'red', 'blue']])
  })

  it('is no concern of those who made none or another, nor when it was voided or goods were removed', async () => {
    await countThere('IC1', 20, { operated_by: 'other' })
    expect(await pull({})).toEqual([])
    await countThere('IC2', 30, { status: 'cancelled' })
    expect(await pull({})).toEqual([])
    const remark = buildDeleteInducedInventoryCheckRemark({ productCodes: ['A1'] })
    await countThere('IC3', 40, { remark })
    expect(await pull({})).toEqual([])
    await countThere('IC4', 50)
    expect(await pull({ created_at: 45 })).toEqual([['IC4', 'red']])
  })
})

describe('a stocktake that empties the shelf of a deleted product', () => {
  const remark = buildDeleteInducedInventoryCheckRemark({ productCodes: ['A1'] })

  it('takes away no more than the product really has', async () => {
    await move('red', 9)
    await move('blue', 5)
    await count('IC1', { red: [9, 0], blue: [5, 0] }, { remark })
    await move('red', -2)
    await move('blue', -5)
    expect(await review()).toEqual([])
    expect(await stock()).toEqual({ red: 0, blue: 0 })
    const [check] = await recordsOf(database, 'inventory_checks').query().fetch()
    expect(check?._raw).toMatchObject({ diff_quantity: -7, diff_amount: -21, _status: 'created' })
    const lines = await recordsOf(database, 'inventory_check_details').query().fetch()
    expect(lines.map((line) => [line.skuBusinessId, line.bookQuantity])).toEqual([['red', 7]])
    const own = recordsOf(database, 'stock_movements').query()
    const movements = (await own.fetch()).filter(({ syncStatus }) => syncStatus === 'created')
    expect(movements.map(({ quantity, totalCost }) => [quantity, totalCost])).toEqual([[-7, -21]])
  })

  it('takes away what its user saw when others have got more, so that the server keeps the product', async () => {
    await move('red', 5)
    await count('IC1', { red: [5, 0] }, { remark })
    await move('red', 2)
    expect(await review()).toEqual([])
    expect(await stock()).toEqual({ red: 2, blue: 0 })
  })

  it('brings no goods when others have put right that more was sold than there was', async () => {
    await move('red', -11)
    await count('IC1', { red: [-11, 0] }, { remark })
    await move('red', 10)
    expect(await review()).toEqual([])
    expect(await stock()).toEqual({ red: 0, blue: 0 })
  })

  it('is not needed when others have emptied it', async () => {
    await move('red', 5)
    await count('IC1', { red: [5, 0] }, { remark })
    await move('red', -5)
    expect(await review()).toEqual([])
    expect(await recordsOf(database, 'inventory_checks').query().fetchCount()).toBe(0)
    expect(await stock()).toEqual({ red: 0, blue: 0 })
  })
})
