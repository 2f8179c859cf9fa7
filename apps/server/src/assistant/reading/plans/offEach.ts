/** "裙子便宜二十", of two that are sold: twenty for both, or for each. A text asks. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import { isExchange, type Page } from '../page'
import type { SpokenWord } from '../words/vocabulary'
import { askWhetherTotal } from './amountMeaning'
import { linesOf } from './lines'
import { priceAfter } from './priceAfter'

/** "比零售便宜五块", too, is said of each. */
const OF_EACH: readonly SpokenWord['kind'][] = ['per', 'each', 'all', 'count', 'priceName']

export function askOffEach(
  words: readonly SpokenWord[],
  steps: readonly ScreenAgentStep[],
  page: Page,
): string | undefined {
  const isSale = page.toolNames.includes('addSalesProduct') && !isExchange(page)
  const at = words.findIndex((word) => word.kind === 'dearer' && word.sign < 0)
  // Without such a word, at is -1 and the slice holds just the last word; the test of at below
  // discards that result.
  const amount = words.slice(at).find(({ kind }) => kind === 'number' || kind === 'yuan')
  const isTold = words.some(({ kind }) => OF_EACH.includes(kind))
  if (!isSale || at < 0 || isTold || (amount?.kind !== 'number' && amount?.kind !== 'yuan')) {
    return undefined
  }
  const cheaper = priceAfter(linesOf(page), steps).filter(({ line, unitPrice }) => {
    // A line that had no price counts as 0 before, so its first price isn't taken for a cut.
    return unitPrice < (line.unitPrice ?? 0)
  })
  const pieces = cheaper.reduce((sum, { cell }) => sum + cell.quantity, 0)
  // "毛衣减十块，裙子减五块", of one each
  const cuts = words.filter(({ kind }) => kind === 'dearer').length
  // Two skirts and one "便宜" give 2 > 1, so a text asks. A sweater and a skirt with a cut of its
  // own for each give 2 > 2, and nothing is asked.
  return pieces > cuts ? askWhetherTotal(amount.value) : undefined
}
