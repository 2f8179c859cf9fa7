/** "黑色灰色各三件，都是M码" */

import type { Cursor } from '../cursor'
import type { Group, Specs } from '../wishes'
import { type IsSize, readSpecs } from './specs'

/** Nothing where some have a size of their own. */
export function describeAll(
  groups: readonly Group[],
  c: Cursor,
  isSize: IsSize,
): readonly Group[] | undefined {
  c.take('pause')
  if (!c.take('all')) return undefined
  if (!c.take('is')) c.takeDeed('add')
  const [shared, another] = readSpecs(c, isSize)
  if (!shared || another) return undefined
  if (groups.length === 0) return [{ specs: [shared], isApart: true, prices: [] }]
  const isOpen = groups.every(({ specs }) => specs.every((own) => !isSameAxis(own, shared)))
  return isOpen
    ? groups.map((group) => ({ ...group, specs: group.specs.map((own) => join(own, shared)) }))
    : undefined
}

function isSameAxis(own: Specs, shared: Specs): boolean {
  return (['colors', 'sizes'] as const).some((axis) => own[axis].length * shared[axis].length > 0)
}

export function join({ first, colors, sizes }: Specs, more: Specs): Specs {
  return { first, colors: [...colors, ...more.colors], sizes: [...sizes, ...more.sizes] }
}
