/*
 * Runs the sales entry against a test shop database and the real cart store, from filling the sale
 * to the written order. A handoff goes through take into cart and checkout form, salesCheckout
 * holds customer, discount, payment and remark, and sell passes both to submitSale with a real
 * order service behind it. Tests then read the cart, the form and the stored rows. Parking and
 * restoring is the second path through the same state. The cart store and the database instance
 * are shared by the module, so they are set before each test and released after it.
 */
import { generateId } from '@corvane/shared/catalog'
import { DEFAULT_CUSTOMER } from '@corvane/shared/records'
import { Q } from '@nozbe/watermelondb'
import fc from 'fast-check'
import { firstValueFrom } from 'rxjs'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createEventStore } from '../../../bookkeeping/eventStore'
import { createSalesOrderService } from '../../../bookkeeping/services/salesOrder'
import { CUSTOMER, openTestShop, RED, SHIRT, SHOP } from '../../../bookkeeping/testShop'
import { observeProductSkus$ } from '../../../cart/stock/skuBatch'
import { lineOf } from '../../../cart/testLines'
import { cartActionsOf } from '../../../cart/ui/stores/cartActions'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { noteAgreedTotal } from '../../../cart/ui/stores/cartTotal'
import { setDatabaseInstance } from '../../../database/instance'
import { recordsOf } from '../../../database/models'
import { storeRows } from '../../../database/testDatabase'
import type { SalesHandoff } from '../../../handoff/payloads'
import { showAlert } from '../../../platform/alert'
import { setCachedIsOffline } from '../../../services/offline/offlineFlag'
import { typedDiscount } from '../frame/checkoutForm'
import { IN_FULL, namedCustomerId } from '../frame/formFields'
import { checkoutAmounts, salesCheckout } from './checkout'
import { confirmReplacedSale } from './confirmReplacedSale'
import { applySalesHandoff, describeSalesHandoffGaps } from './handoff'
import { observeParkedOrders, parkSale, restoreParkedOrder } from './parkedOrders'
import { type SaleNeeds, submitSale } from './submit'

// Nobody can tap a dialog here, so each test supplies the answer: null stands for going back, an
// object with the text of a button for pressing that one.
vi.mock('../../../platform/alert', () => ({ showAlert: vi.fn() }))

/**
 * Has the id of the customer on file but no name, so a test that needs a name must let it be
 * looked up. The next one differs in id alone, which is enough to be another customer.
 */
const wang = { id: CUSTOMER.id, name: '', phone: '' }
const li = { ...wang, id: 'li' }
const clerk = { ...SHOP, userId: SHOP.operatedBy }
/**
 * Two pieces at 50 make 100, the total on which the expected payments, debts and amounts in many
 * tests below rest.
 */
const redShirt = {
  productBusinessId: SHIRT,
  productCode: 'A1',
  skuBusinessId: RED,
  colorName: '红',
  sizeName: 'M',
  quantity: 2,
  unitPrice: 50,
}

let database: Awaited<ReturnType<typeof openTestShop>>
// The shop context has to be set after the database is open and before anything is put into the
// cart. The reset also drops the answer that an earlier test gave to the alert, so no dialog is
// agreed to by accident.
beforeEach(async () => {
  database = await openTestShop()
  setDatabaseInstance(database)
  useCartStore.getState().setShopContext(SHOP.shopId, SHOP.tenantId)
  vi.mocked(showAlert).mockReset()
})
afterEach(() => {
  useCartStore.getState().leaveShop()
  setDatabaseInstance(undefined)
})

/**
 * Replaces the present sale by two red shirts unless a test says otherwise. The fields of the
 * handoff come last in the object, so items, mode or source can be overridden singly.
 */
const take = (handoff: Partial<SalesHandoff>) =>
  applySalesHandoff(
    { handoffId: 'h', source: 'copy', mode: 'replace', items: [redShirt], ...handoff },
    { ...clerk, database },
  )
const cart = () =>
  getCartSceneItems('sales').map(({ productCode, quantity }) => [productCode, quantity])

/** As the screen does, but for the guard. */
async function sell(needs: Partial<SaleNeeds> = {}) {
  // A fresh service on the test database, so what is read back afterwards are rows that were
  // really written and no recorded calls.
  const orders = createSalesOrderService(createEventStore(database))
  const written: string[] = []
  // The defaults describe an easy sale: no earlier balance, an empty stock map and a server that
  // agrees. A test overrides just the need it is about, since its needs are spread last.
  await submitSale(
    {
      database,
      user: clerk,
      balance: 0,
      createSaleOrder: (input, billNo = '') => orders.create({ ...SHOP, ...input, billNo }),
      stock: new Map(),
      canSeeStock: true,
      specAxisLabels: { color: '颜色', size: '尺码' },
      secureRequest: async () => true,
      ...needs,
    },
    async (write) => {
      // The bill number is noted once the write has resolved. An empty result of sell therefore
      // means that submitSale returned without writing, while a refusal by exception reaches the
      // caller as a rejection.
      const data = await write()
      written.push(data.billNo)
      return { status: 'committed', data }
    },
  )
  return written
}

it('a copy takes the place of goods, customer and money, and a copy that fails of nothing', async () => {
  await take({ customer: { id: CUSTOMER.id }, settlement: { discount: 5, remark: '急' } })
  expect(salesCheckout.read()).toMatchObject({
    selectedCustomer: { id: CUSTOMER.id, name: '王姐' },
    discount: 5,
  })

  // Makes reading fail in the middle of a copy. The mock must be restored before the next take,
  // which reads the same database; the nine pieces that were asked for must not show up in the
  // cart.
  const read = vi.spyOn(database, 'get').mockImplementation(() => {
    throw new Error('disk')
  })
  await expect(take({ items: [{ ...redShirt, quantity: 9 }] })).rejects.toThrow('disk')
  read.mockRestore()
  expect([cart(), salesCheckout.read().remark]).toEqual([[['A1', 2]], '急'])

  // None of the goods can be found, so the old sale stays whole, remark included. Below, one of
  // two is found: then the cart is replaced, and customer, discount and remark fall back to empty
  // because that handoff brings none.
  const nothing = await take({ items: [{ productBusinessId: 'gone' }] })
  expect(describeSalesHandoffGaps({ source: 'copy' }, nothing)?.message).toContain('保持不变')
  expect([cart(), salesCheckout.read().remark]).toEqual([[['A1', 2]], '急'])

  const gaps = await take({ items: [redShirt, { productBusinessId: 'gone' }] })
  expect(describeSalesHandoffGaps({ source: 'copy' }, gaps)?.message).toContain('gone')
  expect([cart(), salesCheckout.read()]).toMatchObject([
    [['A1', 2]],
    { selectedCustomer: null, discount: 0, remark: '' },
  ])
})

/**
 * Without a clause it changes each row of the table, with clauses those that match. The rows are
 * fetched before the write begins, and all updates happen within one write.
 */
async function change(
  table: 'products' | 'product_skus' | 'customers',
  fields: Readonly<Record<string, unknown>>,
  ...which: readonly Q.Clause[]
) {
  const rows = await recordsOf(database, table)
    .query(...which)
    .fetch()
  await database.write(async () => {
    for (const row of rows) await row.update((changed) => Object.assign(changed, fields))
  })
}
const REMOVED = { isDeleted: true }

// Three ways in which goods stop being sellable: the product is inactive, product and all its SKUs
// are deleted, or the red SKU alone is deleted.
it.each([
  ['taken off sale', () => change('products', { status: 'inactive' })],
  [
    'removed',
    async () => {
      await change('products', REMOVED)
      await change('product_skus', REMOVED)
    },
  ],
  ['no longer had in this colour', () => change('product_skus', REMOVED, Q.where('id', RED))],
])('a sale that is written anew keeps goods that were %s since', async (_case, happen) => {
  await happen()
  await take({})
  // Remembers what an ordinary copy leaves, which is an empty cart. The same handoff with
  // isReopened set must bring the shirt back, so the flag alone makes the difference.
  const copied = cart()
  await take({ isReopened: true })
  expect([copied, cart()]).toEqual([[], [['A1', 2]]])
  // The kept goods must also survive being parked and restored, and then be written with colour,
  // size and amount, although the catalogue no longer offers them: 2 × 50 = 100.
  await parkSale(database, clerk)
  const [parked] = await firstValueFrom(observeParkedOrders(database, clerk))
  expect(await restoreParkedOrder(database, clerk, parked?.id ?? '')).toBeUndefined()
  const [billNo = ''] = await sell()
  const lines = await recordsOf(database, 'sales_order_details')
    .query(Q.where('bill_no', billNo))
    .fetch()
  expect(lines).toMatchObject([{ colorName: '红', sizeName: 'M', quantity: 2, amount: 100 }])
})

it('what is taken up of an earlier sale comes in the boxes of its day, and in pieces where they are not whole ones', async () => {
  const boxed = { ...redShirt, quantity: 30, isPackPrice: true, packRatio: 10, packUnitName: '盒' }
  const packs = { tenant_id: SHOP.tenantId, product_business_id: SHIRT, pack_unit_name: '盒' }
  await storeRows(database, { product_unit_conversions: [{ ...packs, pack_ratio: 12 }] })
  // The sale remembers boxes of 10, the shop now packs 12. Reopened, 30 is three old boxes, while
  // 5 is no whole box and loses the pack price. As a copy the present 12 counts: 30 is two and a
  // half boxes and goes by the piece, 24 is exactly two.
  for (const [isReopened, quantity, shown] of [
    [true, 30, { packRatio: 10, isPackPrice: true }],
    [true, 5, { packRatio: 10, isPackPrice: false }],
    [false, 30, { packRatio: 12, isPackPrice: false }],
    [false, 24, { packRatio: 12, isPackPrice: true }],
  ] as const) {
    await take({ items: [{ ...boxed, quantity }], isReopened })
    expect(getCartSceneItems('sales')).toMatchObject([{ quantity, ...shown }])
  }
})

it('a sale on credit that is written anew asks whom it is for when its customer was deleted, and takes nothing for paid', async () => {
  await change('customers', REMOVED)
  await take({ isReopened: true, customer: { id: CUSTOMER.id, name: '王姐' } })
  // The deleted customer leaves the sale unpaid instead of turning it into one that a stranger has
  // settled in full. Submitting is refused with her name, so that the clerk learns whose debt it
  // was.
  expect(checkoutAmounts(100, salesCheckout.read()).paid).toBe(0)
  await expect(sell()).rejects.toThrow('客户「王姐」已删除')
})

it('writes what was typed, empties the cart with it, and leaves the rest as debt', async () => {
  await take({ customer: { id: CUSTOMER.id }, settlement: { discount: 10, paidAmount: 12.5 } })
  const [billNo = ''] = await sell()
  const [order] = await recordsOf(database, 'sales_orders')
    .query(Q.where('bill_no', billNo))
    .fetch()
  // The goods come to 100, less 10 is 90. Of that 12.5 is paid, so 77.5 stays open on the
  // customer's account. Cart and discount are both cleared by the submission itself.
  expect(order).toMatchObject({ finalAmount: 90, paidAmount: 12.5, customerId: CUSTOMER.id })
  expect([cart(), salesCheckout.read().discount]).toEqual([[], 0])
})

// Checks by random orders that entering goods, customer, payment and discount is commutative.
// Three lines of 2 × 25 make 150, and 10 off leaves 140 however the six steps are mixed.
it('the order in which a sale is entered changes no money', () => {
  const { finishScenes, takeLines } = useCartStore.getState()
  const { change, read } = salesCheckout
  const put = (id: string) => () => {
    const line = lineOf({ id, quantity: 2, unitPrice: 25, linePricing: { entered: 25 } })
    takeLines('sales', [...getCartSceneItems('sales'), line])
  }
  const choose = () => {
    // Goes through another customer and a stranger before it settles on the final one, so an
    // amount that was adapted to either of them on the way would show up in the result.
    for (const selectedCustomer of [li, null, wang]) change({ selectedCustomer })
  }
  const goods = [put('shirt'), put('skirt'), put('coat')]
  // Pairs what is typed with what must count as paid: nothing typed is 0 for a named customer, 50
  // stays 50, and payment in full follows the payable 140. A subarray of at least six out of six
  // is always a full permutation.
  const entered = fc.record({
    said: fc.constantFrom(['', 0], ['50', 50], [IN_FULL, 140]),
    order: fc.shuffledSubarray([0, 1, 2, 3, 4, 5], { minLength: 6 }),
  })
  fc.assert(
    fc.property(entered, ({ said: [paidAmount, paid], order }) => {
      // The property runs many times within one test, so the sale of the previous run has to be
      // cleared first.
      finishScenes('sales')
      const pay = () => paidAmount && change({ paidAmount })
      const steps = [...goods, choose, pay, () => change({ discount: 10 })]
      for (const index of order) steps[index]?.()
      expect(checkoutAmounts(150, read())).toMatchObject({ payable: 140, paid })
    }),
  )
})

/**
 * Sends the sale through the parked list and back. It takes the first entry of that list, which is
 * the right one as long as the test keeps no other sale parked.
 */
async function parkAndRestore() {
  await parkSale(database, clerk)
  const [parked] = await firstValueFrom(observeParkedOrders(database, clerk))
  await restoreParkedOrder(database, clerk, parked?.id ?? '')
}

it('a customer whose place a stranger took by mistake owes what he owed, also after the sale was parked', async () => {
  const paid = () => checkoutAmounts(100, salesCheckout.read()).paid
  for (const [said, isPaid] of [
    ['', 0],
    ['50', 50],
    [IN_FULL, 100],
  ] as const) {
    await take({ customer: wang })
    salesCheckout.change({ paidAmount: said })
    salesCheckout.change({ selectedCustomer: null })
    // With no customer selected the whole 100 counts as paid, whatever had been typed. The typed
    // text must still survive underneath, through parking too, since selecting her again has to
    // bring back 0, 50 or 100.
    expect(paid()).toBe(100)
    await parkAndRestore()
    salesCheckout.change({ selectedCustomer: wang })
    expect([said, paid()]).toEqual([said, isPaid])
  }
})

it('who is named once she has paid keeps what is on her account, and pays with it what comes later', async () => {
  await take({})
  salesCheckout.change({ paidAmount: IN_FULL })
  salesCheckout.change({ selectedCustomer: wang })
  // The balance of -30 is credit on her account. Paid in full before she was named, the sale stays
  // at 100 and the credit is untouched; pressing it again with her name there uses the credit, 100
  // - 30 = 70.
  const amounts = () => checkoutAmounts(100, salesCheckout.read(), -30)
  await parkAndRestore()
  expect(amounts()).toMatchObject({ due: 100, paid: 100 })
  salesCheckout.change({ paidAmount: IN_FULL })
  expect(amounts()).toMatchObject({ due: 70, paid: 70 })
  // Somebody else had paid all of it.
  salesCheckout.change({ selectedCustomer: li })
  expect(amounts()).toMatchObject({ paid: 100 })
  salesCheckout.change({ selectedCustomer: wang })
  expect(amounts()).toMatchObject({ paid: 70 })
})

// Compares the checkout with a small model over random steps. The rule: an agreed total lapses
// while there are fewer pieces than it was agreed for and returns with them, whereas a typed
// discount holds for any number.
it('a total holds for the pieces it was agreed for, and a typed discount for any, whatever happens between', async () => {
  const { change, read } = salesCheckout
  const { finishScenes, setCartQuantity, takeLines } = useCartStore.getState()
  const shirts = lineOf({ productBusinessId: SHIRT, quantity: 3, linePricing: { entered: 50 } })
  const type = (yuan: number) => change(typedDiscount(read(), yuan))
  const isDue = async (steps: readonly string[]) => {
    finishScenes('sales')
    takeLines('sales', [shirts])
    // The model's state: pieces in the cart, the discount last given, and the number of pieces it
    // needs. Zero in the last place means that no number is needed, as with a typed discount.
    let [pieces, off, agreedFor] = [3, 0, 0]
    const count = (step: number) => {
      // One piece is the floor, because the model covers a line that shrinks and not one that
      // vanishes from the cart.
      pieces = Math.max(1, pieces + step)
      setCartQuantity('sales', getCartSceneItems('sales')[0]?.id ?? '', pieces)
    }
    const happen: Record<string, () => unknown> = {
      less: () => count(-1),
      more: () => count(1),
      agree() {
        change({ discount: 9 })
        // Must follow the change of the discount, as it marks the amount just entered as agreed
        // for the goods now in the cart. For instance, agreed at 3 pieces, the 9 reads as 0 at 2
        // pieces and as 9 again at 3.
        noteAgreedTotal('sales')
        ;[off, agreedFor] = [9, pieces]
      },
      type() {
        type(20)
        ;[off, agreedFor] = [20, 0]
      },
      // Enters the shown amount once more, as leaving the field untouched would. The model does
      // not move here: this must neither turn an agreed total into a typed discount nor wipe one
      // that has lapsed for the moment.
      look: () => type(read().discount),
      pay: () => change({ paidAmount: '50' }),
      park: parkAndRestore,
    }
    for (const step of steps) {
      await happen[step]?.()
      // Checked after each step and not just at the end, so a failing run is shrunk to the
      // shortest sequence that breaks the rule.
      expect(read().discount).toBe(pieces < agreedFor ? 0 : off)
    }
  }
  const steps = fc.constantFrom('less', 'more', 'agree', 'type', 'look', 'pay', 'park')
  await fc.assert(fc.asyncProperty(fc.array(steps, { minLength: 5 }), isDue))
})

it('gives away nothing when some goods can no longer be had of those for which a total was agreed', async () => {
  await take({})
  const coat = lineOf({ id: 'coat', productBusinessId: 'gone', linePricing: { entered: 50 } })
  const { setForm, takeLines } = useCartStore.getState()
  takeLines('sales', [...getCartSceneItems('sales'), coat])
  // As older devices park it.
  setForm('sales', { discount: 30, agreed: { off: 30, products: [SHIRT, 'gone'] } })
  // Before parking both products are in the cart, so the agreed 30 holds. On restoring, the one
  // that is not in the catalogue drops out, and with it the discount, as the remaining shirt alone
  // was never promised at that price.
  expect(salesCheckout.read().discount).toBe(30)
  await parkAndRestore()
  expect([cart(), salesCheckout.read().discount]).toEqual([[['A1', 2]], 0])
})

// The payment method is not carried over from one sale to the next: cash is written with the
// first, then the cleared form is back at its default.
it('begins with WeChat, however the last one was paid', async () => {
  await take({ settlement: { paymentMethod: 'cash' } })
  expect(salesCheckout.read().paymentMethod).toBe('cash')
  await sell()
  expect(salesCheckout.read().paymentMethod).toBe('wechat')
})

// The walk-in customer is recognised by the default name and phone and not by the id, so even one
// that has an id yields undefined.
it('follows the earlier prices of those who have a name, and of no stranger', () => {
  const { NAME: name, PHONE: phone } = DEFAULT_CUSTOMER
  expect(namedCustomerId({ id: 'wang', name: '王姐', phone: '' })).toBe('wang')
  expect(namedCustomerId({ id: 'walk-in', name, phone })).toBeUndefined()
})

it('asks before more leaves than there is, and writes nothing when the user goes back', async () => {
  await take({ items: [{ ...redShirt, quantity: 11 }] })
  // Sell passes an empty stock map by default, so the real stock has to be read and handed in for
  // the question to arise. There are 10 red shirts against 11 in the cart.
  const stock = await firstValueFrom(observeProductSkus$(database, SHOP, [SHIRT]))
  vi.mocked(showAlert).mockResolvedValue(null)
  expect(await sell({ stock })).toEqual([])
  expect(vi.mocked(showAlert).mock.lastCall?.[0].message).toBe('A1 [红 M] 库存10')
  expect(cart()).toEqual([['A1', 11]])
  vi.mocked(showAlert).mockResolvedValue({ text: '继续提交' })
  expect(await sell({ stock })).toHaveLength(1)
})

it('names the place for an older debt that is paid along', async () => {
  await take({ customer: { id: CUSTOMER.id } })
  // With a balance of 0 just 100 is due, so the other 50 could only belong to an earlier debt. The
  // sale is held back and the message points to another screen; with 100 it goes through.
  salesCheckout.change({ paidAmount: '150' })
  expect(await sell()).toEqual([])
  expect(vi.mocked(showAlert).mock.lastCall?.[0].message).toContain('「收款」')
  salesCheckout.change({ paidAmount: '100' })
  expect(await sell()).toHaveLength(1)
})

it('leaves what is scanned while an order is written to the next one, and sells no cart that the user has not seen', async () => {
  const scan = () => cartActionsOf('sales').addProductToCart({ productBusinessId: SHIRT })
  const orders = createSalesOrderService(createEventStore(database))
  await take({})
  const scanned: Promise<unknown>[] = []
  await sell({
    // The scan begins while the order is being created and is awaited only after the sale. The
    // written line must hold the 2 pieces submitted, and the scanned shirt must be the one line
    // left in the cart, neither sold along nor cleared away.
    createSaleOrder: (input, billNo = '') => {
      scanned.push(scan())
      return orders.create({ ...SHOP, ...input, billNo })
    },
  })
  await Promise.all(scanned)
  const [line] = await recordsOf(database, 'sales_order_details').query().fetch()
  expect([line?.quantity, getCartSceneItems('sales').length]).toEqual([2, 1])

  await take({ items: [{ ...redShirt, quantity: 11 }] })
  const stock = await firstValueFrom(observeProductSkus$(database, SHOP, [SHIRT]))
  const { setLineDealPrice, takeLines } = useCartStore.getState()
  const price = () => setLineDealPrice('sales', getCartSceneItems('sales')[0]?.id ?? '', 45)
  // Alters the cart while the stock question is open, once by price and once by emptying it.
  // Although the user answers to go on, that answer was for a cart that no longer exists, so both
  // are refused and the count of orders stays at the one from before.
  for (const change of [price, () => takeLines('sales', [])]) {
    vi.mocked(showAlert).mockImplementation(async () => {
      change()
      return { text: '继续提交' }
    })
    await expect(sell({ stock })).rejects.toThrow('请核对后再提交')
  }
  expect(await recordsOf(database, 'sales_orders').query().fetchCount()).toBe(1)
})

it('tells without a network which colour was added too late to be sold', async () => {
  await take({ items: [redShirt] })
  const [line] = getCartSceneItems('sales')
  // Adds a green value to the colour axis and one piece of it. No SKU for green is on file, so the
  // sale now holds 2 red ones and 1 that the shop's data does not know.
  useCartStore.getState().applySpecCommand('sales', line?.id ?? '', {
    axisChanges: [{ op: 'add', axis: 'axis1', value: { id: 'green', name: '绿' } }],
    quantityPlan: {
      kind: 'patch_cells',
      cells: [{ axis1Value: '绿', axis2Value: 'M', quantity: 1 }],
    },
  })
  setCachedIsOffline(true)
  try {
    expect(await sell()).toEqual([])
  } finally {
    // The flag lives in a module and would outlast a failed expectation, so it is put back in any
    // case; otherwise later tests would run offline.
    setCachedIsOffline(false)
  }
  expect(vi.mocked(showAlert).mock.lastCall?.[0].message).toContain('A1 [绿 M]')
  expect(cart()).toEqual([['A1', 3]])
})

it('a parked sale is sold once: with it, it leaves the list of all devices', async () => {
  const listed = () => firstValueFrom(observeParkedOrders(database, clerk))
  // In place of one that was voided.
  const originalOrderId = generateId()
  const settlement = { remark: '三点来取', discount: 0.5 }
  await take({ customer: { id: CUSTOMER.id }, settlement, originalOrderId })
  await parkSale(database, clerk)
  expect(cart()).toEqual([])
  const [parked] = await listed()
  expect(parked?.summary.displayTitle).toBe('王姐 · 1款 · ¥100')
  const id = parked?.id ?? ''

  expect(await restoreParkedOrder(database, clerk, id)).toBeUndefined()
  expect([cart(), salesCheckout.read()]).toMatchObject([
    [['A1', 2]],
    { ...settlement, parkedOrderId: id, selectedCustomer: { name: '王姐' } },
  ])
  // Taken once more, it must still be there.
  await confirmReplacedSale(database, clerk, id)
  // The sale in the cart came from this parked order. The offer is to replace it directly or to
  // cancel, with no third button.
  const offered = vi.mocked(showAlert).mock.lastCall?.[0].buttons?.map(({ text }) => text)
  expect(offered).toEqual(['直接替换', '取消'])
  const lines = getCartSceneItems('sales')
  const form = salesCheckout.read()
  expect(await sell()).toHaveLength(1)
  expect(await listed()).toEqual([])
  const [sold] = await recordsOf(database, 'sales_orders').query().fetch()
  // The link to the replaced order travels through parking into the written order. It must then be
  // cleared from the form, or the next sale would claim to replace the same order.
  expect([sold?.originalOrderId, salesCheckout.read().originalOrderId]).toEqual([
    originalOrderId,
    null,
  ])

  // Another device had it in its cart, too.
  const served = { parkedOrderId: id, customerOrderRequestId: 'R1' }
  // Each link is tried alone: the parked id is blanked first and then at most one of the two is
  // set, so the title of the alert can be attributed to it.
  for (const [link, title] of [
    ['parkedOrderId', '这张挂单已不在取单列表里'],
    ['customerOrderRequestId', '客户下单已被其他设备取走'],
  ] as const) {
    useCartStore.getState().replaceSceneItems('sales', lines)
    salesCheckout.change({ ...form, parkedOrderId: null, [link]: served[link] })
    const secureRequest = async () => false
    // Whoever would rather not is asked again.
    for (const _attempt of [1, 2]) {
      // The reset clears the calls of the attempt before, so the expectation proves that the
      // second attempt asked afresh. Going back must neither write nor remember a consent.
      vi.mocked(showAlert).mockReset().mockResolvedValue(null)
      expect(await sell({ secureRequest })).toEqual([])
      expect(showAlert).toHaveBeenCalledWith(expect.objectContaining({ title }))
    }
    vi.mocked(showAlert).mockResolvedValue({ text: '作为普通单开出' })
    expect(await sell({ secureRequest })).toHaveLength(1)
  }
  useCartStore.getState().replaceSceneItems('sales', lines)
  // The form still carries the id of the parked order that was already sold. Parking the goods
  // again must nevertheless list them, with remark, instead of being taken for an entry that is
  // done with.
  salesCheckout.change(form)
  await parkSale(database, clerk)
  expect([await listed(), cart()]).toMatchObject([[{ remark: '三点来取' }], []])
})

it.each([
  ['a discount', { discount: 20 }],
  ['the customer', { selectedCustomer: { id: CUSTOMER.id, name: '王姐', phone: '' } }],
  ['the remark', { remark: '三点来取' }],
])('what is changed while the server is asked is looked through again: %s', async (_, change) => {
  await take({})
  salesCheckout.change({ customerOrderRequestId: 'R1' })
  // The change falls into the wait for the server, after the user pressed submit. The sale is
  // refused and keeps the new value; the second attempt, with no change under way, is written.
  const secureRequest = async () => {
    salesCheckout.change(change)
    return true
  }
  await expect(sell({ secureRequest })).rejects.toThrow('刚刚有改动')
  expect([cart(), salesCheckout.read()]).toMatchObject([[['A1', 2]], change])
  expect(await sell()).toHaveLength(1)
})
