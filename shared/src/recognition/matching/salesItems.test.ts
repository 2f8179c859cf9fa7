/*
 * Runs spoken sales through resolveSalesItems and checks what comes out: a card that asks, or what
 * the sales screen opens with. Small helpers build matches and lines, and outcome boils a result
 * down to one text so that whole cases fit into a table. Later groups compare fuller output: the
 * order of choices, the answer to a card and the customer fields. The real product matching runs
 * underneath, so the codes are picked to be exact, similar or unknown to it.
 */
import { describe, expect, it } from 'vitest'
import {
  AI_DECISION_CREATE_NEW_OPTION_ID,
  AI_DECISION_NO_MATCH_OPTION_ID,
} from '../../ai/sales/decisionIds'
import { resolveSalesItems, type SalesItemsInput, type SalesItemsResult } from './salesItems'
import type { SalesProductLine, SalesProductMatch } from './salesLine'

/**
 * Voice matching follows this rule unless it is set itself, so these cases also run through the
 * other way of matching.
 */
const EXISTING_ONLY = { allowPendingProductDrafts: false }

/**
 * The two ids differ in their prefix, so a case shows which of them came out. The price is a text,
 * which has to be read as a number on the way.
 */
function known(code: string, more: Partial<SalesProductMatch> = {}): SalesProductMatch {
  return { id: `local-${code}`, businessId: `business-${code}`, code, retailPrice: '99', ...more }
}

/**
 * The keyword serves as item id too, which is why the answer further down names its line 'K12'.
 */
function line(keyword: string, matches: readonly SalesProductMatch[] = []): SalesProductLine {
  return { itemId: keyword, keyword, quantity: 2, matches }
}

/** The title of the card that asks, or the product codes or ids that the sales screen opens with. */
function outcome({ kind, output }: SalesItemsResult): string {
  if (kind === 'card') return output.title
  const items = output.initialItems ?? []
  return items.map((item) => item.productBusinessId ?? `new ${item.pendingProductCode}`).join(', ')
}

describe('a spoken sale asks about one thing at a time', () => {
  const twoCustomers = {
    keyword: '张',
    matches: [
      { id: 'c1', name: '张三' },
      { id: 'c2', name: '张四' },
    ],
  }
  // This asks in both ways of matching although one code equals the keyword. With B7 in place of
  // K123, the exact one is taken at once where no product may be created.
  const ambiguous = line('K12', [known('K12'), known('K123')])
  // The keyword lacks the underscores of the code and is still taken without a question.
  const clear = line('K12连衣裙', [known('K12__连衣裙')])

  // The first cases keep the trouble of a later step in their input, to show that only the first
  // question is asked. In the third, the clear line doesn't open the screen while another is
  // unclear.
  it.each<[string, SalesItemsInput, string]>([
    ['no product heard', { customer: twoCustomers }, '没听清商品，请重新说一次'],
    [
      'buyer and product unclear',
      { customer: twoCustomers, productLines: [ambiguous] },
      '找到多个客户，请先确认',
    ],
    [
      'buyer chosen, product unclear',
      { customer: { ...twoCustomers, selectedId: 'c2' }, productLines: [clear, ambiguous] },
      '找到多个相似商品，请选择',
    ],
    [
      'a single product that may be meant',
      { productLines: [line('K12', [known('K123')])] },
      '找到一个相似商品，请确认',
    ],
    ['all clear', { productLines: [clear, line('T9')] }, 'business-K12__连衣裙, new T9'],
  ])('%s', (_, input, expected) => {
    expect(outcome(resolveSalesItems(input))).toBe(expected)
  })

  it('and creates no product where the shop sells only what it has', () => {
    const sell = (...productLines: SalesProductLine[]) =>
      outcome(resolveSalesItems({ productLines }, EXISTING_ONLY))
    expect(sell(line('T9'))).toBe('没找到这件商品，请重新说一次')
    // A line that isn't found doesn't hold back one that is: T9 falls away and K12 is sold.
    expect(sell(line('T9'), line('K12', [known('K12'), known('B7')]))).toBe('business-K12')
    expect(sell(ambiguous)).toBe('找到多个相似商品，请选择')
  })
})

it('a choice begins with exact codes, then recent business, and ends with a new product', () => {
  // The exact code stands last and has no recency, yet it must lead. Of the other two, 9 must come
  // before 1.
  const matches = [
    known('K123', { activityRecencyMs: 1 }),
    known('K124', { activityRecencyMs: 9, activityHint: '近7天销售过' }),
    known('K12__红'),
  ]
  const { output } = resolveSalesItems({ productLines: [line('K12', matches)] })
  // Only the fields named here are compared, but the lists must agree in length, so one option
  // more would fail. The word 'business' in the first subtitle is the first eight letters of the
  // business id.
  expect(output).toMatchObject({
    cardId: 'resolver_sales_productLines',
    mode: 'resolve',
    confirmLabel: '确认商品',
    items: [
      {
        status: 'multiple',
        options: [
          { label: 'K12__红', subtitle: '款号 K12__红 · business', price: 99 },
          { label: 'K124', subtitle: '近7天销售过' },
          { label: 'K123' },
          { id: AI_DECISION_CREATE_NEW_OPTION_ID, label: '新建 K12' },
        ],
      },
    ],
  })
})

describe('an answer to the product card', () => {
  // Without an answer this line would ask. The answer changes quantity 2 to 3 and adds size and
  // unit, while colour and price stay as spoken.
  const spoken = { ...line('K12', [known('K12'), known('K123')]), color: '红', unitPrice: '59' }
  const answer = (selectedOptionId: string, options = {}) =>
    resolveSalesItems(
      {
        productLines: [spoken],
        resolvedItems: [{ itemId: 'K12', selectedOptionId, quantity: 3, size: 'M', unit: '件' }],
      },
      options,
    )

  // The local id is turned into the business id. An id that belongs to no match goes through
  // unchanged.
  it.each([
    ['business-K123', { productBusinessId: 'business-K123' }],
    ['local-K123', { productBusinessId: 'business-K123' }],
    ['found-elsewhere', { productBusinessId: 'found-elsewhere' }],
    [AI_DECISION_CREATE_NEW_OPTION_ID, { pendingProductCode: 'K12' }],
  ])('%s sells what was chosen, with what was corrected', (optionId, product) => {
    expect(answer(optionId)).toEqual({
      kind: 'navigate',
      output: {
        initialItems: [
          { ...product, quantity: 3, unit: '件', colorName: '红', sizeName: 'M', unitPrice: 59 },
        ],
      },
    })
  })

  it('may be that none is right', () => {
    // Two answers end in the same card: that none is right, and a new product where none may be
    // created.
    const notFound = '没找到这件商品，请重新说一次'
    expect(outcome(answer(AI_DECISION_NO_MATCH_OPTION_ID))).toBe(notFound)
    expect(outcome(answer(AI_DECISION_CREATE_NEW_OPTION_ID, EXISTING_ONLY))).toBe(notFound)
  })
})

describe('the customer of a spoken sale', () => {
  // The phone is only a space, so the mobile number is used, without the spaces around it.
  const zhang = { id: 'c1', name: '张三', phone: ' ', mobile: ' 138 ' }
  const li = { id: 'c2', name: '李四', phone: '139' }

  it.each([
    [
      'the only match',
      { keyword: '张', matches: [zhang] },
      { initialCustomerId: 'c1', initialCustomerName: '张三', initialCustomerPhone: '138' },
    ],
    [
      'one chosen before',
      { selectedId: 'c2', selectedLabel: '李四', matches: [zhang, li] },
      { initialCustomerId: 'c2', initialCustomerName: '李四', initialCustomerPhone: '139' },
    ],
    [
      "one that isn't among the matches gets nobody else's phone",
      { selectedId: 'c3', matches: [zhang, li] },
      { initialCustomerId: 'c3', initialCustomerName: 'c3' },
    ],
    ['nobody known', { keyword: '王', matches: [] }, {}],
  ])('%s', (_, customer, params) => {
    const { output } = resolveSalesItems({ customer, productLines: [line('T9')] })
    // Keys that are undefined count as absent for toEqual, so colour, size and price needn't be
    // named.
    expect(output).toEqual({ ...params, initialItems: [{ pendingProductCode: 'T9', quantity: 2 }] })
  })
})
