/** Where the next colour or size begins: what was said of the one before isn't meant for it. */

import type { SpokenWord } from '../words/vocabulary'
import type { Group } from './parts'
import { clauseBefore, clauseBehind, isDeed, isSaid, type State } from './state'

/** "三件26066焦糖M，两件墨绿M": where the second is counted ahead of its name, so was the first. In "五件26020灰色，两件M三件L" five are all of them. */
export function giveCountAhead(state: State): void {
  const { groups = [] } = state.goods ?? {}
  const [ahead, named, another] = groups
  if (!ahead?.isAhead || ahead.specs.length > 0 || !named || another || named.count) return
  const behind = clauseBehind(state).filter(isSaid)
  const isNamedBehind = behind.every(({ kind }) => kind === 'color' || kind === 'size')
  if (!isNamedBehind || !behind.some((word) => isOfAxis(word, named))) return
  named.count = ahead.count
  groups.shift()
}

/** "杏色M没问题，焦糖是S", and "杏色是M，粉色是L": the first isn't what the second is. */
export function isOtherNamed(clause: readonly SpokenWord[], state: State): boolean {
  const { groups = [] } = state.goods ?? {}
  const before = groups.at(-1)
  // "一黑一灰，黑的XL，灰的M"
  const isNamedAgain = ({ specs, count }: Group) =>
    count !== undefined &&
    clause.some((word) => {
      return word.kind === 'color' && specs.some(({ colors }) => colors.includes(word.value))
    })
  if (groups.some(isNamedAgain) && clause.every(({ kind }) => kind !== 'count')) return true
  if (!before || before.count) return false
  const isTold = [clauseBefore(state), clause].every((said) => {
    return said.some(({ kind, text }) => kind === 'filler' && /是$/.test(text))
  })
  // "灰的要，再来一件灰的L"
  const isMore = clause.some((word) => isDeed(word, 'more'))
  const isOther = isTold || isMore || before.says === 'enough'
  return isOther && clause.some((word) => isOfAxis(word, before))
}

function isOfAxis({ kind }: SpokenWord, { specs }: Group): boolean {
  const axis = kind === 'color' ? 'colors' : kind === 'size' ? 'sizes' : undefined
  return axis !== undefined && specs.some((spec) => spec[axis].length > 0)
}
