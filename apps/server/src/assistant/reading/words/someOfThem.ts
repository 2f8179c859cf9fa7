/** Words that mean some of the goods on the list, where nobody knows which or how many. */

import type { Page } from '../page'
import { linesOf } from '../plans/lines'
import { readNumber, UNIT } from './spokenNumbers'
import { KNOWN, readPattern, type WordReader } from './tokens'
import type { ScreenWord } from './vocabulary'

/** "这两款各退五件", where three kinds stand there */
const KINDS =
  /(?:[前后头这那]|剩下的?|另外|其[他它余]的?|余下的?)*([两二三四五])[款样](?:都|全)?(?!.*\d{4})/

/** "白的一件不退": one of them, or none */
const ONE_OR_NONE = new RegExp(
  `(?<![有中外里那这再少多出]的?|[，,])一${UNIT}(?=不[要退调送给拿买发](?:$|[，。,；;！!]))`,
)

export function readSomeOfThem(page: Page): readonly WordReader<ScreenWord>[] {
  const lines = linesOf(page)
  const isSeveral = lines.some(({ quantity = 0 }) => quantity > 1)
  return [
    readPattern(KINDS, KNOWN - 2, ([, said]) =>
      lines.length > (readNumber(said) ?? lines.length) ? { kind: 'unclear' } : undefined,
    ),
    readPattern(ONE_OR_NONE, KNOWN - 2, () => (isSeveral ? { kind: 'unclear' } : undefined)),
  ]
}
