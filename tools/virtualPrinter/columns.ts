/** A printer draws what has two bytes twice as wide as what has one. */
export function columnsOf(text: string): number {
  return [...text].reduce((sum, character) => sum + (isNarrow(character) ? 1 : 2), 0)
}

function isNarrow(character: string): boolean {
  return (character.codePointAt(0) ?? 0) < 0x80
}
