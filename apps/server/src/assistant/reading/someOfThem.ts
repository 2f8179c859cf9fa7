/** "这两款各退五件", where three kinds stand on the list: nobody knows which two. */

import type { Page } from './page'
import { linesOf } from './plans/lines'
import { readNumber } from './spokenNumbers'
import { KNOWN, readPattern, type WordReader } from './tokens'
import type { ScreenWord } from './vocabulary'

const KINDS =
  /(?:[前后头这那]|剩下的?|另外|其[他它余]的?|余下的?)*([两二三四五])[款样](?:都|全)?(?!.*\d{4})/

export function readSomeOfThem(page: Page): WordReader<ScreenWord> {
  const { length } = linesOf(page)
  return readPattern(KINDS, KNOWN - 2, ([, said]) =>
    length > (readNumber(said) ?? length) ? { kind: 'unclear' } : undefined,
  )
}
