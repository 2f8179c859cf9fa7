/** Words that name money: prices and their changes, discounts, and what was paid. */

import { safeAdd, safeSubtract } from '@corvane/shared/money'
import { isExchange, isForm, isPurchase, isReturn, isStocktake, isTransfer } from '../page'
import { amountOf, countPieces, readControl, readPayable } from '../plans/held'
import { linesOf } from '../plans/lines'
import { isLikelyAmount, isPriced } from '../settled/knownAmount'
import type { PriceRole, SpokenWord } from '../words/vocabulary'
import { canOwe, isPartOfDebt, isPriceAsked, isSoldFor } from './partPaid'
import { setPrice } from './priceGoods'
import {
  addPart,
  clauseBefore,
  clauseBehind,
  goodsNow,
  isDeed,
  isSaid,
  leaveOver,
  type State,
  type Take,
  take,
  wordBefore,
  wordBehind,
} from './state'
import { addGroup, takeCount } from './takeGoods'

export const takeAmount: Take<'number' | 'yuan'> = (word, state) => {
  const { value } = word
  const before = wordBefore(state)
  // "二十先欠着" is no price.
  if (wordBehind(state)?.kind === 'onCredit' && !state.waiting.has('settles')) {
    return leaveOver(word, state)
  }
  const isPaidOn = isDeed(before, 'more') && before?.text === '补'
  if (isExchange(state.page) && !isOfGoods(state) && (isPaidOn || isDeed(before, 'giveBack'))) {
    // "退她二十", and "补三十"
    state.deed = undefined
    const side = isPaidOn ? 'collected' : 'refunded'
    return addPart(state, { kind: 'difference', side, yuan: value })
  }
  // "风衣只收两百八", and "退两百", are what the goods cost.
  const isCharged =
    /^收(?![款到])/.test(state.waiting.get('settles')?.text ?? '') && isOfGoods(state)
  // "一共退一百"
  if (isDeed(before, 'giveBack') && take(state, 'total')) return payInAll(value, state)
  if (isDeed(before, 'giveBack') && isPartly(state)) return leaveOver(word, state)
  if (isCharged || isDeed(before, 'giveBack')) {
    take(state, 'settles')
    // "每件只退六十"
    const isOfEach = take(state, 'per') !== undefined
    const price = { kind: 'set', value, ...(!isOfEach && { mayBeTotal: true }) } as const
    setPrice(state, 'price', price, word)
    return
  }
  const settles = take(state, 'settles')
  if (settles || before?.kind === 'method') {
    // "一共收两百五" is what all comes to.
    const isToldInAll = take(state, 'total') !== undefined && !isPartOfDebt(value, settles, state)
    const isInAll = isToldInAll || isSoldFor(value, settles, state)
    const what = isInAll ? 'total' : (settles?.what ?? 'paid')
    if (what === 'paid' && isPriceAsked(value, settles, state)) return leaveOver(word, state)
    const paid = settles?.isMore ? readControl('/paidAmount', state.page) : 0
    const isOwed = state.words.some(({ kind }) => kind === 'onCredit')
    if (what === 'total' && settles && canOwe(state) && !isOwed) {
      addPart(state, { kind: 'reckoned', control: 'payInFull' })
    }
    // Who has paid in full pays nothing beside it.
    const before = paid < readPayable(state.page) ? paid : 0
    return addPart(state, { kind: 'settles', what, yuan: safeAdd(before, value) })
  }
  const isCounted = state.goods?.groups.at(-1)?.count !== undefined
  // "每个三十二", and "两款都按一百"
  if (isPriceOfEach(value, state)) {
    take(state, 'each')
    state.waiting.set('all', { ...word, kind: 'all' })
    return setPrice(state, 'price', { kind: 'set', value }, word)
  }
  if (word.kind === 'number' && !isCounted && state.waiting.has('each')) {
    // "SML各5"
    return takeCount({ ...word, kind: 'count', quantity: value, unit: '件' }, state)
  }
  const name = take(state, 'priceName')
  const role = name?.role ?? readTrade(state)
  const per = take(state, 'per') ?? (isCounted ? undefined : readOneBehind(state))
  // "一件不要钱", of two
  if (per && value === 0 && !per.text.startsWith('这')) {
    for (const unclear of [per, word]) leaveOver(unclear, state)
    return
  }
  if (value === 0 && !before && state.goods) {
    // "26011两件，送一个26067，不要钱": what was named last.
    const last = state.goods.groups.at(-1)
    const isGift = last && state.words.some((each) => isDeed(each, 'send'))
    const price = { kind: 'set', value, mayBeTotal: true } as const
    if (!isGift) return setPrice(state, 'price', price, word)
    last.prices.price = price
    state.goods.clauses.add(state.clause)
    return
  }
  const change = take(state, 'dearer') ?? (isAdded(word, role, state) ? before : undefined)
  if (change) {
    // "每样减五块"
    const each = take(state, 'each')
    if (each) state.waiting.set('all', { ...each, kind: 'all' })
    const sign = change.kind === 'dearer' ? change.sign : 1
    return changePrice({ value: sign * value, role, per, words: [change, word] }, state)
  }
  const total = take(state, 'total')
  if (total?.isOfAll) return addPart(state, { kind: 'settles', what: 'total', yuan: value })
  if (total) return payInAll(value, state)
  const last = state.goods?.groups.at(-1)
  const isSet = isDeed(before, 'set') || last?.to !== undefined
  // "改十", where nothing has a price
  const isUnpriced = isStocktake(state.page) || isTransfer(state.page)
  if (isSet && isUnpriced && word.kind === 'number') {
    return takeCount({ ...word, kind: 'count', quantity: value, unit: '件' }, state)
  }
  const words = name ? [name, word] : [word]
  const isClear = role ?? per ?? state.waiting.get('each') ?? state.waiting.get('all')
  const unit = unitOfPrice(per, state)
  const price = { kind: 'set', value, unit, ...(!isClear && { mayBeTotal: true }) } as const
  if (role || per || isPrice(state)) setPrice(state, role ?? 'price', price, ...words)
  else if (isSet && word.kind === 'yuan') setPrice(state, 'price', { kind: 'set', value }, word)
  else if (isSet) (last?.to ? last : addGroup(state)).figure = value
  else if (isOffer(value, state)) setPrice(state, 'price', price, word)
  else {
    leaveOver(word, state)
    // "她说七十，我说八十": neither holds for sure.
    if (last?.prices.price) state.goods?.clauses.add(state.clause)
  }
}

/** "退了一百，剩下抵货款", "先退了两百" and "退了两百现金": no price of the goods. */
function isPartly(state: State): boolean {
  const clause = [...clauseBefore(state), ...clauseBehind(state)]
  if (isReturn(state.page) && clause.some(({ kind }) => kind === 'method')) return true
  const isLeft = state.words.slice(state.at).some(({ text }) => /^(?:剩|其余|余下|余款)/.test(text))
  return isLeft || clauseBefore(state).some(({ text }) => text === '先')
}

function isOfGoods({ goods, clause, waiting }: State): boolean {
  return goods?.clauses.has(clause) === true && !waiting.has('total')
}

/** Each of those that stand there may cost as much, and none is named. */
function isPriceOfEach(value: number, { waiting, goods, clause, page }: State): boolean {
  const isOfGoods = (
    page.toolNames.includes('addSalesProduct')
      ? /^(?:各|每个|.[样款种]都)$/
      : /^(?:每个|.[样款种]都)$/
  ).test(waiting.get('each')?.text ?? '')
  return isOfGoods && !goods?.clauses.has(clause) && isPriced(page) && isLikelyAmount(value, page)
}

/** "一百六", alone: what goods on the screen are to cost. Where there are none it may be anything. */
function isOffer(value: number, state: State): boolean {
  // "孙敏买的，给她算二百三", and "两百五，付了两百"; but 孙敏，一百 may have been paid.
  const isTold =
    // "张芳的，两百四给她"
    (!isPurchase(state.page) &&
      clauseBehind(state).some(({ text }) => /^卖?给[她他您]/.test(text))) ||
    clauseBefore(state).some(({ text }) => /[算批按]|[说讲谈]好/.test(text)) ||
    state.words.some(
      ({ kind, from }) => kind === 'settles' && from > (state.words[state.at]?.to ?? 0),
    )
  const isBuyer = (kind: string) => isTold && (kind === 'partner' || kind === 'joint')
  const others = [...state.parts, ...clauseBefore(state).filter(isSaid)]
  const isAlone = others.every(({ kind }) => isBuyer(kind)) && !wordBehind(state)
  // "二十", of a dress, may be taken off or paid on.
  return isAlone && isPriced(state.page) && isLikelyAmount(value, state.page)
}

/** "七十五一件", of goods that were counted before */
function readOneBehind(state: State): SpokenWord | undefined {
  const [one, another] = clauseBehind(state).filter(isSaid)
  const before = wordBefore(state)
  const isFirst = before === undefined || before.kind === 'partner'
  const isOfOne = !another && isFirst && !state.goods
  return isOfOne && one?.kind === 'count' && one.quantity === 1 ? one : undefined
}

/** "进六十卖一百二" */
function readTrade(state: State): PriceRole | undefined {
  const before = wordBefore(state)
  if (isDeed(before, 'buy')) return 'cost'
  const isNew = isForm(state.page) || isPurchase(state.page)
  return isDeed(before, 'sell') ? (isNew ? 'retail' : 'price') : undefined
}

/** "进价都加一块"; but 加三件 are pieces. */
function isAdded(word: SpokenWord, role: PriceRole | undefined, state: State): boolean {
  const isOfPrice = role !== undefined || state.goods?.clauses.has(state.clause) === true
  return word.kind === 'yuan' && isDeed(wordBefore(state), 'add') && isOfPrice
}

/** "两盒，一盒十二双，三块": the unit that was spoken of last. Where nothing is counted, it is that of the screen. */
function unitOfPrice(per: SpokenWord | undefined, { goods, page }: State): string | undefined {
  if (per) return per.text.at(-1)
  const isCounted = !isForm(page) && goods?.groups.at(-1)?.count !== undefined
  return isCounted && goods?.packs ? '件' : undefined
}

/** A price without a name stands behind its count, or behind goods that have one already. */
function isPrice(state: State): boolean {
  const before = wordBefore(state)
  const last = state.goods?.groups.at(-1)
  // "风衣卡其M，三百块"
  const isOfNamed = !before && last !== undefined && last.specs.length > 0 && !last.prices.price
  if (!last?.count) {
    return isOfNamed || ['product', 'color', 'size', 'all'].includes(before?.kind ?? '')
  }
  const isOfEach = take(state, 'each') !== undefined || before?.kind === 'all'
  const isBehind = before === undefined || before.kind === 'count'
  return isOfEach || (isBehind && !(last.isAhead && before) && !last.prices.price)
}

interface Change {
  readonly value: number
  readonly role: PriceRole | undefined
  readonly per: SpokenWord | undefined
  readonly words: readonly SpokenWord[]
}

/** With nothing named, it is the whole document that gets cheaper. */
function changePrice({ value, role, per, words }: Change, state: State): void {
  const isNamed = state.goods?.clauses.has(state.clause) === true
  // "再便宜十块": beside what was taken off before.
  const isOnTop = isDeed(state.deed, 'more') && /^[再又]$/.test(state.deed?.text ?? '')
  if (isOnTop) state.deed = undefined
  const count = isNamed ? state.goods?.groups.at(-1)?.count : undefined
  // "两件便宜十块" may be ten for both or for each.
  const isUnclear = !per && count !== undefined && count.quantity !== 1
  // "涨了三块", of the only goods there
  const isDearer = value > 0 && linesOf(state.page).length === 1
  if (!isUnclear && (role || per || isNamed || isDearer || state.waiting.has('all'))) {
    const unit = unitOfPrice(per, state)
    setPrice(state, role ?? 'price', { kind: 'delta', value, unit }, ...words)
  } else if (!isUnclear && value < 0 && !isLikelyOfEach(-value, state)) {
    const before = isOnTop ? readControl('/discount', state.page) : 0
    addPart(state, { kind: 'settles', what: 'discount', yuan: safeSubtract(before, value) })
  } else {
    for (const word of words) leaveOver(word, state)
  }
}

/** "便宜两块", of thirty pieces at seventy yuan; but of 902 yuan it may be the odd change. */
function isLikelyOfEach(yuan: number, { page }: State): boolean {
  const lines = linesOf(page)
  const isRound = safeSubtract(readPayable(page), yuan) % 10 === 0
  return yuan < countPieces(lines) && yuan < amountOf(lines) / 100 && !isRound
}

/** "外套一件，袜子一双，一共三百" isn't what the socks cost. */
function payInAll(value: number, state: State): void {
  const last = state.goods?.groups.at(-1)
  const isNamed = state.goods?.clauses.has(state.clause) === true
  const isOfOne = state.parts.filter(({ kind }) => kind === 'goods').length === 1
  // "十二件26011黑色M，一共五百"
  const isCounted = state.goods?.groups.some(({ count }) => count)
  if (isNamed || (isCounted && isOfOne)) {
    goodsNow(state)
    const priced = last ?? addGroup(state)
    priced.total = value
  } else {
    addPart(state, { kind: 'settles', what: 'total', yuan: value })
  }
}
