/** What clerks try with a client of their own: nothing of it is stored, though each may do something like it. */

import { generateId } from '@corvane/shared/catalog'
import { isSyncTable, type SyncRecord } from '@corvane/shared/sync'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import type { Caller } from '../accounts/caller'
import { openTestDatabase, type TestDatabase } from './testDatabase'
import {
  cancelSale,
  changed,
  makeCaller,
  makeColleague,
  makeCustomer,
  makeFlow,
  makeMovement,
  makeProduct,
  makeRow,
  makeSale,
  makeSku,
  nextVersion,
  payLater,
  pushOf,
  type RowsByTable,
} from './testRows'

let server: TestDatabase

beforeAll(async () => {
  server = await openTestDatabase()
})
afterAll(() => server.close())

/** What a colleague has entered before. */
interface Shop {
  readonly clerk: Caller
  readonly customer: SyncRecord
  readonly product: SyncRecord
  readonly sku: SyncRecord
  readonly sale: RowsByTable
}

async function openShop(permissions: readonly string[]): Promise<Shop> {
  const owner = makeCaller()
  const customer = makeCustomer(owner)
  const product = makeProduct(owner)
  const sku = makeSku(owner, product)
  const sale = makeSale(owner, { customerId: customer.id })
  const things = { customers: [customer], products: [product], product_skus: [sku] }
  await server.push(owner, pushOf({ ...things, ...sale }))
  return { clerk: makeColleague(owner, permissions), customer, product, sku, sale }
}

interface Attack {
  readonly created?: RowsByTable
  readonly updated?: RowsByTable
  /** All that is created unless given. */
  readonly forged?: RowsByTable
}

/** Those of the forged rows that are stored as they were sent. */
async function send({ clerk }: Shop, { created = {}, updated = {}, forged = created }: Attack) {
  await server.push(clerk, pushOf(created, updated))
  const found: string[] = []
  for (const [table, rows] of Object.entries(forged)) {
    if (!isSyncTable(table)) throw new Error(table)
    const stored = await server.readTable(clerk, table)
    const isThere = ({ id, isDeleted }: SyncRecord) =>
      stored.some((row) => row.id === id && row.isDeleted === isDeleted)
    found.push(...rows.filter(isThere).map(() => table))
  }
  return found
}

describe('a right that is granted to a row', () => {
  /** The clerk sells a product that is new, and may enter it for that. */
  const sellNewProduct = ({ clerk, customer }: Shop, id: string): RowsByTable => {
    const product = makeProduct(clerk, { id, code: 'N1' })
    const sku = makeSku(clerk, product)
    const { businessId } = product
    const skuBusinessId = String(sku.businessId)
    const sold = { skuBusinessId, productBusinessId: String(businessId) }
    const sale = makeSale(clerk, { billNo: 'SO2', customerId: customer.id, ...sold })
    return { products: [product], product_skus: [sku], ...sale }
  }

  it.each<[string, (shop: Shop) => Attack]>([
    [
      "the void of a colleague's sale",
      (shop) => {
        const { sales_orders: voided } = cancelSale(shop.clerk, shop.sale).changes
        const [version] = voided?.created ?? []
        const sale = sellNewProduct(shop, String(version?.id))
        const forged = { sales_orders: voided?.created ?? [] }
        const sales_orders = [...(sale.sales_orders ?? []), ...forged.sales_orders]
        const updated = { sales_orders: voided?.updated ?? [] }
        return { created: { ...sale, sales_orders }, updated, forged }
      },
    ],
    [
      'a deposit',
      (shop) => {
        const deposit = makeFlow(shop.clerk, shop.customer.id, {
          flowType: 'deposit',
          referenceType: 'deposit',
          referenceNo: 'REC9',
          amount: 1_000,
          depositAmount: 1_000,
        })
        const forged = { partner_wallet_flows: [deposit] }
        return { created: { ...sellNewProduct(shop, deposit.id), ...forged }, forged }
      },
    ],
    [
      "a customer's removal",
      (shop) => {
        const removed = { ...changed(shop.customer, { isDeleted: true }) }
        const updated = { customers: [removed] }
        return { created: sellNewProduct(shop, removed.id), updated, forged: updated }
      },
    ],
    [
      'a supplier',
      (shop) => {
        const supplier = makeRow(shop.clerk, { id: generateId(), name: '新供应商' })
        const sale = makeSale(shop.clerk, { billNo: 'SO2', customerId: supplier.id })
        const forged = { suppliers: [supplier] }
        return { created: { ...sale, ...forged }, forged }
      },
    ],
  ])('is none to %s, whatever id that has', async (_, attack) => {
    const shop = await openShop(['sales.create'])
    expect(await send(shop, attack(shop))).toEqual([])
  })

  it('to enter a new customer writes off no debt of one who has the id of another new row', async () => {
    const shop = await openShop(['sales.create', 'customer.create'])
    const { clerk, customer } = shop
    const debt = { amount: -200, referenceType: 'adjustment', referenceNo: 'OPEN' }
    const forged = { partner_ar_flows: [makeFlow(clerk, customer.id, debt)] }
    const colors = [makeRow(clerk, { id: customer.id, name: '蓝' })]
    expect(await send(shop, { created: { ...forged, colors }, forged })).toEqual([])
  })

  it('is needed for goods that go with a sale, also when they have its id', async () => {
    const shop = await openShop(['sales.create'])
    const sale = makeSale(shop.clerk, { billNo: 'SO2', customerId: shop.customer.id })
    const [{ id } = { id: '' }] = sale.sales_orders ?? []
    const [movement] = sale.stock_movements ?? []
    const stock_movements = [{ ...movement, id }]
    expect(await send(shop, { created: { ...sale, stock_movements } })).toEqual([
      'sales_orders',
      'sales_order_details',
      'stock_movements',
      'partner_ar_flows',
    ])
  })

  it('to add a colour removes no parts of a product that stays', async () => {
    const shop = await openShop(['sales.create'])
    const { clerk, product, sku } = shop
    const created = { colors: [makeRow(clerk, { id: product.id, name: '蓝' })] }
    const updated = { products: [changed(product, { isDeleted: true })] }
    const forged = { product_skus: [{ ...sku, isDeleted: true }] }
    expect(await send(shop, { created, updated, forged })).toEqual([])
  })

  it('to remove colours takes none that goods have', async () => {
    const owner = makeCaller()
    const clerk = makeColleague(owner, ['sales.create', 'goods.spec_master.delete'])
    const colour = makeRow(owner, { name: '红' })
    const product = makeProduct(owner)
    const sku = makeSku(owner, product, { colorId: colour.id })
    const things = { colors: [colour], products: [product], product_skus: [sku] }
    await server.push(owner, pushOf(things))
    const movement = makeMovement(clerk, 'SO9', { id: sku.id, skuBusinessId: sku.businessId })
    const removal = { colors: [changed(colour, { isDeleted: true })] }
    await server.push(clerk, pushOf({ stock_movements: [movement] }, removal))
    expect(await server.readTable(owner, 'colors')).toMatchObject([{ isDeleted: false }])
  })
})

describe('whoever sells and takes returns', () => {
  const RIGHTS = ['sales.create', 'sales.return']

  it('writes off no debt with a sale of which a line claims to void something', async () => {
    const shop = await openShop(RIGHTS)
    const { clerk, customer } = shop
    const sale = makeSale(clerk, { billNo: 'SO2', customerId: customer.id })
    const [line] = sale.sales_order_details ?? []
    const voided = { ...line, id: generateId(), exchangeId: generateId(), eventType: 'cancelled' }
    const debt = makeFlow(clerk, customer.id, { amount: -5_000, referenceNo: 'SO2' })
    const partner_ar_flows = [...(sale.partner_ar_flows ?? []), debt]
    const sales_exchange_return_details = [voided]
    const created = { ...sale, partner_ar_flows, sales_exchange_return_details }
    expect(await send(shop, { created })).toEqual([])
  })

  it.each(['sales_orders', 'sales_exchanges'] as const)('takes no line off %s', async (table) => {
    const { clerk } = await openShop(RIGHTS)
    const lines = table === 'sales_orders' ? 'sales_order_details' : 'sales_exchange_out_details'
    const owner = makeColleague(clerk)
    const { sales_orders: [head] = [], sales_order_details: [line] = [] } = makeSale(owner, {
      billNo: 'X2',
    })
    if (!head || !line) throw new Error('No sale')
    await server.push(
      owner,
      pushOf({ [table]: [head], [lines]: [{ ...line, exchangeId: head.id }] }),
    )
    const { next, retired } = nextVersion(clerk, head, { remark: '已送货' })
    const created = { [table]: [next] }
    const off = { [lines]: [changed(line, { isLatest: false })] }
    await server.push(clerk, pushOf(created, { [table]: [retired], ...off }))
    const isLineThere = async () =>
      (await server.readTable(clerk, lines)).some(({ id, isLatest }) => id === line.id && isLatest)
    expect(await isLineThere()).toBe(true)
    await server.push(clerk, pushOf(created, { [table]: [retired] }))
    const versions = await server.readTable(clerk, table)
    expect(versions.filter(({ billNo }) => billNo === 'X2')).toHaveLength(2)
  })

  it('notes the price of known goods and changes nothing else of them', async () => {
    const { clerk, sku } = await openShop(RIGHTS)
    const edit = (fields: object) =>
      server.push(clerk, pushOf({}, { product_skus: [changed(sku, { ...fields })] }))
    await edit({ retailPrice: 120 })
    await edit({ productBusinessId: generateId() })
    await edit({ costPrice: 1 })
    const { productBusinessId } = sku
    expect(await server.readTable(clerk, 'product_skus')).toMatchObject([
      { retailPrice: 120, productBusinessId, costPrice: null },
    ])
  })
})

describe('whoever sells and takes payments', () => {
  const DAY = 86_400_000
  const RIGHTS = ['sales.create', 'sales.final_payment', 'customer.create']
  const sell = ({ clerk, customer }: Shop, sale: Parameters<typeof makeSale>[1] = {}) =>
    makeSale(clerk, { billNo: 'SO2', customerId: customer.id, ...sale })
  const change = (rows: readonly SyncRecord[] = [], fields: object) =>
    rows.map((row) => ({ ...row, ...fields }))
  const headOf = ({ sale }: Shop): SyncRecord => {
    const [head] = sale.sales_orders ?? []
    if (!head) throw new Error('A sale has a header')
    return head
  }
  const goOn = (shop: Shop, fields: Partial<SyncRecord>): Attack => {
    const { next, retired } = nextVersion(shop.clerk, headOf(shop), fields)
    return { created: { sales_orders: [next] }, updated: { sales_orders: [retired] } }
  }
  const paid = (shop: Shop, fields: object): Attack => {
    const sale = sell(shop, { paid: 50 })
    return { created: { ...sale, receipts: change(sale.receipts, fields) } }
  }

  type Case = [string, (shop: Shop) => Attack]
  it.each<Case>([
    ['money of another day', (shop) => paid(shop, { receiptDate: DAY })],
    ['money that a colleague took', (shop) => paid(shop, { createdBy: generateId() })],
    [
      'a debt of another day',
      (shop) => {
        const sale = sell(shop)
        const flows = change(sale.partner_ar_flows, { occurredAt: DAY })
        return { created: { ...sale, partner_ar_flows: flows } }
      },
    ],
    // A receipt, what is paid with SO1, and what voids it.
    ...['REC1', 'SO2,SO1', 'CAN-SO1'].map(
      (billNo): Case => [
        `a sale with the number ${billNo}`,
        (shop) => ({ created: sell(shop, { billNo, paid: 50 }) }),
      ],
    ),
    [
      "a debt of 'null'",
      (shop) => {
        const { sales_orders: headers, ...sale } = sell(shop, { customerId: 'null' })
        return { created: { ...sale, sales_orders: change(headers, { customerId: null }) } }
      },
    ],
    ['more money than is due', (shop) => ({ created: sell(shop, { paid: 5_000 }) })],
    ['a sale below nothing', (shop) => ({ created: sell(shop, { total: -5_000 }) })],
    [
      'a discount on what a colleague sold',
      (shop) => goOn(shop, { discountAmount: 200, finalAmount: 0 }),
    ],
    [
      "a colleague's debt off the books",
      ({ clerk, customer }) => {
        const debt = { amount: -200, referenceNo: 'SO1', referenceType: 'sale' }
        return { created: { partner_ar_flows: [makeFlow(clerk, customer.id, debt)] } }
      },
    ],
    ['a payment without money', (shop) => goOn(shop, { paidAmount: 50, status: 'partial' })],
    ['a payment below nothing', (shop) => goOn(shop, { paidAmount: -5_000 })],
    [
      'more payments than money',
      (shop) => {
        const attack = payLater(shop.clerk, headOf(shop), 50)
        const receipts = change(attack.created.receipts, { amount: 1 })
        const partner_ar_flows = change(attack.created.partner_ar_flows, { amount: -1 })
        return { ...attack, created: { ...attack.created, receipts, partner_ar_flows } }
      },
    ],
    ['the end of a debt in one word', (shop) => goOn(shop, { status: 'completed' })],
    [
      "an old customer's opening debt",
      ({ clerk, customer }) => {
        const debt = { amount: 9_999, referenceType: 'adjustment', referenceNo: 'OPEN' }
        return { created: { partner_ar_flows: [makeFlow(clerk, customer.id, debt)] } }
      },
    ],
  ])('does not write %s', async (_, attack) => {
    const shop = await openShop(RIGHTS)
    expect(await send(shop, attack(shop))).toEqual([])
  })

  it('writes sales, and takes payments with the money for them', async () => {
    const shop = await openShop(RIGHTS)
    expect(await send(shop, { created: sell(shop, { total: 199.4, paid: 50 }) })).toHaveLength(6)
    expect(await send(shop, payLater(shop.clerk, headOf(shop), 50))).toHaveLength(4)
  })
})

describe('what a shop had', () => {
  it.each([-500, 500])(
    'before it opened is not %i pieces more for the goods of others',
    async (quantity) => {
      const owner = makeCaller()
      const keeper = makeColleague(owner, ['goods.product.create'])
      const product = makeProduct(owner)
      const sku = makeSku(owner, product)
      const open = (caller: Caller, referenceNo: unknown, pieces: number) =>
        makeMovement(caller, String(referenceNo), {
          type: 'init',
          referenceType: 'product_init',
          skuBusinessId: sku.businessId,
          quantity: pieces,
        })
      const known = { products: [product], product_skus: [sku] }
      const stock_movements = [open(owner, product.businessId, 5)]
      await server.push(owner, pushOf({ ...known, stock_movements }))
      await server.push(keeper, pushOf({ stock_movements: [open(keeper, generateId(), quantity)] }))
      expect(await server.readTable(owner, 'stock_movements')).toMatchObject([{ quantity: 5 }])
    },
  )

  it('before it opened was never less than nothing', async () => {
    const shop = await openShop(['goods.product.create'])
    const { clerk, sku } = shop
    const opening = { type: 'init', referenceType: 'product_init', skuBusinessId: sku.businessId }
    const stock_movements = [makeMovement(clerk, generateId(), { ...opening, quantity: -500 })]
    expect(await send(shop, { created: { stock_movements } })).toEqual([])
  })
})
