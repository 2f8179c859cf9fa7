/** Small words that say what a count, a colour or a size is: 就, 够了 and 也一样. */

import { isExchange, isForm, isStocktake } from '../page'
import { heldCells } from '../plans/held'
import { findProduct, linesOf } from '../plans/lines'
import type { SpokenWord } from '../words/vocabulary'
import type { Group, Specs } from './parts'
import {
  clauseBehind,
  goodsNow,
  isSaid,
  leaveOver,
  type State,
  type Take,
  type WordOf,
  wordBefore,
  wordBehind,
} from './state'
import { addGroup, isSpec } from './takeGoods'

/** Behind a count it ends the clause: in 两件是一百五 it is about the price. */
export const takeSaying: Take<'filler'> = (word, state) => {
  const { says } = word
  if (!says) return
  const { goods, clause } = state
  const last = goods?.clauses.has(clause) ? goods.groups.at(-1) : undefined
  if (last) last.like = word.like
  if (last && isCalledOther(word, last, state)) {
    last.says = undefined
    last.to = { first: 'colors', colors: [], sizes: [] }
    return
  }
  // "一件是L的" is one of those that are there.
  if (last?.count && says === 'inAll' && isSpec(wordBehind(state))) leaveOver(word, state)
  // "三件够了", of five
  const isOfCount = last?.count && says === 'enough' && /^(?:够|行|可以)/.test(word.text)
  if (isOfCount) last.says ??= 'inAll'
  // "裙子价钱不动"
  const isOfNamed = goods?.clauses.has(clause) && goods.of && !last && says === 'enough'
  if (isOfNamed) {
    addGroup(state).says = says
    return
  }
  // "十二件，对的"
  const before = goods?.groups.at(-1)
  // "M和XL也要，数量跟L一样"
  if (!last && word.like && before && !before.count && before.says === 'alike') {
    before.like = word.like
    before.isEach = true
    goodsNow(state)
    return
  }
  const isAlone = !wordBefore(state) && !wordBehind(state)
  if (!last && says === 'alike' && isAlone && before && !before.count) {
    // "粉色漏了，跟卡其一样多"
    Object.assign(before, { says, like: word.like })
    state.understood.add(clause)
    return
  }
  if (isOfStanding(word, state)) state.isSwapping = true
  if (!last && says === 'enough' && before?.count && !wordBehind(state)) before.says ??= 'enough'
  // "再加帆布包，数量一样"
  if (/^[数件][量数].*一样/.test(word.text) && goods?.of && !last?.count) leaveOver(word, state)
  if (!last && says === 'enough') state.isConfirming = true
  else if (!last) state.saying = says
  else if (!last.count || !wordBehind(state)) last.says ??= says
  // "杏色的一件也退"
  else if (says === 'alike' && wordBehind(state)?.kind === 'deed') last.says ??= says
  // "再来件一样的灰的"
  else if (says === 'alike' && last.specs.length === 0) last.says ??= says
}

/** "风衣应该是M码", of one that stands there in another size */
function isOfStanding({ text }: WordOf<'filler'>, state: State): boolean {
  const { goods, page, clause } = state
  const behind = clauseBehind(state).filter(isSaid)
  if (!goods?.clauses.has(clause) || goods.groups.length > 0) return false
  if (goods.of?.kind !== 'product' || !/是$/.test(text)) return false
  if (isExchange(page) || isStocktake(page) || behind.length === 0) return false
  return behind.every(isSpec) && findProduct(goods.of, page).length === 1
}

/** "豆绿那行其实是卡其": what stands there as the one is the other. */
function isCalledOther({ text }: SpokenWord, last: Group, state: State): boolean {
  const behind = clauseBehind(state).filter(isSaid)
  const [spec] = last.specs
  const { goods, page } = state
  if (isForm(page) || goods?.of || last.count || !spec || !/是$/.test(text)) return false
  const isOfSame = ({ kind }: SpokenWord) =>
    (kind === 'color' && spec.colors.length > 0) || (kind === 'size' && spec.sizes.length > 0)
  // "白的是L", where white ones stand in M only, and "S其实是粉色的"
  const sizes = behind.flatMap((word) => (word.kind === 'size' ? word.values : []))
  const isHeld = (specs: Specs) => linesOf(page).some((line) => heldCells(line, [specs]).length > 0)
  const colors = behind.flatMap((word) => (word.kind === 'color' ? [word.value] : []))
  const isOther =
    !isStocktake(page) &&
    isHeld(spec) &&
    !isHeld({ ...spec, ...(sizes.length > 0 ? { sizes } : { colors }) })
  return behind.length > 0 && behind.every(isSpec) && (behind.some(isOfSame) || isOther)
}
