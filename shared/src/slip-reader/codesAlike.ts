/** The codes of one slip have their letters in the same places: beside 8303J, 82600 is 8260J. */

import { costOfLetters } from './likelyNumber'
import type { LikelyCode } from './readings'
import type { SlipCell } from './slipGrid'

/** How many times as likely codes have the usual form as another, as a logarithm. */
const USUAL = 4

/** What doubtful codes are rather than what was read. */
export function findCodesAlike(
  cells: readonly (SlipCell | undefined)[],
): ReadonlyMap<SlipCell | undefined, string> {
  const codes = cells.flatMap((cell) => (cell?.mayBe?.length ? [{ cell, mayBe: cell.mayBe }] : []))
  const bestOf = (mayBe: readonly LikelyCode[], form: string) => {
    const own = mayBe.find(({ text }) => formOf(text) === form)
    // Letters that all codes have are as unusual as those of one.
    const lost = own ? (mayBe[0]?.likelihood ?? 0) - own.likelihood - costOfLetters(form) : USUAL
    return { text: own?.text, lost: Math.min(lost, USUAL) }
  }
  const forms = [...new Set(codes.flatMap(({ mayBe }) => mayBe.map(({ text }) => formOf(text))))]
  const lostWith = (form: string) =>
    codes.reduce((sum, { mayBe }) => sum + bestOf(mayBe, form).lost, costOfLetters(form))
  const [usual] = forms
    .map((form) => ({ form, lost: lostWith(form) }))
    .sort((a, b) => a.lost - b.lost)
  return new Map(
    codes.flatMap(({ cell, mayBe }) => {
      const { text, lost } = bestOf(mayBe, usual?.form ?? '')
      return cell.isDoubtful && text && lost < USUAL ? [[cell, text] as const] : []
    }),
  )
}

function formOf(code: string): string {
  return code.replace(/\d+/g, '0')
}
