/** "瑕疵那条打八折", beside others: only one of them gets cheaper, and nobody said which. A text asks. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import type { Page } from '../page'
import { splitClauses } from '../parts/clauses'
import { PACKS, PIECES } from '../words/spokenNumbers'
import type { SpokenWord } from '../words/vocabulary'
import { linesOf } from './lines'
import { priceAfter } from './priceAfter'
import { NAMING } from './toldSums'

const THAT_ONE = new RegExp(`那[${PIECES}${PACKS}]`)

export function askWhichOne(
  words: readonly SpokenWord[],
  steps: readonly ScreenAgentStep[],
  page: Page,
): string | undefined {
  // A clause that names goods by a kind in NAMING is passed over; of the rest, the first with 那
  // right before a piece or pack word is quoted back in the question.
  const said = splitClauses(words)
    .filter((clause) => clause.every(({ kind }) => !NAMING.includes(kind)))
    .map((clause) => clause.map(({ text }) => text).join(''))
    .find((text) => THAT_ONE.test(text))
  if (!said) return undefined
  const changed = priceAfter(linesOf(page), steps).filter(({ line, unitPrice }) => {
    return unitPrice !== (line.unitPrice ?? 0)
  })
  // Pieces count, not lines: a single line of three that gets a new price still leads to the
  // question, while one changed piece leaves nothing to ask.
  const pieces = changed.reduce((sum, { cell }) => sum + cell.quantity, 0)
  return pieces > 1 ? `“${said}”是哪一件？请说颜色尺码或货号` : undefined
}
