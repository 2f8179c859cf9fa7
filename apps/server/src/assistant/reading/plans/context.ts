/** What is known beside the words of a part when it is planned. */

import type { GoodsBefore } from '../before'
import type { Page } from '../page'
import type { ProductWords } from '../words/words'

export interface Context {
  readonly page: Page
  /** The goods of the last sentence. */
  readonly before: GoodsBefore | undefined
  /** Of all goods in the sentence: one piece is meant where nobody says how many. */
  readonly isAlone: boolean
  /** The words of the part. */
  readonly said: string
  /** How it is paid, or what is taken off, was said as well. */
  readonly isSettled: boolean
  /** Those that occur in the sentence, with what the shop asks for them. */
  readonly products: readonly ProductWords[]
}
