/** "M也一样", "墨绿跟黑色一样" and "27码比它少两条" and "减一件", where goods are counted: by what was counted last. */

import { isSameSpecValue } from '@corvane/shared/recognition'
import type { GoodsBefore } from '../before'
import type { Group, Specs } from '../parts/parts'
import { withoutKind } from '../words/corrections'

const BESIDE = /(?:跟|和|同|与|比)([^，。,；;]{1,6}?)色?的?(?:完全|都)?(?:一样|[少多])/

export function countBeside(
  groups: readonly Group[],
  before: GoodsBefore | undefined,
  said: string,
  told: Cells,
): readonly Group[] {
  const beside = BESIDE.exec(said)?.[1]
  const { colors: [color] = [], sizes: [size] = [] } = before?.shared ?? {}
  const isOther = beside !== undefined && !/[它那这上前刚]/.test(beside)
  const isSame =
    isOther &&
    ((color && isSameSpecValue(beside, color, 'color')) ||
      (size && isSameSpecValue(beside, size, 'size')))
  // "卡其跟藏青一样": as all of the blue ones that were counted, and not only those that were named last
  const name = isOther ? beside : color
  const cells = name ? latestOf(told, name) : []
  const isOfColor = groups.some(({ says, count, specs }) => {
    return says === 'alike' && !count && specs.every(({ sizes }) => sizes.length === 0)
  })
  if (isOfColor && name && cells.length > 1) {
    // Of "也一样" nobody knows whether it means these or all of them.
    if (!isOther && cells.length > (before?.cells ?? []).length) return groups
    const shared: Specs = { first: 'colors', colors: [name], sizes: [] }
    const model = { specs: [], cells, shared }
    return groups.flatMap((group) => countOne(group, model, said))
  }
  // "比雾蓝28少一条", and "比M少一条", of several that were counted
  const [named, another] = (before?.cells ?? []).filter(
    ({ axis1Value: color = '', axis2Value: own = '' }) => {
      const names = [color, own, color + own].map(withoutKind)
      return isOther && names.includes(withoutKind(beside))
    },
  )
  if (named && !another) {
    return groups.flatMap((group) => countOne(group, { specs: [], ...named }, said))
  }
  // "墨绿XL跟L一样多", behind red ones in L: it is said of the green ones.
  const isOfOther = groups.some(({ specs }) =>
    specs.some(
      ({ colors: [own = color] }) => own && color && !isSameSpecValue(own, color, 'color'),
    ),
  )
  const isOfSize = isOther && size && isSameSpecValue(beside, size, 'size')
  if (isOther && (!isSame || (isOfSize && isOfOther))) return groups
  return groups.flatMap((group) => countOne(group, before, said))
}

type Cells = NonNullable<GoodsBefore['cells']>

/** What was counted in a colour, each size as it was told last */
function latestOf(told: Cells, color: string): Cells {
  const own = told.filter(({ axis1Value = '' }) => isSameSpecValue(axis1Value, color, 'color'))
  return [...new Map(own.map((cell) => [cell.axis2Value, cell])).values()]
}

function countOne(group: Group, before: GoodsBefore | undefined, said: string): readonly Group[] {
  const { says, count, deed, isAdded, specs } = group
  const { quantity, cells = [] } = before ?? {}
  const isMore = deed === 'more' || isAdded === true
  const countAs = (pieces: number): Group => ({
    ...group,
    deed: 'add',
    isAdded: false,
    count: { quantity: Math.max(0, pieces), unit: '件' },
  })
  const step = (count?.quantity ?? 0) * (isMore ? 1 : -1)
  const [spec, another] = specs
  // "M码减一件" says itself of which.
  const isOfLast = said.includes('比') || (said.includes('减') && specs.length === 0)
  const isBeside = count ? isOfLast && (isMore || deed === 'less') : says === 'alike'
  if (!isBeside) return [group]
  if (quantity !== undefined) return [countAs(quantity + step)]
  // Another colour, in each of the sizes
  if (!spec || another || spec.sizes.length > 0 || !before?.shared?.colors.length) return [group]
  return cells.map(({ axis2Value, quantity: pieces = 0 }) => ({
    ...countAs(pieces + step),
    specs: [{ ...spec, sizes: axis2Value ? [axis2Value] : [] }],
  }))
}
