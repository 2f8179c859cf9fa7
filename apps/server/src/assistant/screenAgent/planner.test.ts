/*
 * Drives planScreenAction with mocked models, so that what is tested is how a plan is judged and
 * not how it is made. One case is about targets that the screen does not have, the other about
 * prices far below the usual one, which need a yes before any step is returned.
 */
import { buildScreenAgentRequestPayload } from '@corvane/shared/ai'
import { expect, it, vi } from 'vitest'
import { NO_WORDS } from '../reading/words/words'
import { planScreenAction } from './planner'

const SALES = buildScreenAgentRequestPayload('sales', {
  context: { productLines: [] },
  operables: [{ targetRef: 'toolbar/ocr', type: 'button', label: '拍照识别' }],
  toolNames: [],
})

it('tells a model once why its plan does not fit the screen, and takes no second one that does not', async () => {
  const plan = (targetRef: string) => ({
    result: 'intent',
    intents: [{ groupRef: '1', sourceText: '清空', operation: { op: 'tap', targetRef } }],
    clarifications: [],
  })
  // The first answer taps a target that the screen lacks, the second one that it has; the refusal
  // must reach the model with the second call.
  const planScreen = vi.fn().mockResolvedValueOnce(plan('footer/pay'))
  planScreen.mockResolvedValueOnce(plan('toolbar/ocr'))
  const action = await planScreenAction({ planScreen }, SALES, '清空')
  expect(action.steps).toEqual([{ op: 'tap', targetRef: 'toolbar/ocr' }])
  expect(planScreen).toHaveBeenLastCalledWith(
    expect.objectContaining({ refusal: 'unknown_target_ref:footer/pay' }),
  )
  // This answer holds for every later call, so asking again can't help and the user gets a
  // question instead of steps.
  planScreen.mockResolvedValue('nonsense')
  expect(await planScreenAction({ planScreen }, SALES, '清空')).toMatchObject({
    steps: [],
    pending: [{ question: '没听懂，请换个说法' }],
  })
})

it('asks before goods are nearly given away, whoever planned it, and takes a yes for nothing else', async () => {
  const request = buildScreenAgentRequestPayload('sales', {
    context: { productLines: [] },
    operables: [],
    toolNames: ['addSalesProduct'],
  })
  const planFor = (salePrice: number) => async () => ({
    result: 'intent',
    intents: [
      {
        groupRef: '1',
        sourceText: '-',
        operation: {
          op: 'invoke',
          toolName: 'addSalesProduct',
          args: { productCode: '26011', quantity: 2, salePrice },
        },
      },
    ],
    clarifications: [],
  })
  const findWords = async () => ({
    ...NO_WORDS,
    products: [{ number: '26011', name: '圆领T恤', price: 89 }],
  })
  const showCard = vi.fn()
  const plan = (salePrice: number, text: string) =>
    planScreenAction({ planScreen: planFor(salePrice) }, request, text, { findWords, showCard })
  expect((await plan(80, '两件八十')).steps).toHaveLength(1)
  // The plan is the same as before, but it has nothing for the freight in the sentence, and no
  // step comes back.
  expect((await plan(80, '两件八十，运费十五块')).steps).toEqual([])
  // 8 against the usual 89 is about nine percent, so the steps are held back and a card asks.
  expect((await plan(8, '两件八块')).steps).toEqual([])
  const [{ title, payload }] = showCard.mock.lastCall ?? []
  expect(title).toBe('26011平时89元，请确认：每件8元？')
  const yes = payload.items[0].label
  // The yes is bound to its price: the label of the card lets 8 through, but not 9.
  expect((await plan(8, yes)).steps).toHaveLength(1)
  expect((await plan(9, yes)).steps).toEqual([])
})
