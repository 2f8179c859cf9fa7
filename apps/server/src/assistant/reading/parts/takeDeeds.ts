/** Words that say what is to be done. */

import { isExchange, isPurchase, isStocktake, isTransfer, type Page } from '../page'
import { countPieces } from '../plans/held'
import { findProduct } from '../plans/lines'
import type { Deed, SpokenWord } from '../words/vocabulary'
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
import { takeBack } from './takeBack'
import { addGroup, isSpec } from './takeGoods'

export const takeDeed: Take<'deed'> = (word, state) => {
  // "不要了退掉"
  if (isDeed(word, 'remove') && isDeed(wordBehind(state), 'giveBack')) return
  // "换L" and "M换L", where nothing can be brought back
  const isBecoming = word.deed === 'set' && word.text.startsWith('换')
  const isSwap = !isExchange(state.page) && (word.deed === 'takeOut' || isBecoming)
  if (isSwap && isOfSpecsBehind(state)) {
    return becomeOther({ ...word, deed: 'set' }, state)
  }
  // "先不要这件了，换26009雾蓝M", and "换成帆布的26014"
  const refused = state.parts.find((part) => {
    return part.kind === 'goods' && part.groups.at(-1)?.deed === 'remove'
  })
  if (isSwap && refused && namesGoods(clauseBehind(state))) {
    // As many, or one of them?
    const { of } = refused.kind === 'goods' ? refused : {}
    const gone = of?.kind === 'product' ? countPieces(findProduct(of, state.page)) : 1
    if (gone > 1 && !clauseBehind(state).some(isCount)) leaveOver(word, state)
    return
  }
  if (word.deed === 'send' && isGift(state)) {
    // "厂里送了一件，不要钱" is one more of those that stand there.
    const isOfHeld = !state.goods && !namesGoods(clauseBehind(state))
    if (isOfHeld && wordBehind(state)?.kind === 'count')
      expectGoods({ ...word, deed: 'more' }, state)
    return
  }
  // "虹彩送的"
  const isOfSupplier = isPurchase(state.page) && wordBefore(state)?.kind === 'partner'
  if (word.deed === 'send' && isOfSupplier && !wordBehind(state)) return
  // "粉色只要28的，三条" says of the others nothing.
  if (word.deed === 'only' && isCountedBehind(state)) return
  const isKnown = ONLY_ON[word.deed]?.(state.page) ?? true
  const does = isTakenAway(word, state) ? takeAway : (DOES[word.deed] ?? expectGoods)
  // "M码没货，拿L"
  const isMissing = word.deed === 'none' && !isKnown && namesSpecNext(state)
  // "26021豆绿没有，雾蓝粉色各三条": of goods that come in, none are green.
  if (isMissing && state.goods?.of) expectGoods({ ...word, deed: 'remove' }, state)
  else if (isMissing) takeBack({ ...word, kind: 'correction', isOfSize: true }, state)
  else if (isKnown) does(word, state)
  else {
    leaveOver(word, state)
    // "她看中的是灰的，可惜没货"
    const isOfBefore = word.deed === 'none' && !clauseBefore(state).some(isOfGoods)
    if (isOfBefore) state.takenBack.add(state.clause - 1)
  }
}

function isOfGoods({ kind }: SpokenWord): boolean {
  return NAMING.includes(kind)
}

function isCountedBehind(state: State): boolean {
  const isOfSpec = isSpec(wordBefore(state)) && isSpec(wordBehind(state))
  const behind = state.words.slice(state.at + 1).filter(isSaid)
  const pause = behind.findIndex(({ kind }) => kind === 'pause')
  return isOfSpec && pause === 1 && behind[2]?.kind === 'count'
}

function namesSpecNext({ words, at }: State): boolean {
  const [pause, ...behind] = words.slice(at + 1).filter(isSaid)
  return (
    pause?.kind === 'pause' && isSpec(behind.find((word) => !isDeed(word, 'add', 'set', 'takeOut')))
  )
}

/** "换L", and "一件换L一件换XL"; but of "换L两件" nobody knows what becomes of the others. */
function isOfSpecsBehind(state: State): boolean {
  const behind = clauseBehind(state).filter(isSaid)
  const end = behind.findIndex((word) => !isSpec(word))
  const [count, deed] = end < 0 ? [] : behind.slice(end)
  return end < 0 || (end > 0 && count?.kind === 'count' && isDeed(deed, 'takeOut', 'set'))
}

/** "再送个包，不要钱"; without the second half it may only be sent. */
function isGift({ words }: State): boolean {
  const isFree = words.some((word) => word.kind === 'yuan' && word.value === 0)
  return isFree && words.every(({ kind }) => kind !== 'unknown')
}

const NAMING: readonly SpokenWord['kind'][] = ['product', 'place', 'color', 'size']
const SPECS: readonly SpokenWord['kind'][] = ['color', 'size', 'filler']

/** "2001退一件" is nothing that a sale can do. */
const ONLY_ON: Readonly<Partial<Record<Deed, (page: Page) => boolean>>> = {
  giveBack: (page) => isExchange(page) || 'supplierId' in page.context,
  takeOut: isExchange,
  send: isTransfer,
  fill: isTransfer,
  count: isStocktake,
  none: isStocktake,
  newLine: isStocktake,
  restore: isStocktake,
}

const DOES: Readonly<Partial<Record<Deed, Take<'deed'>>>> = {
  giveBack: moveBack,
  takeOut: swap,
  set: becomeOther,
  none: countNone,
  newLine(_word, state) {
    openGoods(state).isNewLine = true
  },
  add: beginGroup,
  buy: beginGroup,
  sell: beginGroup,
  send: sendSoMany,
  present: giveAway,
  fetch() {},
  count() {},
}

/** The goods are named next, or were named just before. */
function expectGoods(word: WordOf<'deed'>, state: State): void {
  state.deed = word
  const last = state.goods?.clauses.has(state.clause) ? state.goods.groups.at(-1) : undefined
  const isBehindSpec = last !== undefined && last.specs.length > 0 && isSpec(wordBehind(state))
  // "要粉的不要蓝的": the pink ones don't go with them.
  if (word.deed === 'remove' && isBehindSpec) state.isNextGroup = true
  // "白的不要，换杏色的"
  if (word.deed === 'set') state.isNextGroup = state.goods?.groups.at(-1)?.deed === 'remove'
}

/** "赠送一个包": whatever is named in this clause costs nothing. */
function giveAway(_word: WordOf<'deed'>, state: State): void {
  state.isGivingAway = true
}

/** "发两件吧", of goods that stand there to be sent: two in all. */
function sendSoMany(_word: WordOf<'deed'>, state: State): void {
  const { goods, clause } = state
  if (goods?.of) {
    leaveWhole(state)
    return
  }
  const last = goods?.clauses.has(clause) ? goods.groups.at(-1) : undefined
  if (last) last.says ??= 'inAll'
  else if (!goods) state.saying ??= 'inAll'
}

/** "退2001，拿2002": on an exchange, whoever wants something takes it away. */
function isTakenAway(word: WordOf<'deed'>, state: State): boolean {
  const isWanted = isDeed(word, 'add', 'more', 'buy') && /[来要拿买带配搭加添装]/.test(word.text)
  const isOther = clauseBehind(state).some((each) => isDeed(each, 'giveBack', 'takeOut'))
  return isExchange(state.page) && isWanted && !isOther
}

/** "不要红色要黑色", and "加白色": colours that come now are no more of those before. */
function beginGroup(word: WordOf<'deed'>, state: State): void {
  const { text } = word
  const last = state.goods?.groups.at(-1)
  // "M的要雾蓝的", of one that stands there
  const isOfHeld = text === '要' && last && !state.goods?.of && !last.count && last.specs.length > 0
  const next = clauseBehind(state)
  const isRefused = last?.deed === 'remove'
  const isOfSpecs = next.some(isSpec) && next.every(({ kind }) => SPECS.includes(kind))
  if (isOfHeld && !isRefused && isOfSpecs) {
    last.to = { first: 'colors', colors: [], sizes: [] }
    return
  }
  // "一条要29的" may be one of those that stand there, or one more.
  const isOfAll = clauseBefore(state).some(({ kind }) => kind === 'all')
  const isOfOne =
    text === '要' && !isOfAll && clauseBefore(state).some(({ kind }) => kind === 'count')
  const isHeld = !state.goods?.of && (state.page.context.productLines ?? []).length > 0
  const behind = clauseBehind(state).filter(isSaid)
  if (isOfOne && isHeld && behind.length > 0 && behind.every(({ kind }) => SPECS.includes(kind))) {
    leaveOver(word, state)
    return
  }
  state.isNextGroup = isRefused
  state.isAdding = /[加添]/.test(text)
}

/** "拿26006黑色L", and "26006黑色L要拿走" */
function takeAway(word: WordOf<'deed'>, state: State): void {
  const { goods, clause } = state
  const isBroughtBack = clauseBefore(state).some((each) => isDeed(each, 'giveBack'))
  const isOther = clauseBehind(state).some(({ kind }) => NAMING.includes(kind))
  if (goods?.clauses.has(clause) && !isBroughtBack && !isOther) {
    state.list = 'salesExchangeOut'
    goods.list = state.list
  } else swap(word, state)
  if (isDeed(word, 'more')) expectGoods(word, state)
}

/** "格纹包全退", and "格纹包全送": as many as stand there */
function leaveWhole(state: State): boolean {
  const { goods, clause } = state
  const isNamed = goods?.of && goods.clauses.has(clause) && goods.groups.length === 0
  if (!isNamed || wordBehind(state) || !take(state, 'all')) return false
  addGroup(state).says = 'enough'
  return true
}

/** "退2001三件", "2001退三件" and "还有条粉色的裙子，一起退" */
function moveBack(word: WordOf<'deed'>, state: State): void {
  const { goods, clause, page } = state
  const isAlone = [...clauseBefore(state), ...clauseBehind(state)].every(
    ({ kind }) => kind === 'filler' || kind === 'all' || kind === 'rest',
  )
  // "都退", of goods that stand there to go back, and "退钱" where nothing is taken instead
  if (isAlone && (!isExchange(page) || /[钱款]$/.test(word.text))) {
    take(state, 'rest')
    state.understood.add(clause)
    state.isConfirming = true
    // "白的染色了，退"
    const named = goods?.of ? undefined : goods?.groups.at(-1)
    if (named?.deed === 'add' && !named.count) named.says ??= 'enough'
    return
  }
  if (!isExchange(page)) {
    if (leaveWhole(state)) return
    // "S全退M退一件"
    const last = goods?.of || !goods?.clauses.has(clause) ? undefined : goods.groups.at(-1)
    const isWhole = last && last.specs.length > 0 && !last.count && take(state, 'all')
    if (isWhole) last.says = 'enough'
    beginGroup(word, state)
    if (isWhole) state.isNextGroup = true
    return
  }
  if (/[钱款]$/.test(word.text)) {
    leaveOver(word, state)
    return
  }
  state.list = 'salesExchangeReturn'
  const isCounted = goods?.groups.some(({ count }) => count) && wordBehind(state) !== undefined
  if (goods && (isAlone || (goods.clauses.has(clause) && !isCounted))) goods.list = state.list
}

/** What is taken instead is of the same goods where no others are named: "2001红色M换L". */
function swap(word: WordOf<'deed'>, state: State): void {
  const { goods } = state
  if (!goods && !wordBehind(state)) {
    // "换两样，26007黑色L和26030白色L"; but "张芳来换货" only says what is coming.
    if (word.text === '换' && clauseBehind(state).length > 0) {
      state.list = 'salesExchangeOut'
      state.understood.add(state.clause)
    }
    return
  }
  // "一件换L": one of what was brought back before, and nobody knows which.
  const isUnclear =
    goods && !goods.of && goods.groups.some(({ count }) => count) && !isOneKind(state)
  if (isUnclear) leaveOver(word, state)
  const isSwapped = goods?.clauses.has(state.clause) === true
  if (goods?.list === 'salesExchangeReturn') goods.isGivenBack = true
  if (goods) goods.list = isSwapped ? 'salesExchangeReturn' : (goods.list ?? 'salesExchangeReturn')
  state.list = 'salesExchangeOut'
  state.goods = undefined
  if (!goods || namesGoods(clauseBehind(state)) || !wordBehind(state)) return
  const taken = openGoods(state)
  taken.of = goods.of
  taken.insteadOf = goods
}

/** All that was brought back is the same, or all of it is meant. */
function isOneKind({ page: { context }, parts, goods }: State): boolean {
  const { productLines = [] } = context
  const back = productLines.filter(({ collectionRef }) => collectionRef === 'salesExchangeReturn')
  const [line, another] = back
  const pieces = countPieces(back)
  const isUnnamed = parts.every((part) => part.kind === 'goods' && !part.of)
  if (goods?.groups[0]?.count?.quantity === pieces) return isUnnamed
  return isUnnamed && line?.cells?.length === 1 && !another
}

/** "红色M改成十件", and "白色改成米白" */
function becomeOther(word: WordOf<'deed'>, state: State): void {
  const { productLines = [] } = state.page.context
  const isSwap = isExchange(state.page) && word.text.startsWith('换')
  const isFirst = productLines.every(({ collectionRef }) => collectionRef !== 'salesExchangeOut')
  const group = state.goods?.clauses.has(state.clause) ? state.goods.groups.at(-1) : undefined
  const refused = state.goods?.clauses.has(state.clause) ? undefined : state.goods?.groups.at(-1)
  const isRefused = refused && !refused.count && !refused.to && refused.specs.length > 0
  if (isRefused && !isSwap && refused.deed === 'add' && clauseBehind(state).some(isCount)) {
    // "S太小，换成M和L各一件"
    refused.deed = 'remove'
    state.isNextGroup = true
    return
  }
  // "黑的小了，换L"
  if (refused?.to && refused.to.colors.length + refused.to.sizes.length === 0) return
  if (isSwap && (state.goods?.of?.kind === 'product' || (!state.goods && isFirst)))
    swap(word, state)
  else if (!group || group.specs.length === 0 || (group.count && !isSpec(wordBehind(state))))
    expectGoods(word, state)
  else {
    group.deed = 'set'
    group.to = { first: 'colors', colors: [], sizes: [] }
  }
}

function isCount({ kind }: SpokenWord): boolean {
  return kind === 'count'
}

function countNone(_word: WordOf<'deed'>, state: State): void {
  const goods = goodsNow(state)
  const last = goods.groups.at(-1)
  const group = last && !last.count ? last : addGroup(state)
  group.count = { quantity: 0, unit: '件' }
  group.isEach = true
}
