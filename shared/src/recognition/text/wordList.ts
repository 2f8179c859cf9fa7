/** Long vocabularies are written as running text: words between commas, over as many lines as needed. */
export function wordList(text: string): readonly string[] {
  return text.trim().split(/,\s*/)
}
