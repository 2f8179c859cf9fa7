/** Words that name colours and sizes, and which goods they belong to. */

import { isForm } from '../page'
import { linesOf } from '../plans/lines'
import type { SpokenWord } from '../words/vocabulary'
import { readOnlyLine } from './onlyLine'
import type { Group, SpecList, Specs } from './parts'
import {
  clauseBefore,
  clauseBehind,
  goodsNow,
  isDeed,
  isSaid,
  leaveOver,
  type State,
  take,
  wordBefore,
  wordBehind,
} from './state'
import { addGroup, isSpec } from './takeGoods'

/**
 * Files colour or size values under the goods that the sentence is building up in the shared
 * State. addSpecs first decides whether the values start a swap and whether they belong to a new
 * group, and notes both as flags on the State. It then returns early if they correct the last
 * value, fit all counted groups at once (shareSpecs), or extend what the last group changes to
 * (isStillOf). What is left goes into the last group if that is still open, or else into one from
 * addGroup. The early returns must keep their order, since the later steps assume that the earlier
 * cases are gone.
 */
export function addSpecs(state: State, axis: SpecList, values: readonly string[]): void {
  const ofOnlyLine = readOnlyLine(state, values)
  if (ofOnlyLine === 'becomesOther') state.isSwapping = true
  // Looks from one position earlier on a copy, so that state.at itself stays put, while leaveOver
  // gets the real state. Nothing returns here: the values are still filed below.
  if (ofOnlyLine === 'unclear')
    for (const word of clauseBehind({ ...state, at: state.at - 1 })) leaveOver(word, state)
  // take stands first in the condition, so it is called on a form and while adding too, where
  // isNamed then comes out false.
  const isNamed = take(state, 'axis') !== undefined && !isForm(state.page) && !state.isAdding
  // "颜色要豆绿", of those that were spoken of last
  const isOfLast = isNamed && !state.goods && clauseBehind(state).every(isOfSpecs)
  if (isOfLast) state.isSwapping = true
  // "都要L的", of goods that stand there
  const isOfAll = !state.goods && state.waiting.has('all') && clauseBehind(state).every(isOfSpecs)
  const [, another] = linesOf(state.page)
  const all = isOfAll ? take(state, 'all') : undefined
  // With two or more lines on the page, 都要L的 could mean any of them, so 都 is left over instead of
  // starting a swap. With a single line it does start one.
  if (all && another && !isOfLast) leaveOver(all, state)
  else if (all) state.isSwapping = true
  // "灰的不要了，白的加三件", and "不要粉色了，藏青吧"; but 去掉粉色，藏青 are both to go.
  const behind = clauseBehind(state)
  // A filler without `says` counts as 'alike' and so shows no wish, unless it is 吧.
  const isWanted = behind.some(
    (word) =>
      word.kind === 'deed' ||
      word.kind === 'count' ||
      (word.kind === 'filler' && ((word.says ?? 'alike') !== 'alike' || word.text === '吧')),
  )
  const before = state.words.slice(0, state.at).filter(({ kind }) => kind !== 'pause')
  // "鹅黄没发，发来的是米色", and "藏青不要了，就豆绿"
  const isInstead = clauseBefore(state).some(
    (word) => word.kind === 'filler' && (/是$/.test(word.text) || word.says === 'inAll'),
  )
  const isNext =
    !state.goods?.clauses.has(state.clause) &&
    (isWanted || isInstead || before.at(-1)?.text === '了')
  // True as well while there are no goods yet, because the optional chain then gives undefined.
  const isFirst = !state.goods?.clauses.has(state.clause)
  const goods = goodsNow(state)
  const last = goods.groups.at(-1)
  // "灰色也这样，XL再加一件"
  const isDone = last?.says === 'alike' && !last.count && !last.to
  if (isFirst && isDone && behind.some(({ kind }) => kind === 'count')) state.isNextGroup = true
  // In 灰的不要了，白的加三件 the white ones would otherwise join the group that is to be removed.
  if (isNext && last?.deed === 'remove') state.isNextGroup = true
  if (state.isCorrecting) {
    last?.specs.at(-1)?.[axis].push(...values)
    state.isCorrecting = false
    return
  }
  // Must come before the test for an open group: in 白色黑色各一件，都是L the goods are already counted, so
  // L would otherwise open a group of its own.
  if (shareSpecs(state, axis, values)) return
  if (
    last?.to &&
    (isDeed(wordBefore(state), 'set') || (!last.count && isStillOf(last.to, state)))
  ) {
    last.to[axis].push(...values)
    return
  }
  // Reached when isStillOf has said no: in 黄的换L，绿的不变 the green ones start a group instead of
  // becoming a second target of the yellow ones.
  if (last?.to && !last.count) state.isNextGroup = true
  const isPriced = Object.keys(last?.prices ?? {}).length > 0
  // "还是L，L刚好"
  const isRepeated = values.every((value) => last?.specs.at(-1)?.[axis].includes(value))
  if (isRepeated && !state.isNextGroup && !last?.count && !isPriced && last?.deed !== 'remove')
    return
  const isOpen = last && (last === state.countedFirst || (!last.count && !isPriced))
  const group = isOpen && !state.isNextGroup ? last : addGroup(state)
  // "都改L"
  if (group.deed === 'set' && !group.count && (isOfLast || all || state.waiting.has('all'))) {
    group.isEach = true
    group.isOfLast = isOfLast
  }
  const specs = group.specs.at(-1)
  const other = axis === 'colors' ? 'sizes' : 'colors'
  // In 黑M红L another pair begins where a colour stands behind a size; in 红黑SM there is none.
  const isNextPair = specs && specs.first !== other && specs[other].length > 0
  // 黑M红L: 黑 opens a pair with first 'colors', M joins it, and 红 finds a size there, so a second
  // pair begins. 红黑SM: at S the other axis is the one that came first, so all four stay in one
  // pair. The computed key has to stand last, or the empty list would overwrite the values.
  if (!specs || isNextPair)
    group.specs.push({ first: axis, colors: [], sizes: [], [axis]: [...values] })
  else specs[axis].push(...values)
}

/** "换成雾蓝的，L码"; but in "黄的换L，绿的不变" other goods are meant. */
function isStillOf({ colors, sizes }: Specs, state: State): boolean {
  const clause = [...clauseBefore(state), ...clauseBehind(state)]
  // A filler without `says` counts as 'inAll' here, so it does not point to other goods.
  const isOfOther = (word: SpokenWord) =>
    !isOfSpecs(word) || (word.kind === 'filler' && (word.says ?? 'inAll') !== 'inAll')
  const isSameClause = clauseBefore(state).some(
    (word) => isDeed(word, 'set', 'takeOut') || word.text === '要',
  )
  // "白的是L，杏的是M": these are others.
  const isNamedNext = clauseBehind(state).some((word) => /是$/.test(word.text))
  return (
    colors.length + sizes.length === 0 || isSameClause || !(isNamedNext || clause.some(isOfOther))
  )
}

/** "白色黑色各一件，都是L": a size alone, behind goods that were counted without one, is that of all of them. */
function shareSpecs(state: State, axis: SpecList, values: readonly string[]): boolean {
  const { goods } = state
  const isAlone = [wordBefore(state), wordBehind(state)].every(
    (word) =>
      !word ||
      word.kind === 'all' ||
      word.kind === 'product' ||
      (isDeed(word, 'add') && !state.isAdding),
  )
  // "L五件，灰色也一样": those are others.
  const isOther = clauseBehind(state).some((word) => /^也|一样/.test(word.text))
  const groups = goods?.groups.filter(({ specs }) => specs.length > 0) ?? []
  const isOpen = ({ count, specs }: Group) =>
    count !== undefined && specs.every((spec) => spec[axis].length === 0)
  // The check for an empty list is needed because `every` is true of no groups. One group without
  // a count, or with a value on this axis already, is enough to refuse, so nothing is shared in
  // part.
  if (!isAlone || isOther || groups.length === 0 || !groups.every(isOpen)) return false
  for (const spec of groups.flatMap(({ specs }) => specs)) spec[axis].push(...values)
  take(state, 'all')
  return true
}

/**
 * Words that isSaid turns down pass too, so they don't spoil an `every` over a clause. An empty
 * clause passes as well.
 */
function isOfSpecs(word: SpokenWord): boolean {
  return isSpec(word) || !isSaid(word)
}
