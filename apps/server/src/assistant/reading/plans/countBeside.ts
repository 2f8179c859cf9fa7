/** "M也一样", "墨绿跟黑色一样" and "27码比它少两条" and "减一件", where goods are counted: by what was counted last. */

import { isSameSpecValue } from '@corvane/shared/recognition'
import type { GoodsBefore } from '../before'
import { withoutKind } from '../corrections'
import type { Group } from '../parts'

const BESIDE = /(?:跟|和|同|与|比)([^，。,；;]{1,6}?)色?的?(?:完全|都)?(?:一样|[少多])/

export function countBeside(
  groups: readonly Group[],
  before: GoodsBefore | undefined,
  said: string,
): readonly Group[] {
  const beside = BESIDE.exec(said)?.[1]
  const { colors: [color] = [], sizes: [size] = [] } = before?.shared ?? {}
  const isOther = beside !== undefined && !/[它那这上前刚]/.test(beside)
  const isSame =
    isOther &&
    ((color && isSameSpecValue(beside, color, 'color')) ||
      (size && isSameSpecValue(beside, size, 'size')))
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
  if (isOther && !isSame) return groups
  return groups.flatMap((group) => countOne(group, before, said))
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
