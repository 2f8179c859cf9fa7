import { expect, test } from 'vitest'
import { computeKeyboardSafeDialogMetrics } from './metrics'

const phone = { window: { width: 390, height: 844 }, insets: { top: 47, bottom: 34 } }

test.each([
  ['above the keyboard', { ...phone, keyboardHeight: 336 }, { topOffset: 12 }, 342, 375],
  ['without keyboard', { ...phone, keyboardHeight: 0 }, { topOffset: 12 }, 342, 711],
  ['at the bottom', { ...phone, keyboardHeight: 0 }, { placement: 'bottom' }, 342, 820],
  [
    'where the keyboard leaves too little',
    { ...phone, window: { width: 1024, height: 500 }, keyboardHeight: 400 },
    {},
    420,
    160,
  ],
] as const)('a dialog %s', (_, surroundings, position, dialogWidth, dialogMaxHeight) => {
  expect(computeKeyboardSafeDialogMetrics(surroundings, position)).toEqual({
    dialogWidth,
    dialogMaxHeight,
  })
})
