const MOST_SHOWN = 8

export function listShown(texts: readonly string[]): string {
  const more = texts.length > MOST_SHOWN ? `\n等 ${texts.length} 项` : ''
  return texts.slice(0, MOST_SHOWN).join('\n') + more
}
