/** The first of several items with one key stays, in its place. */
export function uniqueBy<Item>(
  items: readonly Item[],
  keyOf: (item: Item) => string,
): readonly Item[] {
  const byKey = new Map<string, Item>()
  for (const item of items) if (!byKey.has(keyOf(item))) byKey.set(keyOf(item), item)
  return [...byKey.values()]
}

export function uniqueStrings(texts: readonly string[]): readonly string[] {
  return [...new Set(texts)]
}
