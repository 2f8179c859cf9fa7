import { createServer, type ServerResponse } from 'node:http'
import { readAssistantEvent } from '@corvane/shared/ai'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { startTestServer, type TestServer } from '../../accounts/testServer'
import { pushChanges } from '../../sync/testPush'
import { makeCaller, makeSale, pushOf } from '../../sync/testRows'
import { addAssistantRoutes } from '../assistantRoutes'
import { createHttpModel } from './http'

type Reply = (response: ServerResponse) => void

/** One for each round, the last again and again. */
let replies: readonly Reply[] = []
let requests: string[] = []

/** Somebody's cloud. */
const cloud = createServer(async (request, response) => {
  let body = ''
  for await (const part of request) body += part
  requests.push(body)
  replies[Math.min(requests.length, replies.length) - 1]?.(response)
})

const send = (message: object): Reply => {
  return (response) => response.end(JSON.stringify({ choices: [{ message }] }))
}
const say = (content: string) => send({ content })
const call = (name: string, given: object) =>
  send({
    content: null,
    tool_calls: [
      { id: name, type: 'function', function: { name, arguments: JSON.stringify(given) } },
    ],
  })
const query = (sql: string) => call('runCheckedSqlQuery', { sql })

let server: TestServer
let owner: string
let other: string
beforeAll(async () => {
  await new Promise<void>((resolve) => cloud.listen(0, '127.0.0.1', resolve))
  const address = cloud.address()
  const port = typeof address === 'object' ? address?.port : undefined
  const url = `http://127.0.0.1:${port}/v1/chat/completions`
  const model = createHttpModel({ url, model: 'bookkeeper', key: 'secret' })
  server = await startTestServer((http, database) => addAssistantRoutes(http, database, model))
  const { token, user } = await server.register('13900000001')
  const caller = makeCaller({ userId: user.id, tenantId: user.tenantId, shopId: user.shopId ?? '' })
  const sale = makeSale(caller, { billNo: 'SO1', total: 88, at: Date.now() })
  await pushChanges(server.database, caller, pushOf(sale))
  owner = token
  other = (await server.register('13900000002')).token
}, 120_000)
afterAll(async () => {
  await server.close()
  cloud.close()
})
beforeEach(() => {
  requests = []
})

const QUESTION = { type: 'user_text_turn', text: '卖了多少？' }

function ask(token: string, turn: object = QUESTION) {
  return fetch(`${server.url}/api/ai/chat`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', authorization: `Bearer ${token}` },
    body: JSON.stringify({
      target: 'analytics',
      messages: [{ role: 'user', turn }],
    }),
  })
}

async function read(response: Response) {
  return (await response.text()).trim().split('\n').map(readAssistantEvent)
}

test('a model looks into the books, is told what it did wrong, and shows and says what it found', async () => {
  const metrics = [{ label: '净销售额', value: '¥88' }]
  replies = [
    query('select * from users'),
    query("select amount from sales where bill_no = 'SO1'"),
    call('presentMetrics', { title: '销售', metrics }),
    say('一共 88 元。'),
  ]
  expect(await read(await ask(owner))).toMatchObject([
    { type: 'card', card: { title: '销售', payload: { metrics } } },
    { type: 'text', delta: '一共 88 元。' },
    { type: 'done' },
  ])
  const [, refused, found] = requests
  expect(refused).toContain('\\"error\\"')
  expect(found).toContain('{\\"rows\\":[{\\"amount\\":88}]}')
}, 120_000)

test('a model that asks whom the user means waits for the answer, and learns who it is', async () => {
  const items = [
    { id: 'a', label: '王芳（批发）' },
    { id: 'b', label: '王芳（零售）' },
  ]
  replies = [call('presentDecision', { title: '哪一位王芳？', items }), say('我猜是批发的')]
  expect(await read(await ask(owner))).toMatchObject([
    { card: { cardType: 'decision', interactionMode: 'blocking', payload: { items } } },
    { type: 'done' },
  ])
  requests = []
  replies = [say('<think>批发的？</think>她买了三件。')]
  const reply = { type: 'card_reply_turn', cardType: 'decision', replyType: 'decision' }
  const chosen = { cardId: 'which', decisionMode: 'select', selectedId: 'b', selectedLabel: '王芳' }
  const [answer] = await read(await ask(owner, { ...reply, ...chosen }))
  expect(requests[0]).toContain('王芳（id：b）')
  expect(answer).toEqual({ type: 'text', delta: '她买了三件。' })
})

test.each([
  ['fails', (response: ServerResponse) => response.writeHead(500).end('secret figures')],
  ['never comes to an answer', call('noSuchTool', {})],
])('when the model %s, the asker is told so and reads nothing of its own', async (_, reply) => {
  replies = [reply]
  expect(await read(await ask(owner))).toEqual([{ type: 'error', message: '回答时出错，请重试' }])
  expect(requests.length).toBeLessThan(10)
})

test('one who asks again and again leaves room for others', async () => {
  const waiting: ServerResponse[] = []
  replies = [(response) => waiting.push(response)]
  const asked = [ask(owner), ask(owner)]
  await expect.poll(() => waiting).toHaveLength(2)
  const refused = await ask(owner)
  expect([refused.status, await refused.text()]).toEqual([503, expect.stringContaining('上一个')])
  const others = ask(other)
  await expect.poll(() => waiting).toHaveLength(3)
  replies = [say('好')]
  for (const response of waiting) say('好')(response)
  const done = [{ type: 'text', delta: '好' }, { type: 'done' }]
  for (const answer of [...asked, others]) expect(await read(await answer)).toEqual(done)
  expect(await read(await ask(owner))).toEqual(done)
})
