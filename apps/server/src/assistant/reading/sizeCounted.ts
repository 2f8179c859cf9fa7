/** "一黑一灰，黑的XL，灰的M": pieces that were counted by their colour get their sizes, and no others come in. */

import { isSameSpecValue } from '@corvane/shared/recognition'
import type { Group, Specs } from './parts/parts'

export function sizeCounted(groups: readonly Group[]): readonly Group[] {
  const sized: Group[] = []
  for (const group of groups) {
    const [spec, another] = group.specs
    const open = sized.findIndex((each) => each.count && isOpenIn(each.specs, spec))
    const before = sized[open]
    // "黑的要XL", too
    const sizes = group.to?.colors.length ? [] : (group.to ?? spec)?.sizes
    const isBare = !group.count && ['add', 'set'].includes(group.deed) && !group.says
    const isOfOne = isBare && !another && sizes?.length === 1
    if (before && spec && isOfOne) sized[open] = { ...before, specs: [{ ...spec, sizes }] }
    else sized.push(group)
  }
  return sized
}

/** The same colour, and no size yet */
function isOpenIn([own, another]: readonly Specs[], spec: Specs | undefined): boolean {
  const [color, other] = own?.colors ?? []
  const isSame =
    spec?.colors.length === 1 && isSameSpecValue(color ?? '', spec.colors[0] ?? '', 'color')
  return !another && !other && own?.sizes.length === 0 && isSame
}
