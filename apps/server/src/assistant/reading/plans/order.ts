/** In which order the parts of a sentence are carried out, whatever was said first. */

import type { Page } from '../page'
import type { Part } from '../parts/parts'

/** What is taken off comes before what is paid of the rest. */
const LAST: readonly ((part: Part) => boolean)[] = [
  (part) => part.kind === 'settles' && part.what !== 'paid',
  (part) => part.kind === 'reckoned' && part.control === 'roundOff',
  (part) => part.kind === 'settles' || part.kind === 'reckoned' || part.kind === 'difference',
]

/**
 * Goods are sent back to somebody and moved to some shop: who it is has to be known first. What is paid is looked at
 * against the goods and the customer that were named with it.
 */
export function inOrder(parts: readonly Part[], { context }: Page): readonly Part[] {
  const isAhead = ({ kind }: Part) =>
    kind === 'shop' || (kind === 'partner' && 'activeCollectionRef' in context)
  const placeOf = (part: Part) => LAST.findIndex((isOf) => isOf(part))
  const placed = parts.filter((part) => placeOf(part) >= 0)
  return [
    ...parts.filter(isAhead),
    ...parts.filter((part) => !isAhead(part) && placeOf(part) < 0),
    ...placed.sort((a, b) => placeOf(a) - placeOf(b)),
  ]
}
