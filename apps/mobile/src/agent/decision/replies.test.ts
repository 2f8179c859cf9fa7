/*
 * Follows spoken lines from their sections on the card to the reply, then checks how options are
 * worded, read and told apart. The spoken lines are shared by the grouping, reply and product id
 * tests, so a change to one of them shifts the expectations of all three. The helper that builds
 * them is a hoisted function, which is why it can be used above its declaration.
 */
import type { DecisionOption, DecisionResolveItem } from '@corvane/shared/ai'
import { describe, expect, it } from 'vitest'
import {
  areResolveItemsReady,
  buildResolveReply,
  buildResolveSections,
  buildSectionSummaryLine,
  buildSelectReply,
  collectProductBusinessIdsFromCard,
  getOptionDisplay,
  NO_MATCH_OPTION as NO_MATCH,
  NO_MATCH_OPTION_ID,
  NO_MATCH_OPTION_LABEL,
  presentSelectOption,
} from './replies'

/**
 * Carries neither entityType nor resolvedKey, which the product id test relies on.
 */
const SHIRT = { id: 'p1', label: 'K305__衬衫' }

/**
 * One settled line, two open ones whose keywords differ by outer spaces alone, and one that found
 * nothing. The price 贵 can't be read as a number.
 */
const lines: readonly DecisionResolveItem[] = [
  spoken('a', {
    status: 'matched',
    matchedOption: SHIRT,
    quantity: 1,
    unitPrice: '12.5',
    unit: '',
  }),
  spoken('b', { keyword: 'K305', quantity: 2, options: [SHIRT], unitPrice: '贵' }),
  spoken('c', { keyword: ' K305 ', quantity: 3, options: [SHIRT], color: '红' }),
  spoken('d', { status: 'not_found' }),
]

describe('several spoken lines', () => {
  it('stand under one header when they were spoken of alike', () => {
    const [first, group, last] = buildResolveSections(lines)
    expect([first, last]).toEqual([lines[0], lines[3]].map((item) => ({ kind: 'single', item })))
    expect(group).toEqual({ kind: 'multiple-group', keyword: 'K305', items: lines.slice(1, 3) })
    // The quantities 2 and 3 differ, so both are listed.
    expect(buildSectionSummaryLine('K305', lines.slice(1, 3))).toBe('搜索依据 K305，数量 2/3')
  })

  it('are answered with what was said of them once each is settled', () => {
    // Line c is still open here; a and d never need a choice.
    expect(areResolveItemsReady(lines, { b: SHIRT })).toBe(false)
    expect(areResolveItemsReady(lines, { b: SHIRT, c: NO_MATCH })).toBe(true)
    const reply = buildResolveReply('card', lines, { b: SHIRT, c: NO_MATCH })
    // p1 stands twice because lines a and b both end in it: ids follow the lines and are not made
    // unique. Line d has no id here.
    expect(reply).toMatchObject({
      intent: 'resolve_with_no_match',
      selectedOptionIds: ['p1', 'p1', NO_MATCH_OPTION_ID],
    })
    // The price of a arrives as a number, that of b is dropped, and d is left out.
    expect(reply.resolvedItems).toEqual([
      {
        itemId: 'a',
        selectedOptionId: 'p1',
        selectedLabel: SHIRT.label,
        quantity: 1,
        unitPrice: 12.5,
      },
      { itemId: 'b', selectedOptionId: 'p1', selectedLabel: SHIRT.label, quantity: 2 },
      {
        itemId: 'c',
        selectedOptionId: NO_MATCH_OPTION_ID,
        selectedLabel: NO_MATCH_OPTION_LABEL,
        quantity: 3,
        color: '红',
      },
    ])
  })
})

// The name comes from the label in the first case and from the subtitle in the second. The third
// has neither, so no subtitle is left.
it.each([
  [{ id: '__ai_create_new__', label: '新建 「K305」' }, '使用“K305”创建并加入列表'],
  [
    { id: '__new__', label: '新建商品', subtitle: '使用 “K305” 创建商品草稿' },
    '使用“K305”创建并加入列表',
  ],
  [{ id: 'toolbar/addProduct', label: '新增商品草稿' }, undefined],
] satisfies [DecisionOption, string | undefined][])(
  'offers a new product in one wording: %j',
  (option, subtitle) => {
    expect(presentSelectOption(option)).toEqual({ ...option, label: '新建商品', subtitle })
  },
)

// An untyped option is passed over in a select card but counts as a product in a resolve card.
// There the shirt occurs on three lines and is reported once.
it('tells products from customers', () => {
  const payload = {
    mode: 'select',
    items: [
      { id: 'c1', label: '王五', entityType: 'customer' },
      { id: 'p1', label: 'K305', entityType: 'product' },
      { id: '1', label: '?' },
    ],
  }
  expect(collectProductBusinessIdsFromCard({ payload })).toEqual(['p1'])
  const resolve = { mode: 'resolve', items: [...lines] }
  expect(collectProductBusinessIdsFromCard({ payload: resolve })).toEqual(['p1'])
  expect(buildSelectReply('card', NO_MATCH).intent).toBe('no_match')
})

it.each([
  ['K305__春款', '', { productCode: 'K305', categoryLabel: '春款' }],
  ['', '款号 B72', { productCode: 'B72' }],
  ['', '', { productCode: '' }],
])('reads the item number of "%s" "%s"', (label, subtitle, display) => {
  expect(getOptionDisplay({ label, subtitle })).toEqual(display)
})

/**
 * The given fields are spread last, so they override the defaults.
 */
function spoken(itemId: string, fields: Partial<DecisionResolveItem>): DecisionResolveItem {
  return { itemId, keyword: 'K9', quantity: 1, status: 'multiple', ...fields }
}
