/** What a count means for goods that stand on the screen already: by what was said, and by how many there are. */

export interface SpokenCount {
  /** "再来" and "加"; "少"; "就", "一共" and "改成"; "够了". */
  readonly said?: 'more' | 'less' | 'inAll' | 'enough' | undefined
  /** Missing where the goods were only named. */
  readonly quantity?: number | undefined
  /** Missing where nobody knows how many there are. */
  readonly held: number | undefined
  /** A price, a total, a discount or a payment was said with it. */
  readonly isSettled: boolean
}

export type CountMeaning =
  | { readonly kind: 'more' | 'nothing' | 'unclear' }
  | { readonly kind: 'inAll'; readonly quantity: number }

export function readCount({ said, quantity, held, isSettled }: SpokenCount): CountMeaning {
  const isNamedOnly = quantity === undefined
  if (said === 'less') return takeAway(quantity, held)
  if (said === 'more') return { kind: 'more' }
  if (said === 'inAll' && !isNamedOnly && quantity !== held) return { kind: 'inAll', quantity }
  // "白色L也三百", where there is none: nobody said that it is wanted.
  if (held === 0 && isNamedOnly && (said || isSettled)) return { kind: 'unclear' }
  if (held === 0) return { kind: 'more' }
  if ((isNamedOnly || quantity === held) && (said || isSettled)) return { kind: 'nothing' }
  return { kind: 'unclear' }
}

function takeAway(quantity: number | undefined, held = 0): CountMeaning {
  const left = held - (quantity ?? held + 1)
  return left < 0 ? { kind: 'unclear' } : { kind: 'inAll', quantity: left }
}
