/** Pieces that would come, go or get another price though nobody said so, seen by what there is before and after. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import { isSameSpecValue } from '@corvane/shared/recognition'
import type { GoodsBefore } from '../before'
import { isExchange, isPurchase, isStocktake, type Page } from '../page'
import { splitClauses, textOf } from '../parts/clauses'
import { isDeed, isSaid } from '../parts/state'
import type { SpokenWord } from '../words/vocabulary'
import type { ProductWords } from '../words/words'
import { changesLine } from './contradictions'
import { readLabel } from './lines'
import { type Piles, readOutcome } from './outcome'
import { isOfAllOther, isSumMissed, NAMING } from './toldSums'

export interface Shown {
  readonly before: GoodsBefore | undefined
  readonly page: Page
  readonly products: readonly ProductWords[]
}

export function isUnsaid(
  words: readonly SpokenWord[],
  steps: readonly ScreenAgentStep[],
  { page, products, before }: Shown,
): boolean {
  const clauses = splitClauses(words)
  // Of goods that come in, the device asks itself; but others may have gone for them by then.
  const isInstead = steps.some((step) => step.op === 'tap' && step.targetRef.endsWith('/delete'))
  const changed = readOutcome(isInstead ? steps : steps.filter(changesLine), page)
  if (!isPurchase(page) && changed.some((pile) => isOfNone(pile, { page, products }))) return true
  if (isExchange(page) || isStocktake(page)) return false
  const piles = readOutcome(steps, page)
  return (
    isOnlyAdded(words, piles) ||
    clauses.some((clause) => isOnlyOne(clause, piles)) ||
    isAddedToRest(words, piles) ||
    isCorrectedBeside(words, piles) ||
    isEnoughBeside(words, piles) ||
    isRatherKept(words, piles) ||
    isSumMissed(words, piles) ||
    isOfAllOther(words, piles) ||
    isToldOrMore(words, piles) ||
    clauses.some((clause, at) => isLost(clause, piles) && !isRefusal(clauses[at + 1])) ||
    clauses.some((clause) => isPartlyAlike(clause, piles)) ||
    clauses.some((clause) => isSizedOrMore(clause, piles)) ||
    clauses.flatMap(splitByName).some((clause) => isOfHeldOrMore(clause, piles)) ||
    clauses.some((clause) => isOfOthers(clause, piles) || isRefusedAdded(clause, piles)) ||
    (before !== undefined &&
      (isSizedLater(words, piles, before) || isOfAddedOnly(words, piles, before))) ||
    // "少了一件", at a till: it may be missing on the list, or to be taken off it.
    (page.toolNames.includes('addSalesProduct') && words.some(isMissing)) ||
    clauses.slice(1).some((clause) => isSumOfAll(clause, piles))
  )
}

/** "换成灰色的L一件M两件": what stands there in another colour or size doesn't stay beside them. */
function isOnlyAdded(words: readonly SpokenWord[], piles: readonly Piles[]): boolean {
  // "换成跟灰色一样的码": grey is only what it is like.
  const isLikeOther = words.some((word, at) => {
    return isDeed(word, 'set', 'takeOut') && words[at + 1]?.kind === 'joint'
  })
  if (isLikeOther) return true
  const isSwap = words.some((word, at) => {
    const next = words.slice(at + 1).find((each) => isSaid(each) && each.kind !== 'joint')
    const isOfSpec = next?.kind === 'color' || next?.kind === 'size'
    return isDeed(word, 'set', 'takeOut') && /[换改变]成?$/.test(word.text) && isOfSpec
  })
  const isAdded = piles.some(({ before, after }) => after > before)
  const isHeld = piles.some(({ before }) => before > 0)
  const isAnyLess = piles.some(({ before, after }) => after < before)
  // "白的改成M三件L两件", of five: two wouldn't go.
  const isMore = words.some((word) => isDeed(word, 'add', 'more'))
  const counts = words.filter(({ kind }) => kind === 'count').length
  const growth = piles.reduce((sum, { before, after }) => sum + after - before, 0)
  const isGrown = growth > 0 && counts > 1 && !isMore
  return isSwap && isAdded && isHeld && (!isAnyLess || isGrown)
}

/** "只退卡其的，四件", where others would stay */
function isOnlyOne(clause: readonly SpokenWord[], piles: readonly Piles[]): boolean {
  const at = clause.findIndex(({ kind }) => kind === 'color')
  const ahead = textOf(clause.slice(0, Math.max(at, 0)))
  const color = clause[at]
  if (color?.kind !== 'color' || !ONLY.test(ahead)) return false
  const isOther = ({ axis1Value = '' }: Piles) => !isSameSpecValue(color.value, axis1Value, 'color')
  return piles.some((pile) => pile.before > 0 && pile.after > 0 && isOther(pile))
}

const ONLY = /^(?:[^，]{2,3}店|[她他]们?|客人)?[只就][要退调送发拿买留]$/

/** "一件S，其他不变", of three in M: one of them, or one more. */
function isAddedToRest(words: readonly SpokenWord[], piles: readonly Piles[]): boolean {
  const isRestKept = /(?:其[他它余]|别)的?都?(?:不[变动换]|没变|照旧)/.test(textOf(words))
  const isSaidMore = words.some((word) => isDeed(word, 'add', 'more'))
  const isNew = piles.some(({ before, after }) => before === 0 && after > 0)
  const isLess = piles.some(({ before, after }) => after < before)
  return isRestKept && isNew && !isSaidMore && !isLess && piles.some(({ before }) => before > 0)
}

/** "雾蓝也是，不过M只要两件", beside three sizes of pink: the other two are wanted as well. */
function isPartlyAlike(clause: readonly SpokenWord[], piles: readonly Piles[]): boolean {
  const isBare = clause.every(({ kind }) => kind !== 'size' && kind !== 'count')
  const isAlike = clause.some((word) => word.kind === 'filler' && word.says === 'alike')
  if (!isBare || !isAlike) return false
  return clause.some((word) => {
    if (word.kind !== 'color') return false
    const isOf = ({ axis1Value = '' }: Piles) => isSameSpecValue(word.value, axis1Value, 'color')
    const own = piles.filter((pile) => isOf(pile) && pile.before === 0 && pile.after > 0)
    const lines = new Set(own.map(({ of }) => of))
    const others = piles.filter((pile) => lines.has(pile.of) && !isOf(pile) && pile.before > 0)
    const sizes = (some: readonly Piles[]) => new Set(some.map(({ axis2Value }) => axis2Value)).size
    return own.length > 0 && sizes(own) < sizes(others)
  })
}

/** "换成粉色", of goods that don't come in it */
function isOfNone(
  { of, before, after, ...cell }: Piles,
  { page, products }: Omit<Shown, 'before'>,
): boolean {
  const line = page.context.productLines?.find(({ lineRef }) => lineRef === of)
  const { number } = line ? readLabel(line) : { number: of }
  const { colors = [], sizes = [] } = products.find((known) => known.number === number) ?? {}
  const isMissing = (said: string | undefined, own: readonly string[], axis: 'color' | 'size') => {
    return said && own.length > 0 && !own.some((each) => isSameSpecValue(said, each, axis))
  }
  const isNew = before === 0 && after > 0
  return Boolean(
    isNew &&
      (isMissing(cell.axis1Value, colors, 'color') || isMissing(cell.axis2Value, sizes, 'size')),
  )
}

/** "尺码不对，客人要的M，两件": of those that stand there, none would go. */
function isCorrectedBeside(words: readonly SpokenWord[], piles: readonly Piles[]): boolean {
  const isWrong = words.some(({ kind }) => kind === 'correction')
  const isHeld = piles.some(({ before }) => before > 0)
  const isNew = piles.some(({ before, after }) => before === 0 && after > 0)
  return isWrong && isHeld && isNew && piles.every(({ before, after }) => after >= before)
}

/** "30，一条就够", of two that stand there in 27: instead of them, or beside them. */
function isEnoughBeside(words: readonly SpokenWord[], piles: readonly Piles[]): boolean {
  const isEnough = words.some(({ kind, text }) => kind === 'filler' && /^就[够行好]/.test(text))
  const isNew = piles.some(({ before, after }) => before === 0 && after > 0)
  const isHeld = piles.some(({ before }) => before > 0)
  return isEnough && isNew && isHeld && piles.every(({ before, after }) => after >= before)
}

/** "L太长，M正好", where one of each stands: nobody wants a second M. */
function isRatherKept(words: readonly SpokenWord[], piles: readonly Piles[]): boolean {
  const isUnfit = words.some((word) => word.kind === 'correction' && word.isOfSize)
  const isSwapped = words.some(({ kind }) => kind === 'deed')
  const isGrown = piles.some(({ before, after }) => before > 0 && after > before)
  return isUnfit && !isSwapped && isGrown && piles.some(({ after }) => after === 0)
}

/** "雾蓝那六条有色差，不收" */
function isRefusal(clause: readonly SpokenWord[] = []): boolean {
  const said = clause.filter(isSaid)
  return said.length > 0 && said.every((word) => isDeed(word, 'remove'))
}

/** "两件M，S不要": of what was counted, something is left. */
function isLost(clause: readonly SpokenWord[], piles: readonly Piles[]): boolean {
  const isWanted = clause.some((word) => word.kind === 'count' && word.quantity > 0)
  const isRefused = clause.some(({ kind }) => kind === 'deed' || kind === 'dearer')
  if (!isWanted || isRefused) return false
  return clause.some((word) => {
    const named = piles.filter(({ axis1Value = '', axis2Value = '' }) => {
      if (word.kind === 'color') return isSameSpecValue(word.value, axis1Value, 'color')
      const sizes = word.kind === 'size' ? word.values : []
      return sizes.some((value) => isSameSpecValue(value, axis2Value, 'size'))
    })
    // "26010不要了，26013黑色M一件", and both in M
    const isInstead = ({ of }: Piles) =>
      named.some((pile) => pile.of !== of && pile.after > pile.before)
    return named.some((pile) => pile.before > 0 && pile.after === 0 && !isInstead(pile))
  })
}

/** "29一条，30一条", beside two in another size: two more, or these two. */
function isToldOrMore(words: readonly SpokenWord[], piles: readonly Piles[]): boolean {
  const isBare = words.every(
    (word) => [...BARE, 'all'].includes(word.kind) && !('says' in word && word.says),
  )
  const [pile, another] = piles.filter(({ before }) => before > 0)
  const added = piles.filter(({ before, after }) => after > before)
  const isSame = added.every((each) => each.of === pile?.of)
  const sum = added.reduce((all, { before, after }) => all + after - before, 0)
  const isKept = pile !== undefined && !another && pile.after === pile.before
  return isBare && isSame && isKept && added.length > 1 && sum === pile.before
}

/** "灰的不要，豆绿的也不要了" brings in no green ones. */
function isRefusedAdded(clause: readonly SpokenWord[], piles: readonly Piles[]): boolean {
  const deed = clause.findIndex((word) => isDeed(word, 'remove'))
  // "灰色的不要M，要L" refuses a size.
  const isOfSize = clause.slice(deed + 1).some(({ kind }) => kind === 'size')
  const refused = isOfSize ? undefined : clause.slice(0, Math.max(0, deed)).filter(isSaid).at(-1)
  if (refused?.kind !== 'color') return false
  return piles.some(({ axis1Value = '', before, after }) => {
    return after > before && isSameSpecValue(refused.value, axis1Value, 'color')
  })
}

/** "黄的L白的XL", where both stand there in M: so they are to be, or these come in as well. */
function isSizedOrMore(clause: readonly SpokenWord[], piles: readonly Piles[]): boolean {
  const said = clause.filter(isSaid)
  // "灰的跟他们一样M", too
  const isLike = clause.some(({ kind, text }) => kind === 'filler' && /^[跟和]/.test(text))
  const isBare =
    (said.length > 2 || (isLike && said.length > 1)) &&
    said.every(({ kind }) => kind === 'color' || kind === 'size')
  const isHeld = ({ of, axis1Value }: Piles) =>
    piles.some((pile) => pile.of === of && pile.axis1Value === axis1Value && pile.before > 0)
  return isBare && piles.some((pile) => pile.before === 0 && pile.after > 0 && isHeld(pile))
}

/** "裙子L衬衫M" */
function splitByName(clause: readonly SpokenWord[]): readonly (readonly SpokenWord[])[] {
  const [, ...others] = clause.flatMap(({ kind }, at) => (kind === 'product' ? [at] : []))
  return [0, ...others].map((start, index) => clause.slice(start, others[index]))
}

/** "裙子要墨绿的" and "裙子M", of a skirt that stands there in another colour: instead of it, or as well. */
function isOfHeldOrMore(clause: readonly SpokenWord[], piles: readonly Piles[]): boolean {
  const [named, ...wish] = clause.filter((word) => {
    return isSaid(word) || (word.kind === 'filler' && word.says !== undefined)
  })
  const specs = wish.filter(({ kind, text }) => kind !== 'deed' || text !== '要')
  const isOfSpecs = specs.every(({ kind }) => kind === 'color' || kind === 'size')
  const isOfGoods = named?.kind === 'product' && !named.number && specs.length > 0 && isOfSpecs
  if (!isOfGoods && !isDescribed(clause)) return false
  const added = piles.filter(({ before, after }) => before === 0 && after > 0)
  return added.some(({ of }) => {
    const same = piles.filter((pile) => pile.of === of && pile.before > 0)
    return same.length > 0 && same.every(({ before, after }) => after === before)
  })
}

/** "雾蓝的L", of blue ones that stand there in M */
function isDescribed(clause: readonly SpokenWord[]): boolean {
  const [color, ...others] = clause
  const between = others.slice(0, -1)
  const isBetween = between.length > 0 && between.every(({ kind }) => kind === 'filler')
  return color?.kind === 'color' && others.at(-1)?.kind === 'size' && isBetween
}

function isMissing({ text }: SpokenWord, at: number, words: readonly SpokenWord[]): boolean {
  return text === '少了' && words[at + 1]?.kind === 'count'
}

/** "还要条杏色的", then "杏色拿29码": the same one, of which nobody had said the size. */
function isSizedLater(
  words: readonly SpokenWord[],
  piles: readonly Piles[],
  { specs, said = '' }: GoodsBefore,
): boolean {
  const [last, another] = specs
  const [color] = last?.colors ?? []
  const isSized = last?.sizes.some((size) => said.toUpperCase().includes(size.toUpperCase()))
  const isMore = words.some((word) => {
    const isAlike = word.kind === 'filler' && word.says === 'alike'
    return isAlike || word.kind === 'count' || isDeed(word, 'more')
  })
  if (!color || another || isSized || isMore) return false
  const isNamed = words.some((word) => {
    return word.kind === 'color' && isSameSpecValue(word.value, color, 'color')
  })
  const own = piles.filter(({ axis1Value = '' }) => isSameSpecValue(color, axis1Value, 'color'))
  // "藏青的换M" says that the one in S goes.
  const isSwapped = own.some(({ before, after }) => after < before)
  return isNamed && !isSwapped && own.some(({ before, after }) => before === 0 && after > 0)
}

/** "再来一件杏色", then "错了，是卡其": the one that came in, and not those that stood there. */
function isOfAddedOnly(
  words: readonly SpokenWord[],
  piles: readonly Piles[],
  { specs: [last], added = 0 }: GoodsBefore,
): boolean {
  const isNamed = words.some(({ kind, text }) => {
    return kind === 'count' || kind === 'product' || /[全都]/.test(text)
  })
  const isOfLast = ({ axis1Value = '', axis2Value = '' }: Piles) =>
    last?.colors.includes(axis1Value) && last.sizes.includes(axis2Value)
  const isChange = words.some(
    (word) => word.kind === 'correction' || isDeed(word, 'set', 'takeOut'),
  )
  if (isNamed || !isChange || added === 0) return false
  return piles.some((pile) => isOfLast(pile) && pile.after === 0 && pile.before > added)
}

/** "剩下两个颜色不进了": those that stand there, or those that don't. */
function isOfOthers(clause: readonly SpokenWord[], piles: readonly Piles[]): boolean {
  const isRefused = clause.some((word) => isDeed(word, 'remove'))
  const isRest = clause.some(({ kind }) => kind === 'rest')
  // "百褶的留着，别的不要了" says itself who they are.
  const isWhole = clause.every((word) => !isSaid(word) || WHOLE.includes(word.kind))
  return isRest && isRefused && !isWhole && piles.some(({ before, after }) => after < before)
}

const WHOLE: readonly SpokenWord['kind'][] = ['rest', 'deed', 'all']
const BARE: readonly SpokenWord['kind'][] = ['color', 'size', 'count', 'pause', 'filler', 'joint']
const OF_ALL: readonly SpokenWord['kind'][] = ['yuan', 'number', 'total', 'all']

/** "还有粉的，三条两百五" and "三条都要", beside two that stand there: three more, or all three. */
function isSumOfAll(clause: readonly SpokenWord[], piles: readonly Piles[]): boolean {
  const sum = (count: (pile: Piles) => number) => piles.reduce((all, each) => all + count(each), 0)
  const held = sum(({ before }) => before)
  const added = sum(({ before, after }) => Math.max(0, after - before))
  const isAll = held > 0 && added === held + 1
  const isCounted = clause.some((word) => word.kind === 'count' && word.quantity === added)
  const isOfNamed = clause.some(({ kind }) => NAMING.includes(kind))
  return isAll && isCounted && !isOfNamed && clause.some(({ kind }) => OF_ALL.includes(kind))
}
