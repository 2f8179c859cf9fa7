/** For tests: what clerks, networks and batteries do. */

import { generateId } from '@corvane/shared/catalog'
import { buildReceiptBillNo, normalizeReceiptSourceBillNo } from '@corvane/shared/ledger'
import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf, type SalesOrder } from '../../../database/models'
import {
  addVersion,
  type SoldGoods,
  sell,
  takeMoney,
  voidReceipt,
  voidSale,
} from '../orders/testSales'
import { addCustomer, addProduct, countStock, edit } from '../orders/testShelf'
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
    [4, () => settleSales(database, chance)],
    [2, () => withSale(database, chance, ({ billNo }) => voidSale(database, billNo))],
    [
      2,
      () =>
        withSale(database, chance, ({ billNo }) =>
          addVersion(database, billNo, { remark: 'gift' }),
        ),
    ],
    [1, () => addCustomer(database, { name: '李姐', phone: `1390000000${chance.below(4)}` })],
    [1, () => editSomething(database, chance)],
    [1, () => addProduct(database, `X${chance.below(4)}-${chance.below(2)}`, 5)],
    [1, () => countSomething(database, chance)],
    [1, () => voidSomeReceipt(database, chance)],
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

/** Clerks without a network now and then give two sales one number. */
async function sellSomething(database: Database, chance: Chance): Promise<void> {
  const billNo = `SO-${chance.below(4) === 0 ? chance.below(8) : generateId()}`
  const known = recordsOf(database, 'sales_orders').query(Q.where('bill_no', billNo))
  if ((await known.fetchCount()) > 0) return
  await sell(database, billNo, 'here', await pickGoods(database, chance))
}

async function settleSales(database: Database, chance: Chance): Promise<void> {
  const sales = (await fetchSales(database)).filter((sale) => sale.paidAmount <= 70)
  const first = chance.pick(sales)
  const second = chance.pick(sales)
  if (!first) return
  const isPair = second && second !== first && second.customerId === first.customerId
  const settled = isPair ? [first, second] : [first]
  const billNos = settled.map(({ billNo }) => billNo)
  await takeMoney(database, `REC-${generateId()}`, billNos, 10 + chance.below(21))
}

async function voidSomeReceipt(database: Database, chance: Chance): Promise<void> {
  const receipts = await recordsOf(database, 'receipts').query(LIVE, Q.sortBy('bill_no')).fetch()
  const billNos = new Set(receipts.map(({ billNo }) => billNo))
  const sources = receipts
    .filter(({ referenceType }) => referenceType === 'manual_receipt')
    .map(({ billNo }) => normalizeReceiptSourceBillNo(billNo))
    .filter((source) => !billNos.has(buildReceiptBillNo(source, 'cancel')))
  const source = chance.pick(sources)
  if (source) await voidReceipt(database, source)
}

async function countSomething(database: Database, chance: Chance): Promise<void> {
  const goods = await pickGoods(database, chance)
  const movements = await recordsOf(database, 'stock_movements')
    .query(LIVE, Q.where('sku_business_id', goods.skuBusinessId))
    .fetch()
  const book = movements.reduce((sum, { quantity }) => sum + quantity, 0)
  const actual = Math.max(0, book) + 1
  await countStock(database, `IC-${generateId()}`, goods, { book, actual })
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
  ]
  await chance.pick(edits)?.()
}

async function withSale(
  database: Database,
  chance: Chance,
  change: (sale: SalesOrder) => Promise<unknown>,
): Promise<void> {
  const sale = chance.pick(await fetchSales(database))
  if (sale) await change(sale)
}

function fetchSales(database: Database): Promise<readonly SalesOrder[]> {
  return recordsOf(database, 'sales_orders')
    .query(
      LIVE,
      Q.where('is_latest', true),
      Q.where('status', Q.notEq('cancelled')),
      Q.sortBy('bill_no'),
    )
    .fetch()
}

async function pickGoods(database: Database, chance: Chance): Promise<SoldGoods> {
  const customer = chance.pick(await recordsOf(database, 'customers').query(LIVE).fetch())
  const sku = chance.pick(await recordsOf(database, 'product_skus').query(LIVE).fetch())
  if (!customer || !sku) throw new Error('The shop has nothing to sell')
  return {
    customerId: customer.id,
    productBusinessId: sku.productBusinessId,
    skuBusinessId: sku.businessId,
  }
}
