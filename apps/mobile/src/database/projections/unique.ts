/** The first of several items with one key stays, in its place. */
export function uniqueBy<Item>(
  items: readonly Item[],
  keyOf: (item: Item) => string,
): readonly Item[] {
  const byKey = new Map<string, Item>()
  for (const item of items) {
    const key = keyOf(item)
    if (!byKey.has(key)) byKey.set(key, item)
  }
  return [...byKey.values()]
}

export function uniqueStrings(texts: readonly string[]): readonly string[] {
  return [...new Set(texts)]
}
