/** "这件没毛病，留下", of four that stand there: nobody said that all of them go. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import type { Page } from '../page'
import { isDeed } from '../state'
import type { SpokenWord } from '../vocabulary'
import { readOutcome } from './outcome'

export function isOneOfSeveral(
  words: readonly SpokenWord[],
  steps: readonly ScreenAgentStep[],
  page: Page,
): boolean {
  const isOne = words.some(({ text }) => /^[这那][件条个双]$/.test(text))
  if (!isOne || !words.some((word) => isDeed(word, 'remove'))) return false
  return readOutcome(steps, page).some(({ before, after }) => before > 1 && after === 0)
}
