import { createServer } from 'node:http'
import { buildScreenAgentRequestPayload } from '@corvane/shared/ai'
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import { NO_WORDS } from '../reading/words/words'
import { type PlanOptions, planScreenAction } from '../screenAgent/planner'
import { createHttpPlanner } from './httpScreen'

/** One after another; the last goes on. Undefined hangs up. */
let answers: (string | undefined)[] = []
let asked: string[] = []

/** Somebody's cloud. */
const cloud = createServer(async (request, response) => {
  let body = ''
  for await (const part of request) body += part
  asked.push(body)
  const content = answers.length > 1 ? answers.shift() : answers[0]
  if (content === undefined) response.destroy()
  else response.end(JSON.stringify({ choices: [{ message: { content } }] }))
})
beforeAll(() => new Promise<void>((resolve) => cloud.listen(0, '127.0.0.1', resolve)))
afterAll(() => cloud.close())
beforeEach(() => {
  asked = []
})

const SALE = buildScreenAgentRequestPayload('sales', {
  context: { productLines: [] },
  operables: [{ targetRef: 'document/remark', type: 'input', label: '备注', value: '' }],
  toolNames: ['addSalesProduct'],
})

function plan(text: string, sale: typeof SALE, options: PlanOptions) {
  const address = cloud.address()
  const port = typeof address === 'object' ? address?.port : undefined
  const url = `http://127.0.0.1:${port}/v1/chat/completions`
  const model = createHttpPlanner({ url, model: 'ear', key: 'secret' })
  return planScreenAction(model, sale, text, options)
}

const say = (text: string) =>
  plan(text, SALE, {
    history: [{ role: 'assistant', text: '备注写什么？' }],
    showCard: (card) => asked.push(card.title),
  })

const REMARK = { op: 'setValue', targetRef: 'document/remark', value: '加急' }
const planOf = (operation: object) =>
  JSON.stringify({
    result: 'intent',
    intents: [{ groupRef: '1', sourceText: '加急', operation }],
    clarifications: [],
  })

it('plans with what the screen offers and what was said before', async () => {
  const fenced = `\`\`\`json\n${planOf(REMARK)}\n\`\`\``
  const thoughts = '<think>{"result"：应该是备注</think>'
  for (const answer of [
    fenced,
    `好的，{备注}改好了：\n${planOf(REMARK)}\n请查看。`,
    thoughts + fenced,
  ]) {
    answers = [answer]
    expect((await say('加急')).steps).toEqual([REMARK])
  }
  expect(asked).toHaveLength(3)
  expect(asked[0]).toMatch(/addSalesProduct.*document\/remark.*备注写什么？.*加急/s)
})

it('reckons with what whoever is named paid before', async () => {
  answers = [planOf(REMARK)]
  const [line, another] = ['A1', 'A2'].map((label, place) => {
    const kept = { specMode: 'single', isNewProductDraft: false, canRegisterSpecs: false } as const
    return { lineRef: label, label, quantity: 1, unitPrice: 99, isPriceSaid: place === 1, ...kept }
  })
  const productLines = [line, another].flatMap((each) => each ?? [])
  const sale = buildScreenAgentRequestPayload('sales', {
    ...SALE.snapshot,
    context: { productLines },
  })
  const products = ['A1', 'A2'].map((number) => {
    return { id: number, number, name: '', price: 99, colors: [], sizes: [] }
  })
  const findDeals = async () =>
    products.map(({ id }) => ({ productId: id, axis1Value: null, axis2Value: null, price: 60 }))
  const findWords = async () => ({ ...NO_WORDS, customers: ['王姐'], products, findDeals })
  await plan('王姐的，还欠100', sale, { findWords })
  // What was typed stays.
  expect(asked[0]).toMatch(/"unitPrice\\":60.*"unitPrice\\":99.*"A1\\":60/s)
})

it.each([
  ['nonsense', '好的，已经改好了！'],
  ['half an answer', planOf(REMARK).slice(0, 40)],
  ['a control that is not there', planOf({ ...REMARK, targetRef: 'footer/pay' })],
])(
  'answers %s twice: nothing is done, and the user is asked for other words',
  async (_, answer) => {
    answers = [answer]
    expect(await say('加急')).toMatchObject({
      steps: [],
      pending: [{ question: '没听懂，请换个说法' }],
    })
    expect(asked).toHaveLength(2)
    expect(asked[1]).toContain('上一次的回答不能用')
  },
)

it('asks with a card, and tells whoever asked that nobody answers', async () => {
  const items = [{ id: 'a', label: '加急' }]
  answers = [JSON.stringify({ result: 'decision', decision: { mode: 'select', items } })]
  expect(await say('加急')).toMatchObject({ steps: [], pending: [] })
  expect(asked[1]).toBe('请选择')
  answers = [undefined]
  await expect(say('加急')).rejects.toThrow()
})
