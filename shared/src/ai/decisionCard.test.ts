/*
 * Runs the decision card check over a table of payloads and compares the faults it returns, word
 * for word, with the expected ones. A valid payload expects an empty list, and the rows with
 * several mistakes show that faults add up instead of stopping at the first.
 */
import { expect, it } from 'vitest'
import { validateDecisionCardPayload } from './decisionCard'

/**
 * Matched without a `matchedOption`, and still valid; spread with the status 'multiple' it becomes
 * a faulty line.
 */
const line = { itemId: 'l1', keyword: 'K305', quantity: 2, status: 'matched' }

it.each([
  ['a mode nobody knows', { mode: 'pick' }, ['decision.mode 必须是 select/resolve/confirm']],
  ['nothing at all', null, ['decision.mode 必须是 select/resolve/confirm']],
  ['no options', { mode: 'select', items: [] }, ['decision select.items 必须是非空数组']],
  [
    'options without a name',
    { mode: 'select', items: ['K305', { id: 'p1', label: ' ' }] },
    ['decision.items[0] 必须是对象', 'decision.items[1].label 必填 string'],
  ],
  ['a matched line', { mode: 'resolve', items: [line] }, []],
  [
    'a line with every field wrong',
    {
      mode: 'resolve',
      items: [
        { quantity: '2', unit: '', status: 'found' },
        { ...line, status: 'multiple' },
      ],
    },
    [
      'decision.items[0].itemId 必填 string',
      'decision.items[0].keyword 必填 string',
      'decision.items[0].quantity 必须是有限 number',
      'decision.items[0].unit 必须是非空 string',
      'decision.items[0].status 必须是 matched/multiple/not_found',
      'decision.items[1].options 在 multiple 状态下必须是非空数组',
    ],
  ],
  [
    'a question without words',
    { mode: 'confirm', summary: '  ' },
    ['decision confirm.summary 必填 string'],
  ],
])('tells the model what is wrong with a decision card: %s', (_, payload, faults) => {
  // toEqual compares the order too, so reordering the checks breaks these rows.
  expect(validateDecisionCardPayload(payload)).toEqual(faults)
})
