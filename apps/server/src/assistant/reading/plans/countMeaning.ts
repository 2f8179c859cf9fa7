/** What a count means for goods that stand on the screen already: by what was said, and by how many there are. */

import {
  isExchange,
  isForm,
  isPurchase,
  isReturn,
  isStocktake,
  isTransfer,
  type Page,
} from '../page'
import { splitClauses } from '../parts/clauses'
import type { Group, Part, Reading } from '../parts/parts'
import { isDeed } from '../parts/state'
import { readNumber } from '../words/spokenNumbers'
import type { SpokenWord } from '../words/vocabulary'
import { countHeld, countPieces, heldCells } from './held'
import { findProduct, linesOf, type ProductLine } from './lines'
import { keepToldAgain } from './toldAgain'

export interface SpokenCount {
  /** "再来" and "加"; "少"; "就", "一共" and "改成"; "够了". */
  readonly said?: 'more' | 'less' | 'inAll' | 'enough' | undefined
  /** Missing where the goods were only named. */
  readonly quantity?: number | undefined
  /** Missing where nobody knows how many there are. */
  readonly held: number | undefined
  /** A price, a total, a discount or a payment was said with it. */
  readonly isSettled: boolean
}

export type CountMeaning =
  | { readonly kind: 'more' | 'nothing' | 'unclear' }
  | { readonly kind: 'inAll'; readonly quantity: number }

export function readCount({ said, quantity, held, isSettled }: SpokenCount): CountMeaning {
  const isNamedOnly = quantity === undefined
  if (said === 'less') return takeAway(quantity, held)
  if (said === 'more') return { kind: 'more' }
  if (said === 'inAll' && !isNamedOnly && quantity !== held) return { kind: 'inAll', quantity }
  // "白色L也三百", where there is none: nobody said that it is wanted.
  if (held === 0 && isNamedOnly && (said || isSettled)) return { kind: 'unclear' }
  if (held === 0) return { kind: 'more' }
  if ((isNamedOnly || quantity === held) && (said || isSettled)) return { kind: 'nothing' }
  return { kind: 'unclear' }
}

function takeAway(quantity: number | undefined, held = 0): CountMeaning {
  const left = held - (quantity ?? held + 1)
  return left < 0 ? { kind: 'unclear' } : { kind: 'inAll', quantity: left }
}

/**
 * "按十八件算", where eighteen stand, "发两件" of three that were scanned to be sent, and "这个她要三件": so many in all.
 * "拿两件" may be two more.
 */
export function countInAll({ parts, words }: Reading, page: Page): readonly Part[] {
  if (isStocktake(page) || isExchange(page) || isForm(page)) return parts
  const clauses = splitClauses(words)
  const told = withoutHeadings(parts).map((part) => {
    return keepToldAgain(countNamed(part, clauses, page), page)
  })
  if (tellsEvery(told, page)) return told.map(tellInAll)
  const [line, another] = linesOf(page)
  if (!line || another) return told
  const held = heldCells(line, []).length < 2 ? line.quantity : undefined
  return told.map((part) => {
    if (part.kind !== 'goods' || part.of) return part
    const [group, other] = part.groups
    const isOfHeld = group?.specs.length === 0 || heldCells(line, group?.specs ?? []).length === 1
    const said = [...part.clauses].flatMap((clause) => clauses[clause] ?? [])
    const deeds = said.filter(({ kind }) => kind === 'deed')
    // "她妹妹也要一条": one more of the same
    const isAlso = group?.says === 'alike' && group.specs.length === 0 && isDeed(deeds[0], 'add')
    if (group?.count && !other && isAlso)
      return { ...part, groups: [{ ...group, deed: 'more', says: undefined }] }
    if (!group?.count || other || !isBare(group, page) || !isOfHeld) return part
    // "东街分店要十五件", of those that stand there to be sent
    const isForShop = isTransfer(page) && said.some(({ kind }) => kind === 'shop')
    const isMoved = deeds.every((deed) => {
      const isOfShop = isForShop && /^[要拿]$/.test(deed.text)
      return isOfShop || (isDeed(deed, 'send', 'giveBack') && !/坏/.test(deed.text))
    })
    // "雾蓝退四条", of five
    const isRepeated = isMoved && group.specs.length === 0 && group.count.quantity === held
    const isOfThis = said.some(({ kind, text }) => kind === 'per' && text.startsWith('这'))
    // "要两件" is the whole wish; "朋友要两件" may be another.
    const isWish =
      isSale(page) &&
      said.every(isOfWish) &&
      isDeed(deeds[0], 'add') &&
      group.count.quantity >= (countHeld(line, group.specs) ?? 0)
    // "各退三件", too
    // "藏青给她们两条"
    const isGiven =
      isForShop || (isTransfer(page) && said.some(({ text }) => /^给(?:[她他]们?)?$/.test(text)))
    const isSent = isMoved && (deeds.length > 0 || isGiven)
    const isWhole = isRepeated || isOfThis || isWish || isSent
    // "两个颜色各三条", where there are two
    const isOfEvery = said.some(({ kind, text }) => {
      return (
        kind === 'each' &&
        (countsAll(text, line) || (!isSale(page) && /^[每一]个?[颜色码尺]/.test(text)))
      )
    })
    // "各要两条", where one of each stands
    const isMore = heldCells(line, []).every((cell) => cell.quantity < (group.count?.quantity ?? 0))
    const isOfEach = isMore && said.some(({ text }) => /^各[要拿]$/.test(text))
    if (group.isEach && !isSent && !isOfEvery && !isOfEach) return part
    return isWhole || isOfEvery || isOfEach
      ? { ...part, groups: [{ ...group, says: 'inAll' }] }
      : part
  })
}

/** "来了26011和26012，26011黑色L十件，26012白色M八件": named first, and counted when they are named again. */
function withoutHeadings(parts: readonly Part[]): readonly Part[] {
  const isOf = (part: Part, number: string | undefined) =>
    part.kind === 'goods' && part.of?.kind === 'product' && part.of.number === number
  return parts.filter((part, index) => {
    if (part.kind !== 'goods' || part.of?.kind !== 'product' || !part.of.number) return true
    const { number } = part.of
    // "K777一盒六件" says something of them.
    const isTold = part.packs || part.countedBy || part.specMode || part.list
    const isBare = part.groups.length === 0 && !isTold
    return !isBare || !parts.slice(index + 1).some((later) => isOf(later, number))
  })
}

/** "裙子一条，衬衫三件": all that stands there, and one of the counts is what it was. */
function tellsEvery(parts: readonly Part[], page: Page): boolean {
  const lines = linesOf(page)
  const goods = parts.flatMap((part) => (part.kind === 'goods' ? [part] : []))
  const named = goods.flatMap(({ of, groups: [group, other] }) => {
    const isTold = group?.says === 'inAll' || (group && isBare(group, page))
    const isPlain = group?.count && !other && group.specs.length === 0 && isTold
    const found = of?.kind === 'product' && !of.number && isPlain ? findProduct(of, page) : []
    return found.length === 1 ? found : []
  })
  const isSame = goods.some(({ groups: [group] }, at) => {
    return group?.says === 'inAll' || group?.count?.quantity === named[at]?.quantity
  })
  const isLess = goods.some(({ groups: [group] }, at) => {
    return !group?.says && (group?.count?.quantity ?? 0) < (named[at]?.quantity ?? 0)
  })
  const isAll = !isLess && named.length === goods.length && new Set(named).size === lines.length
  return lines.length > 1 && goods.length === lines.length && isAll && isSame
}

function tellInAll(part: Part): Part {
  if (part.kind !== 'goods') return part
  return { ...part, groups: part.groups.map((group) => ({ ...group, says: 'inAll' })) }
}

function countsAll(said: string, line: ProductLine): boolean {
  const [, number, kind] = /^([两二三四五六七八九\d])(?:[个种])?(颜?色|尺?码)/.exec(said) ?? []
  const names = heldCells(line, []).map(({ axis1Value: color, axis2Value: size }) => {
    return kind?.endsWith('色') ? color : size
  })
  return new Set(names).size === readNumber(number)
}

/** "针织衫要两件" and "包到了十二个", of goods that stand there, and "灰的两件，黑的一件", of all their colours */
function countNamed(part: Part, clauses: readonly (readonly SpokenWord[])[], page: Page): Part {
  if (part.kind !== 'goods') return part
  const { of, groups } = part
  const lines = of?.kind === 'product' ? findProduct(of, page) : linesOf(page)
  const specs = groups.flatMap((group) => group.specs)
  const holding = lines.filter((each) => heldCells(each, specs).length > 0)
  const [line, another] = of || specs.length === 0 ? lines : holding
  // "酒红和白色不要，米色要三件"
  const counted = groups.filter(({ deed, count }) => deed !== 'remove' || count)
  if (!line || another || !counted.every((group) => group.count && isBare(group, page))) return part
  const tell = (group: Group): Group =>
    counted.includes(group) ? { ...group, says: 'inAll' } : group
  const inAll = { ...part, groups: groups.map(tell) }
  const cells = counted.map((group) => heldCells(line, group.specs))
  const said = [...part.clauses].flatMap((clause) => clauses[clause] ?? [])
  const deeds = said.filter((word) => word.kind === 'deed' && !isDeed(word, 'remove'))
  if (counted.length > 1) {
    const isEach = cells.every(({ length }) => length === 1)
    const isOfAll = isEach && new Set(cells.flat()).size === heldCells(line, []).length
    const isTold = cells.some(([cell], at) => cell?.quantity === counted[at]?.count?.quantity)
    // "28两条，29两条", of three and one
    const isSum =
      countPieces([line]) === counted.reduce((all, { count }) => all + (count?.quantity ?? 0), 0)
    // "M要三件，L要两件"
    const isWished =
      deeds.length > 0 && deeds.every((each) => tellsAll(each, { quantity: 1, held: 1 }, page))
    return isOfAll && (isTold || isSum || isWished) ? inAll : part
  }
  const [deed] = deeds
  // Only one colour and size stands there, or one was named.
  const isNamed = of !== undefined || specs.length > 0 || isOnlyPile(page)
  // "26037那件要两件" is said of what stands there.
  const isThat = said.some(({ text }) => THAT.test(text))
  const isByNumber = of?.kind === 'product' && of.number !== undefined && !isThat
  const isWhole = cells[0]?.length === 1 || heldCells(line, []).length === 0
  const held = cells[0]?.[0]?.quantity ?? line.quantity ?? 0
  // "大的不要，小的两件"
  const isRefused = counted.length < groups.length && deed === undefined
  const quantity = counted[0]?.count?.quantity ?? 0
  const isTold =
    isNamed &&
    isWhole &&
    (tellsAll(deed, { quantity, held }, page) || ((isThat || isRefused) && quantity >= held))
  return isTold && !(isByNumber && !isPurchase(page)) && said.every(isOfNamed) ? inAll : part
}

/** "米色拿三件", "雾蓝的来了六条" and "白的退两件"; but where two stand, "拿一件" is rather one more. */
function tellsAll(
  deed: SpokenWord | undefined,
  { quantity, held }: { readonly quantity: number; readonly held: number },
  page: Page,
): boolean {
  // "到了两件", of ten: the others may have come before.
  if (isPurchase(page)) return ARRIVED.test(deed?.text ?? '') && 2 * quantity >= held
  if (!isSale(page) && isDeed(deed, 'send', 'giveBack')) return !/坏/.test(deed?.text ?? '')
  return /^[要拿]$/.test(deed?.text ?? '') && quantity >= held
}

function isOnlyPile(page: Page): boolean {
  const [line, another] = linesOf(page)
  return isPurchase(page) && !another && (line?.cells ?? []).length < 2
}

const THAT = /^那[件条个款双套]$/
const ARRIVED = /^(?:收?到|[送发寄]?来|[发寄])了?$/

function isOfNamed(word: SpokenWord): boolean {
  const isNaming =
    word.kind === 'each' ||
    word.kind === 'shop' ||
    word.kind === 'product' ||
    word.kind === 'deed' ||
    THAT.test(word.text)
  return isNaming || isOfWish(word)
}

function isSale({ toolNames }: Page): boolean {
  return toolNames.includes('addSalesProduct')
}

function isOfWish({ kind, text }: SpokenWord): boolean {
  if (kind === 'filler') return /^(?:[她他的吧啊]|说|客人|顾客|其实|最后|这次|这回)$/.test(text)
  return (
    kind === 'joint' || kind === 'color' || kind === 'size' || kind === 'count' || text === '要'
  )
}

/** "退三件，按八十" says what goes back, whatever each of them brings. */
function isBare({ deed, says, isAdded, total, prices }: Group, page: Page): boolean {
  const isPriced = Object.keys(prices).length > 0 && (!isReturn(page) || isPurchase(page))
  const isMore = deed !== 'add' || isAdded || (says !== undefined && says !== 'enough')
  return !isMore && total === undefined && !isPriced
}
