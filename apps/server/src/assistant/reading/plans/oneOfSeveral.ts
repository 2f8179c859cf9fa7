/** "这件没毛病，留下" and "那件要黑的", of four that stand there: nobody said that all of them go or change. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import type { Page } from '../page'
import { isDeed } from '../parts/state'
import type { SpokenWord } from '../words/vocabulary'
import { linesOf } from './lines'
import { readOutcome } from './outcome'
import { NAMING } from './toldSums'

export function isOneOfSeveral(
  words: readonly SpokenWord[],
  steps: readonly ScreenAgentStep[],
  page: Page,
): boolean {
  const ones = words.filter(({ text }) => /[这那][件条个双]$/.test(text))
  const isChange = words.some((word) => isDeed(word, 'remove', 'set', 'takeOut'))
  if (ones.length === 0 || !isChange || words.some(({ kind }) => kind === 'count')) return false
  const gone = readOutcome(steps, page).reduce((sum, { before, after }) => {
    return sum + Math.max(0, before - after)
  }, 0)
  return gone > ones.length
}

/** "这两件都不要了", of three goods: where some are asked for, none of them goes. */
export function isOfUnnamed(words: readonly SpokenWord[], page: Page): boolean {
  const isRefused = words.some((word) => isDeed(word, 'remove'))
  const isCounted = words.some(({ kind }) => kind === 'count')
  const isNamed = words.some(({ kind }) => NAMING.includes(kind))
  return isRefused && isCounted && !isNamed && linesOf(page).length > 1
}
