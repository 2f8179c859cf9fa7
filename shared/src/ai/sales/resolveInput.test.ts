/*
 * Pins down the input of the sales resolver from both ends: what the schema lets in, and what
 * becomes of it once the user has answered a card. The first group feeds whole inputs to the type
 * guard, the second applies card replies to one shared input, and the last two tests map replies
 * and settlement to the parameters of the sales screen. Strict equality is used where a key has to
 * be absent and not merely undefined.
 */
import { describe, expect, it } from 'vitest'
import {
  AI_DECISION_CREATE_NEW_OPTION_ID,
  AI_DECISION_NO_MATCH_OPTION_ID,
  SALES_CUSTOMER_DECISION_CARD_ID,
  SALES_PRODUCT_LINES_DECISION_CARD_ID,
} from './decisionIds'
import {
  applySalesDecisionReplyToToolInput,
  isSalesResolveToolInput,
  mapDecisionResolveRepliesToSalesInitialItems,
  mapSalesResolveSettlementToInitialParams,
} from './resolveInput'

/**
 * The given fields come last and override the defaults, so a refused case breaks just the one rule
 * it names.
 */
const withLine = (fields: object) => ({ lines: [{ itemId: 'l1', keyword: 'K305', ...fields }] })
const withReply = (fields: object) => ({
  resolutionReplies: [{ itemId: 'l1', selectedOptionId: 'p1', quantity: 1, ...fields }],
})

describe('the tool input of the model', () => {
  // Null counts as not said, an empty colour is allowed and a price of zero is valid. A reply's
  // quantity is a plain number, so -1 passes there although a line would refuse it. Unknown keys
  // do no harm.
  it.each([
    {},
    withLine({}),
    withLine({ quantity: null, unit: null, color: '', unitPrice: 0 }),
    withReply({ quantity: -1 }),
    { settlement: { paymentMethod: null }, buyer: null, somethingElse: 1 },
  ])('is accepted: %j', (input) => {
    expect(isSalesResolveToolInput(input)).toBe(true)
  })

  // The extra brackets matter: it.each spreads an array row into arguments, so a bare empty array
  // would call the test with no input. The fifth case repeats the id l1 on two lines. 1e11 needs
  // twelve digits before the point and 1e13 fourteen, one more than a count and an amount may
  // have.
  it.each([
    [[]],
    [null],
    [{ lines: {} }],
    [withLine({ keyword: ' ' })],
    [{ lines: [...withLine({}).lines, ...withLine({ keyword: 'K306' }).lines] }],
    [withLine({ quantity: 2.5 })],
    [withLine({ quantity: 0 })],
    [withLine({ quantity: 1e11 })],
    [withLine({ unit: ' ' })],
    [withLine({ unitPrice: -0.01 })],
    [withReply({ quantity: '2' })],
    [{ settlement: { paymentMethod: 'other' } }],
    [{ settlement: { discount: 1e13 } }],
    [{ matchLimit: 0 }],
    [{ followUp: '' }],
  ])('is refused: %j', (input) => {
    expect(isSalesResolveToolInput(input)).toBe(false)
  })
})

describe('the answer to a card of the resolver', () => {
  const input = {
    ...withLine({ quantity: 2 }),
    ...withReply({}),
    buyer: { keyword: '王姐' },
    followUp: '还有吗',
  }
  const selected = { cardId: SALES_CUSTOMER_DECISION_CARD_ID, decisionMode: 'select' }
  const resolved = { cardId: SALES_PRODUCT_LINES_DECISION_CARD_ID, decisionMode: 'resolve' }

  it('takes the place of the buyer that was only heard', () => {
    const reply = { ...selected, intent: 'select', selectedId: 'c1', selectedLabel: '王姐女装' }
    const buyer = { selectedId: 'c1', selectedLabel: '王姐女装' }
    // The keyword 王姐 must be gone: the buyer is replaced, not merged.
    expect(applySalesDecisionReplyToToolInput(input, reply)).toEqual({ ...input, buyer })
  })

  it('drops the buyer when none of the customers was meant', () => {
    const reply = { ...selected, intent: 'no_match', selectedId: AI_DECISION_NO_MATCH_OPTION_ID }
    const { buyer, ...anonymous } = input
    // Strict, because toEqual would also pass with a buyer key holding undefined.
    expect(applySalesDecisionReplyToToolInput(input, reply)).toStrictEqual(anonymous)
  })

  it('replaces earlier answers about the products', () => {
    // The input already holds an answer p1 for the same line; only p2 may remain.
    const resolvedItems = [{ itemId: 'l1', selectedOptionId: 'p2', quantity: 2 }]
    const changed = applySalesDecisionReplyToToolInput(input, { ...resolved, resolvedItems })
    expect(changed).toEqual({ ...input, resolutionReplies: resolvedItems })
  })

  // In turn: a card of another tool, a selection without an id, a mode the resolver does not
  // handle, and a resolve reply without items.
  it.each([
    { ...selected, cardId: 'screen_agent_local_addSalesProduct', selectedId: 'c1' },
    { ...selected, intent: 'select' },
    { ...selected, decisionMode: 'confirm' },
    resolved,
  ])('changes nothing when it says nothing to the resolver: %j', (reply) => {
    // Checks identity, so a caller can tell by comparison that nothing changed.
    expect(applySalesDecisionReplyToToolInput(input, reply)).toBe(input)
  })
})

it('opens the sale with what was chosen and leaves out what was not', () => {
  const reply = { quantity: 2, color: '', size: 'M', unitPrice: Number.NaN }
  const createNew = { ...reply, selectedOptionId: AI_DECISION_CREATE_NEW_OPTION_ID }
  // The first reply is dropped as no match, the third because without a label it yields an empty
  // product code. The other two remain in their order.
  const items = mapDecisionResolveRepliesToSalesInitialItems([
    { ...reply, selectedOptionId: AI_DECISION_NO_MATCH_OPTION_ID },
    { ...createNew, selectedLabel: '新建 T009' },
    createNew,
    { selectedOptionId: 'p1', quantity: 1, unit: '盒', color: '红', unitPrice: 0 },
  ])
  // The empty colour and the NaN price leave no key behind, while the price of 0 stays.
  expect(items).toStrictEqual([
    { pendingProductCode: 'T009', quantity: 2, sizeName: 'M' },
    { productBusinessId: 'p1', quantity: 1, unit: '盒', colorName: '红', unitPrice: 0 },
  ])
})

it('settles the sale only with what was said', () => {
  const settlement = { remark: ' ', discount: Number.NaN, paidAmount: 380 }
  expect(mapSalesResolveSettlementToInitialParams(settlement)).toStrictEqual({
    initialPaidAmount: 380,
  })
  expect(mapSalesResolveSettlementToInitialParams(null)).toStrictEqual({})
})
