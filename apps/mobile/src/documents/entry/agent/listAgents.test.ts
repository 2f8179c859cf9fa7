/*
 * Talks to the agents of four list screens (supplier return, exchange, stocktake, transfer)
 * against a test database and the real cart store. Each test opens an agent whose snapshot is
 * built anew from the shared `screen`, says sentences, and then reads the carts and forms rather
 * than the agent's own account. The setup before each test opens the database, adds the belt and
 * sets the shop, in that order, and the teardown leaves the shop again. Tests take rights away by
 * reassigning `withdrawn`.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { buildInventoryCheckSnapshot } from '../../../agent/snapshot/inventoryCheck'
import { buildInventoryTransferSnapshot } from '../../../agent/snapshot/inventoryTransfer'
import { buildPurchaseReturnSnapshot } from '../../../agent/snapshot/purchaseReturn'
import { buildSalesReturnExchangeSnapshot } from '../../../agent/snapshot/salesReturnExchange'
import { askRules, openTestAgent, type TestAgent } from '../../../agent/testAgent'
import {
  CUSTOMER,
  OTHER_SHOP_ID,
  offSale,
  openTestShop,
  SHOP,
  SUPPLIER,
} from '../../../bookkeeping/testShop'
import type { CartScene } from '../../../cart/scenes'
import { cellsOf } from '../../../cart/testLines'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { setDatabaseInstance } from '../../../database/instance'
import { storeRows } from '../../../database/testDatabase'
import { formatLocalDayChapterLabel } from '../../../ui/dates'
import { createExchangeAgentPorts } from '../exchange/agentPorts'
import { exchangeForm } from '../exchange/form'
import { customerLocked } from '../exchange/state'
import {
  createInventoryCheckAgentPorts,
  createInventoryTransferAgentPorts,
} from '../inventory/agentPorts'
import { inventoryCheckForm, inventoryTransferForm } from '../inventory/forms'
import { createPurchaseReturnAgentPorts } from '../purchaseReturn/agentPorts'
import { purchaseReturnForm } from '../purchaseReturn/form'
import type { ListAgentScreen } from './listPorts'

const BELT = '51000000-0000-4000-8000-000000000001'
const BELT_SKU = '61000000-0000-4000-8000-000000000001'

let database: Awaited<ReturnType<typeof openTestShop>>
let withdrawn: readonly string[]
let screen: ListAgentScreen
beforeEach(async () => {
  // The belt is written into this database, so it has to be open first; the instance and the shop
  // context are set before any test touches a cart.
  database = await openTestShop()
  await addBelt()
  setDatabaseInstance(database)
  useCartStore.getState().setShopContext(SHOP.shopId, SHOP.tenantId)
  withdrawn = []
  screen = {
    database,
    tenantId: SHOP.tenantId,
    shopId: SHOP.shopId,
    canEdit: true,
    // Looks at `withdrawn` on each call, so a right can be taken away in the middle of a talk
    // without building a new screen.
    checkPermission: (key) => !withdrawn.includes(key),
    onCreateAttributes: vi.fn(),
    onOpenSelection: vi.fn(),
  }
})
afterEach(() => {
  useCartStore.getState().leaveShop()
  setDatabaseInstance(undefined)
})

/** Goods without colours and sizes, of which the shop has seven. */
async function addBelt() {
  const { tenantId, shopId } = SHOP
  const head = { tenant_id: tenantId, sequence: 1, event_type: 'created', is_latest: true }
  await storeRows(database, {
    products: [
      {
        ...head,
        id: BELT,
        business_id: BELT,
        event_id: BELT,
        code: 'B2001',
        status: 'active',
        spec_mode: 'single',
        cost_price: 30,
        retail_price: 60,
      },
    ],
    product_skus: [
      {
        ...head,
        id: BELT_SKU,
        event_id: BELT_SKU,
        business_id: BELT_SKU,
        product_id: BELT,
        product_business_id: BELT,
        sku: 'B2001',
        cost_price: 30,
        retail_price: 60,
      },
    ],
    stock_movements: [
      {
        tenant_id: tenantId,
        shop_id: shopId,
        sku_business_id: BELT_SKU,
        type: 'init',
        quantity: 7,
      },
    ],
  })
}

const openReturn = () =>
  openTestAgent({
    screenId: 'purchaseReturn',
    // Builds the ports again for each snapshot, because the remark, the day and the viewing rights
    // are copied into them as plain values and would otherwise go stale.
    getSnapshot: () =>
      buildPurchaseReturnSnapshot(
        createPurchaseReturnAgentPorts({ ...screen, onOpenSupplierPicker: vi.fn() }),
      ),
  })

const openExchange = () =>
  openTestAgent({
    screenId: 'salesReturnExchange',
    getSnapshot: () =>
      buildSalesReturnExchangeSnapshot(
        createExchangeAgentPorts({
          ...screen,
          openCustomerPicker: vi.fn(),
          openNewCustomer: vi.fn(),
        }),
      ),
  })

/**
 * `ask` stands between the agent and its rules: a test can pass a spy to see what is sent, or a
 * wrapper that changes something while the answer is on its way.
 */
const openCheck = (ask = askRules) =>
  openTestAgent(
    {
      screenId: 'inventoryCheck',
      getSnapshot: () => buildInventoryCheckSnapshot(createInventoryCheckAgentPorts(screen)),
    },
    ask,
  )

const openTransfer = () =>
  openTestAgent({
    screenId: 'inventoryTransfer',
    getSnapshot: () =>
      buildInventoryTransferSnapshot(
        createInventoryTransferAgentPorts({
          ...screen,
          source: { id: SHOP.shopId, name: '总店' },
          target: undefined,
          shownStock: new Map(),
        }),
      ),
  })

/**
 * One pair for each line, in cart order. The quantity is that of the whole line: A1 with 8 red and
 * 10 blue reads 18.
 */
const counted = (scene: CartScene) =>
  getCartSceneItems(scene).map(({ productCode, quantity }) => [productCode, quantity])

/** Takes the first of whatever is asked, and gives back what the user reads in the end. */
async function say(agent: TestAgent, text: string) {
  // Goes on choosing until no option is left, so a question or a proposal never stops a test that
  // uses this helper. Tests about the questions themselves call `agent.say` and `agent.choose`
  // directly. A notice wins over a flash when both are there.
  let [option] = await agent.say(text)
  while (option !== undefined) [option] = await agent.choose(option)
  const { flash, notice } = agent.view()
  return (notice ?? flash)?.message
}

describe('a return to a supplier', () => {
  it('is filled, priced and emptied from sentences, and saved by hand only', async () => {
    const agent = openReturn()
    // Without a supplier nothing is added, which is why the later list starts with three belts and
    // not six.
    expect(await say(agent, '退2001三件')).toBe('请先选择供应商，再添加退货商品')
    expect(await say(agent, '退给广州制衣，加2001三件，加A1红色M两件')).toBe(
      '已选择供应商：广州制衣；已添加商品：B2001、A1',
    )
    expect(purchaseReturnForm.read().selectedSupplier).toEqual({
      id: SUPPLIER.id,
      name: SUPPLIER.name,
    })
    expect(counted('purchaseReturn')).toEqual([
      ['B2001', 3],
      ['A1', 2],
    ])
    await say(agent, '第一行改成五件')
    // One unclear part holds back the whole sentence: the remark was clear, yet it stays empty
    // because the second line could mean several sizes or colours.
    expect(await say(agent, '备注写急单，第二行红蓝改成五件')).toBe('A1有多个规格，请说颜色和尺码')
    expect(purchaseReturnForm.read().remark).toBe('')
    await say(agent, '全部打九折，备注写加急')
    // Ten percent off the belt's cost price of 30.
    expect(getCartSceneItems('purchaseReturn')[0]?.linePricing?.entered).toBe(27)
    expect(purchaseReturnForm.read().remark).toBe('加急')
    await say(agent, '删掉第二行')
    expect(counted('purchaseReturn')).toEqual([['B2001', 5]])
    // Saving is not the agent's to do, so the line must still be in the cart afterwards.
    await say(agent, '保存')
    expect(counted('purchaseReturn')).toEqual([['B2001', 5]])
    await say(agent, '清空')
    // Emptying the list waits for the user's consent, unlike the edits above.
    await agent.agree()
    expect(counted('purchaseReturn')).toEqual([])
  })

  it('tells nobody a purchase price who may not know it', async () => {
    purchaseReturnForm.change({ selectedSupplier: { id: SUPPLIER.id, name: SUPPLIER.name } })
    // The belt goes in while the right is still there, so that the cart holds a price of 30 which
    // the next request could give away.
    await say(openReturn(), '退2001三件')
    withdrawn = ['sensitive.price.purchase']
    const ask = vi.fn(askRules)
    const agent = openTestAgent(
      {
        screenId: 'purchaseReturn',
        getSnapshot: () =>
          buildPurchaseReturnSnapshot(
            createPurchaseReturnAgentPorts({ ...screen, onOpenSupplierPicker: vi.fn() }),
          ),
      },
      ask,
    )
    expect(await say(agent, '全部打九折')).toBe('您没有查看进价的权限')
    // The document may be of the 30th.
    expect(JSON.stringify(ask.mock.calls[0]?.[0].screenAgent)).not.toMatch(/(?<!-)\b30\b/)
  })
})

describe('an exchange', () => {
  it('keeps its two lists apart, whichever is shown', async () => {
    const agent = openExchange()
    await say(agent, '退2001两件，客户王姐')
    expect(exchangeForm.read().selectedCustomer?.id).toBe(CUSTOMER.id)
    await say(agent, '换2001一件')
    // Naming goods to give out also brings that list to the front, and "the first line" then means
    // the first line there.
    expect(exchangeForm.read().focus.active).toBe('out')
    await say(agent, '第一行改成三件')
    // Stands for the user switching lists by hand. The same words now reach the other list: 4 come
    // back while 3 still go out, and clearing empties only the list in front.
    exchangeForm.change({ focus: { active: 'return' } })
    await say(agent, '第一行改成四件')
    expect(counted('salesExchangeOut')).toEqual([['B2001', 3]])
    expect(counted('salesExchangeReturn')).toEqual([['B2001', 4]])
    await say(agent, '清空')
    await agent.agree()
    expect(counted('salesExchangeReturn')).toEqual([])
    expect(counted('salesExchangeOut')).toHaveLength(1)
  })

  it('takes back what is sold no more, and gives none of it out', async () => {
    // The two carts differ in what they accept: goods off sale may come back from a customer, but
    // may not go out again.
    await storeRows(database, { products: [offSale(SHOP.tenantId, 'C900')] })
    const agent = openExchange()
    expect(await say(agent, '退C900两件')).toBe('已添加商品：C900')
    expect(await say(agent, '换C900一件')).toBe('C900：已下架，不能销售')
    expect([counted('salesExchangeReturn'), counted('salesExchangeOut')]).toEqual([
      [['C900', 2]],
      [],
    ])
  })

  it('of goods that a customer bought stays with him', async () => {
    const selectedCustomer = { id: CUSTOMER.id, name: CUSTOMER.name, phone: '' }
    // With the lock set, the agent may still add goods, but a request for another customer is
    // refused and the first one stays.
    exchangeForm.change({ selectedCustomer, customerLock: customerLocked(CUSTOMER.id) })
    const agent = openExchange()
    await say(agent, '退2001一件')
    expect(await say(agent, '客户换成李四')).toBe('这张单的客户不能更换')
    expect(exchangeForm.read().selectedCustomer?.id).toBe(CUSTOMER.id)
  })
})

describe('a stocktake', () => {
  it('takes what was counted in place of what stood there, and goes back to the book', async () => {
    const agent = openCheck()
    expect(await say(agent, '2001五件')).toBe('已记录实盘数量：B2001')
    await say(agent, '2001六件')
    // A count replaces the one before it: five and then six make 6, not 11.
    expect(counted('inventoryCheck')).toEqual([['B2001', 6]])
    await say(agent, 'A1红色M八件')
    // Only red was counted, so blue keeps the 10 of the book instead of dropping to 0.
    expect(cellsOf(getCartSceneItems('inventoryCheck')[1]?.skuState, 'quantity')).toEqual({
      '红/M': 8,
      '蓝/M': 10,
    })
    expect(await say(agent, '第一行恢复账面，日期改成昨天')).toBe('已更新单据日期')
    expect(formatLocalDayChapterLabel(inventoryCheckForm.read().day ?? 0, Date.now())).toBe('昨天')
    // The belt is back at its 7 in stock. A1 keeps its count of 8 red and 10 blue until all lines
    // are put back, which makes it 20.
    expect(counted('inventoryCheck')).toEqual([
      ['B2001', 7],
      ['A1', 18],
    ])
    await say(agent, '全部恢复账面')
    expect(counted('inventoryCheck')[1]).toEqual(['A1', 20])
  })

  it('asks which colour was counted of goods that come in several', async () => {
    const agent = openCheck()
    await agent.say('A1M码八件')
    // Two questions follow each other: first which goods, then which colour, since the sentence
    // gave only the size. The colour not chosen keeps its book figure.
    expect(await agent.choose('A1')).toEqual(['红', '蓝'])
    await agent.choose('蓝')
    expect(cellsOf(getCartSceneItems('inventoryCheck')[0]?.skuState, 'quantity')).toEqual({
      '红/M': 10,
      '蓝/M': 8,
    })
  })

  it('takes none of a colour for none in any size', async () => {
    const agent = openCheck()
    await say(agent, 'A1红色没有了')
    expect(cellsOf(getCartSceneItems('inventoryCheck')[0]?.skuState, 'quantity')).toEqual({
      '红/M': 0,
      '蓝/M': 10,
    })
  })

  it('changes the right line though the remark changed while the server thought', async () => {
    await say(openCheck(), '2001五件')
    let isFirst = true
    // The remark changes once, after the rules have answered but before the agent is done with the
    // answer. The flag keeps later requests undisturbed, so the edit must still land on the line
    // it was meant for.
    const agent = openCheck(async function* (body, signal) {
      yield* askRules(body, signal)
      if (isFirst) inventoryCheckForm.change({ remark: '二楼' })
      isFirst = false
    })
    await say(agent, '第一行改成六件')
    expect(counted('inventoryCheck')).toEqual([['B2001', 6]])
  })

  it('sends no stock for a user who may not see it', async () => {
    // Recorded while stock may still be seen, so the cart has figures that could leak once the
    // right is gone.
    await say(openCheck(), 'A1红色M八件')
    withdrawn = ['sensitive.inventory.view']
    const ask = vi.fn(askRules)
    const agent = openCheck(ask)
    expect(await say(agent, '第一行恢复账面')).toBe('您没有查看库存的权限')
    // Looks at the request itself, not only at the refusal: neither the counts nor any numeric
    // value of a line may be in it.
    const { snapshot } = ask.mock.calls[0]?.[0].screenAgent ?? {}
    expect(snapshot?.context).not.toHaveProperty('counts')
    expect(snapshot?.operables.filter(({ value }) => typeof value === 'number')).toEqual([])
  })
})

describe('a transfer', () => {
  it('goes where it is said to', async () => {
    const agent = openTransfer()
    expect(await say(agent, '调到南门店')).toBe('调入门店：南门店')
    expect(inventoryTransferForm.read().targetShopId).toBe(OTHER_SHOP_ID)
    expect(await say(agent, '调到总店')).toBe('调入店不能与调出店相同，请重新选择')
  })

  it('is filled from stock once the user has agreed to the quantities', async () => {
    const agent = openTransfer()
    await say(agent, '调2001一件，加A1红色M一件')
    // `agent.say` gives back the options without taking one, so the cart can be checked while the
    // proposal is still open.
    const [proposal = ''] = await agent.say('按库存填数量')
    expect(agent.view().card?.payload).toMatchObject({
      items: [{ label: '按库存填写 2 款商品', subtitle: 'B2001 7 件、A1 20 件' }],
    })
    expect(counted('inventoryTransfer')).toEqual([
      ['B2001', 1],
      ['A1', 1],
    ])
    await agent.choose(proposal)
    expect(counted('inventoryTransfer')).toEqual([
      ['B2001', 7],
      ['A1', 20],
    ])
  })

  it('sends nothing twice when the same goods stand on two lines', async () => {
    const agent = openTransfer()
    await say(agent, '调2001一件')
    const [belt] = getCartSceneItems('inventoryTransfer')
    if (!belt) throw new Error('no belt')
    const lines = [belt, { ...belt, id: 'second' }]
    // Puts the second line straight into the cart, with its own id, so that both lines hold the
    // same belt.
    useCartStore.getState().replaceSceneItems('inventoryTransfer', lines)
    await agent.say('按库存填数量')
    expect(agent.view().card).toMatchObject({
      payload: { items: [{ subtitle: '第 1 行' }, { id: 'second', subtitle: '第 2 行' }] },
    })
    const [proposal = ''] = await agent.choose('B2001')
    await agent.choose(proposal)
    // The chosen line takes all 7 and the other drops to 0. Filling both from stock would send 14
    // of the 7 there are.
    expect(counted('inventoryTransfer')).toEqual([
      ['B2001', 7],
      ['B2001', 0],
    ])
  })

  it('asks again when the stock is another by then, and not at all without the right', async () => {
    const agent = openTransfer()
    await say(agent, '调2001一件')
    const [proposal = ''] = await agent.say('按库存填数量')
    const { tenantId, shopId } = SHOP
    const sold = { tenant_id: tenantId, shop_id: shopId, sku_business_id: BELT_SKU }
    // Two are sold between proposal and consent, so the 7 agreed to are now 5. Nothing is written;
    // a new card asks about the new figure.
    await storeRows(database, { stock_movements: [{ ...sold, type: 'sale', quantity: -2 }] })
    await agent.choose(proposal)
    expect(agent.view().card).toMatchObject({ payload: { items: [{ subtitle: 'B2001 5 件' }] } })
    withdrawn = ['sensitive.inventory.view']
    await agent.choose(proposal)
    expect(agent.view().notice?.message).toBe('您没有查看库存的权限')
    // Still the one piece first asked for, after an outdated consent and after one given without
    // the right.
    expect(counted('inventoryTransfer')).toEqual([['B2001', 1]])
  })
})
