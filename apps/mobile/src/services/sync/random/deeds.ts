/** For tests: what clerks, networks and batteries do. */

import { generateId } from '@corvane/shared/catalog'
import { normalizePaymentSourceBillNo, normalizeReceiptSourceBillNo } from '@corvane/shared/ledger'
import { safeAdd } from '@corvane/shared/money'
import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf } from '../../../database/models'
import { latest } from '../../../database/queries/versionedRows'
import { billNoPrefixForOrderTable } from '../orders/keys'
import {
  buy,
  type Goods,
  sell,
  settleOrders,
  voidOrder,
  voidSettlement,
} from '../orders/testOrders'
import { addCustomer, addProduct, countStock, edit, removeProduct } from '../orders/testShelf'
import { partnerOf } from '../orders/testTrades'
import { addVersion } from '../orders/testVersions'
import type { Network } from '../testDevices'
import type { Chance } from './chance'
import type { Till } from './till'

/** One thing that a clerk, the network or fate does at one of the tills. */
export async function act(tills: readonly Till[], chance: Chance): Promise<void> {
  const till = chance.pick(tills)
  const other = chance.pick(tills.filter((one) => one !== till))
  if (!till || !other) return
  const { database } = till.device()
  const deeds: readonly (readonly [share: number, deed: () => Promise<unknown>])[] = [
    [6, () => sellSomething(database, chance)],
    [2, () => buySomething(database, chance)],
    [5, () => settleSomething(database, chance)],
    [2, () => withOrder(database, chance, (billNo) => voidOrder(database, billNo))],
    [
      2,
      () =>
        withOrder(database, chance, (billNo) => addVersion(database, billNo, { remark: 'gift' })),
    ],
    [1, () => addCustomer(database, { name: '李姐', phone: `1390000000${chance.below(4)}` })],
    [1, () => editSomething(database, chance)],
    [1, () => addProduct(database, `X${chance.below(4)}-${chance.below(2)}`, 5)],
    [1, () => countSomething(database, chance)],
    [1, () => removeSomething(database, chance)],
    [2, () => voidSomeSettlement(database, chance)],
    [4, () => till.device().sync()],
    [
      3,
      () =>
        till.device().sync({ network: interrupted(other, () => sellSomething(database, chance)) }),
    ],
    [
      1,
      () =>
        till
          .device()
          .sync({ network: loseAnswers })
          .catch(() => {}),
    ],
    [1, () => till.syncUntilDeath(60 + chance.below(400))],
  ]
  const bag = deeds.flatMap(([share, deed]) => Array.from({ length: share }, () => deed))
  await chance.pick(bag)?.()
}

/** While the device is at it, its clerk goes on selling, and another device is faster. */
function interrupted(other: Till, sellMeanwhile: () => Promise<void>): Network {
  let isFirst = true
  return async (deliver, url) => {
    await sellMeanwhile()
    if (url.endsWith('push') && isFirst) await other.device().sync()
    if (url.endsWith('push')) isFirst = false
    return deliver()
  }
}

/** The server does what it was asked to; the device never learns of it. */
const loseAnswers: Network = async (deliver, url) => {
  const answer = await deliver()
  if (url.endsWith('push')) throw new Error('Network request failed')
  return answer
}

const LIVE = Q.where('is_deleted', false)

type OrderTable = 'sales_orders' | 'purchase_orders'

async function sellSomething(database: Database, chance: Chance): Promise<void> {
  const billNo = await pickNewBillNo(database, chance, 'sales_orders')
  const customer = chance.pick(await recordsOf(database, 'customers').query(LIVE).fetch())
  if (!billNo || !customer) return
  const goods = { ...(await pickGoods(database, chance)), customerId: customer.id }
  await sell(database, billNo, 'here', goods)
}

async function buySomething(database: Database, chance: Chance): Promise<void> {
  const billNo = await pickNewBillNo(database, chance, 'purchase_orders')
  const supplier = chance.pick(await recordsOf(database, 'suppliers').query(LIVE).fetch())
  if (!billNo || !supplier) return
  await buy(database, billNo, { ...(await pickGoods(database, chance)), supplierId: supplier.id })
}

/** Clerks without a network now and then give two orders one number. */
async function pickNewBillNo(
  database: Database,
  chance: Chance,
  table: OrderTable,
): Promise<string | undefined> {
  const number = chance.below(4) === 0 ? chance.below(8) : generateId()
  const billNo = `${billNoPrefixForOrderTable(table)}-${number}`
  const known = recordsOf(database, table).query(Q.where('bill_no', billNo))
  return (await known.fetchCount()) > 0 ? undefined : billNo
}

async function settleSomething(database: Database, chance: Chance): Promise<void> {
  const table = pickTable(chance)
  const orders = (await fetchOrders(database, table)).filter((order) => order.paidAmount <= 70)
  const first = chance.pick(orders)
  const second = chance.pick(orders)
  if (!first) return
  const isPair = second && second !== first && partnerOf(second) === partnerOf(first)
  const settled = isPair ? [first, second] : [first]
  const billNos = settled.map(({ billNo }) => billNo)
  const source = `${table === 'sales_orders' ? 'REC' : 'PAY'}-${generateId()}`
  await settleOrders(database, source, billNos, 10 + chance.below(21))
}

async function voidSomeSettlement(database: Database, chance: Chance): Promise<void> {
  const [table, sourceOf] = chance.below(4)
    ? (['receipts', normalizeReceiptSourceBillNo] as const)
    : (['payments', normalizePaymentSourceBillNo] as const)
  const rows = await recordsOf(database, table).query(LIVE, Q.sortBy('bill_no')).fetch()
  const sourcesOf = (type: RegExp) =>
    rows.filter((row) => type.test(row.referenceType)).map(({ billNo }) => sourceOf(billNo))
  const voided = sourcesOf(/_cancellation$/)
  const inForce = sourcesOf(/^manual_[a-z]+$/).filter((source) => !voided.includes(source))
  const source = chance.pick(inForce)
  if (source) await voidSettlement(database, source)
}

async function countSomething(database: Database, chance: Chance): Promise<void> {
  const goods = await pickGoods(database, chance)
  const book = await countPieces(database, goods)
  const actual = Math.max(0, book) + 1
  await countStock(database, `IC-${generateId()}`, goods, { book, actual })
}

/** The shirt that everybody has stays. */
async function removeSomething(database: Database, chance: Chance): Promise<void> {
  const products = await latest(database, 'products', Q.where('code', Q.notEq('A1'))).fetch()
  const productBusinessId = chance.pick(products)?.businessId ?? ''
  const ofProduct = Q.where('product_business_id', productBusinessId)
  const [sku] = await latest(database, 'product_skus', ofProduct).fetch()
  if (!sku) return
  const goods = { productBusinessId, skuBusinessId: sku.businessId }
  await removeProduct(database, `IC-${generateId()}`, goods, await countPieces(database, goods))
}

async function countPieces(database: Database, { skuBusinessId }: Goods): Promise<number> {
  const ofSku = Q.where('sku_business_id', skuBusinessId)
  const movements = await recordsOf(database, 'stock_movements').query(LIVE, ofSku).fetch()
  return safeAdd(...movements.map(({ quantity }) => quantity))
}

async function editSomething(database: Database, chance: Chance): Promise<void> {
  const customer = chance.pick(await recordsOf(database, 'customers').query(LIVE).fetch())
  const product = chance.pick(await recordsOf(database, 'products').query(LIVE).fetch())
  const edits = [
    () => customer && edit(database, 'customers', customer.id, { remark: generateId() }),
    () =>
      customer &&
      edit(database, 'customers', customer.id, { phone: `1390000000${chance.below(4)}` }),
    () => product && edit(database, 'products', product.id, { retailPrice: chance.below(100) }),
    () =>
      customer?.name === '李姐' && edit(database, 'customers', customer.id, { isDeleted: true }),
  ]
  await chance.pick(edits)?.()
}

async function withOrder(
  database: Database,
  chance: Chance,
  change: (billNo: string) => Promise<unknown>,
): Promise<void> {
  const order = chance.pick(await fetchOrders(database, pickTable(chance)))
  if (order) await change(order.billNo)
}

function pickTable(chance: Chance): OrderTable {
  return chance.below(4) === 0 ? 'purchase_orders' : 'sales_orders'
}

function fetchOrders(database: Database, table: OrderTable) {
  const isValid = Q.where('status', Q.notEq('cancelled'))
  return latest(database, table, isValid, Q.sortBy('bill_no')).fetch()
}

async function pickGoods(database: Database, chance: Chance): Promise<Goods> {
  const sku = chance.pick(await recordsOf(database, 'product_skus').query(LIVE).fetch())
  if (!sku) throw new Error('The shop has nothing to sell')
  return { productBusinessId: sku.productBusinessId, skuBusinessId: sku.businessId }
}
