/*
 * Checks what planScreenAction makes of spoken sentences on two made-up screens, one for sales and
 * one for purchase returns. Most cases run the real rules from text to steps and compare steps and
 * open questions. The last test puts a mocked planner in their place, to see how plans that don't
 * fit the screen are handled. The screens are shared by the tests, so a changed line, control or
 * tool name can alter several expectations.
 */
import {
  buildScreenAgentRequestPayload,
  type ScreenAgentOperable,
  type ScreenAgentScreenId,
} from '@corvane/shared/ai'
import { describe, expect, it, vi } from 'vitest'
import { planScreenAction } from './planner'
import { screenRules } from './rules/screenRules'

const line = (lineRef: string) => ({
  lineRef,
  specMode: 'single' as const,
  isNewProductDraft: false,
  canRegisterSpecs: true,
})

/**
 * Row one can have its quantity set and row two can be deleted; the expected steps name these very
 * refs.
 */
const operables: ScreenAgentOperable[] = [
  { targetRef: 'document/remark', type: 'input', label: '备注', value: '' },
  { targetRef: 'toolbar/ocr', type: 'button', label: '拍照识别' },
  { targetRef: 'cart/lines/a/qty', type: 'input', label: '第1行数量', value: 1, lineRef: 'a' },
  { targetRef: 'cart/lines/b/delete', type: 'button', label: '删除第2行', lineRef: 'b' },
]

/**
 * Lines a and b are the first and second row, which is how "第二行" comes to mean b. The tools for
 * slips, stocktakes and transfers are left out, so the rules that need them pass.
 */
const SALES = buildScreenAgentRequestPayload('sales', {
  context: { productLines: [line('a'), line('b')] },
  operables,
  toolNames: ['addSalesProduct', 'changeSalePrices', 'resolveSalesCustomer'],
})

/**
 * The active collection comes back as collectionRef in the expected arguments; the sales screen
 * has none.
 */
const RETURN = buildScreenAgentRequestPayload('purchaseReturn', {
  context: {
    activeCollectionRef: 'purchaseReturn',
    canEdit: true,
    canViewPrice: true,
    canViewInventory: true,
    supplierId: null,
    supplierLocked: false,
    productLines: [],
  },
  operables: [],
  toolNames: ['addExistingProduct', 'changeDealPrices', 'resolvePurchaseReturnSupplier'],
})

/**
 * Checks the keys against the known screens, yet keeps them exact, so that a screen name in the
 * table below can be used as an index.
 */
const SCREENS = { sales: SALES, purchaseReturn: RETURN } satisfies Partial<
  Record<ScreenAgentScreenId, typeof SALES>
>

describe('the rules understand', () => {
  const invoke = (toolName: string, args: object) => ({ op: 'invoke', toolName, args })
  const add = (args: object) => invoke('addSalesProduct', args)
  const red = { axis1Value: '红色', axis2Value: 'M' }

  // Discounts are expected as the change in percent: 八五折 leaves 85 of 100, so the value is -15,
  // and 九折 gives -10. An amount off is a negative delta, as -5 for 便宜五块.
  it.each([
    [
      'sales',
      '26246 红色 M 两件',
      add({ productCode: '26246', unit: '件', matrixQuantities: [{ ...red, quantity: 2 }] }),
    ],
    [
      'sales',
      '二六二四六红色M两件',
      add({ productCode: '26246', unit: '件', matrixQuantities: [{ ...red, quantity: 2 }] }),
    ],
    [
      'sales',
      'T1003两件八十',
      add({ productCode: 'T1003', unit: '件', quantity: 2, salePrice: 80 }),
    ],
    ['sales', '百褶裙三件', add({ productName: '百褶裙', unit: '件', quantity: 3 })],
    ['sales', '客户王五', invoke('resolveSalesCustomer', { name: '王五' })],
    ['sales', '客户13800001111', invoke('resolveSalesCustomer', { phone: '13800001111' })],
    [
      'sales',
      '全部便宜五块',
      invoke('changeSalePrices', { target: { scope: 'all' }, operation: 'delta', value: -5 }),
    ],
    [
      'sales',
      '第二行打八五折',
      invoke('changeSalePrices', {
        target: { scope: 'lines', lineRefs: ['b'] },
        operation: 'percent',
        value: -15,
      }),
    ],
    ['sales', '第一行改成五件', { op: 'setValue', targetRef: 'cart/lines/a/qty', value: 5 }],
    ['sales', '删掉第二行', { op: 'tap', targetRef: 'cart/lines/b/delete' }],
    ['sales', '备注写加急', { op: 'setValue', targetRef: 'document/remark', value: '加急' }],
    ['sales', '打开拍照识别', { op: 'tap', targetRef: 'toolbar/ocr' }],
    ['purchaseReturn', '退给abc服饰', invoke('resolvePurchaseReturnSupplier', { name: 'abc服饰' })],
    [
      'purchaseReturn',
      '加2001红色M三件',
      invoke('addExistingProduct', {
        collectionRef: 'purchaseReturn',
        productCode: '2001',
        unit: '件',
        matrixQuantities: [{ ...red, quantity: 3 }],
      }),
    ],
    [
      'purchaseReturn',
      '全部打九折',
      invoke('changeDealPrices', {
        collectionRef: 'purchaseReturn',
        target: { scope: 'all' },
        operation: 'percent',
        value: -10,
      }),
    ],
  ] as const)('on %s: %s', async (screen, text, step) => {
    const action = await planScreenAction(screenRules, SCREENS[screen], text)
    // Looked at first, so that a sentence that wasn't understood fails with its question in the
    // output.
    expect(action.pending).toEqual([])
    expect(action.steps).toEqual([step])
  })

  it('several wishes in one sentence, each for itself', async () => {
    const { steps, groupRefsByStep, pending } = await planScreenAction(
      screenRules,
      SALES,
      '2001两件，然后2002三件，保存',
    )
    // Extra fields are ignored here, but the length of the list counts: saving must not add a
    // third step.
    expect(steps).toMatchObject([
      { args: { productCode: '2001', quantity: 2 } },
      { args: { productCode: '2002', quantity: 3 } },
    ])
    // Numbers follow the place of the wish in the sentence, and the two goods stay separate steps.
    expect(groupRefsByStep).toEqual([['wish1'], ['wish2']])
    // Saving is left to the user: the third wish ends as a question.
    expect(pending).toMatchObject([{ question: '请您自己点保存' }])
  })

  it('what it must not guess', async () => {
    const ask = async (text: string) =>
      (await planScreenAction(screenRules, SALES, text)).pending.map(({ question }) => question)
    // One count for two colours can mean four pieces or two, so it is asked.
    expect(await ask('2001红黑两件')).toEqual(['每个规格2件，还是合计2件？'])
    // The screen has two rows.
    expect(await ask('第九行改成五件')).toEqual(['没有第九行'])
    // No rule answers this, so the fallback question quotes the words.
    expect(await ask('嗯')).toEqual(['“嗯”没听懂，请换个说法'])
  })
})

it('tells a model once why its plan does not fit the screen, and takes no second one that does not', async () => {
  // Builds a plan with a single tap, in the shape a planner returns; the target decides whether it
  // fits.
  const plan = (targetRef: string) => ({
    result: 'intent',
    intents: [{ groupRef: '1', sourceText: '清空', operation: { op: 'tap', targetRef } }],
    clarifications: [],
  })
  // The sales screen has no footer/pay, so the first plan is refused; toolbar/ocr exists, so the
  // second passes.
  const planScreen = vi.fn().mockResolvedValueOnce(plan('footer/pay'))
  planScreen.mockResolvedValueOnce(plan('toolbar/ocr'))
  const action = await planScreenAction({ planScreen }, SALES, '清空')
  expect(action.steps).toEqual([{ op: 'tap', targetRef: 'toolbar/ocr' }])
  // The second call has to carry the reason and the ref that was refused, or the model couldn't
  // correct itself.
  expect(planScreen).toHaveBeenLastCalledWith(
    expect.objectContaining({ refusal: 'unknown_target_ref:footer/pay' }),
  )
  // The two prepared answers are used up by now, so each further call gets this one. It isn't a
  // plan at all, and the result is one general question and no step.
  planScreen.mockResolvedValue('nonsense')
  expect(await planScreenAction({ planScreen }, SALES, '清空')).toMatchObject({
    steps: [],
    pending: [{ question: '没听懂，请换个说法' }],
  })
})
