/*
 * Checks that askIfOdd asks back when 又 announces a further payment but the planned amount, 50, is
 * below the 100 already paid, and that it stays quiet at 150 or when the sentence corrects the
 * amount.
 */
import { expect, it } from 'vitest'
import { NO_WORDS } from '../words/words'
import { SCREENS } from './testScreens'
import { askIfOdd } from './unusual'

it.each([
  ['又付了50', 50, true],
  ['又付了50', 150, false],
  ['不对，是付了50', 50, false],
])('who pays more has paid no less, whoever planned it: %s, %i', async (text, value, isAsked) => {
  const { screenId, snapshot } = SCREENS.listedSale
  // Copied, because SCREENS is shared between tests.
  const operables = snapshot.operables.map((each) =>
    each.targetRef === 'settlement/paidAmount' ? { ...each, value: 100 } : each,
  )
  const wish = { screenId, snapshot: { ...snapshot, operables }, text }
  const step = { op: 'setValue', targetRef: 'settlement/paidAmount', value } as const
  const asked = await askIfOdd([step], { ...wish, findWords: async () => NO_WORDS }, text)
  expect(asked !== undefined).toBe(isAsked)
})
