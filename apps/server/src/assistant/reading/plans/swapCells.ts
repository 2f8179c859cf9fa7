/** "换成L", and "一件换成酒红的": as many pieces in another colour or size, at the same price. */

import { cellsOf } from '../cells'
import type { Group, Specs } from '../parts'
import { countHeld, heldCells } from './held'
import type { ProductLine } from './lines'

interface Swap {
  readonly line: ProductLine
  /** Those that are given back. */
  readonly last: Specs
  readonly moved: number | undefined
}

/** The group as it is where nobody knows what is swapped. */
export function swapCells(group: Group, { line, last, moved = 0 }: Swap): Group[] {
  const [spec, another] = group.specs
  const held = countHeld(line, [last]) ?? 0
  if (!spec || another || cellsOf([spec]).length > 1 || moved === 0 || moved > held) return [group]
  const other = {
    ...spec,
    colors: spec.colors.length > 0 ? spec.colors : last.colors,
    sizes: spec.sizes.length > 0 ? spec.sizes : last.sizes,
  }
  // "换成M", of what is M already
  const isSame = heldCells(line, [other]).some((cell) => heldCells(line, [last]).includes(cell))
  if (isSame) return [{ ...group, specs: [last], count: { quantity: held, unit: '件' } }]
  const { unitPrice } = line
  const isOnly = heldCells(line, []).length === 1 && unitPrice !== undefined
  const count = (quantity: number) => ({ quantity, unit: '件' })
  return [
    { ...group, specs: [last], count: count(held - moved) },
    {
      ...group,
      specs: [other],
      count: count((countHeld(line, [other]) ?? 0) + moved),
      prices: isOnly ? { price: { kind: 'set', value: unitPrice } } : {},
    },
  ]
}
