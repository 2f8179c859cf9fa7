/** What came of putting a product into a cart. */

import type { CartItem } from './line'

export interface CartAddResult {
  /** The lines of the scene afterwards, in order. */
  readonly items: readonly CartItem[]
  readonly result: CartAddOutcome
}

export interface CartAddOutcome {
  readonly outcome: 'added' | 'rejected' | 'needsSpecSelection'
  readonly success: boolean
  /** The line that took the product or waits for its colour and size; "" when it was refused. */
  readonly itemId: string
  readonly merged: boolean
  /** Its place among the lines, -1 when refused. */
  readonly index: number
  readonly needsSpecSelection?: true
}

export function addedTo(items: readonly CartItem[], index: number, merged: boolean): CartAddResult {
  const itemId = items[index]?.id ?? ''
  return { items, result: { outcome: 'added', success: true, itemId, merged, index } }
}

export function rejected(lines: readonly CartItem[]): CartAddResult {
  const result = {
    outcome: 'rejected',
    success: false,
    itemId: '',
    merged: false,
    index: -1,
  } as const
  return { items: [...lines], result }
}
