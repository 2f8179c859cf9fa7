/*
 * Runs partner creation, update and removal on two devices that share one server, and checks what
 * both hold after syncing. Each test gets a new shop and new devices on the same server. Work done
 * on a device stays there until it syncs, so the order of the sync calls decides which change the
 * server sees first, and many tests turn on exactly that.
 */
import { DEFAULT_CUSTOMER } from '@corvane/shared/records'
import { Q } from '@nozbe/watermelondb'
import { afterAll, beforeAll, beforeEach, describe, expect, it, test } from 'vitest'
import {
  openTestDatabase as openServer,
  type TestDatabase,
} from '../../../../server/src/sync/testDatabase'
import { createEventStore } from '../../bookkeeping/eventStore'
import { createMoneyFlowService } from '../../bookkeeping/services/moneyFlow'
import { recordsOf } from '../../database/models'
import { createOrGetCustomerByPhone } from '../../documents/entry/submit/walkInCustomer'
import { searchPartnersByKeyword } from '../../queries/partners/search'
import { fetchNames } from '../../queries/products/names'
import { buy, sell, settleOrders, voidOrder } from '../../services/sync/orders/testOrders'
import {
  type Network,
  openDevice,
  openShop,
  type StockedShop,
  type TestDevice,
} from '../../services/sync/testDevices'
import { expectAgreement, owed, told } from '../../services/sync/testOutcome'
import { readOpeningBalanceAccount } from './openingBalances'
import {
  createPartner,
  deletePartner,
  type NewPartner,
  type PartnerAuthor,
  PartnerExistsError,
  updatePartner,
} from './partnerWrites'

/**
 * The server is opened once for all tests; the shop and both devices are replaced before each one.
 */
let server: TestDatabase
let shop: StockedShop
let a: TestDevice
let b: TestDevice

beforeAll(async () => {
  server = await openServer()
})
afterAll(() => server.close())
beforeEach(async () => {
  shop = await openShop(server)
  a = await openDevice(server, shop)
  b = await openDevice(server, shop)
  // Both devices sync before a test begins, so neither starts without having heard from the
  // server.
  await a.sync()
  await b.sync()
})

/**
 * Grants every permission, so a refusal in these tests comes from a rule about the partner and not
 * from a missing right.
 */
const authorOn = ({ caller }: TestDevice): PartnerAuthor => ({ ...caller, permissions: ['*'] })

/**
 * The base that tests spread and override. A positive opening balance is what the customer owes:
 * 300 here is read back as 300 by `owed`.
 */
const customer: NewPartner = {
  partnerType: 'customer',
  name: '李姐',
  phone: '13911112222',
  address: '',
  remark: '',
  tags: [],
  openingBalance: 300,
}

test('a phone that was stored as it was typed is the same phone, and its customer may keep it', async () => {
  const phone = '13800001004'
  // The same number as `phone`, with country code and spaces. Creating, searching and updating
  // must all see the two spellings as one.
  const stored = { ...customer, phone: '+86 138 0000 1004' }
  const li = await createPartner(a.database, authorOn(a), stored)
  const again = createPartner(a.database, authorOn(a), { ...customer, phone })
  // The error carries the existing customer, so a caller can go on with that one.
  await expect(again).rejects.toMatchObject({ partner: li })
  expect(await searchPartnersByKeyword(a.database, a.caller.tenantId, 'customers', phone)).toEqual([
    { id: li.id, name: li.name },
  ])
  // The customer's own number is no clash, and the update replaces the stored spelling with the
  // plain one.
  const kept = await updatePartner(a.database, authorOn(a), 'customer', li.id, { phone })
  expect(kept).toEqual({ ...li, phone })
})

/**
 * The first device syncs twice: its first turn delivers its changes, the second device then
 * delivers its own and fetches those, and the last turn brings the second device's changes back to
 * the first.
 */
async function allSync(): Promise<void> {
  for (const device of [a, b, a]) await device.sync()
  await expectAgreement(server, a, b)
}

test('a phone that a customer has already leads to that customer, and every debt stays where it was', async () => {
  const li = await createPartner(a.database, authorOn(a), customer)
  await allSync()
  // Another name and another balance, so that only the phone can lead to the existing customer.
  const again = { ...customer, name: '小李', openingBalance: 500 }
  const refusal = createPartner(b.database, authorOn(b), again)
  await expect(refusal).rejects.toThrow(PartnerExistsError)
  await expect(refusal).rejects.toMatchObject({ partner: li })
  const wang = await createPartner(b.database, authorOn(b), {
    ...again,
    phone: '13933334444',
    openingBalance: -80,
  })
  // Taking over a phone by an update is refused like creating a duplicate, and the message names
  // the customer who has it.
  await expect(
    updatePartner(b.database, authorOn(b), 'customer', wang.id, { phone: li.phone }),
  ).rejects.toThrow('「李姐」已使用该手机号')
  await allSync()
  // The refused attempt with 500 left no trace: the first customer still owes 300, and the second
  // is still owed 80.
  expect([await owed(a, li.id), await owed(a, wang.id)]).toEqual([300, -80])
  expect([await told(a), await told(b)]).toEqual([[], []])
})

// 'VIP' exists from the creation, so the update adds only '批发' to the tag records, and the list
// ends with two tags rather than three.
test('an update writes what changed, and the tags that nobody had yet', async () => {
  const { id } = await createPartner(a.database, authorOn(a), { ...customer, tags: ['VIP'] })
  await updatePartner(a.database, authorOn(a), 'customer', id, {
    name: '王红',
    tags: ['VIP', '批发'],
  })
  await allSync()
  const stored = await recordsOf(b.database, 'customers').find(id)
  // The pinyin follows the new name although the update didn't mention it, and the phone stays as
  // it was.
  expect(stored).toMatchObject({ name: '王红', pinyin: 'wanghong', phone: customer.phone })
  expect(stored.tags).toBe('["VIP","批发"]')
  const tags = await recordsOf(b.database, 'customer_tags').query().fetch()
  // Sorted because the query asks for no order.
  expect(tags.map(({ name }) => name).sort()).toEqual(['VIP', '批发'])
})

test('a deleted supplier frees the name, and is nowhere called by what replaced it', async () => {
  const mill: NewPartner = {
    ...customer,
    partnerType: 'supplier',
    name: '王记',
    openingBalance: 80,
  }
  const old = await createPartner(a.database, authorOn(a), mill)
  await deletePartner(a.database, authorOn(a), 'supplier', old.id)
  // The same name is accepted again as soon as the first supplier is deleted, even before a sync.
  const next = await createPartner(a.database, authorOn(a), { ...mill, openingBalance: 0 })
  await allSync()
  const ids = [old.id, next.id]
  const names = await fetchNames(b.database, 'suppliers', shop.tenantId, ids)
  // Only the living supplier has a name here: the deleted id is missing from the result and
  // doesn't borrow the name of its successor.
  expect([...names]).toEqual([[next.id, '王记']])
  // Removing a supplier doesn't wipe the debt. The opening balance of 80 is owed to the supplier,
  // hence the minus sign.
  expect(await owed(b, old.id)).toBe(-80)
  await expect(deletePartner(b.database, authorOn(b), 'supplier', old.id)).rejects.toThrow('已删除')
})

// Covers both orders of arrival, then a removal by a device that has already synced the sales.
test('a customer who is removed while somebody else sells to them is back, and no debt out of sight', async () => {
  const li = await createPartner(a.database, authorOn(a), { ...customer, openingBalance: 0 })
  const mill = { ...customer, partnerType: 'supplier', name: '王记' } as const
  const wang = await createPartner(a.database, authorOn(a), { ...mill, openingBalance: 0 })
  await allSync()
  const back = { isDeleted: false }

  // The removal comes first.
  await sell(b.database, 'SO1', 'here', { ...shop.goods, customerId: li.id })
  // The second device hasn't heard of the removals, so it can still sell to and buy from both
  // partners. In `allSync` the removals reach the server before these orders do.
  await buy(b.database, 'PO1', { ...shop.goods, supplierId: wang.id })
  await deletePartner(a.database, authorOn(a), 'customer', li.id)
  await deletePartner(a.database, authorOn(a), 'supplier', wang.id)
  await allSync()
  expect(await recordsOf(a.database, 'customers').find(li.id)).toMatchObject({ ...li, ...back })
  expect(await recordsOf(a.database, 'suppliers').find(wang.id)).toMatchObject({ ...wang, ...back })
  // The device that removed them is told that both are back.
  expect(await told(a)).toEqual(['returned 李姐', 'returned 王记'])

  // The sale comes first.
  await deletePartner(a.database, authorOn(a), 'customer', li.id)
  await sell(b.database, 'SO2', 'here', { ...shop.goods, customerId: li.id })
  // Sends the sale ahead of the removal, which is still waiting on the other device.
  await b.sync()
  await allSync()
  expect(await recordsOf(b.database, 'customers').find(li.id)).toMatchObject({ ...li, ...back })
  // The notice differs from the one above: here it is the removal that didn't hold, not a partner
  // who returned.
  expect((await told(a)).at(-1)).toEqual('removal 李姐')

  // This time the removing device has synced since both sales, and the removal stands.
  await deletePartner(a.database, authorOn(a), 'customer', li.id)
  await allSync()
  const adjustment = { ...authorOn(b), operatedBy: authorOn(b).userId, openingBalance: 5 }
  const partner = { type: 'customer', id: li.id } as const
  // Once the removal has reached the second device, an adjustment of the opening balance is
  // refused there.
  await expect(
    createMoneyFlowService(createEventStore(b.database)).adjustOpeningBalance({
      ...adjustment,
      partner,
    }),
  ).rejects.toThrow('已删除')
  expect(await recordsOf(b.database, 'customers').find(li.id)).toMatchObject({ isDeleted: true })
})

describe('a customer with a sale of which 60 is left to pay is removed', () => {
  let id: string
  const sellTo = (device: TestDevice) =>
    sell(device.database, 'SO1', 'here', { ...shop.goods, customerId: id })
  // Pays the 60 that is left of the sale, so the customer's debt becomes 0.
  const settle = ({ database }: TestDevice) => settleOrders(database, 'RC1', ['SO1'], 60)
  // It is the first device that removes the customer in each of these tests; the sale and its
  // payment move between devices.
  const remove = () => deletePartner(a.database, authorOn(a), 'customer', id)
  /** The removal is the first to arrive, or the last. */
  const orders = [
    ['first', () => [a, b, a]],
    ['last', () => [b, a, b]],
  ] as const

  beforeEach(async () => {
    // Runs after the outer `beforeEach`, whose shop and devices it needs, and syncs so that both
    // devices know the customer.
    id = (await createPartner(a.database, authorOn(a), { ...customer, openingBalance: 0 })).id
    await allSync()
  })

  describe.each(orders)('%s', (_, devices) => {
    // Syncs in the order under test first, then lets everything settle, and reports the debt and
    // the customer as the second device sees them.
    const meet = async () => {
      for (const device of devices()) await device.sync()
      await allSync()
      const { isDeleted } = await recordsOf(b.database, 'customers').find(id)
      return [await owed(b, id), isDeleted ? 'gone' : 'there']
    }

    // The payment is made on one device and the removal on the other, with no sync between.
    // Whichever arrives first, nothing is owed in the end, so the removal holds.
    it('and stays so once that is paid elsewhere', async () => {
      await sellTo(a)
      await allSync()
      await settle(b)
      await remove()
      expect(await meet()).toEqual([0, 'gone'])
    })

    // The removing device never knew of this sale, but as it was voided it leaves no debt to bring
    // the customer back.
    it('and stays so when the sale was made and voided elsewhere', async () => {
      await sellTo(b)
      await voidOrder(b.database, 'SO1')
      await remove()
      expect(await meet()).toEqual([0, 'gone'])
    })

    // The sale of 60 was paid, so voiding it leaves the payment without a sale: the shop owes the
    // customer 60, and -60 has to stay in sight.
    it('and is there again when the sale is voided elsewhere after it was paid', async () => {
      await sellTo(a)
      await settle(a)
      await allSync()
      await voidOrder(b.database, 'SO1')
      await remove()
      expect(await meet()).toEqual([-60, 'there'])
    })
  })

  it('by a device that paid it off without having heard that the sale had arrived', async () => {
    await sellTo(a)
    // Delivers the request before it throws, so the server has the sale while the device sees a
    // failed push.
    const loseAnswer: Network = async (deliver, url) => {
      const answer = await deliver()
      if (url.endsWith('push')) throw new Error('The connection broke')
      return answer
    }
    await expect(a.sync({ network: loseAnswer })).rejects.toThrow('broke')
    await settle(a)
    await remove()
    await allSync()
    // No notice and no debt: the later sync must neither count the sale twice nor take the removal
    // back.
    expect([await told(a), await owed(b, id)]).toEqual([[], 0])
  })

  // Having had something accepted after that sale is no proof of having seen it, so the removal
  // must not hold.
  it('by a device that has sent something after that sale, and not seen it yet', async () => {
    await sellTo(b)
    await sell(a.database, 'SO2', 'here', shop.goods)
    let isFirst = true
    // Holds back the first push until the other device has synced, which puts SO1 on the server
    // ahead of SO2.
    const comeSecond: Network = async (deliver, url) => {
      if (isFirst && url.endsWith('push')) {
        // Set before the inner sync, so later pushes go straight through.
        isFirst = false
        await b.sync()
      }
      return deliver()
    }
    await a.sync({ network: comeSecond })
    await remove()
    await allSync()
    expect(await recordsOf(b.database, 'customers').find(id)).toMatchObject({ isDeleted: false })
  })
})

test('an opening balance can be changed again once the last change has reached the server, and shows both', async () => {
  const { id } = await createPartner(a.database, authorOn(a), customer)
  await allSync()
  const partner = { ...shop, partnerType: 'customer', partnerId: id } as const
  const adjust = (device: TestDevice, openingBalance: number) =>
    createMoneyFlowService(createEventStore(device.database)).adjustOpeningBalance({
      ...authorOn(device),
      operatedBy: authorOn(device).userId,
      partner: { type: 'customer', id },
      openingBalance,
    })
  await adjust(a, 500)
  expect(await readOpeningBalanceAccount(a.database, partner)).toMatchObject({ isPending: true })
  // While the change to 500 is waiting to be sent, the same device can't make another.
  await expect(adjust(a, 600)).rejects.toThrow('期初调整待同步')
  await allSync()
  // The second device learned of 500 from the sync, so its change is recorded as going from 500 to
  // -20.
  await adjust(b, -20)
  const { openingBalance, changes } = await readOpeningBalanceAccount(b.database, partner)
  expect(openingBalance).toBe(-20)
  // Arrays have to match in length too, so the balance of 300 given at creation isn't listed as a
  // change of its own.
  expect(changes).toMatchObject([
    { before: 500, after: -20 },
    { before: 300, after: 500 },
  ])
})

test('a customer whom the server refuses takes their first debt along', async () => {
  let permissions = ['customer.create', 'customer.edit']
  // Passed as a function, so reassigning `permissions` below takes effect for this device without
  // reopening it.
  const clerk = await openDevice(server, shop, { permissions: () => permissions })
  // Succeeds locally because `authorOn` grants everything; the refusal comes only with the sync,
  // when the right to create is gone.
  await createPartner(clerk.database, authorOn(clerk), customer)
  permissions = ['customer.edit']
  await clerk.sync()
  await allSync()
  // The 300 disappears together with the refused customer, on the clerk's device as well as on the
  // other.
  expect([await owed(clerk), await owed(a)]).toEqual([0, 0])
  expect(await told(clerk)).toEqual(['entry 李姐'])
})

// Neither a removal nor a new phone is allowed, since a sale that couldn't find this customer by
// phone would lack its walk-in customer.
test('the walk-in customer stays, under the phone by which sales find it', async () => {
  const { NAME: name, PHONE: phone, TAGS: tags } = DEFAULT_CUSTOMER
  const walkIn = await createOrGetCustomerByPhone(a.database, authorOn(a))(shop.tenantId, {
    shopId: shop.shopId,
    name,
    phone,
    mobile: phone,
    tags,
  })
  // The fallback only satisfies the type; the expected refusals need the real id.
  const id = walkIn?.id ?? ''
  await expect(deletePartner(a.database, authorOn(a), 'customer', id)).rejects.toThrow('不能删除')
  const change = updatePartner(a.database, authorOn(a), 'customer', id, { phone: '139' })
  await expect(change).rejects.toThrow('手机号不能修改')
  const live = recordsOf(a.database, 'customers').query(Q.where('phone', phone))
  // After both refusals there is still exactly one customer under that phone.
  expect(await live.fetchCount()).toBe(1)
})
