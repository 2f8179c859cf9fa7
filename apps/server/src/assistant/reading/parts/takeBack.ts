/** What "不对" and "太小了" take back, and what holds instead. */

import { isExchange } from '../page'
import { countPieces } from '../plans/held'
import { isOneCell, linesOf } from '../plans/lines'
import type { SpokenWord } from '../words/vocabulary'
import { isDeed, isSaid, leaveOver, type State, type Take, take } from './state'

/**
 * Compared with the first word behind only, and only while no part has been read, so nothing has
 * to be undone.
 */
const SETTINGS: readonly SpokenWord['kind'][] = [
  'method',
  'partner',
  'percent',
  'cue',
  'settles',
  'field',
  'button',
]

/** "2001两件，不对，三件": of anything else nobody but the user knows how much still holds. */
export const takeBack: Take<'correction'> = (word, state) => {
  // "不打九折" refuses what "不，打九折" wants.
  const refused = state.words[state.at + 1]
  // The raw next word decides here, so even a filler keeps 不 from being read as a correction.
  if (word.text === '不' && refused && refused.kind !== 'pause') return leaveOver(word, state)
  // Reaches over all clauses to the end of the sentence, with the later pauses still in it.
  const behind = state.words.slice(state.at + 1).filter(isMeant)
  // "哦不，拿M"
  const wanted = behind.filter((each) => !isDeed(each, 'add'))
  // "颜色拿错了，是杏色"
  take(state, 'axis')
  if (word.isOfSize) {
    const other = wanted.filter((each) => !isDeed(each, 'takeOut'))
    // The clause ends as understood either way, since correctSpecs adds it itself when it
    // succeeds. On an exchange it isn't called, and the groups stay as they are.
    if (isExchange(state.page) || !correctSpecs(other, state)) state.understood.add(state.clause)
    return
  }
  // These are merely the first two words that count, of whatever kind; each branch below has to
  // test the kind itself.
  const [count, end] = behind
  // "不对，是微信": there is one of each, and the next one holds.
  if (state.parts.length === 0 && count && SETTINGS.includes(count.kind)) {
    state.understood.add(state.clause)
    return
  }
  // "给张芳，哦不，给王娟"
  const named = behind.find(({ kind }) => kind !== 'cue')
  // A partner has to be a known one, a method needs no such test. Only the last part can be
  // dropped, and the new name is then read in the ordinary way.
  const isOther = (named?.kind === 'partner' && named.isKnown) || named?.kind === 'method'
  if (isOther && state.parts.at(-1)?.kind === named.kind) {
    state.parts.pop()
    state.understood.add(state.clause)
    return
  }
  // "包不要了，哎，还是要"
  const last = state.goods?.groups.at(-1)
  const isWantedAgain = isDeed(count, 'add') && !end && last?.deed === 'remove'
  if (isWantedAgain && state.goods === state.parts.at(-1)) {
    state.parts.pop()
    state.isConfirming = true
    state.understood.add(state.clause)
    return
  }
  // "八十", then "不对，八十五"
  const isAmount = count?.kind === 'number' || count?.kind === 'yuan'
  if (state.parts.length === 0 && isAmount && !end) {
    state.understood.add(state.clause)
    return
  }
  // Changes nothing when it returns false, so the branches below still find the state as it was.
  if (correctSpecs(wanted, state)) return
  if (state.parts.length === 0 && tellsAll(behind, state)) {
    state.understood.add(state.clause)
    return
  }
  // "扫错了，应该是26012"
  if (state.parts.length === 0 && count?.kind === 'product' && count.number) {
    state.understood.add(state.clause)
    state.isSwapping = true
    return
  }
  // "加错了，M那件删掉" says itself what holds.
  const next = behind.slice(0, behind.findIndex(({ kind }, at) => at > 0 && kind === 'pause') >>> 0)
  // "白的扫错了，删掉"
  const isOfNamed = last?.deed === 'add' && !last.count && last.specs.length > 0
  // Without a later pause, -1 >>> 0 is 4294967295, and `next` keeps all the words.
  const isOnly = state.parts.length === 0 || (state.parts.length === 1 && isOfNamed)
  if (isOnly && next.some((each) => isDeed(each, 'remove'))) {
    state.understood.add(state.clause)
    return
  }
  // The count must stand alone in its clause: with a colour right behind it there is no unit, and
  // both branches that need one are passed over.
  const unit = count?.kind === 'count' && (!end || end.kind === 'pause') ? count.unit : undefined
  // "L的写错了，是十二件"
  const isNamedOnly = last?.deed === 'add' && !last.count && last.specs.length > 0
  if (unit && isNamedOnly) {
    last.deed = 'set'
    return
  }
  // "包我数错了，是两个"
  const isNamed = state.goods?.clauses.has(state.clause) === true && state.parts.length === 1
  // "送东街分店，不是六件，五件"
  const isFirst = state.parts.every(({ kind }) => kind !== 'goods')
  // After 两件, 三件 replaces the count because both units are 件; 三盒 would not, and falls through to
  // the end.
  const isReplaced = last ? last.count?.unit === unit : isFirst || isNamed
  if (unit && isReplaced) {
    state.isCorrecting = true
    state.understood.add(state.clause)
    return
  }
  leaveOver(word, state)
  // The clauses on both sides become doubtful. In clause 0 this also adds -1, which no clause has.
  for (const clause of [state.clause - 1, state.clause + 1]) state.takenBack.add(clause)
}

/** "不对，一件M一件L", of two that stand there */
function tellsAll(behind: readonly SpokenWord[], { page }: State): boolean {
  // With two pieces on the page, 一件M一件L gives 1 + 1 = 2 and tells all of them. A single count
  // never does.
  const counts = behind.flatMap((word) => (word.kind === 'count' ? word.quantity : []))
  const pieces = counts.reduce((sum, quantity) => sum + quantity, 0)
  const isBare = behind.every(({ kind }) => TELLING.includes(kind))
  return isBare && counts.length > 1 && pieces === countPieces(linesOf(page))
}

/**
 * The pause belongs here because the words behind may run over several clauses.
 */
const TELLING: readonly SpokenWord['kind'][] = ['count', 'color', 'size', 'all', 'joint', 'pause']

/** "不对，是M码": alone, it is said of what stands there. */
function correctSpecs(behind: readonly SpokenWord[], state: State): boolean {
  const end = behind.findIndex(({ kind }) => kind === 'pause')
  const [spec, other, another] = end < 0 ? behind : behind.slice(0, end)
  const isSpec = spec?.kind === 'color' || spec?.kind === 'size'
  // "拿错了，应该是藏青的29", where nothing else was said
  const isFirst = state.parts.length === 0 && isOneCell(state.page)
  const { goods } = state
  const last = goods?.groups.at(-1)
  const said = last?.specs.at(-1)
  // "灰的那件拿错了，应该是墨绿M"
  const isOfNamed = said !== undefined && !last?.count && !goods?.of
  // Two words pass only as a colour followed by a size.
  const isWhole = (isFirst || isOfNamed) && other?.kind === 'size' && spec?.kind === 'color'
  if (!isSpec || another || (other && !isWhole)) return false
  // "两件小了，要L"
  const isOfSome = last?.count !== undefined && goods?.of === undefined
  // "裙子拿错了，应该是M"
  const isNamedOnly = goods?.groups.length === 0 && state.parts.length === 1
  // Once something was said, there must be a spec to replace, a counted group without a product,
  // or goods named alone.
  if (!said && !isOfSome && !isNamedOnly && state.parts.length > 0) return false
  state.understood.add(state.clause)
  // The specs already said stay as what is changed, and the empty `to` waits for the new ones.
  if (last && isOfNamed) {
    // "M不对，是L", of what stands there
    last.to = { first: 'colors', colors: [], sizes: [] }
    return true
  }
  // Empties only the list of the same kind: after 黑色M, a new colour clears 黑色 and leaves M.
  said?.[spec.kind === 'color' ? 'colors' : 'sizes'].splice(0)
  if (said) state.isCorrecting = true
  else state.isSwapping = true
  return true
}

function isMeant(word: SpokenWord, index: number): boolean {
  // Words like 改成 add nothing to a correction, but those with 凑, 补 or 到 are kept.
  const isBecoming = isDeed(word, 'set') && !/[凑补到]/.test(word.text)
  return isSaid(word) && !isBecoming && !(index === 0 && word.kind === 'pause')
}
