import { expect, test } from 'vitest'
import { describeSettled } from './describeSettled'

test.each([
  { payable: 129, paid: 0, balance: -120, told: '王芳 · 实收 ¥0 · 冲减账款 ¥120 · 欠 ¥9' },
  { payable: 129, paid: 29, balance: 50, told: '王芳 · 实收 ¥29（现金） · 欠 ¥100' },
  { payable: -35, paid: -20, balance: 50, told: '王芳 · 实退 ¥20（现金） · 冲减账款 ¥15' },
])('of ¥$payable, $paid paid, on an account of $balance: $told', ({ told, ...money }) => {
  expect(describeSettled({ customerName: '王芳', paymentMethod: 'cash', ...money })).toBe(told)
})
