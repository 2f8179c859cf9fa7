/*
 * Checks how planned steps are run against a screen's handlers, and then the decisions around such
 * a run: the words for a finished step, what a spoken answer picks from a card, when consent is
 * needed, and how replies and talks are stored. The runner tests get their handlers from `screen`
 * at the end, so the real registration and lookup of controls are exercised, with the callbacks
 * recording what was reached. The card, consent and wording tests pass plain data and compare the
 * outcome. Only the last test writes to the conversation store, which the whole module shares.
 */
import { aiChatBodySchema, type ScreenAgentStep } from '@corvane/shared/ai'
import { describe, expect, it, vi } from 'vitest'
import { buildConfirmReply, buildSelectReply } from '../decision/replies'
import { createEmptySnapshotBundle } from '../snapshot/bundle'
import { registerStringInputField, registerTapButton } from '../snapshot/operables'
import type { LocalDecision } from '../tools/results'
import { readCardAnswer } from './cardAnswer'
import { findNeededConsent } from './consent'
import { screenAgentConversationKey, screenAgentDocumentResourceKey } from './conversationKeys'
import { useScreenAgentConversationStore } from './conversations'
import { decisionCard, decisionReplyToTurn } from './messages'
import { executeScreenAgentSteps } from './runner'
import { resolveDecisionVoiceAnswer } from './spokenAnswer'
import { screenAgentSuccessMessage } from './successMessage'

/**
 * Used in two roles: the runner carries it out, and `findNeededConsent` has to recognise it as
 * emptying the list.
 */
const TAP: ScreenAgentStep = { op: 'tap', targetRef: 'toolbar/clearCart' }
const REMARK: ScreenAgentStep = { op: 'setValue', targetRef: 'document/remark', value: '加急' }
const CLEAR = { op: 'invoke', toolName: 'clearCollection', args: {} } as const
const QUESTION: LocalDecision = {
  title: '请选择商品',
  toolName: 'addSalesProduct',
  baseParams: {},
  options: [],
}

describe('the steps of the agent', () => {
  it('run in order and end with the words of the last tool', async () => {
    const done: string[] = []
    const handlers = screen({
      // `push` returns the new length. A number isn't a plain record, so the runner counts the
      // step as done.
      tap: () => done.push('tap'),
      remark: (text) => done.push(text),
      tool: async () => {
        done.push('tool')
        return { ok: true, flashLabel: '已清空' }
      },
    })
    expect(await executeScreenAgentSteps([TAP, REMARK, CLEAR], handlers)).toEqual({
      ok: true,
      lastPath: 'clearCollection',
      flashLabel: '已清空',
    })
    expect(done).toEqual(['tap', '加急', 'tool'])
    // The same tool now comes first. Its "已清空" must not survive the tap, which has no words of its
    // own: the label belongs to the last step, not to the last tool.
    const endsWithTap = await executeScreenAgentSteps([CLEAR, TAP], handlers)
    expect(endsWithTap).toEqual({ ok: true, lastPath: 'toolbar/clearCart' })
  })

  // The failing tap stands between two remarks. `failedAt` 1 and a single call of `remark` show
  // together that the first ran and the third didn't.
  it.each([
    ['a control that fails', [{ tap: () => ({ ok: false }) }], 'tap_failed:toolbar/clearCart'],
    ['a control that says why', [{ tap: () => ({ ok: false, error: 'locked' }) }], 'locked'],
    [
      'a control that breaks',
      [
        {
          // The thrown text stays out of the result, which carries the general code for this
          // target. Only an `error` that the control returns itself, such as "locked", is passed
          // on.
          tap: () => {
            throw new Error('no list')
          },
        },
      ],
      'tap_failed:toolbar/clearCart',
    ],
  ])('stop at %s', async (_case, [controls], error) => {
    const remark = vi.fn()
    const handlers = screen({ ...controls, remark })
    const result = await executeScreenAgentSteps([REMARK, TAP, REMARK], handlers)
    expect(result).toEqual({ ok: false, error, failedAt: 1, lastPath: 'toolbar/clearCart' })
    expect(remark).toHaveBeenCalledTimes(1)
  })

  it('stop at a name that only looks like a control', async () => {
    // Every ordinary object inherits `toString`, so a plain index into the handlers would find a
    // function and call it. As no control was reached, `lastPath` stays at the remark, whereas a
    // known tap that fails is named there itself.
    const steps: ScreenAgentStep[] = [REMARK, { op: 'tap', targetRef: 'toString' }]
    expect(await executeScreenAgentSteps(steps, screen({}))).toEqual({
      ok: false,
      error: 'unknown_tap_target:toString',
      failedAt: 1,
      lastPath: 'document/remark',
    })
  })

  it('wait for the user where a tool has to ask', async () => {
    const remark = vi.fn()
    const handlers = screen({
      remark,
      // A question is neither success nor error: the result has no `error` and no `failedAt`, and
      // `runPlan` relies on that to tell it from a failure.
      tool: async () => ({ ok: false, needsLocalDecision: QUESTION }),
    })
    expect(await executeScreenAgentSteps([CLEAR, REMARK], handlers)).toEqual({
      ok: false,
      needsLocalDecision: QUESTION,
      lastPath: 'clearCollection',
    })
    expect(remark).not.toHaveBeenCalled()
  })

  it('end before the next step once the run is cancelled', async () => {
    let isRunning = true
    const handlers = screen({
      // Cancels from within the first step. That step still ends normally, and the check before
      // the second one reports index 1.
      tap: () => {
        isRunning = false
      },
    })
    const result = await executeScreenAgentSteps([TAP, REMARK], handlers, {
      canCommit: () => isRunning,
    })
    expect(result).toEqual({ ok: false, error: 'stale_snapshot', failedAt: 1 })
  })
})

// The wording depends on more than the op: the same tool speaks of counted stock when
// `collectionRef` is "inventoryCheck", and a label loses its row or its "搜索结果：" before it is used.
it.each([
  [{ op: 'invoke', toolName: 'setLineQuantities', args: {} }, '已更新商品数量'],
  [
    { op: 'invoke', toolName: 'setLineQuantities', args: { collectionRef: 'inventoryCheck' } },
    '已更新实盘数量',
  ],
  [{ op: 'setValue', targetRef: 'document/businessDate', value: '' }, '已更新单据日期'],
  [{ op: 'setValue', targetRef: 'document/remark', value: '' }, '已更新备注'],
  [{ op: 'tap', targetRef: 'footer/save' }, '已完成操作'],
  [{ op: 'tap', targetRef: 'cart/lines/1/unit/pack' }, '已切换为按盒'],
  [{ op: 'tap', targetRef: 'cart/lines/1/specMode/single' }, '已切换为单规格'],
  [{ op: 'tap', targetRef: 'search/results/1' }, '已选择2001'],
  [{ op: 'tap', targetRef: 'settlement/other' }, '已完成：其他'],
] satisfies [ScreenAgentStep, string][])('tells what %j has done: %s', (step, message) => {
  // "footer/save" and "document/businessDate" have no label here. The first falls back to the
  // general words, the second has words of its own.
  const operables = Object.entries({
    'document/remark': '备注',
    'cart/lines/1/unit/pack': '第1行 按盒',
    'cart/lines/1/specMode/single': '第1行 单规格',
    'search/results/1': '搜索结果：2001',
    'settlement/other': '其他',
  }).map(([targetRef, label]) => ({ targetRef, label }))
  expect(screenAgentSuccessMessage(step, operables)).toBe(message)
})

describe('an answer to an open card', () => {
  // The names overlap on purpose: "王五" is in "王五金店", "李姐服饰" in "成都李姐服饰", "2001" in "12001". Their
  // order matters too, as "第二个" has to meet "王五金店".
  const CUSTOMERS = [
    '王五',
    '王五金店',
    '精选服饰',
    '李姐服饰',
    '成都李姐服饰',
    '都市丽人',
    '新建客户',
    '12001',
    '2001',
  ]

  // A part that fits several names chooses none: "20" is in both numbers, "李姐" in two shops. A
  // position must exist as well: `readOrdinal` gives 0 for "0" and undefined for "一百", and "第二行"
  // counts lines, not options.
  it.each([
    ['王五', '王五'],
    ['我要王五金店', '王五金店'],
    ['精选服饰', '精选服饰'],
    ['2001', '2001'],
    ['我要12001', '12001'],
    ['成都李姐服饰吧', '成都李姐服饰'],
    ['就要李姐服饰', '李姐服饰'],
    ['都市的', '都市丽人'],
    ['金的', '王五金店'],
    ['OK，拿王五的就行，谢谢老板', '王五'],
    ['王五，别的不要了', '王五'],
    ['李姐', 'none'],
    ['第二个', '王五金店'],
    ['选第三款商品', '精选服饰'],
    ['新建', '新建客户'],
    ['都不对', 'cancel'],
    ['算了吧', 'cancel'],
    ['第二行', 'none'],
    ['第一百个', 'none'],
    ['第0个', 'none'],
    ['20', 'none'],
    ['那个', 'none'],
  ])('"%s" means %s', (spoken, meaning) => {
    const options = CUSTOMERS.map((label) => ({ id: label, label }))
    const answer = resolveDecisionVoiceAnswer(spoken, options)
    // Each option has its label as id, so a choice reads as the name, and other outcomes as their
    // kind.
    expect(answer.kind === 'select' ? answer.id : answer.kind).toBe(meaning)
  })

  const AGAIN = '都不是，我重新说'
  // In these lists the first entry is the title of the card and the others are its options.
  const FOUND = ['请选择商品', '26003__不规则条纹T恤', '新建商品']
  const WAYS = ['是退回来的，还是换出去的？', '退的26012', '新的26012', AGAIN]
  const WHICH = ['说的是哪款商品？', '26022衬衫裙不要了', '26011圆领T恤不要了', AGAIN]
  const PRICE = ['26003平时69元，请确认：每件0元？', '再来两件M，没错：每件0元', AGAIN]
  // Pointing isn't naming: "就这款" chooses nothing even when one option is left. Words that merely
  // occur in an option don't suffice either, as "两件" shows for the price, while "对" does confirm
  // it.
  it.each([
    [FOUND, '就是这个', 'none'],
    [FOUND, '不选这个', 'none'],
    [FOUND, '新的', 'none'],
    [FOUND, '我要新建26003', '新建商品'],
    [FOUND, '我要条纹的那件', '26003__不规则条纹T恤'],
    [FOUND.slice(0, 2), '就这款', 'none'],
    [WAYS, '新的', '新的26012'],
    [WAYS, '是这个', 'none'],
    [WAYS, '都不是', 'cancel'],
    [WHICH, '26011', '26011圆领T恤不要了'],
    [WHICH, 'T恤不要了', 'none'],
    [WHICH, '算了', 'cancel'],
    [PRICE, '两件', 'none'],
    [PRICE, '对', '再来两件M，没错：每件0元'],
  ])('chooses of %j only what is named: "%s"', ([title = '', ...labels], spoken, meaning) => {
    const items = labels.map((label) => ({ id: label, label }))
    const card = decisionCard('card', title, { mode: 'select', items })
    const answer = readCardAnswer(spoken, card)
    // `chosen` is false unless the answer is a reply, so that the kind, "none" or "cancel", is
    // compared instead.
    const chosen = answer?.kind === 'reply' && decisionReplyToTurn(answer.reply).selectedId
    expect(chosen || answer?.kind).toBe(meaning)
  })

  it('counts beyond ten', () => {
    const options = Array.from({ length: 20 }, (_, index) => ({ id: `${index + 1}`, label: '' }))
    // The ids are positions counted from one. "十二" is read as 10 + 2 and "二十" as 10 * 2, so both
    // orders of the ten are covered.
    const chosen = ['第十二个', '第二十个'].map((text) => resolveDecisionVoiceAnswer(text, options))
    expect(chosen).toEqual(['12', '20'].map((id) => ({ kind: 'select', id })))
  })
})

describe('the user is asked first', () => {
  const price = (value: number, target: object) =>
    ({
      op: 'invoke',
      toolName: 'changeSalePrices',
      args: { operation: 'set', value, target },
    }) as const
  const remove = (lineRef: string) =>
    ({ op: 'tap', targetRef: `cart/lines/${lineRef}/delete` }) as const
  // A field takes text, hence "0" here and the number 0 in `price`. Both have to count as giving
  // goods away.
  const free = (lineRef: string) =>
    ({ op: 'setValue', targetRef: `cart/lines/${lineRef}/price`, value: '0' }) as const

  it.each<[string, ScreenAgentStep[], string | undefined]>([
    ['a list is emptied', [REMARK, TAP], '清空'],
    ['one of several is', [CLEAR], '清空'],
    ['its lines go one by one', [remove('a'), remove('b')], '清空'],
    ['one line goes', [remove('a')], undefined],
    ['all is given away', [price(0, { scope: 'all' })], '改成 0 元'],
    ['all is given away line by line', [free('a'), free('b')], '改成 0 元'],
    ['one line is free', [price(0, { scope: 'lines', lineRefs: ['a'] })], undefined],
    ['all gets a price', [price(5, { scope: 'all' })], undefined],
  ])('when %s', (_case, steps, label) => {
    // The list has just these two lines, so steps that touch a and b touch everything, and one
    // that touches a alone needs no consent.
    const lineTargets = ['a', 'b'].map((lineRef) => ({ lineRef, itemId: lineRef, label: lineRef }))
    expect(findNeededConsent(steps, { lineTargets })?.confirmLabel).toBe(label)
  })
})

it('tells the assistant how its card was answered, in a form that the server takes', () => {
  const shirt = { id: 'p1', label: 'K305', entityType: 'product' } as const
  const replies = [buildSelectReply('card', shirt), buildConfirmReply('card')]
  const messages = replies.map((reply) => ({ role: 'user', turn: decisionReplyToTurn(reply) }))
  expect(messages).toMatchObject([{ turn: { selectedId: 'p1' } }, { turn: { confirmed: true } }])
  // If the schema dropped or changed a field of a turn, the parsed body would differ from what was
  // sent.
  expect(aiChatBodySchema.parse({ messages })).toEqual({ messages })
})

it('keeps the talk about one document apart from all others', () => {
  const shop = { tenantId: 't1', shopId: 's1' }
  // A blank document key falls back to the key of the shop, and a blank resource key to the bare
  // screen id, with no separator left over.
  expect(screenAgentDocumentResourceKey({ ...shop, documentKey: '  ' })).toBe('t1:s1')
  expect(screenAgentDocumentResourceKey({ ...shop, documentKey: ' d ' })).toBe('t1:s1:d')
  expect(screenAgentConversationKey('purchase', ' t1:s1 ')).toBe('purchase::t1:s1')
  expect(screenAgentConversationKey('purchase', ' ')).toBe('purchase')

  const talks = () => Object.keys(useScreenAgentConversationStore.getState().messages)
  const { append, resetPurchaseScreenAgentSessions } = useScreenAgentConversationStore.getState()
  // "purchaseReturn" begins with "purchase" and must still survive the reset, so comparing the
  // start of a key isn't enough.
  for (const key of ['purchase::t1:s1', 'purchaseOcr::t1:s1:d', 'purchaseReturn::t1:s1']) {
    append(key, { role: 'assistant', content: '' })
  }
  resetPurchaseScreenAgentSessions()
  // Lists every key in the store, so a talk that another test leaves behind would show up here.
  expect(talks()).toEqual(['purchaseReturn::t1:s1'])
})

/**
 * The callbacks may return anything, as the runner has to judge outcomes that it can't rely on
 * being typed.
 */
function screen({
  tap = () => undefined,
  remark = () => undefined,
  tool,
}: {
  readonly tap?: () => unknown
  readonly remark?: (text: string) => unknown
  readonly tool?: () => Promise<Awaited<ReturnType<Invoke>>>
}) {
  const bundle = createEmptySnapshotBundle({})
  registerTapButton(bundle, 'toolbar/clearCart', '清空', tap)
  registerStringInputField(bundle, 'document/remark', '备注', '', remark)
  // Replaces the whole `invoke` map, so `clearCollection` is the only tool that such a screen
  // knows.
  return tool ? { ...bundle.handlers, invoke: { clearCollection: tool } } : bundle.handlers
}

/**
 * Derived from the bundle, so a changed tool signature shows up here when types are checked.
 */
type Invoke = ReturnType<typeof createEmptySnapshotBundle>['handlers']['invoke'][string]
