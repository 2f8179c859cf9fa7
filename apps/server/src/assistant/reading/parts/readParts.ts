/**
 * Goes over the words of a sentence once and makes parts of them. What a kind of word does stands in `TAKE`; one that
 * finds no place in a part is left over.
 */

import { isForm, type Page } from '../page'
import type { SpokenWord } from '../words/vocabulary'
import { isOtherNamed } from './countAhead'
import { endClause } from './endClause'
import type { Reading } from './parts'
import { setPrice } from './priceGoods'
import {
  addPart,
  beginReading,
  clauseBefore,
  clauseBehind,
  goodsNow,
  isDeed,
  isSaid,
  type Kind,
  leaveOver,
  namesGoods,
  openGoods,
  type State,
  take,
  type WordOf,
  wait,
  wordBefore,
  wordBehind,
} from './state'
import { takeAmount } from './takeAmounts'
import { takeBack } from './takeBack'
import { isOfOneOnly, takeDebt } from './takeDebt'
import { takeDeed } from './takeDeeds'
import { takeEach, takeOthers } from './takeEach'
import { takeCount, takeCounts, takePlace, takeProduct } from './takeGoods'
import { takeSaying } from './takeSaying'
import { addSpecs } from './takeSpecs'

/**
 * The state that the words build up is itself the result and is returned as it stands.
 */
export function readParts(words: readonly SpokenWord[], page: Page): Reading {
  const state = beginReading(words, page)
  for (const [at, word] of words.entries()) {
    // Set before the word is taken, because wordBehind, clauseBefore and the like look around from
    // this position.
    state.at = at
    takeWord(word, state)
  }
  // Past the last word, so that endClause finds nothing when it looks ahead. It has to be called
  // here, as no pause closes the last clause.
  state.at = words.length
  endClause(state)
  return state
}

function takeWord<Of extends Kind>(word: WordOf<Of>, state: State): void {
  TAKE[word.kind](word, state)
}

/** "四个码各三件，26026墨绿": counted before they were named, where nothing else can be meant. */
function findOpenGoods(clause: readonly SpokenWord[], { goods, page, clause: at }: State) {
  // A count without a name is meant for the goods named next only if the page has no lines it
  // could be about and the new clause doesn't count for itself. Otherwise the result is undefined,
  // and the named goods begin afresh.
  const isEmpty = (page.context.productLines ?? []).length === 0
  const isCounted = clause.some(({ kind }) => kind === 'count' || kind === 'counts')
  if (!goods || goods.of || isCounted || !isEmpty) return undefined
  // The goods now have words in the new clause, too, so what is said there counts as said of them.
  goods.clauses.add(at)
  return goods
}

/** "一件换L，一件换XL", of pieces that were brought back, while nothing was taken for them yet */
function isNextSwap(clause: readonly SpokenWord[], { page }: State): boolean {
  const { productLines = [] } = page.context
  const isTaken = productLines.some(({ collectionRef }) => collectionRef === 'salesExchangeOut')
  // The first two words that say something have to be the count and then "换", as in "一件换XL".
  const [count, deed] = clause.filter(isSaid)
  return !isTaken && count?.kind === 'count' && deed?.kind === 'deed' && deed.text.startsWith('换')
}

/**
 * In the clause before a pause, one of these shows that its goods have their own wish, so a
 * refusal behind the pause is about others.
 */
const OF_WISHES: readonly Kind[] = ['deed', 'partner', 'shop']
/**
 * Behind "红的不要了", one of these begins something for other goods: the discount of "白的打九折" mustn't
 * land on the red ones.
 */
const OF_STAYING: readonly Kind[] = ['deed', 'count', 'percent', 'yuan', 'number']

/**
 * The type asks for an entry for each kind, so a new kind of word doesn't compile until it is
 * decided here what it does.
 */
const TAKE: { readonly [Of in Kind]: (word: WordOf<Of>, state: State) => void } = {
  unknown: leaveOver,
  question: leaveOver,
  unclear: leaveOver,
  itemNumber: leaveOver,
  filler: takeSaying,
  // Does nothing itself; the words next to it look for it, as a colour does below.
  joint() {},
  // With goods open, a plain "数量" adds nothing, and a saying that is there already is kept.
  quantityName(word, state) {
    // "数量两件", of goods that stand there, and "套头衫数量改成三"
    if (!state.goods || /[改变]/.test(word.text)) state.saying ??= 'inAll'
  },
  pause(_word, state) {
    // Comes before the clause number goes up, since what it adds and leaves over belongs to the
    // clause that ends.
    endClause(state)
    state.clause += 1
    // One list for each clause, the last being that of the current one, which endClause relies on.
    state.leftovers.push([])
    const clause = clauseBehind(state)
    // Goods that are named next close those before them, unless these were merely counted ahead of
    // their name.
    if (namesGoods(clause)) state.goods = findOpenGoods(clause, state)
    if (state.goods?.insteadOf && isNextSwap(clause, state)) state.goods = undefined
    // "红色黑色，红色售价八十": a colour that is named again for something else.
    const isRefused = state.goods?.groups.at(-1)?.deed === 'remove'
    const isOther = (kind: Kind) => kind === 'priceName' || kind === 'dearer'
    // "红的不要了，白的加一件", and "红的不要了，白的打九折"
    const isWanted = (kind: Kind) => isRefused && OF_STAYING.includes(kind)
    // "两件M，S不要", "黑的灰的要，米色不要" and "要鹅黄的，酒红的不要"
    const said = clauseBefore(state).filter(isSaid)
    // "墨绿的L给孙敏，M不要" and "焦糖退，墨绿不退", too
    const isWanting =
      state.goods?.groups.at(-1)?.count ||
      state.goods?.groups.at(-1)?.says === 'enough' ||
      said.some(({ kind, text }) => OF_WISHES.includes(kind) || text.startsWith('也'))
    const isGoing = isWanting && clause.some((word) => isDeed(word, 'remove'))
    // "黑色加一件2XL，粉色M四件"
    const isCountedNext =
      (state.countedFirst?.specs.length ?? 0) > 0 && clause.some(({ kind }) => kind === 'count')
    // "卡其跟藏青一样，30没有"
    const isLeftOut =
      state.goods?.groups.at(-1)?.says === 'alike' && clause.some((word) => isDeed(word, 'none'))
    // Worked out anew at each pause, and one reason is enough. In "两件M，S不要" the last group has a
    // count and the next clause a refusal, so S doesn't join the M that is wanted.
    state.isNextGroup =
      Boolean(isGoing) ||
      isLeftOut ||
      isOtherNamed(clause, state) ||
      isCountedNext ||
      clause.some(({ kind }) => isOther(kind) || isWanted(kind))
  },
  correction: takeBack,
  product: takeProduct,
  newGoods: wait,
  place: takePlace,
  all(word, state) {
    // "整单优惠十块" is about the document, as every discount is.
    if (wordBehind(state)?.kind === 'settles') return
    const isNamed = state.goods?.of && state.goods.clauses.has(state.clause)
    // Goods without a name are known by what was said of them here, as in "黑色M都要两件". The word then
    // waits: setPrice may use it, and endClause drops it if nobody did.
    const isOfSpecs = !state.goods?.of && state.goods?.clauses.has(state.clause)
    if (word.isOfThese || isOfSpecs) wait(word, state)
    // "26011全部五件" isn't about all goods.
    else if (isNamed) leaveOver(word, state)
    else openGoods(state).of = { kind: 'all' }
  },
  color({ value }, state) {
    // The grey is the skirt's, so the bag is closed before the colour is added, or it would become
    // grey.
    const isOfNext = wordBehind(state)?.kind === 'product' && wordBefore(state)?.kind === 'joint'
    // "包和灰裙子"
    if (isOfNext && state.goods?.of && !isForm(state.page)) state.goods = undefined
    addSpecs(state, 'colors', [value])
  },
  size: ({ values }, state) => addSpecs(state, 'sizes', values),
  axis(word, state) {
    const isTaken =
      !isForm(state.page) && takeOthers(state, word.axis === 'axis1' ? 'colors' : 'sizes')
    if (!isTaken) wait(word, state)
  },
  each: takeEach,
  rest: wait,
  per: wait,
  total: wait,
  count: takeCount,
  counts: takeCounts,
  number: takeAmount,
  yuan: takeAmount,
  percent(word, state) {
    // Taken even where its role isn't used, or endClause would leave the name over.
    const named = take(state, 'priceName')?.role
    // "吊牌价打八折": what these goods cost, unless they are new.
    const role = named && (named === 'cost' || isForm(state.page)) ? named : 'price'
    setPrice(state, role, { kind: 'percent', value: word.value }, word)
  },
  priceName: wait,
  dearer: wait,
  markup(word, state) {
    const name = take(state, 'priceName')
    // Both words are passed on, so that they are left over together if the price can't be changed.
    if (name) setPrice(state, name.role, { kind: 'markup' }, name, word)
    else leaveOver(word, state)
  },
  stockName(word, state) {
    if (!isForm(state.page)) leaveOver(word, state)
  },
  packs({ unitName, ratio }, state) {
    goodsNow(state).packs = { unitName, ratio }
  },
  countedBy({ unit }, state) {
    goodsNow(state).countedBy = unit
  },
  // The mode completes a "改" that came before it; finishDeed would otherwise leave that over.
  specMode({ mode }, state) {
    goodsNow(state).specMode = mode
    // "改成多规格"
    if (isDeed(state.deed, 'set')) state.deed = undefined
  },
  partner({ name }, state) {
    // The cue is used up by this name; a second one in the clause is "anyone" unless it has a cue
    // of its own.
    addPart(state, { kind: 'partner', name, whom: take(state, 'cue')?.whom ?? 'anyone' })
  },
  phone({ phone }, state) {
    const last = state.parts.at(-1)
    // A number right behind a partner in the same clause is theirs. If they have one already, or
    // something came between, it makes a partner of its own.
    const isTheirs = last?.kind === 'partner' && last.clauses.has(state.clause) && !last.phone
    if (isTheirs) last.phone = phone
    else addPart(state, { kind: 'partner', phone, whom: take(state, 'cue')?.whom ?? 'anyone' })
  },
  shop({ name }, state) {
    // "东街分店送来", and "收到东街分店"
    const isSource =
      take(state, 'cue')?.whom === 'source' ||
      clauseBehind(state).some((word) => isDeed(word, 'fetch')) ||
      /[收到]到$/.test(wordBefore(state)?.text ?? '')
    addPart(state, { kind: 'shop', name, role: isSource ? 'source' : 'target' })
  },
  cue: wait,
  deed: takeDeed,
  method({ method }, state) {
    addPart(state, { kind: 'method', method })
  },
  settles: wait,
  onCredit: takeDebt,
  difference: ({ side, yuan }, state) => addPart(state, { kind: 'difference', side, yuan }),
  reckoned(word, state) {
    if (isOfOneOnly(state)) leaveOver(word, state)
    else addPart(state, { kind: 'reckoned', control: word.control })
  },
  field: ({ field, value }, state) => addPart(state, { kind: 'field', field, value }),
  button: ({ targetRef }, state) => addPart(state, { kind: 'button', targetRef }),
  clear(_word, state) {
    // Only looked at and not taken: the word behind still has its own turn. If it is neither deed,
    // no list is named.
    const list = wordBehind(state)
    const named = isDeed(list, 'takeOut') ? 'salesExchangeOut' : undefined
    addPart(state, {
      kind: 'clear',
      list: isDeed(list, 'giveBack') ? 'salesExchangeReturn' : named,
    })
  },
  save: wait,
}
