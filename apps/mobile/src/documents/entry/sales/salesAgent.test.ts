/*
 * Tests the voice assistant of the sales screen without a browser or a language model. A sentence
 * goes to an asking function, by rules or scripted in the test, which yields events; the session
 * carries out their steps on the real cart store and checkout form. Tests then read the cart, the
 * form and the session's view with its notices and cards. The last group plans sales spoken
 * elsewhere in the app and runs the steps through the same session. Conversations, cart, document
 * key and database are shared, so they are renewed before each test.
 */
import {
  type AssistantEvent,
  runSalesResolver,
  SCREEN_AGENT_PROTOCOL_VERSION,
  type ScreenAgentAction,
  type ScreenAgentStep,
} from '@corvane/shared/ai'
import { calculateSkuStateQuantity } from '@corvane/shared/catalog'
import { DEFAULT_SPEC_AXIS_LABELS } from '@corvane/shared/records'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { rulesModel } from '../../../../../server/src/assistant/models/rules'
import { readSpokenSale } from '../../../../../server/src/assistant/sale/spokenSale'
import type { AskAssistant } from '../../../agent/run/askAssistant'
import { useScreenAgentConversationStore } from '../../../agent/run/conversations'
import { buildSalesSnapshot } from '../../../agent/snapshot/sales'
import { askRules, openTestAgent, type TestAgent } from '../../../agent/testAgent'
import { spokenProductsOf } from '../../../agent/tools/productSearch'
import { CUSTOMER, offSale, openTestShop, SHIRT, SHOP } from '../../../bookkeeping/testShop'
import { calculateCartStats } from '../../../cart/stats'
import { cellsOf } from '../../../cart/testLines'
import { prepareAttributes } from '../../../cart/ui/attributes/creation'
import { useVoiceOrderContextStore } from '../../../cart/ui/list/spokenLine'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { writeCarts } from '../../../cart/ui/stores/writtenCarts'
import { setDatabaseInstance } from '../../../database/instance'
import { storeRows } from '../../../database/testDatabase'
import { buildSalesHandoffFromAiParams } from '../../../handoff/salesHandoff'
import { ApiClientError } from '../../../services/network/apiError'
import { packUnit } from '../../../services/settings/switches'
import { formatLocalDayChapterLabel } from '../../../ui/dates'
import { createSalesAgentPorts } from './agentPorts'
import { checkoutAmounts, salesCheckout } from './checkout'
import { isAnotherSale, planSpokenSale } from './spokenSale'

const OWNER = { permissions: SHOP.permissions, labels: DEFAULT_SPEC_AXIS_LABELS }

let database: Awaited<ReturnType<typeof openTestShop>>
beforeEach(async () => {
  // Belongs to the state that a test may change: one of them moves on to the next document, and
  // the following test must start on the first again.
  documentKey = 'first'
  useScreenAgentConversationStore.getState().resetAllSessions()
  database = await openTestShop()
  setDatabaseInstance(database)
  packUnit.enter('shop')
  // Packs are switched on for the shop, as sentences about boxes are to be reckoned in pieces.
  packUnit.keep('shop', { value: { enabled: true }, isPending: false })
  useCartStore.getState().setShopContext(SHOP.shopId, SHOP.tenantId)
})
afterEach(() => {
  useCartStore.getState().leaveShop()
  setDatabaseInstance(undefined)
})

/**
 * Tells the session which sale is on the screen. Changing it stands for the arrival of the next
 * customer's sale.
 */
let documentKey: string

const openSale = (ask?: AskAssistant) =>
  openTestAgent(
    {
      screenId: 'sales',
      // Passed as functions, so the session gets the key and the snapshot of the moment it asks,
      // not those of the time it was opened. The tests on late answers rest on this.
      getResourceKey: () => documentKey,
      getSnapshot: () =>
        buildSalesSnapshot(
          createSalesAgentPorts({
            database,
            tenantId: SHOP.tenantId,
            shopId: SHOP.shopId,
            canCreateProduct: true,
            canCreateCustomer: true,
            // The remaining callbacks are mere mocks: asking for a new customer or a picker opens
            // nothing, and a test that needs the outcome has to set it itself.
            onCreateAttributes: (requests) => prepareAttributes(OWNER, requests),
            openNewCustomer: vi.fn(),
            onOpenCustomerPicker: vi.fn(),
            onOpenSelection: vi.fn(),
            onAddProduct: vi.fn(),
          }),
        ),
    },
    ask,
  )

/** As a language model answers that has one thing to do. */
function planOf(
  screen: Pick<ScreenAgentAction, 'screenId' | 'snapshotId'>,
  step: ScreenAgentStep,
): ScreenAgentAction {
  // The answer must name the screen and snapshot it was made for. The caller passes those from the
  // request, so that the plan is accepted as one for the present page.
  const protocolVersion = SCREEN_AGENT_PROTOCOL_VERSION
  const plan = { steps: [step], groupRefsByStep: [['1']], pending: [] }
  return { kind: 'screen_agent', protocolVersion, ...screen, ...plan }
}

function cart() {
  // Shows the quantity of the line beside the sum over its colours and sizes. They agree for goods
  // sold by SKU, as in 2 and 2, while a new product without colours has 5 and 0.
  return getCartSceneItems('sales').map(({ productCode, quantity, skuState }) => [
    productCode,
    quantity,
    skuState && calculateSkuStateQuantity(skuState),
  ])
}

it('sells what is said, in its colour and size, and nothing is saved', async () => {
  const sale = openSale()
  // Saying a sentence gives back the options of the card it opened. Even an exact code is
  // confirmed, with creating a new product as the alternative.
  expect(await sale.say('A1 红色 M 两件')).toEqual(['A1', '新建商品'])
  await sale.choose('A1')
  expect(sale.view()).toMatchObject({ phase: 'idle', flash: { message: '已添加商品：A1' } })
  expect(cart()).toEqual([['A1', 2, 2]])
})

it('counts no dozen as one piece', async () => {
  const sale = openSale()
  await sale.say('A1红色M两打')
  await sale.choose('A1')
  // Two dozen are 2 × 12 = 24 pieces, in the line and in its colour and size alike.
  expect(cart()).toEqual([['A1', 24, 24]])
})

it('shows the line that was spoken of, and none when all are meant', async () => {
  const sale = openSale()
  await sale.say('K777两件单价八十')
  await sale.say('K778两件单价八十')
  const [first, second] = getCartSceneItems('sales').map(({ id }) => id)
  // Reads the request to scroll and not a real position. A sentence about all lines must leave the
  // last request as it was, so the second line is still the target after it.
  const shown = () => useVoiceOrderContextStore.getState().voiceCartScrollIntent?.itemId
  expect(shown()).toBe(second)
  await sale.say('全部打九折')
  expect(shown()).toBe(second)
  await sale.say('第一行打九折')
  expect(shown()).toBe(first)
})

it('goes on with the rest of the sentence after a choice', async () => {
  const sale = openSale()
  await sale.say('A1红色M两件，客户王姐，备注写加急')
  // The choice answers the first part only, yet customer and remark from the same sentence must
  // follow without being said again.
  await sale.choose('A1')
  expect(salesCheckout.read()).toMatchObject({
    selectedCustomer: { id: CUSTOMER.id },
    remark: '加急',
  })
  await sale.say('K777两件单价八十')
  await sale.say('全部打九折，备注写急单')
  expect(sale.view().flash?.message).toBe(
    '已更新 1 款商品、1 个本单成交价；有 1 款商品缺少原价，暂未修改（A1/红/M、A1/蓝/M）',
  )
  // Ten percent off 80 is 72. The shirt has no price to reduce, so it keeps none and is named in
  // the message, while the other line and the remark are not held up by it.
  expect(getCartSceneItems('sales').map(({ linePricing }) => linePricing?.entered)).toEqual([
    undefined,
    72,
  ])
})

it('settles the sale as it is said, and lets no stranger owe money', async () => {
  const sale = openSale()
  await sale.say('K777两件单价八十，少十块，微信付')
  expect(salesCheckout.read()).toMatchObject({ discount: 10, paymentMethod: 'wechat' })
  await sale.say('用现金，实收一百')
  expect(sale.view().notice?.message).toContain('散客须付清 ¥150，欠款请先选择客户')
  // The goods come to 160 and ten off leaves 150. A stranger who pays 100 would owe 50, so the
  // full 150 goes on counting; the change to cash in the same sentence still applies.
  expect(checkoutAmounts(160, salesCheckout.read()).paid).toBe(150)
  expect(salesCheckout.read().paymentMethod).toBe('cash')
  // The amount comes first and the customer second, and yet the 100 is accepted: the sentence is
  // judged with both of its parts.
  await sale.say('实收一百，客户王姐')
  expect(salesCheckout.read()).toMatchObject({ paidAmount: '100' })
  await sale.say('付清')
  // Paying in full with a credit of 70 on the account leaves 150 - 70 = 80.
  expect(checkoutAmounts(160, salesCheckout.read(), -70).paid).toBe(80)
  await sale.say('抹零')
  expect(sale.view().flash?.message).toBe('没有抹零，请说优惠多少')
  await sale.say('优惠两百')
  // The limit is the 160 that the goods cost, so 200 is refused with the highest discount
  // possible.
  expect(sale.view().notice?.message).toBe('优惠最多 ¥160')
  await sale.say('换成散客，日期改成昨天')
  expect(salesCheckout.read().selectedCustomer).toBeNull()
  expect(formatLocalDayChapterLabel(salesCheckout.read().day ?? 0, Date.now())).toBe('昨天')
})

it('says that what was paid before counts as paid otherwise, too', async () => {
  const sale = openSale()
  await sale.say('K777两件单价八十，现金')
  expect(sale.view().flash?.message).toBe('已添加商品：K777')
  await sale.say('K778一件单价八十，微信')
  // One sale has one payment method. Naming another with a later item changes it for the earlier
  // one too, which the message must say; the first item had nothing to override.
  expect(sale.view().flash?.message).toBe('已添加商品：K778；整单都记为微信')
})

it('takes a spoken answer to an open card, and asks again when it fits none', async () => {
  const sale = openSale()
  await sale.say('A1红色M两件')
  await sale.reply('那件好看的')
  // An answer that fits no option keeps the card open with a hint. The next sentence is then still
  // taken as an answer to it and not as a new order.
  expect(sale.view().notice?.message).toBe('没听清选哪一个，请说名称或“第几个”')
  await sale.say('第一个')
  // A spoken answer is carried out on its own after the sentence was taken in, hence the waiting
  // for cart and phase in place of a direct look.
  await vi.waitFor(() => expect(cart()).toEqual([['A1', 2, 2]]))
  await vi.waitFor(() => expect(sale.view().phase).toBe('idle'))
  await sale.say('A1红色M两件')
  await sale.say('算了')
  await vi.waitFor(() => expect(sale.view().phase).toBe('idle'))
  expect(cart()).toEqual([['A1', 2, 2]])
})

it('sells a new product once, however often it is named', async () => {
  const sale = openSale()
  await sale.say('K777两件单价八十')
  await sale.say('再来三件K777')
  // The second mention finds the line that the first created: 2 + 3 = 5 pieces in one line, not a
  // second new product with the same code.
  expect(cart()).toEqual([['K777', 5, 0]])
  await sale.say('清空')
  // Clearing the cart needs consent. Closing the card counts as a refusal, and the cart is emptied
  // only after the spoken confirmation.
  sale.session.dismissCard()
  await vi.waitFor(() => expect(sale.view().phase).toBe('idle'))
  expect(cart()).toEqual([['K777', 5, 0]])
  await sale.say('清空')
  await sale.say('确定')
  await vi.waitFor(() => expect(cart()).toEqual([]))
})

it('changes a line by what is said of it', async () => {
  const sale = openSale()
  await sale.say('A1红色M两件')
  await sale.choose('A1')
  await sale.say('A1红色M改成十件，蓝色改成三件')
  // Both parts set a quantity and do not add: red goes from 2 to 10, blue from none to 3, which
  // makes 13 in one line.
  expect(cart()).toEqual([['A1', 13, 13]])
  await sale.say('K777两件单价八十')
  await sale.say('K777改成六件，A1打九折')
  expect(getCartSceneItems('sales')[1]).toMatchObject({ quantity: 6 })
})

it('understands a sentence without goods as one about those of the sentence before', async () => {
  const sale = openSale()
  await sale.say('A1红色M两件')
  await sale.choose('A1')
  // No goods are named, so the sentence is about the shirt of the one before, in the same colour
  // and size: 2 + 1 = 3.
  await sale.say('再来一件')
  expect(cart()).toEqual([['A1', 3, 3]])
  // Two more, or two in all?
  expect(await sale.say('不对，两件')).toEqual(['再加两件', '不对，改成两件', '都不是，我重新说'])
  expect(cart()).toEqual([['A1', 3, 3]])
  await sale.choose('不对，改成两件')
  await sale.say('蓝色也要一件')
  // The correction has set red to 2, and blue joins as its own cell with one piece. Taking blue
  // back must leave red alone, as the expectation after it shows.
  expect(cellsOf(getCartSceneItems('sales')[0]?.skuState, 'quantity')).toEqual({
    '红/M': 2,
    '蓝/M': 1,
  })
  await sale.say('蓝色不要了')
  expect(cart()).toEqual([['A1', 2, 2]])
  await sale.say('每件九块九')
  expect(cellsOf(getCartSceneItems('sales')[0]?.skuState, 'entered')).toMatchObject({ '红/M': 9.9 })
  await sale.say('清空')
  await sale.agree()
  // The cart is empty, so there are no goods left to which the sentence could refer, and none may
  // be brought back from the conversation.
  await sale.say('再来一件')
  expect(cart()).toEqual([])
})

it('asks again, with what was said once, when a line changes while the server thinks', async () => {
  const asked: (string | undefined)[][] = []
  // Alters the line behind the assistant's back before it answers. During the first request there
  // is no line yet; during the second it goes from 2 to 5, which makes the plan outdated.
  const sale = openSale(async function* (body, signal) {
    const texts = body.messages.map(({ turn }) => turn?.type === 'user_text_turn' && turn.text)
    asked.push(texts.filter((text) => text !== false))
    const [line] = getCartSceneItems('sales')
    if (line) useCartStore.getState().setCartQuantity('sales', line.id, 5)
    yield* askRules(body, signal)
  })
  await sale.say('K777两件单价八十')
  await sale.say('再来三件K777')
  // The third request repeats the second because of that change, and the sentence stands in it
  // once. On that round the quantity is already 5 and stays so, and 5 + 3 = 8.
  expect(asked).toEqual([
    ['K777两件单价八十'],
    ['K777两件单价八十', '再来三件K777'],
    ['K777两件单价八十', '再来三件K777'],
  ])
  expect(cart()).toEqual([['K777', 8, 0]])
})

it('leaves the sale of the next customer alone when an answer is late', async () => {
  const sale = openSale(async function* (body, signal) {
    const answer: AssistantEvent[] = []
    // Collects the whole answer first, so that it can be released while the write below is still
    // under way.
    for await (const event of askRules(body, signal)) answer.push(event)
    // It comes while the sale is written.
    void writeCarts(database, { billNo: 'SO-1' }, { sales: [] }, async () => {
      await new Promise((resolve) => setImmediate(resolve))
      // The document changes inside the write, after the answer has been released. The plan was
      // made for the old sale, so neither customer nor remark may land on the new one.
      documentKey = 'next'
    })
    yield* answer
  })
  await sale.say('客户王姐，备注周五来取')
  expect(sale.view().notice?.message).toBe('单据已经换了，刚才说的没有执行')
  expect(salesCheckout.read()).toMatchObject({ selectedCustomer: null, remark: '' })

  // Said before the last sale was written, and recognised after it.
  const next = openSale()
  // The third argument is the key of the sale during which the words were spoken. It differs from
  // the present one, so the recognised text is dropped.
  await next.session.hear('K777两件', next.screen, 'first')
  expect(next.view().notice?.message).toBe('单据已经换了，刚才说的没有执行')
  expect(cart()).toEqual([])
})

it('creates no product whose code belongs to goods off sale', async () => {
  await storeRows(database, { products: [offSale(SHOP.tenantId, 'C900')] })
  const sale = openSale()
  await sale.say('C900两件')
  // The code exists but is off sale. It has to be named as such, where an unknown code would be
  // offered as a new product.
  expect(sale.view().notice?.message).toBe('C900：已下架，不能销售')
  expect(cart()).toEqual([])
})

it('sells no colour that the goods never had, and no product with the name of a customer', async () => {
  const sale = openSale()
  await sale.say('A1绿色M两件')
  await sale.choose('A1')
  expect(sale.view().notice?.message).toBe('没有找到所说的规格，请换个说法')
  // The name has to be on file before the next agent is asked, as the product name it proposes is
  // checked against the customers.
  await storeRows(database, { customers: [{ tenant_id: SHOP.tenantId, name: '王五' }] })
  // As a language model might read 王五外套两件.
  const args = { productName: '王五外套', quantity: 2 }
  const guessed = openSale(async function* ({ screenAgent }) {
    if (!screenAgent) return
    const { screenId, snapshotId } = screenAgent
    // Puts customer and goods into one product name. The step must be refused on this side,
    // whatever the model says, and no such product created.
    const step = { op: 'invoke', toolName: 'addSalesProduct', args } as const
    yield { type: 'screenAgent', action: planOf({ screenId, snapshotId }, step) }
    yield { type: 'done' }
  })
  await guessed.say('王五外套两件')
  expect(guessed.view().notice?.message).toBe('王五是客户，请先说“客户王五”，再说商品')
  expect(cart()).toEqual([])
})

it('leaves the rest alone when the card is closed, and says so', async () => {
  const sale = openSale()
  await sale.say('K777两件，A1红色M两件，备注写加急')
  sale.session.dismissCard()
  // The goods before the card stay, the shirt in question and the remark after it are dropped, and
  // the message tells that part of the sentence was carried out.
  await vi.waitFor(() => expect(sale.view().flash?.message).toBe('已改购物车，其余步骤已取消'))
  expect(cart()).toEqual([['K777', 2, 0]])
  expect(salesCheckout.read().remark).toBe('')
})

// The three failures are a stream that ends without any event, an error event, and a plan whose
// snapshot is not that of the page. None may clear the cart, although clearing is what was asked
// for.
it.each<[string, AssistantEvent[], string]>([
  ['says nothing at all', [], '语音助手的回答中断了，请再说一次'],
  ['gives up', [{ type: 'error', message: '' }], '语音助手暂时连不上，请稍后再试'],
  [
    'plans for another screen',
    [
      {
        type: 'screenAgent',
        action: {
          kind: 'screen_agent',
          protocolVersion: SCREEN_AGENT_PROTOCOL_VERSION,
          screenId: 'sales',
          snapshotId: 'sa1_00000000',
          steps: [{ op: 'tap', targetRef: 'toolbar/clearCart' }],
          groupRefsByStep: [['1']],
          pending: [],
        },
      },
      { type: 'done' },
    ],
    '页面内容已变化，请再说一次',
  ],
])('keeps the cart as it was when the model %s', async (_case, events, notice) => {
  // Fills the cart through a working agent first. The scripted one is opened afterwards on the
  // same cart, so there is something to lose.
  await openSale().say('K777两件')
  const before = cart()
  const sale = openSale(async function* () {
    yield* events
  })
  await sale.say('清空')
  expect(cart()).toEqual(before)
  expect(sale.view().notice?.message).toBe(notice)
})

it('answers the question that the model asks with a card, and carries out what comes of it', async () => {
  const turns: unknown[] = []
  const sale = openSale(async function* ({ screenAgent, messages }) {
    const turn = messages.at(-1)?.turn
    turns.push(turn)
    if (!screenAgent) return
    const { screenId, snapshotId } = screenAgent
    const items = ['加急', '普通'].map((label) => ({ id: label, label }))
    const card = { kind: 'card', cardType: 'decision', cardId: '1', title: '备注写哪个？' } as const
    // The first turn is plain text and is answered by a question; the turn after the choice is of
    // another type and is answered by the step. The user's choice must therefore reach the model
    // as a turn with card id and label.
    if (turn?.type === 'user_text_turn') {
      const payload = { mode: 'select', items }
      yield { type: 'card', card: { ...card, interactionMode: 'blocking', payload } }
    } else {
      const step = { op: 'setValue', targetRef: 'document/remark', value: '加急' } as const
      yield { type: 'screenAgent', action: planOf({ screenId, snapshotId }, step) }
    }
    yield { type: 'done' }
  })
  expect(await sale.say('备注')).toEqual(['加急', '普通'])
  await sale.choose('加急')
  expect(turns).toMatchObject([{ text: '备注' }, { cardId: '1', selectedLabel: '加急' }])
  expect(salesCheckout.read().remark).toBe('加急')
})

it('tells the user of an older app to load the new one', async () => {
  const code = 'SCREEN_AGENT_PROTOCOL_OUTDATED'
  const sale = openSale(() => {
    // Thrown when the agent asks, before any event. The code decides on the message, as the
    // error's own is empty.
    throw new ApiClientError({ message: '', status: 409, code })
  })
  await sale.say('清空')
  expect(sale.view().notice?.message).toBe('语音能力已更新，请重启完成热更新')
})

it('waits for no answer that does not come', async () => {
  const sale = openSale(async function* () {
    await new Promise(() => {})
    yield { type: 'done' }
  })
  // Only these two timers are faked; the rest of the event loop has to run on, or the session
  // would not get as far as its time limit.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const heard = sale.session.hear('清空', sale.screen)
  await vi.advanceTimersByTimeAsync(30_000)
  // Real timers return before the sentence is awaited, so that whatever remains does not depend on
  // a clock that stands still.
  vi.useRealTimers()
  await heard
  expect(sale.view()).toMatchObject({
    phase: 'idle',
    notice: { message: '语音助手暂时连不上，请稍后再试' },
  })
})

it('ends the step that has begun when it is cancelled, and begins no other', async () => {
  const sale = openSale()
  // Cancels at the moment the first step begins. That step may finish, but the remark, which is
  // the second, must not be written.
  sale.session.view.subscribe(({ phase }) => {
    if (phase === 'executing') sale.session.cancel()
  })
  await sale.session.hear('K777两件，备注写加急', sale.screen)
  expect(salesCheckout.read().remark).toBe('')
  expect(sale.view().phase).toBe('idle')
})

it('writes nothing for whoever signs in while the server thinks', async () => {
  let answer = () => {}
  const thought = new Promise<void>((resolve) => {
    answer = resolve
  })
  const sale = openSale(async function* (body, signal) {
    await thought
    yield* askRules(body, signal)
  })
  const heard = sale.session.hear('K777两件', sale.screen)
  sale.session.close()
  // Stands for the next user, who starts with empty conversations. The held answer is released
  // after that and may touch neither the cart nor the messages.
  useScreenAgentConversationStore.setState({ messages: {} })
  answer()
  await heard
  expect(cart()).toEqual([])
  expect(useScreenAgentConversationStore.getState().messages).toEqual({})
})

describe('a sale that was spoken at home', () => {
  // Goes the way from the parameters of a spoken sale through the handoff and the plan to the
  // steps, which the open session then carries out. It returns the options of a card if one was
  // opened.
  const hear = async (sale: TestAgent, params: Readonly<Record<string, unknown>>) => {
    const heard = buildSalesHandoffFromAiParams(params)
    // Stops a test whose parameters yield no handoff, which would otherwise seem to pass with
    // nothing done.
    if (!heard) throw new Error('nothing was said')
    const { loadProduct } = spokenProductsOf(database, SHOP)
    const { steps } = await planSpokenSale({ handoffId: 'home', ...heard }, loadProduct)
    return sale.carryOut(steps)
  }

  it('counts and prices packs as they were said, and does not lose the rest with what is refused', async () => {
    const tenant_id = SHOP.tenantId
    const products = ['T1003', 'B2001'].map((code) => ({
      ...{ id: code, business_id: code, event_id: code, code, tenant_id },
      ...{
        sequence: 1,
        event_type: 'created',
        is_latest: true,
        status: 'active',
        spec_mode: 'single',
      },
    }))
    // Just this product has a pack size. The other one is asked for by the box without any, so its
    // pieces cannot be reckoned and it is refused, while the items after it still go through.
    const box = { product_business_id: 'T1003', pack_unit_name: '盒', pack_ratio: 12 }
    await storeRows(database, { products, product_unit_conversions: [{ ...box, tenant_id }] })
    const sale = openSale()
    await hear(sale, {
      initialItems: [
        { productBusinessId: 'B2001', quantity: 2, unit: '箱' },
        { productBusinessId: 'T1003', quantity: 2, unit: '盒', unitPrice: 720 },
        { productBusinessId: SHIRT, quantity: 1, colorName: '红', sizeName: 'M' },
        { pendingProductCode: 'N1', quantity: 3, unit: '件' },
      ],
    })
    expect(cart()).toEqual([
      ['T1003', 24, 0],
      ['A1', 1, 1],
      ['N1', 3, 0],
    ])
    const [boxes] = getCartSceneItems('sales')
    // Two boxes of 12 are 24 pieces. The 720 is the price of a box, so the line costs 2 × 720 =
    // 1440 and not 24 × 720.
    expect(calculateCartStats(boxes ? [boxes] : [], 'sales').totalAmount).toBe(1440)
    expect(sale.view().notice?.message).toContain('没有设置每包件数')
  })

  it('asks who a customer is that nobody knows, and lets him owe once he is on file', async () => {
    const sale = openSale()
    const initialItems = [{ pendingProductCode: 'N1', quantity: 2, unitPrice: 80 }]
    const said = { initialItems, initialCustomerName: '李四', initialPaidAmount: 0 }
    expect(await hear(sale, said)).toEqual(['新建客户', '继续使用散客'])
    await sale.choose('新建客户')
    // The callback for a new customer is a mock, so at this point nobody is selected yet and the
    // debt is refused. Once the customer is set by hand, the 0 paid that was said takes effect.
    expect(sale.view().notice?.message).toContain('欠款请先选择客户')
    salesCheckout.change({ selectedCustomer: { id: 'new', name: '李四', phone: '' } })
    expect(checkoutAmounts(160, salesCheckout.read()).paid).toBe(0)
  })

  // The goods always cost 160. Owing 100 therefore means 60 paid, on account means 0, and a bare
  // payment method means paid in full. Where no method is said, WeChat stands.
  it.each([
    ['微信', 'wechat', 'full'],
    ['付清了', 'wechat', 'full'],
    ['便宜十块，现金付了', 'cash', 'full'],
    ['支付宝付了一百', 'alipay', '100'],
    ['先付一百，剩下的欠着', 'wechat', '100'],
    ['还欠一百', 'wechat', '60'],
    ['收一百五', 'wechat', '150'],
    ['现金，记账', 'cash', '0'],
  ])('%s: is paid as on the sales screen', async (settled, paymentMethod, paidAmount) => {
    const text = `王姐N1两件单价八十，${settled}`
    const { sale = {} } = await readSpokenSale(rulesModel, text, {})
    const opened = runSalesResolver(sale, { customers: [], products: {} })
    await hear(openSale(), opened?.kind === 'navigate' ? opened.params : {})
    const atHome = salesCheckout.read()
    const selectedCustomer = { id: CUSTOMER.id }
    expect(atHome).toMatchObject({ selectedCustomer, paymentMethod, paidAmount })
    // Clears the sale between the two ways, so the second is built from the sentence alone and not
    // on top of the first.
    useCartStore.getState().finishScenes('sales')
    await openSale().say(text)
    // A new product has another id each time.
    const { agreed, ...said } = salesCheckout.read()
    // Both ways must leave the same form. Of an agreed total only the amount is compared, because
    // it also carries products, whose ids differ for goods created anew.
    expect({ ...said, agreed: agreed?.off }).toEqual({ ...atHome, agreed: atHome.agreed?.off })
  })

  it('leaves what was agreed for the goods that stand there', async () => {
    const sale = openSale()
    await sale.say('K777两件单价八十，优惠十块，备注加急')
    await hear(sale, { initialDiscount: 5, initialRemark: '周六来拿' })
    await hear(sale, { initialItems: [{ pendingProductCode: 'N2' }], initialDiscount: 0 })
    // Discounts add up, 10 + 5 = 15, and remarks are joined. The later goods come with a discount
    // of 0, which must not wipe out the 15.
    expect(salesCheckout.read()).toMatchObject({ discount: 15, remark: '加急，周六来拿' })
  })

  it('comes to what was said beside the goods that stand there', async () => {
    const sale = openSale()
    await sale.say('王姐K777两件单价八十')
    const initialItems = [{ pendingProductCode: 'N1', quantity: 2, unitPrice: 50 }]
    await hear(sale, { initialItems, initialTotal: 90 })
    // The goods that arrive cost 100 and were agreed at 90, which makes 10 off. The 160 already in
    // the cart have no part in that total.
    expect(salesCheckout.read().discount).toBe(10)
    await hear(sale, { initialItems, initialDue: 100, initialPaidAmount: 50 })
    expect(salesCheckout.read().paidAmount).toBe('50')
    await hear(sale, { initialItems, initialDue: 99, initialPaidAmount: 70 })
    expect(sale.view().notice?.message).toContain('请说付了多少')
    // The last sale cannot be settled together with what was there, so the assistant asks for the
    // payment and the 50 from before stays.
    expect(salesCheckout.read().paidAmount).toBe('50')
  })

  it('is no part of the sale of another customer, or of one that is paid otherwise', async () => {
    const spoken = { handoffId: '', source: 'ai', mode: 'append', items: [] } as const
    const wang = { ...spoken, customer: { id: CUSTOMER.id } }
    salesCheckout.change({ selectedCustomer: { id: CUSTOMER.id, name: CUSTOMER.name, phone: '' } })
    // The cart is still empty and a customer alone is selected. Even a sale for that same customer
    // counts as another one here, whereas with goods in the cart below it is taken as the same.
    expect([spoken, wang].map(isAnotherSale)).toEqual([true, true])
    salesCheckout.change({ selectedCustomer: null })
    await openSale().say('K777两件单价八十')
    expect([spoken, wang].map(isAnotherSale)).toEqual([false, true])
    salesCheckout.change({ selectedCustomer: { id: CUSTOMER.id, name: CUSTOMER.name, phone: '' } })
    const li = { ...spoken, unknownCustomerName: '李四' }
    expect([spoken, wang, li].map(isAnotherSale)).toEqual([false, false, true])
    // The five ways in which the same customer's spoken sale may be settled, in the order of the
    // expected lists below: nothing said, WeChat, cash, nothing paid, 100 paid.
    const settled = [
      {},
      { paymentMethod: 'wechat' },
      { paymentMethod: 'cash' },
      { paidAmount: 0 },
      { paidAmount: 100 },
    ] as const
    const findOthers = (paidAmount: string) => {
      salesCheckout.change({ paidAmount })
      return settled.map((settlement) => isAnotherSale({ ...wang, settlement }))
    }
    expect(findOthers('full')).toEqual([false, false, true, true, true])
    expect(findOthers('0')).toEqual([false, true, true, false, true])
    // Saying nothing about payment fits in each case. A part payment fits no settlement that was
    // said, not even another 100, whereas nothing paid goes with nothing paid, and WeChat with a
    // sale that is paid in full by it.
    expect(findOthers('100')).toEqual([false, true, true, true, true])
  })
})
