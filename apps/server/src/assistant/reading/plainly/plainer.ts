/** What is said, and the same in words that the tables know. Each row holds for sentences that nobody has seen yet. */

import { NUMBER, UNIT } from '../words/spokenNumbers'

export type Plainer = readonly [said: RegExp, plain: string]

export const COUNT = `${NUMBER}${UNIT}`
export const PAUSE = '[，,。]'
