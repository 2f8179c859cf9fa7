/** For tests: chance that a seed decides. */

export interface Chance {
  readonly below: (limit: number) => number
  readonly pick: <Item>(items: readonly Item[]) => Item | undefined
}

/** How often each is picked. */
export type Shares<Item> = readonly (readonly [share: number, item: Item])[]

export function pickShared<Item>(chance: Chance, shares: Shares<Item>): Item {
  let left = chance.below(shares.reduce((sum, [share]) => sum + share, 0))
  for (const [share, item] of shares) {
    left -= share
    if (left < 0) return item
  }
  throw new Error('Nothing has a share')
}

/** The same numbers for the same seed. */
export function createChance(seed: number): Chance {
  let state = seed
  const below = (limit: number) => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) % limit
  }
  return { below, pick: (items) => items[below(items.length)] }
}
