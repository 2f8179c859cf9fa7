/** The markup as it is typed into a field. */

/** Undefined: the text is none, and the field keeps what it has. */
export function acceptMarkupText(text: string): string | undefined {
  return /^\d*\.?\d*$/.test(text) ? text : undefined
}

/** The number at the beginning of the text; nothing typed is no markup. */
export function readMarkupRate(text: string): number {
  return Math.max(0, Number.parseFloat(text) || 0)
}
