/** Pieces that aren't what they stand there for: "粉色五件里有两件是L" is "粉色两件换成L". */

import type { Page } from '../page'
import { countPieces } from '../plans/held'
import { findProduct, linesOf } from '../plans/lines'
import { findPiles, pilesOf, sumOf } from '../plans/piles'
import { NUMBER, PIECES, readNumber, UNIT } from '../words/spokenNumbers'

/**
 * Captures the number and not the unit, so each use adds one group to a pattern; the readers below
 * pick their groups by position.
 */
const COUNT = `(${NUMBER})${UNIT}`

/** Why another colour or size is taken */
export const GONE =
  '缺货|没货|断货|断码|没得货?|没有?了|没有|不好卖|卖得不好|卖不[动掉]|[卖售][完光没断]|只剩样品|没人[要买]|(?:[他她]们|那边|[^，,。\\d]{1,3}[店街路])(?:自己|已经|还|都)*(?:有货?|不缺)'

/** A colour or a size, and no reason: of "有两件是次品" nothing changes. */
export const OTHER_SPEC =
  '((?:[^，,。\\d]{0,4}(?:[色红黑白蓝绿黄灰紫粉棕杏青米咖橙糖其SMLX码]|\\dXL码?)|\\d\\d码?)的?)'

/** "这六条百褶裙是雾蓝的", where there are six */
const ALL_ARE = new RegExp(
  `^[这那]${COUNT}([^，,。的是\\d]{2,6}?)(?:其实|应该|都|全)*是(?=${OTHER_SPEC}$)`,
  'i',
)
/**
 * "这六条百褶裙是雾蓝的" becomes "百褶裙都换成雾蓝的". The new colour is matched by a lookahead and so stays outside
 * `said`, which is all that gets replaced.
 */
function changeNamed(text: string, page: Page): string | undefined {
  const [said, count, name = ''] = ALL_ARE.exec(text) ?? []
  const lines = findProduct({ kind: 'product', name }, page)
  return said && countPieces(lines) === readNumber(count)
    ? text.replace(said, `${name}都换成`)
    : undefined
}

/** "粉色五件里有两件是L", "这十件有一半是M码的" and "28的里面两条改成30" */
const PARTLY = new RegExp(
  `^(\\d\\d码?的?|[^，,。\\d]{0,6}?)(?:[这那]?(${NUMBER})${UNIT})?(?:(?:里[头面]?|当中|中间?)(?:混了|其中|有|的)*|(?:其中|有)+|(?=一半))(?:(${NUMBER})${UNIT}|一半)(?:其实|实际|应该|都)*(?:是|[改换]成?)${OTHER_SPEC}$`,
  'i',
)
function swapSome(text: string, page: Page): string | undefined {
  const [, name = '', said, some, other] = PARTLY.exec(text) ?? []
  // Without a name the whole page is meant, and its pieces are the one count that can fit.
  const held = name ? countCalled(name, page) : [countPieces(linesOf(page))]
  const all = readNumber(said) ?? held[0] ?? 0
  // No number here means that 一半 was said. Half of five is no integer, and the sentence is then
  // left alone.
  const moved = readNumber(some) ?? all / 2
  // "粉色五件里有两件是L" needs five among the counts held for 粉色, and gives "粉色2件换成L". A bare "有两件是L",
  // with neither a name nor a total, isn't taken here.
  const isOfHeld = held.includes(all) && (name !== '' || said !== undefined || !some) && moved < all
  return other && isOfHeld && Number.isInteger(moved) ? `${name}${moved}件换成${other}` : undefined
}

const SIZE = '(?:\\dX|X*)[SML]|\\d\\d'

/** "有一条要粉的", and "六条里一半要雾蓝的", of several */
const SOME_WANTED = new RegExp(
  `(?<=^(?:其中)?有${COUNT}|^[这那]?${COUNT}里[头面]?有?(?:${COUNT}|一半))[要拿](?=${OTHER_SPEC}(?:$|[，,]尺?码数?[都也]?(?:不[变动]|一样)$))`,
  'i',
)
/**
 * Puts 是 for 要, which `swapSome` can read: "六条里一半要雾蓝的" turns into "六条里一半是雾蓝的", and then into
 * "3件换成雾蓝的" if six pieces stand there. With a single piece there is no "some of them".
 */
function wantSome(text: string, page: Page): string | undefined {
  return countPieces(linesOf(page)) > 1 ? text.replace(SOME_WANTED, '是') : undefined
}

/** "不对，粉色是29，藏青才是27", where they stand the other way round */
const TOLD_SIZES = new RegExp(
  `^(?:[哦哎啊]*(?:不对|[弄说搞扫]反了)[，,])?([^，,。\\d]{1,4}?)的?才?是(${SIZE})码?的?[，,]([^，,。\\d]{1,4}?)的?才?是(${SIZE})码?的?$`,
  'i',
)
function swapSizes(text: string, page: Page): string | undefined {
  const [, first = '', size, second = '', other] = TOLD_SIZES.exec(text) ?? []
  const piles = pilesOf(page)
  const [[one, more], [two, others]] = [
    findPiles(first, piles, page),
    findPiles(second, piles, page),
  ]
  // Sizes are exchanged only if each name finds one pile and each pile has the size said of the
  // other. "粉色是29，藏青才是27" needs pink in 27 and navy in 29.
  const isReversed = one?.size === other?.toUpperCase() && two?.size === size?.toUpperCase()
  if (!one || !two || more || others || !isReversed) return undefined
  return `${one.called}换成${size}，${two.called}换成${other}`
}

/** "灰色的L没有，墨绿L可以", and "卡其没货，米色有，拿米色"; where both stand there, neither may have to change. */
const ANOTHER_THERE = new RegExp(
  `^([^，,。]{1,6}?)(?:${GONE})了?[，,]${OTHER_SPEC}(?:也|倒是)?(?:可以|行|有[，,][就拿给要换她他]+[^，,。\\d]{1,6}?)吧?$`,
  'i',
)
function takeAnother(text: string, page: Page): string | undefined {
  const [, gone = '', other = ''] = ANOTHER_THERE.exec(text) ?? []
  // If the one offered instead already stands there, it may have been named just to say that it
  // stays.
  const isHeld = findPiles(other, pilesOf(page), page).length > 0
  return other && !isHeld ? `${gone}换成${other}` : undefined
}

/** "28那十条是豆绿", where there are ten */
const THOSE = new RegExp(
  `^([^，,。]{1,4}?)的?[那这]?${COUNT}(?:其实|应该|都|全)*是(?=${OTHER_SPEC}$)`,
  'i',
)
function swapThose(text: string, page: Page): string | undefined {
  const [said, name = '', count] = THOSE.exec(text) ?? []
  // `another` is set where the name covers several piles that don't make up a whole product; it is
  // then open which of them is meant.
  const [held, another] = said ? countCalled(name, page) : []
  const moved = readNumber(count) ?? 0
  if (!said || held === undefined || another !== undefined || moved > held) return undefined
  // "粉色的两条是28码", of three
  return text.replace(said, moved < held ? `${name}${moved}件换成` : `${name}换成`)
}

/** "S跟M一样多", where both stand there */
const AS_MANY =
  /^([^，,。]{1,6}?)的?(?:数量|[件条个]数)?[也就要]*[跟和同与]([^，,。]{1,6}?)的?[退调发进拿]?一样多$/
function countAsOther(text: string, page: Page): string | undefined {
  const [, name = '', like = ''] = AS_MANY.exec(text) ?? []
  // Both names have to find exactly one pile. With three in M, "S跟M一样多" gives "S改成3件".
  const [held, quantity] = [name, like].map((each) => {
    const [pile, another] = each ? findPiles(each, pilesOf(page), page) : []
    return another ? undefined : pile?.quantity
  })
  return held && quantity ? `${name}改成${quantity}件` : undefined
}

/** "格纹包翻一倍", beside others */
const DOUBLED =
  /^([^，,。]{1,6}?)的?(?:数量|[件条个]数)?[也要]*(?:翻[一了个倍番]*[倍番]|加一?倍)了?$/
function countTwice(text: string, page: Page): string | undefined {
  const [, name = ''] = DOUBLED.exec(text) ?? []
  const [pile, another] = name ? findPiles(name, pilesOf(page), page) : []
  // Says the final count and not the step: three bags become "改成6件".
  return pile && !another ? `${name}改成${2 * pile.quantity}件` : undefined
}

/** "XL比L多退一条" */
const BESIDE_OTHER = new RegExp(
  `^([^，,。\\d]{1,5}?|\\d\\d码?)的?(?:要|就)?比([^，,。]{1,5}?)的?(多|少)[退调发进拿要]?${COUNT}$`,
)
function countBesideOther(text: string, page: Page): string | undefined {
  const [, name = '', like = '', step, more] = BESIDE_OTHER.exec(text) ?? []
  const [pile, another] = like ? findPiles(like, pilesOf(page), page) : []
  // Reckoned from the other pile and not from the one that is changed: with two in L, "XL比L多退一条"
  // makes three in XL, however many stood there before.
  const pieces = (pile?.quantity ?? 0) + (readNumber(more) ?? 0) * (step === '少' ? -1 : 1)
  if (!pile || another || pieces <= 0) return undefined
  const isHeld = findPiles(name, pilesOf(page), page).length > 0
  // 改成 needs a pile to change; a name that finds none is added with the reckoned count.
  return isHeld ? `${name}改成${pieces}件` : `再加${name}${pieces}件`
}

/** "衬衣", "焦糖" and "28" */
function countCalled(name: string, page: Page): readonly number[] {
  const piles = findPiles(name, pilesOf(page), page)
  const [line, another] = new Set(piles.map((pile) => pile.line))
  const sum = sumOf(piles)
  // A name that covers one whole product counts as one sum, so shirts of 3 and 2 give [5].
  // Otherwise the piles are counted apart, and callers that want one answer can see there are
  // several.
  const isWhole = line && !another && sum === countPieces([line])
  return isWhole ? [sum] : piles.map(({ quantity }) => quantity)
}

/** "两件是米色，一件是杏色", of three grey ones, and "米色两件，其余还是灰色" */
const OF_SPEC = new RegExp(`^有?${COUNT}(?:其实|都|全)*(是?)${OTHER_SPEC}$`, 'i')
/**
 * The order without 是, as in "米色两件". It counts only beside a clause about the rest, since it could
 * as well be a plain list of what is wanted.
 */
const SPEC_OF = new RegExp(`^${OTHER_SPEC}有?${COUNT}$`, 'i')
const OF_REST = new RegExp(
  `^(?:剩下?|其[他它余]|另外?)的?(?:${NUMBER}[${PIECES}])?(?:[都全]|还|才)*(是?)${OTHER_SPEC}$`,
  'i',
)
/**
 * Reads a sentence that shares out the one pile on the page. It splits it into clauses, gives each
 * a spec and a count, checks these against the pile, and speaks of those parts that differ from
 * it.
 */
function tellApart(text: string, page: Page): string | undefined {
  const [pile, another] = pilesOf(page)
  const half = (pile?.quantity ?? 0) / 2
  // "一半是L"
  const isHalf = Number.isInteger(half) && /^有?一半/.test(text)
  // Half is written out as a count first, so that the clauses need no case of their own: of four,
  // "一半是L" is read as "2件是L".
  const clauses = (isHalf ? text.replaceAll('一半', `${half}件`) : text).split(/[，,]/)
  const rest = OF_REST.exec(clauses.at(-1) ?? '')
  const told = (rest ? clauses.slice(0, -1) : clauses).map((clause) => {
    const [, count, is = '', spec = ''] = OF_SPEC.exec(clause) ?? []
    const [, name = spec, pieces = count] = SPEC_OF.exec(clause) ?? []
    return { spec: name, is, pieces: readNumber(pieces) ?? 0 }
  })
  const sum = told.reduce((all, { pieces }) => all + pieces, 0)
  const left = (pile?.quantity ?? 0) - sum
  // With a clause for the rest, something must be left for it. Without one, each clause needs its
  // 是 and the counts must use up the pile, unless half was said.
  const isTold = rest ? left > 0 : (isHalf || left === 0) && told.every(({ is }) => is)
  if (!pile || another || (clauses.length < 2 && !isHalf) || !isTold) return undefined
  if (told.some(({ spec, pieces }) => spec === '' || pieces === 0)) return undefined
  const all = rest ? [...told, { spec: rest[2] ?? '', pieces: left }] : told
  // "米色两件，其余还是灰色", of three grey ones, leaves one for 灰色. The pile is grey already, so that part
  // drops out and "2件换成米色" remains.
  const moved = all.filter(({ spec }) => findPiles(spec, [pile], page).length === 0)
  return moved.map(({ spec, pieces }) => `${pieces}件换成${spec}`).join('，') || undefined
}

/**
 * `wantSome` has to come before `swapSome`, which reads the 是 it puts in. Each takes the text as
 * the ones before left it.
 */
export const OTHER_PIECES = [
  wantSome,
  takeAnother,
  swapSizes,
  tellApart,
  changeNamed,
  swapSome,
  swapThose,
  countAsOther,
  countBesideOther,
  countTwice,
]
