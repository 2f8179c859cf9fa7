/*
 * Checks how a typed amount becomes the signed amount that is written, and the text that is shown
 * for it. The sign comes from the net amount and the size from the typing, except for a walk-in
 * customer, who settles the whole net.
 */
import { expect, it, test } from 'vitest'
import {
  actualCashAuto,
  actualCashManual,
  getDisplayedActualCashValue,
  resolveSignedPaidAmountForSubmit,
} from './state'

test.each([
  { net: -35, typed: '20', named: -20, walkIn: -35 },
  { net: 50, typed: '12.5', named: 12.5, walkIn: 50 },
  { net: 50, typed: undefined, named: 0, walkIn: 50 },
  // Nothing is due: it is refused when the exchange is written, and not left out of the books.
  { net: 0, typed: '20', named: 20, walkIn: 0 },
  { net: -50, typed: 'abc', named: 0, walkIn: -50 },
])(
  'of ¥$net, with "$typed" typed, a customer settles $named and a walk-in customer $walkIn',
  ({ net: netAmount, typed, named, walkIn }) => {
    // No typed text means auto, which counts as 0 for a named customer. Text that is no number,
    // such as "abc", also gives 0.
    const actualCashState = typed === undefined ? actualCashAuto() : actualCashManual(typed)
    const settle = (isWalkInRetail: boolean) =>
      resolveSignedPaidAmountForSubmit({ actualCashState, netAmount, isWalkInRetail })
    expect([settle(false), settle(true)]).toEqual([named, walkIn])
  },
)

it('shows the amount that counts, and nothing where nobody has typed one', () => {
  // The typed text is parsed before it is shown, so the field tells what would be written. In auto
  // mode the net is shown only when the last argument asks for it.
  expect(getDisplayedActualCashValue(actualCashManual('abc'), 50)).toBe('0')
  expect(getDisplayedActualCashValue(actualCashAuto(), -35)).toBe('')
  expect(getDisplayedActualCashValue(actualCashAuto(), -35, true)).toBe('35')
})
