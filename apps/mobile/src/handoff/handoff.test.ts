/*
 * Checks how work is handed to the entry screens of documents, from building it to applying it.
 * The first tests turn loose parameters of the assistant into a sales handoff. The others push
 * through the `navigate` functions or straight into a store, then read the queues or let the
 * consumer hook empty them. The stores are shared by all tests here, so they are bound to no user
 * before each one.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { showAlert } from '../platform/alert'
import { openTestScreen } from '../platform/testScreen'
import { bindAllUserScopedStores } from '../services/session/userScopedStores'
import {
  navigateToPurchaseWithHandoff,
  navigateToReceiptWithHandoff,
  navigateToSalesWithHandoff,
} from './navigate'
import { buildSalesHandoffFromAiParams } from './salesHandoff'
import {
  usePurchaseHandoffStore,
  useReceiptHandoffStore,
  useSalesAiContinueModeStore,
  useSalesHandoffStore,
  useSalesProductDraftHandoffStore,
} from './stores'
import { useDocumentHandoffConsumer } from './useDocumentHandoffConsumer'

// Vitest moves this call above the imports, so the consumer hook gets the mocked alert as well.
vi.mock('../platform/alert', () => ({ showAlert: vi.fn() }))

const workspace = { tenantId: 'tenant', shopId: 'shop' }
const navigation = { navigate: vi.fn() }

beforeEach(() => {
  bindAllUserScopedStores(undefined)
  // The last test compares the full list of alerts, so calls from earlier tests must be forgotten.
  vi.clearAllMocks()
})

describe('what the assistant opens the sales screen with', () => {
  // Values of the wrong type are dropped one by one: the phone 138, the quantity '2' and the
  // discount '5' are missing from the results. When nothing useful is left, the result is null
  // rather than an empty handoff.
  test.each<[string, unknown, unknown]>([
    ['nothing', null, null],
    ['a blank remark', { initialRemark: '  ' }, null],
    ['no list of goods', { initialItems: 'shirt', initialDiscount: '5' }, null],
    [
      'a customer alone',
      { initialCustomerId: 'c1', initialCustomerPhone: 138 },
      { items: [], customer: { id: 'c1' } },
    ],
    [
      'a customer whom nobody knows',
      { initialCustomerName: '李四' },
      { items: [], unknownCustomerName: '李四' },
    ],
    [
      'lines that name no product, an existing one, a new one or both',
      {
        initialItems: [
          { quantity: 2 },
          null,
          { productBusinessId: 'p1', quantity: '2', unit: '手' },
          { pendingProductCode: 'A1', linePricing: { entered: { value: 12 }, catalog: 'x' } },
          { productBusinessId: 'p2', pendingProductCode: 'A2', linePricing: {} },
        ],
      },
      {
        items: [
          { productBusinessId: 'p1', unit: '手' },
          { pendingProductCode: 'A1', linePricing: { entered: 12 } },
          { productBusinessId: 'p2' },
        ],
      },
    ],
    [
      'a payment method that the shop has not',
      { initialPaymentMethod: 'other', initialDiscount: 5 },
      { items: [], settlement: { discount: 5 } },
    ],
  ])('%s', (_name, params, expected) => {
    // An expected null stays null; anything else is completed with the source and mode that these
    // handoffs share.
    const payload = expected && { source: 'ai', mode: 'append', ...expected }
    expect(buildSalesHandoffFromAiParams(params)).toEqual(payload)
  })
})

test('a handoff waits for its screen with an id and a source', () => {
  // Neither id nor source is given, so both are filled in. The id ends in 1 because it is the
  // first one drawn from the counter in this file; a test above that draws one would change that.
  navigateToPurchaseWithHandoff(navigation, { mode: 'append', items: [] })
  // An id and a source that are given are kept, and the counter isn't touched.
  navigateToReceiptWithHandoff(navigation, { mode: 'append', handoffId: 'mine', source: 'ai' })
  expect(usePurchaseHandoffStore.getState().consumeAll()).toEqual([
    {
      handoffId: expect.stringMatching(/^purchase-handoff-[0-9a-z]+-1$/),
      source: 'detail',
      mode: 'append',
      items: [],
    },
  ])
  // Consuming empties the queue, so the same work can't be taken up twice.
  expect(usePurchaseHandoffStore.getState().consumeAll()).toEqual([])
  expect(useReceiptHandoffStore.getState().queue).toMatchObject([
    { handoffId: 'mine', source: 'ai' },
  ])
  expect(navigation.navigate).toHaveBeenLastCalledWith('ReceiptCreate')
})

test('the next user of the device finds nothing of the one before', () => {
  navigateToSalesWithHandoff(
    navigation,
    { source: 'ai', mode: 'append', items: [], customer: { id: 'c1' } },
    workspace,
  )
  // Pushing a sales handoff with the source "ai" switches this mode on as well, so it has to be
  // cleared along with the queue.
  expect(useSalesAiContinueModeStore.getState().enabled).toBe(true)
  bindAllUserScopedStores('somebody else')
  expect(useSalesHandoffStore.getState().queue).toEqual([])
  expect(useSalesAiContinueModeStore.getState().enabled).toBe(false)
  expect(useSalesProductDraftHandoffStore.getState().peek()).toBeUndefined()
})

test('handoffs are applied one after another, and one that fails is told without stopping the others', async () => {
  const applied: string[] = []
  const { push } = usePurchaseHandoffStore.getState()
  const pushNamed = (handoffId: string) =>
    push({ handoffId, source: 'copy', mode: 'append', items: [] })
  // These three are queued before the screen opens, so the hook finds them waiting at its first
  // render.
  pushNamed('first')
  pushNamed('gone')
  pushNamed('broken')

  openTestScreen(() =>
    useDocumentHandoffConsumer({
      queueLength: usePurchaseHandoffStore(({ queue }) => queue.length),
      target: 'purchase',
      consume: usePurchaseHandoffStore.getState().consumeAll,
      apply: async ({ handoffId }) => {
        // Pushed while "first" is still being applied, to show that work arriving in the middle of
        // a run isn't lost.
        if (handoffId === 'first') pushNamed('late')
        // "first" takes 20 ms and the others next to nothing. Were they applied side by side,
        // "late" would finish ahead of it and the order below would differ.
        await new Promise((resolve) => setTimeout(resolve, handoffId === 'first' ? 20 : 0))
        if (handoffId === 'gone') throw new Error('商品已下架')
        if (handoffId === 'broken') throw new Error('undefined is not a function')
        applied.push(handoffId)
      },
    }),
  )

  await vi.waitFor(() => expect(applied).toEqual(['first', 'late']))
  // The first message contains 已下架, which tells the user something, and is shown as it is. The
  // second is a programming error and gives way to the general text.
  expect(vi.mocked(showAlert).mock.calls).toEqual([
    [{ title: '预填失败', message: '商品已下架' }],
    [{ title: '预填失败', message: '预填失败，请手动选择商品或返回原单重试。' }],
  ])
})
