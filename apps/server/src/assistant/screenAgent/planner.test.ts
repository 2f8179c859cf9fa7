import { buildScreenAgentRequestPayload } from '@corvane/shared/ai'
import { expect, it, vi } from 'vitest'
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
  const planScreen = vi.fn().mockResolvedValueOnce(plan('footer/pay'))
  planScreen.mockResolvedValueOnce(plan('toolbar/ocr'))
  const action = await planScreenAction({ planScreen }, SALES, '清空')
  expect(action.steps).toEqual([{ op: 'tap', targetRef: 'toolbar/ocr' }])
  expect(planScreen).toHaveBeenLastCalledWith(
    expect.objectContaining({ refusal: 'unknown_target_ref:footer/pay' }),
  )
  planScreen.mockResolvedValue('nonsense')
  expect(await planScreenAction({ planScreen }, SALES, '清空')).toMatchObject({
    steps: [],
    pending: [{ question: '没听懂，请换个说法' }],
  })
})
