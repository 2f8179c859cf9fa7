/*
 * Asks the assistant questions and speaks sales to it over real HTTP, with `rulesModel` as its
 * model. One server is filled once with customers, goods and a sale of today, and the tests share
 * it: their expected figures, names and choices come from those rows. A sentence goes through
 * `converse`, which posts the turns and reads the streamed lines back as events. A card is
 * answered by sending the first sentence again together with the reply, since the request carries
 * the whole conversation. One test calls the sale answers directly, to put in a plan of its own.
 */
import {
  type AiChatMessage,
  decisionCardPayloadSchema,
  readAssistantEvent,
} from '@corvane/shared/ai'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startTestServer, type TestServer } from '../accounts/testServer'
import { pushChanges } from '../sync/testPush'
import { makeCaller, makeCustomer, makeProduct, makeSale, makeSku, pushOf } from '../sync/testRows'
import { addAssistantRoutes } from './assistantRoutes'
import { rulesModel } from './models/rules'
import { createSaleAnswers } from './sale/answerSale'

type UserTurn = NonNullable<AiChatMessage['turn']>

let server: TestServer
let token: string
let caller: ReturnType<typeof makeCaller>
// The order matters: the caller needs the ids of the registered user, and the rows need the
// caller. The hook has two minutes, as it also sets up the database.
beforeAll(async () => {
  server = await startTestServer((http, database) => addAssistantRoutes(http, database, rulesModel))
  const signedIn = await server.register('13900000001')
  token = signedIn.token
  const { id: userId, tenantId, shopId = '' } = signedIn.user
  caller = makeCaller({ userId, tenantId, shopId })
  // One name begins with the other, so the reader has to decide where a customer's name ends.
  const customers = ['王五', '王五金店'].map((name) => makeCustomer(caller, { name, phone: '' }))
  // K2001 and L2001 share their digits, so a spoken "2001" fits both and has to be asked about.
  // The price of 128 makes one yuan apiece hard to believe.
  const skirt = makeProduct(caller, { code: 'K2001__长裙', retailPrice: 128 })
  const trousers = makeProduct(caller, { code: 'L2001__长裤', retailPrice: 128 })
  const size = makeSku(caller, trousers)
  // Thirty dresses of one name, D10 to D39: index 0 gives D10 and index 29 gives D39.
  const dresses = Array.from({ length: 30 }, (_, index) =>
    makeProduct(caller, { code: `D${index + 10}__连衣裙` }),
  )
  const goods = { customers, products: [skirt, trousers, ...dresses], product_skus: [size] }
  const sale = makeSale(caller, { total: 88, skuBusinessId: String(size.businessId) })
  // The sale and its stock movements are moved to the present, or questions about today and the
  // last seven days would not find them.
  const now = Date.now()
  const sales_orders = sale.sales_orders?.map((header) => ({ ...header, billDate: now }))
  const stock_movements = sale.stock_movements?.map((sold) => ({ ...sold, occurredAt: now }))
  const today = {
    ...sale,
    sales_orders: sales_orders ?? [],
    stock_movements: stock_movements ?? [],
  }
  await pushChanges(server.database, caller, pushOf({ ...goods, ...today }))
}, 120_000)
afterAll(() => server.close())

const ask = (text: string) => converse('analytics', { type: 'user_text_turn', text })

/**
 * Sends each turn as a user's message and gives back the events in the order they came. It suits
 * only requests that are let in: a refusal has another status and fails here.
 */
async function converse(target: string, ...turns: UserTurn[]) {
  const response = await fetch(`${server.url}/api/ai/chat`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', authorization: `Bearer ${token}` },
    body: JSON.stringify({
      target,
      messages: turns.map((turn) => ({ role: 'user', turn })),
    }),
  })
  expect(response.status).toBe(200)
  // Each event is a line of its own. Without `trim` the line break after the last one would leave
  // an empty string to be read as an event.
  const lines = (await response.text()).trim().split('\n')
  return lines.map((line) => readAssistantEvent(line))
}

test('an answer is a card with the figures of the day, and then it ends', async () => {
  // `others` catches whatever follows the second event, so the test fails if the stream goes on
  // after `done`.
  const [card, end, ...others] = await ask('今天卖了多少？')
  expect(card).toMatchObject({
    type: 'card',
    card: {
      cardType: 'metrics',
      interactionMode: 'non_blocking',
      payload: { metrics: [{ value: '¥88' }, { value: '2件' }, { value: '1' }] },
    },
  })
  expect([end, others]).toEqual([{ type: 'done' }, []])
})

test.each([
  ['本月畅销款', 'list'],
  ['谁还欠款', 'text'],
  ['还没结清的客户', 'text'],
  ['最近30天销售趋势', 'chart'],
  ['这个月赚了多少', 'metrics'],
  ['本月营业额怎么样', 'metrics'],
  ['哪些货滞销', 'text'],
  ['哪些快没货了', 'list'],
  ['最近退货多少', 'text'],
  ['A100的进价', 'text'],
  ['库存还有多少', 'chart'],
  ['店员业绩', 'list'],
  ['哪个客户买得最多', 'text'],
  ['上月进货', 'text'],
  ['今天收款', 'text'],
  ['今天收了多少钱', 'text'],
  ['明天天气', 'text'],
])('%s is answered with a %s', async (question, kind) => {
  const events = await ask(question)
  const [first] = events
  // A card is known by its own type, such as `list` or `chart`; any other event by the event's
  // type, such as `text`.
  expect(first?.type === 'card' ? first.card.cardType : first?.type).toBe(kind)
  expect(events.at(-1)).toEqual({ type: 'done' })
})

test.each(['analytics', 'sales'])(
  '%s: a text as long as a book holds nobody up',
  async (target) => {
    // 600,000 characters of three bytes each make 1.8 MB. That is more than Fastify takes by
    // default but well under the route's 16 MiB, so the refusal comes from the assistant as an
    // ordinary text.
    const [answer] = await converse(target, {
      type: 'user_text_turn',
      text: '二十'.repeat(300_000),
    })
    expect(answer).toEqual({ type: 'text', delta: '说得太长了，请分几次说' })
  },
)

test('other assistants are not there yet, and nobody asks without signing in', async () => {
  // The body is well formed, so the 503 is about the target alone. Without a token the same body
  // gets 401, as the caller is identified before anything else.
  const body = { target: 'purchaseReturn', messages: [{ role: 'user', content: '两件' }] }
  expect(await server.ask('POST', '/api/ai/chat', { body, token })).toMatchObject({ status: 503 })
  expect(await server.ask('POST', '/api/ai/chat', { body })).toMatchObject({ status: 401 })
})

test('a screen of an older app is told to load the new one', async () => {
  // Little more than the version is sent: it is compared before the rest of the body is checked,
  // so an old screen gets this code and not a complaint about its fields.
  const body = { target: 'screenAgent', screenAgent: { protocolVersion: 7 }, messages: [] }
  const refused = await server.ask('POST', '/api/ai/chat', { body, token })
  expect(refused).toMatchObject({ status: 409, code: 'SCREEN_AGENT_PROTOCOL_OUTDATED' })
})

test('a spoken sale opens with its goods and customer, and comes to what was said', async () => {
  // "三件一共两百，微信" gives a quantity of 3, a total of 200 and WeChat as payment. T1003 is not among
  // the goods set up above, and goes to the screen as a code still to be looked up.
  const [opened] = await converse('sales', {
    type: 'user_text_turn',
    text: '王五 T1003 三件一共两百，微信',
  })
  expect(opened).toMatchObject({
    type: 'navigate',
    action: {
      screen: 'Sales',
      params: {
        initialItems: [{ pendingProductCode: 'T1003', quantity: 3 }],
        initialTotal: 200,
        initialCustomerName: '王五',
        initialPaymentMethod: 'wechat',
      },
    },
  })
})

test.each(['王五T1003两件转账', '王五T1003两件一共两百，付了两百，刷卡'])(
  '%s: opens a sale that nobody has paid yet',
  async (text) => {
    const [told, opened] = await converse('sales', { type: 'user_text_turn', text })
    expect(told).toEqual({ type: 'text', delta: '怎么收钱，请在销售单上再说一次' })
    const params = { initialItems: [{ pendingProductCode: 'T1003', quantity: 2 }] }
    expect(opened).toMatchObject({ type: 'navigate', action: { params } })
    // `toMatchObject` passes over extra fields, so the whole event is searched as text for a
    // payment that slipped in.
    expect(JSON.stringify(opened)).not.toMatch(/PaymentMethod|PaidAmount/)
  },
)

test('what comes back opens no sale', async () => {
  // A sale for the one coat-hanger word "退" would book goods out that are coming in, so the
  // sentence is refused whole, with the word that stopped it.
  const text = '王霞退T1003一件'
  const delta = '“退”没听懂，请换个说法'
  const [refusal, end] = await converse('sales', { type: 'user_text_turn', text })
  expect([refusal, end]).toEqual([{ type: 'text', delta }, { type: 'done' }])
})

test('a spoken sale knows where the name of a new customer ends', async () => {
  // 赵敏 is not among the customers, so no stored name can show where hers ends; the verb after it
  // has to.
  const text = '赵敏拿T1003两件'
  const [opened] = await converse('sales', { type: 'user_text_turn', text })
  expect(opened).toMatchObject({ action: { params: { initialCustomerName: '赵敏' } } })
})

test('a spoken sale gives nothing nearly away because somebody was misheard', async () => {
  // One yuan apiece against a retail price of 128: the sale is held back until somebody confirms
  // the price.
  const said: UserTurn = { type: 'user_text_turn', text: 'K2001长裙两件，一块一件' }
  const [question] = await converse('sales', said)
  const card = question?.type === 'card' ? question.card : undefined
  const payload = decisionCardPayloadSchema.parse(card?.payload)
  // The first choice is the one that confirms. Its id and label go back below as they came.
  const [meant] = payload.mode === 'select' ? payload.items : []
  expect([card?.title, meant?.label]).toEqual([
    expect.stringContaining('请确认：每件1元'),
    expect.stringContaining('没错：每件1元'),
  ])
  // Hard to believe, and meant.
  const [opened] = await converse('sales', said, {
    type: 'card_reply_turn',
    cardId: card?.cardId ?? '',
    cardType: 'decision',
    replyType: 'decision',
    decisionMode: 'select',
    selectedId: meant?.id,
    selectedLabel: meant?.label,
  })
  expect(opened).toMatchObject({ type: 'navigate' })
})

test('a sale that a language model has planned at home is checked, too', async () => {
  // The same price as in the spoken test, but here it comes ready from a plan. The check therefore
  // has to work on the plan's result and not only on the words.
  const args = { productName: '长裙', quantity: 2, salePrice: 1 }
  const operation = { op: 'invoke', toolName: 'addSalesProduct', args }
  const intents = [{ groupRef: '1', sourceText: '长裙两件', operation }]
  const planScreen = async () => ({ result: 'intent', intents, clarifications: [] })
  const log = { debug() {}, info() {}, warn() {}, error() {} }
  // This model can do nothing but plan, and gives the same plan whatever it is asked.
  const answerSale = createSaleAnswers(server.database, { planScreen }, log)
  const turn = { type: 'user_text_turn', text: '长裙两件，一块一件' } as const
  const messages = [{ role: 'user' as const, turn }]
  const [answer] = await answerSale(caller, { messages }, new AbortController().signal)
  expect(answer).toMatchObject({ card: { title: expect.stringContaining('请确认：每件1元') } })
})

test('a spoken sale opens with what is clear, and names what was left aside', async () => {
  // The first half is a complete sale. The second is named in a text ahead of the navigation, so
  // the clerk hears of it and the sale still opens.
  const text = 'T1003两件，隔壁中学表演用的'
  const [aside, opened] = await converse('sales', { type: 'user_text_turn', text })
  expect([aside, opened]).toMatchObject([
    { type: 'text', delta: '“隔壁中学表演”没听懂' },
    { type: 'navigate' },
  ])
})

test('a spoken sale knows where the name of a customer ends', async () => {
  const [question] = await converse('sales', { type: 'user_text_turn', text: '王五长裙两件' })
  const card = question?.type === 'card' ? question.card : undefined
  const payload = decisionCardPayloadSchema.parse(card?.payload)
  expect(payload.mode === 'resolve' && payload.items[0]?.options?.[0]?.label).toBe('K2001__长裙')
  // Refused for naming two customers. Had 王五金店 been read as 王五, both halves would belong to one
  // customer.
  const text = '王五长裙两件，王五金店长裙三件'
  const [refusal] = await converse('sales', { type: 'user_text_turn', text })
  expect(refusal).toEqual({ type: 'text', delta: '客户、付款方式和金额请各说一个' })
})

test('a spoken sale offers all goods of the name, and asks later who an unknown customer is', async () => {
  const [question] = await converse('sales', { type: 'user_text_turn', text: '连衣裙两件' })
  const card = question?.type === 'card' ? question.card : undefined
  const payload = decisionCardPayloadSchema.parse(card?.payload)
  // The first and the last code are looked for, so a list cut short at either end fails.
  const codes = payload.mode === 'resolve' && payload.items[0]?.options?.map(({ label }) => label)
  expect(codes).toContain('D10__连衣裙')
  expect(codes).toContain('D39__连衣裙')
  // 李四 is in no row and is passed on by name; "记账" means on credit, hence a paid amount of 0.
  const [opened] = await converse('sales', {
    type: 'user_text_turn',
    text: '客户李四，T1003两件，记账',
  })
  expect(opened).toMatchObject({
    action: { params: { initialCustomerName: '李四', initialPaidAmount: 0 } },
  })
})

test('a spoken sale asks which goods were meant, and goes on with the answer', async () => {
  const said: UserTurn = { type: 'user_text_turn', text: '2001红色M两件' }
  const [question] = await converse('sales', said)
  const card = question?.type === 'card' ? question.card : undefined
  const payload = decisionCardPayloadSchema.parse(card?.payload)
  const [line] = payload.mode === 'resolve' ? payload.items : []
  const [chosen, ...others] = line?.options ?? []
  // The trousers lead because the sale made in the setup falls within the last seven days; the
  // skirt has no sale there.
  expect(chosen).toMatchObject({ label: 'L2001__长裤', subtitle: '近7天销售过' })
  expect(others).toHaveLength(2)
  const [opened] = await converse('sales', said, {
    type: 'card_reply_turn',
    cardId: card?.cardId ?? '',
    cardType: 'decision',
    replyType: 'decision',
    decisionMode: 'resolve',
    resolvedItems: [
      { itemId: line?.itemId ?? '', selectedOptionId: chosen?.id ?? '', quantity: 2 },
    ],
  })
  // The reply names only the product and the quantity. Colour and size have to come from the first
  // sentence, which is why it is sent again.
  expect(opened).toMatchObject({
    action: {
      params: {
        initialItems: [
          { productBusinessId: chosen?.id, quantity: 2, colorName: '红色', sizeName: 'M' },
        ],
      },
    },
  })
})
