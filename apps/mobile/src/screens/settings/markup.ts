/** The markup as it is typed into a field. */

import { readTypedNumber, toPlainDigits } from '@corvane/shared/money'

/** Undefined: the text is none, and the field keeps what it has. */
export function acceptMarkupText(text: string): string | undefined {
  const typed = toPlainDigits(text)
  return /^\d*\.?\d*$/.test(typed) ? typed : undefined
}

/** Nothing typed is no markup. */
export function readMarkupRate(text: string): number {
  return readTypedNumber(text) ?? 0
}
