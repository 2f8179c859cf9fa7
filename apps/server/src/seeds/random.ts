/** Chance that repeats itself: the same seed gives the same shop. */
export interface Random {
  /** From 0 up to, but never, 1. */
  next(): number
  /** A whole number; both ends can come. */
  between(least: number, most: number): number
  happens(probability: number): boolean
  pick<Item>(items: readonly Item[]): Item
  /** Different items in any order; all of them when there are no more. */
  pickSome<Item>(items: readonly Item[], count: number): readonly Item[]
}

export function createRandom(seed: number): Random {
  let state = seed

  /** Mulberry32: 32 bits of state, well mixed. */
  function next(): number {
    state = (state + 0x6d2b79f5) | 0
    let bits = Math.imul(state ^ (state >>> 15), 1 | state)
    bits = (bits + Math.imul(bits ^ (bits >>> 7), 61 | bits)) ^ bits
    return ((bits ^ (bits >>> 14)) >>> 0) / 2 ** 32
  }

  function pick<Item>(items: readonly Item[]): Item {
    const item = items[Math.floor(next() * items.length)]
    if (item === undefined) throw new Error('There is nothing to pick from')
    return item
  }

  return {
    next,
    between: (least, most) => least + Math.floor(next() * (most - least + 1)),
    happens: (probability) => next() < probability,
    pick,
    pickSome: (items, count) =>
      items
        .map((item) => ({ item, place: next() }))
        .sort((a, b) => a.place - b.place)
        .slice(0, count)
        .map(({ item }) => item),
  }
}
