/** What is said, and the same in words that the tables know. Each row holds for sentences that nobody has seen yet. */

import type { Page } from '../page'
import { NUMBER, UNIT } from '../words/spokenNumbers'

export type Plainer = readonly [said: RegExp, plain: string]

export const COUNT = `${NUMBER}${UNIT}`
export const PAUSE = '[，,。]'

export const replaceEach = (text: string, rows: readonly Plainer[]): string =>
  rows.reduce((said, [pattern, plain]) => said.replace(pattern, plain), text)

/** The same, by what stands on the screen and what was said before */
export type Rephrase = (text: string, page: Page, before: string) => string | undefined
