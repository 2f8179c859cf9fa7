/** Words that name goods, their colours and sizes, and how many there are. */

import { cellsOf } from '../cells'
import { isForm, isSlip } from '../page'
import { priceOfEach } from '../pieces'
import { countPieces } from '../plans/held'
import { isOneCell, linesOf } from '../plans/lines'
import type { SpokenWord } from '../words/vocabulary'
import { giveCountAhead } from './countAhead'
import type { Goods, Group, NamedGoods } from './parts'
import {
  clauseBefore,
  clauseBehind,
  goodsNow,
  isDeed,
  isSaid,
  leaveOver,
  namesGoods,
  openGoods,
  type State,
  type Take,
  take,
  type WordOf,
  wordBefore,
  wordBehind,
} from './state'

/** The goods that a word names by itself. */
export function goodsOf(word: SpokenWord): Goods | undefined {
  if (word.kind === 'place') return { kind: 'place', places: [word] }
  if (word.kind === 'all') return { kind: 'all' }
  // Other kinds of words give undefined, so a caller may pass in whichever word it has and test
  // the result.
  return word.kind === 'product' ? productOf(word) : undefined
}

function productOf({ number, name, isGarment }: WordOf<'product'>): NamedGoods {
  return { kind: 'product', number, name, isGarment }
}

/**
 * A product lands on the goods as a whole and never makes a group, unless a swap is pending: then
 * an empty group is added to carry the "set". Right behind a place in the same clause, the product
 * can at most be a check on that place, and only on a slip with no groups yet.
 */
export const takeProduct: Take<'product'> = (word, state) => {
  // There is only one, and it says itself what it is.
  if (isForm(state.page)) return leaveOver(word, state)
  const product = productOf(word)
  const current = state.goods
  if (current?.of?.kind === 'place' && current.clauses.has(state.clause)) {
    // "第一行是2001"
    if (isSlip(state.page) && current.groups.length === 0) current.match = product
    else leaveOver(word, state)
    return
  }
  const isBare = current?.clauses.has(state.clause) && current.groups.length === 0
  // There is no return here: the second name is reported as left over and still becomes the
  // product of the goods below.
  if (isBare && current?.of?.kind === 'product' && wordBefore(state)?.kind !== 'joint') {
    // "290的外套"
    leaveOver(word, state)
  }
  const goods = openGoods(state)
  goods.of = product
  if (take(state, 'newGoods')) goods.isNew = true
  // "扫错了，是26014"
  if (state.isSwapping && goods.groups.length === 0) addGroup(state)
  // In 两件26011 the count comes first and leaves one group without specs. The mark tells takeCount
  // that 三件 with another product behind it starts new goods, and is no second count for 26011.
  const [ahead, another] = goods.groups
  if (ahead?.count && ahead.specs.length === 0 && !another) ahead.isAhead = true
}

export const takePlace: Take<'place'> = ({ place, text }, state) => {
  const { goods } = state
  // With a joint between them, places gather in one list: two joined rows give one goods with two
  // places. Without it, goods are opened anew.
  const isOneMore = goods?.of?.kind === 'place' && wordBefore(state)?.kind === 'joint'
  const before = isOneMore && goods.of?.kind === 'place' ? goods.of.places : []
  const named = isOneMore ? goods : openGoods(state)
  named.of = { kind: 'place', places: [...before, { place, text }] }
}

/** Goes on as the group before: "红色改成十件，黑色五件". */
export function addGroup(state: State): Group {
  const { groups } = goodsNow(state)
  const before = groups.at(-1)?.deed
  // The deed that was spoken wins over a pending swap, and both are used up here, so neither
  // reaches a later group.
  const own = takeOwnDeed(state) ?? (state.isSwapping ? 'set' : undefined)
  state.isSwapping = false
  // "set" and "only" carry on as "set": after 红色改成十件, 黑色五件 sets black to five. Behind another
  // deed, such as "remove" or "less", a group without its own deed starts again as "add".
  const deed = own ?? (before === 'set' || before === 'only' ? 'set' : 'add')
  const group: Group = { deed, specs: [], prices: {}, says: state.saying }
  take(state, 'rest')
  if (state.isAdding) group.isAdded = true
  groups.push(group)
  state.isNextGroup = false
  return group
}

/**
 * The base for a group that holds nothing but a sum, as countGroup pushes for 一共三件.
 */
const NOTHING_SAID = { deed: 'add', says: 'inAll' } as const

const OF_GROUPS = ['more', 'set', 'only', 'remove', 'restore', 'fill'] as const

/**
 * Reading the deed also clears it, so a second call for the same word finds nothing. Deeds outside
 * the list, such as "takeOut", stay in the state.
 */
function takeOwnDeed(state: State): Group['deed'] | undefined {
  const own = OF_GROUPS.find((deed) => state.deed?.deed === deed)
  if (own) state.deed = undefined
  return own
}

/**
 * The cases are tried from the most special to the plainest: unclear pieces, a sum to be paid, a
 * correction, a count behind money, a unit price, and at last a count of goods. A case moved down
 * would be swallowed by countGroup, which takes the word as pieces.
 */
export const takeCount: Take<'count'> = (word, state) => {
  const isOfNext = state.goods?.groups[0]?.isAhead && wordBehind(state)?.kind === 'product'
  // "两件26011三件26012"
  if (isOfNext) state.goods = undefined
  // Read only after the goods may have been dropped above, so that a count for the next product
  // doesn't see the group of the one before.
  const last = state.goods?.groups.at(-1)
  const before = wordBefore(state)
  const isOne = word.quantity === 1
  // "有一件要L的", too
  const isNamed = wordBehind(state)?.kind === 'product'
  // "有一件破了，不要"
  const isRefused = state.words.slice(state.at).some((each) => isDeed(each, 'remove'))
  // "T恤有一件要M的"
  const wanted = wordBehind(state)
  // In T恤有一件要M的 goods are already open, yet 有 before the count and 要 behind it speak of one piece
  // among them, so it's left over whatever the page holds.
  const isOtherWanted = isDeed(wanted, 'add') && wanted?.text === '要'
  // "有一件换成藏青", where all that stand there are the same, is clear
  const isOneOfThese =
    (!state.goods || isOtherWanted) &&
    !isNamed &&
    !isRefused &&
    (isOtherWanted || !isOneCell(state.page)) &&
    state.words[state.at - 1]?.text === '有'
  // "只留白色那件，另外两件都不要": those aren't the white ones.
  const isOfOthers =
    /^另外?$/.test(state.words[state.at - 1]?.text ?? '') &&
    last?.specs.length &&
    !last.count &&
    !state.goods?.clauses.has(state.clause) &&
    !isSpec(wanted)
  if (isOneOfThese || isOfOthers) {
    leaveOver(word, state)
  } else if (isSumBefore(word, state)) {
    // Kept as a total, the count creates no group; otherwise the 两个 in 两个一百七 would add two more
    // pieces.
    state.waiting.set('total', { ...word, kind: 'total' })
  } else if (state.isCorrecting) {
    correctCount(word, state)
  } else if (isMoney(before)) {
    // "两件四十五一件"; but a price ahead of the count may be a part of it: 八十两件.
    const price = last?.prices.price
    // Behind a counted group the unit must fit the count; without a count, there must at least be
    // a price that 一件 can refer to.
    const isOfCounted = last?.count ? isSameUnit(last.count.unit, word.unit) : price
    if (!isOne || !isOfCounted) leaveOver(word, state)
    else if (last && price) last.prices.price = priceOfEach(price)
  } else if (isOne && isOfPrice(last, state)) {
    // "有一件算一百": the others cost what they did.
    if (isOneOfSeveral(last, state)) leaveOver(word, state)
    else state.waiting.set('per', { ...word, kind: 'per' })
  } else {
    countGroup(word, last, state)
  }
}

function isOneOfSeveral(last: Group | undefined, { words, at, page }: State): boolean {
  // The count that was spoken goes before the pieces on the page: after 三件, 有一件算一百 is about one of
  // three, so the price can't hold for them all.
  const pieces = last?.count?.quantity ?? countPieces(linesOf(page))
  return pieces > 1 && /^(?:有|另外?|其中)$/.test(words[at - 1]?.text ?? '')
}

/** "26014一个，26067一个，两个一百七": what both come to. */
function isSumBefore({ quantity }: WordOf<'count'>, state: State): boolean {
  const counts = state.parts.flatMap((part) => {
    if (part.kind !== 'goods') return []
    // An "each" group counts once for every cell: two colours with two each give 2 and 2, not 2. A
    // missing count becomes 0, which rules out isOfAll below.
    return part.groups.flatMap(({ count, specs, isEach }) =>
      (isEach ? cellsOf(specs) : [undefined]).map(() => count?.quantity ?? 0),
    )
  })
  const sum = counts.reduce((all, each) => all + each, 0)
  // "还有26039杏色M，三件一口价三百三", where two stand
  const held = countPieces(linesOf(state.page))
  // The one uncounted item is taken as a single piece: two stand there, one is named, and 三件 is 2
  // + 1.
  const isWithHeld = counts.length === 1 && sum === 0 && held > 0 && quantity === held + 1
  const next = clauseBehind(state).filter(isSaid)
  const isPaid =
    next.some(isMoney) && next.every((word) => isMoney(word) || SUMMING.includes(word.kind))
  const isFirst = wordBefore(state) === undefined
  const isOfAll = counts.length > 1 && !counts.includes(0) && sum === quantity
  return (isOfAll || isWithHeld) && isFirst && isPaid
}

const SUMMING: readonly SpokenWord['kind'][] = ['total', 'settles']

/** One piece of clothing is a 件 or a 条, but 双 are two socks. */
function isSameUnit(one: string, other: string): boolean {
  return one === other || [one, other].every((unit) => '件条个只'.includes(unit))
}

/** "27到30分别是三四五六条" */
export const takeCounts: Take<'counts'> = (word, state) => {
  const groups = state.goods?.groups ?? []
  const last = groups.at(-1)
  const cells = last && !last.count ? cellsOf(last.specs) : []
  // Counts are dealt out by position, so their number must match the cells: sizes 27 to 30 are
  // four, and so are 三四五六. With any other number nothing is changed.
  if (!last || cells.length !== word.quantities.length) return leaveOver(word, state)
  goodsNow(state)
  // One group per cell replaces the open one: 27 gets 3, 28 gets 4, and so on. Each copy keeps the
  // deed and the saying, and all share one prices object.
  groups.pop()
  for (const [index, { axis1Value, axis2Value }] of cells.entries()) {
    const colors = axis1Value ? [axis1Value] : []
    const sizes = axis2Value ? [axis2Value] : []
    const count = { quantity: word.quantities[index] ?? 0, unit: word.unit }
    groups.push({ ...last, specs: [{ first: 'colors', colors, sizes }], count })
  }
}

/** "2001十件，一件三十", "进价一件三十", and 一件三十 alone, of the goods before */
function isOfPrice(last: Group | undefined, state: State): boolean {
  const before = wordBefore(state)
  const behind = wordBehind(state)
  const isAhead = isMoney(behind) || behind?.kind === 'dearer'
  if (!isAhead) return false
  // With a word ahead of it in the clause, only a price name or a place lets 一件 be a unit price:
  // 进价一件三十.
  if (before) return before.kind === 'priceName' || before.kind === 'place'
  const isCounted = last?.count !== undefined || state.goods?.packs !== undefined
  const isAlone = !state.goods && !namesGoods(clauseBehind(state))
  return isCounted || isAlone || isForm(state.page)
}

/** Of the goods in the sentence before, where this one has none. */
function correctCount({ quantity, unit }: WordOf<'count'>, state: State): void {
  const last = goodsNow(state).groups.at(-1)
  const group = last ?? addGroup(state)
  // A fresh group would start as "add" by default, but a correction states the number itself. A
  // group that was there already keeps its deed and only gets the new count.
  if (!last) group.deed = 'set'
  group.count = { quantity, unit }
  state.isCorrecting = false
}

function countGroup(word: WordOf<'count'>, last: Group | undefined, state: State): void {
  goodsNow(state)
  giveCountAhead(state)
  const { quantity, unit } = word
  const isCounted = last?.count !== undefined
  // "黑色S、M、L，一共三件", and "还有L，一共三件"
  const isOwnClause = !clauseBefore(state).some(isSpec) || cellsOf(last?.specs ?? []).length > 1
  // The three sizes of 黑色S、M、L stay uncounted, and the sum gets a group of its own behind them.
  // The total is taken last in this test, so that it's still waiting further down when the other
  // conditions fail, as for 还有L，一共三件.
  if (last && last.specs.length > 0 && isOwnClause && take(state, 'total')) {
    const count = { quantity, unit }
    state.goods?.groups.push({ ...NOTHING_SAID, specs: [], prices: {}, count, isSum: true })
    return
  }
  // "两件换成L，一件换成米色"
  const isOfSwap =
    last?.deed === 'set' && !last.count && isDeed(wordBehind(state), 'set', 'takeOut')
  if (isOfSwap) state.isNextGroup = true
  const isFirst = isCountedFirst(state) && (!last || isCounted || state.isNextGroup)
  const isMore = isDeed(state.deed, 'more') && !isFirst && (last?.specs.length ?? 0) < 2
  // Two and one more become three in the same group. The deed is cleared, or it would pass to the
  // next group.
  if (last?.count?.unit === unit && isMore) {
    // "26011黑色M两件，再来一件"
    last.count = { unit, quantity: last.count.quantity + quantity }
    state.deed = undefined
    return
  }
  // "粉的少一件，两件就行"
  const isLeft = [state.words[state.at + 1], state.words[state.at - 1]].some((each) => {
    return each?.kind === 'filler' && each.says !== undefined
  })
  // 少一件 had left the group at "less" one; 两件就行 names what should remain, so it replaces both deed
  // and count.
  if (last?.deed === 'less' && isLeft && !wordBefore(state) && !wordBehind(state)) {
    last.deed = 'set'
    last.count = { quantity, unit }
    return
  }
  // "一百二，再来一件M": of those that stand there, or of the new one?
  const isPricedBefore =
    last && !isCounted && last.specs.length === 0 && Object.keys(last.prices).length > 0
  const isOther = isDeed(state.deed, 'more') && clauseBehind(state).some(isSpec)
  if (isPricedBefore && isOther && !clauseBefore(state).some(isMoney)) {
    leaveOver(word, state)
    return
  }
  // "米色改豆绿，再加一件"
  const isSwapped = last?.to !== undefined && (isDeed(state.deed, 'more') || state.isAdding)
  if (isSwapped && !clauseBefore(state).some(isSpec)) state.isNextGroup = true
  const isNext = isFirst || state.isNextGroup || isDeed(state.deed, 'set')
  // A counted group takes no second count. Without a sign that another group begins, the number is
  // left over instead of overwriting the first.
  if (isCounted && !isNext) {
    leaveOver(word, state)
    return
  }
  // When addGroup runs, it has already used up the deed, which is why the own deed below falls
  // back on that of the group.
  const group = last && !isCounted && !state.isNextGroup ? last : addGroup(state)
  state.countedFirst = isFirst || isSizedBehind(group, state) ? group : undefined
  const isNamed = group.specs.length > 0
  const own = takeOwnDeed(state) ?? group.deed
  // "只要黑色两件" wants nothing else; "黑色只要两件" says nothing of the others.
  group.deed = isNamed && own === 'only' && group.deed !== 'only' ? 'set' : own
  group.count = { quantity, unit }
  // "红的加一件", and "黄的改成三件，红的加一件"
  if (state.isAdding && isNamed && group.deed === 'set' && !group.to) group.deed = 'add'
  if (state.isAdding && group.deed === 'add') group.isAdded = true
  // "还有卡其，也是十五"
  group.says ??= state.saying
  // "M码有十件"
  const isStanding = state.words[state.at - 1]?.text === '有' && clauseBehind(state).length === 0
  if (isStanding && isNamed) group.says ??= 'inAll'
  // "对，两件"
  if (state.isConfirming) group.says ??= 'enough'
  // Only totals that got no group of their own above come here; the group itself is then the sum.
  if (take(state, 'total')) {
    group.says = 'inAll'
    group.isSum = true
  }
  // "少一件", and "拿掉一件"
  if (group.deed === 'remove' || /[少减留扣出放]/.test(take(state, 'dearer')?.text ?? ''))
    group.deed = 'less'
  // "都两件" is two of each.
  // "各个码都六件"
  if (state.waiting.has('all') && !state.isAdding) group.says ??= 'inAll'
  if (word.isOfEach) group.says = 'inAll'
  // This has to follow the check for a waiting "all" above, since taking the word removes it. An
  // "all" is taken only where no "each" waits.
  const isEach = take(state, 'each') ?? take(state, 'all')
  if (isEach || word.isOfEach) countAlike(group, state)
}

/** "两件黑色M一件白色"; but 五件灰色M三件 are five in all. */
function isCountedFirst(state: State): boolean {
  // The last word that says something decides: 两件黑色M一件白色 ends in a colour, so counts lead, while
  // 五件灰色M三件 ends in a count.
  const last = clauseBehind(state).filter(isSaid).at(-1)
  return isSpec(wordBehind(state)) && isSpec(last)
}

/** "白色两件L一件M": two of the white ones are large. */
function isSizedBehind({ specs }: Group, state: State): boolean {
  const spec = wordBehind(state)
  // 白色 has no size yet, so in 白色两件L一件M the L belongs to the two.
  const isOpen = specs.length > 0 && specs.every(({ sizes }) => sizes.length === 0)
  return isCountedFirst(state) && spec?.kind === 'size' && isOpen
}

/** "2001和2002红色各两件": two red ones of the first, too, at the price that may follow. */
function countAlike(group: Group, { parts, goods, clause }: State): void {
  group.isEach = true
  // Walks back from the nearest goods and stops at the first that can't share the count, so goods
  // further ahead stay untouched.
  const others = parts.slice(0, goods && parts.indexOf(goods)).reverse()
  for (const part of others) {
    // "直筒裤换26053，M和L各一件": the trousers came back.
    if (part.kind !== 'goods' || part.list !== goods?.list) return
    const [open, another] = part.groups
    // "26011黑色M和26005酒红M各一件"
    const isNamed = open?.deed === 'add' && !open.count && Object.keys(open.prices).length === 0
    if (open && (another || !isNamed || part.of?.kind !== 'product')) return
    // Goods with their own colours or sizes keep them and take over the rest; goods without a
    // group get the very same group object. Either way the prices object is shared, so a price
    // said later reaches them all.
    if (open) Object.assign(open, { ...group, specs: open.specs })
    else part.groups.push(group)
    part.clauses.add(clause)
  }
}

export function isSpec(word: SpokenWord | undefined): boolean {
  return word?.kind === 'color' || word?.kind === 'size'
}

/**
 * A bare number passes as money too, and undefined doesn't, so a missing neighbour needs no check
 * of its own.
 */
function isMoney(word: SpokenWord | undefined): boolean {
  return word?.kind === 'yuan' || word?.kind === 'number'
}
