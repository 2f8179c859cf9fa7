/** Wishes about pieces that stand there, in the words of a plain change: "鹅黄留一件，另一件拿豆绿" is "一件换成豆绿". */

import { isExchange, isStocktake, type Page } from '../page'
import { countPieces } from '../plans/held'
import { findProduct, linesOf } from '../plans/lines'
import { NUMBER, readNumber, UNIT } from '../words/spokenNumbers'
import { CALLED_PIECES } from './calledPieces'
import { TELL_DELIVERY } from './deliveries'
import { countRight, simplify } from './index'
import { keepBack } from './keptBack'
import { keepCountedSize, keepThatOne, keepThatSize, tellOfOthers } from './onlyThese'
import { OTHER_PIECES as PIECES_OF_OTHERS } from './otherPieces'
import type { Rephrase } from './plainer'
import { POINTED_AT } from './pointedAt'
import { priceAlike } from './pricedAlike'
import { countPlainly } from './stocktake'
import { isOfOthersOnly, WHAT_IS_LEFT } from './whatIsLeft'

/**
 * Captures the number and the unit, two groups for each use. The readers below count on that when
 * they skip places in a match.
 */
const COUNT = `(${NUMBER})(${UNIT})`
const PAUSE = '[，,。]'
const BECOMING = '都?(?:[换改变](?:成|为|发|拿|要)?|[发送给]成|要|拿|来)'
const OTHERS = '(?:另外?|剩下?的?|其[他它余]的?|[空多腾省匀]出来?的|[缺少差]的那?)'

/** "灰色两条就够", then "另外两条换鹅黄M": those two have gone already, and so have those of "另外一件不要了". */
const OTHER_PIECES = new RegExp(
  `^${OTHERS}${COUNT}${BECOMING}([^，,。]+?)(?:的|[凑补顶]上?)?[了吧]?(?=$|${PAUSE})`,
)
const OTHERS_GONE = new RegExp(
  `^${OTHERS}${COUNT}[就都先]*(?:不[要拿买退调]|[去拿删退]掉|放回去?)了?$`,
)
/**
 * Tested against the sentence before: it tells whether that one brought the pieces down, so that
 * "the others" may have left the page by now.
 */
const FEWER = new RegExp(
  `改成一${UNIT}|[只就][^，,。\\d]{0,3}${NUMBER}${UNIT}|${NUMBER}${UNIT}就?(?:[够行好]|可以)了?|太多[了啦][，,]${NUMBER}${UNIT}`,
)
/**
 * "另外那件" has no number; as "另外一件" it fits the two patterns about a count of others, so this
 * replacement has to run first.
 */
const OTHER_ONE = new RegExp(`^(${OTHERS})那(?=${UNIT})`)
/**
 * "另外两条换鹅黄M" becomes "再加鹅黄M两条": the two are no longer there to be changed and come back as new
 * ones. Refusing them again changes nothing, hence "就这些". Where `isOfLeftOrGone` finds two
 * meanings, the text is left alone.
 */
const takeOthers: Rephrase = (text, page, before) =>
  FEWER.test(before) && !isOfLeftOrGone(text, page, before)
    ? text
        .replace(OTHER_ONE, '$1一')
        .replace(OTHERS_GONE, '就这些')
        .replace(OTHER_PIECES, '再加$3$1$2')
    : undefined

const OTHERS_SWAPPED = new RegExp(`^另外?的?${COUNT}都?[换改]`)

const WANTED_AGAIN = /^(?:[哎哦她他您]|客人)*又想?要了?(?=$|[，,])/

/** "只要两件", then "剩下两件换L": those that stand there, or the two that have gone. */
export function isOfLeftOrGone(text: string, page: Page, before = ''): boolean {
  // "裙子不要了", then "又想要了，要M的": of the skirt, which is gone.
  if (WANTED_AGAIN.test(text) || isOfOthersOnly(text)) return true
  // "要五件M", of eight, then "另外三件换成S": of the five that are left, or of those that have gone.
  const [told, more] = before.match(new RegExp(COUNT, 'g')) ?? []
  // The sentence before must hold a single count, and that must be what the page holds now.
  // `slice` cuts the last character, the unit, before the number is read.
  const isWhole = !more && readNumber(told?.slice(0, -1)) === countPieces(linesOf(page))
  if (OTHERS_SWAPPED.test(text) && isWhole && !FEWER.test(before)) return true
  const [, count] = new RegExp(`^剩下?的?${COUNT}${BECOMING}`).exec(text) ?? []
  // "剩下两件换L" is open if two pieces stand there now: they may be these two. With any other count on
  // the page it can't mean all that are left.
  const isSame = count !== undefined && readNumber(count) === countPieces(linesOf(page))
  return isSame && FEWER.test(before) && !isExchange(page)
}

/** "鹅黄留一件，另一件拿豆绿S", and "一条就好，另一条拿豆绿", of two */
const KEPT = new RegExp(
  `^(?:[哦哎啊她他说了不对]*${PAUSE})?[^，,。\\d]{0,6}?(?:(?:[留就]|只要)${COUNT}(?:[XSML]*码?的?)|${COUNT}就?[好行够]了?)${PAUSE}(?:${OTHERS}|那)${COUNT}(?:${BECOMING}|都?是)([^，,。]+)$`,
)
const swapOthers: Rephrase = (text, page) => {
  const [, kept, , left, , moved, unit, other] = KEPT.exec(text) ?? []
  // What is kept and what changes must add up to the page: one and one, of two, gives "一件换成豆绿S".
  // Either `kept` or `left` is set, by whether 留 or 就好 was said.
  const pieces = (readNumber(kept ?? left) ?? 0) + (readNumber(moved) ?? 0)
  return other && countPieces(linesOf(page)) === pieces ? `${moved}${unit}换成${other}` : undefined
}

/** "留两件，另外三件送东街", of five, and "三件里退两件，一件留下卖", of three */
const SENT = new RegExp(
  `^[^，,。\\d]{0,6}?留${COUNT}(?:[在给]?店里|下来?|自己卖)?${PAUSE}${OTHERS}${COUNT}都?([调送发拨退][^，,。]*)$`,
)
/**
 * The order of the groups matters to `sendOthers`: total, verb, pieces that go, pieces that stay.
 */
const SENT_OF = new RegExp(
  `^${COUNT}里[头面]?[只就]?([调送发拨退])${COUNT}${PAUSE}(?:另外?|剩下?的?)?${COUNT}(?:自己|[给在]?店里)*留[^，,。]*$`,
)
/** "两条有污渍的退，两条留着", of four */
const SENT_FIRST = new RegExp(
  `^${COUNT}[^，,。\\d]{0,6}?([调送发退])走?${PAUSE}(?:另外?|剩下?的?)?${COUNT}(?:自己|[给在]?店里)*留[^，,。]*$`,
)
const sendOthers: Rephrase = (text, page) => {
  // Brings the other two orders into the one SENT reads. "三件里退两件，一件留下卖" becomes "留一件，另外两件退", and
  // in the end "一共两件".
  const said = text.replace(SENT_OF, '留$6$7，另外$4$5$3').replace(SENT_FIRST, '留$4$5，另外$1$2$3')
  const [, kept, , moved, unit, deed = ''] = SENT.exec(said) ?? []
  const pieces = (readNumber(kept) ?? 0) + (readNumber(moved) ?? 0)
  if (!moved || countPieces(linesOf(page)) !== pieces) return undefined
  // A bare verb adds nothing to the count and is dropped. "送东街" says where to, and stays:
  // "一共三件，送东街".
  const target = /^[调送发拨退]([走掉出去了]*)$/.test(deed) ? '' : `，${deed}`
  return `一共${moved}${unit}${target}`
}

/** "28的留着，加一条白色29" */
const STAYING = new RegExp(`^[^，,。]{1,6}(?:留着|不动|不变)${PAUSE}(?=[再又还]?[加添])`)
/**
 * What stays needs no change, so the clause goes and "加一条白色29" is left. The lookahead asks for an
 * adding clause behind it.
 */
const addBeside: Rephrase = (text) => text.replace(STAYING, '')

/** "米色少发一条，按七条记", "卖掉两件了，退八件" of ten, and "29的多来了一条，六条" of five: the second says how many there are. */
const RECKONED = new RegExp(
  `(?:[扫数录打算]?[多少缺漏][发来送到给装扫录数算记打点写退]?|卖[掉出]?|修好|丢|送人)[了过]?(${NUMBER})${UNIT}了?${PAUSE}((?:[就先按算记共是剩]|一共|只有?)*)[退调发送]?${COUNT}[记算入收]?$`,
)
/**
 * Puts the final count for the step and the count together: "米色少发一条，按七条记" becomes "米色一共七条".
 */
const countInstead: Rephrase = (text, page) => {
  const [all = '', step, said, count, unit] = RECKONED.exec(text) ?? []
  const lines = linesOf(page)
  // With four pieces on the page, "衬衫少一件，共三件" keeps just "衬衫少一件": the three are of all goods and
  // mustn't become the count of the shirts. If the sum doesn't fit, nothing changes.
  if (/共$/.test(said ?? '') && lines.length > 1) {
    // "衬衫减一件，共三件", beside other goods: so many are left of all.
    const left = countPieces(lines) - (readNumber(count) ?? 0)
    return Math.abs(left) === readNumber(step) ? text.replace(/[，,。][^，,。]*$/, '') : undefined
  }
  // The step may be meant of the whole page or of one colour and size, so both kinds of count are
  // tried. Of ten, "卖掉两件了，退八件" fits, as 10 and 8 are two apart.
  const held = [countPieces(lines), ...countCells(lines)]
  const isSum = held.some((pieces) => {
    return Math.abs(pieces - (readNumber(count) ?? 0)) === readNumber(step)
  })
  // A word like 按 or 一共 before the count settles it without the sum.
  return all && (said || isSum) ? text.replace(all, `一共${count}${unit}`) : undefined
}

function countCells(lines: ReturnType<typeof linesOf>): readonly number[] {
  // A line without cells counts as one cell with its own quantity, or 0 if it has none.
  return lines.flatMap(({ cells, quantity = 0 }) => cells?.map((cell) => cell.quantity) ?? quantity)
}

/** "十件，哦不，九件", of ten, and "一条不够，两条", of one */
const MISSAID = new RegExp(
  `^${COUNT}(?:${PAUSE}[哦哎啊]?不(?:对|是)?|不[够对])${PAUSE}(?:是|就|要|进|拿|来)?${COUNT}$`,
)
const countAnew: Rephrase = (text, page) => {
  const [, held, , count, unit] = MISSAID.exec(text) ?? []
  // The number taken back must be what the page holds; otherwise the two counts may speak of
  // something else.
  return readNumber(held) === countPieces(linesOf(page)) ? `一共${count}${unit}` : undefined
}

/** "裙子要M的", of one that stands there in L, and "衬衣全都要L的" */
const SIZED =
  /^([^，,。\d]{2,6}?)(?:[她他]|客人)?(全都|全部?|都|也)?[要拿]((?:\dX|X*)[SML]|\d\d)(?:[码号]的?|的)?$/i
/**
 * Splits before and after each mark, so the marks become pieces of their own and joining restores
 * the sentence. Clauses are read one by one, against the same page.
 */
const changeSize: Rephrase = (text, page, before) =>
  text
    .split(/(?<=[，,。])|(?=[，,。])/)
    .map((clause) => keepThatSize(clause, page) ?? sizeNamed(clause, page, before) ?? clause)
    .join('')
const sizeNamed: Rephrase = (text, page, before) => {
  // With 也 the size must have been the matter before, or this may be a wish for one more.
  const [, name, said = '', size] = SIZED.exec(text) ?? []
  // "裙子要M的", then "短袖也要M的"; else it may be one more.
  if (said === '也' && !/[要换改].*(?:[SML]|\d\d)[码号]?的?$/i.test(before)) return undefined
  const all = said.replace('也', '')
  const [line, another] = name ? findProduct({ kind: 'product', name }, page) : []
  // One product must go by that name, and it needs a word for "all" or a quantity of one. So
  // "裙子要M的" becomes "裙子换M", while of three skirts it stays as it was.
  const isClear = line && !another && (all !== '' || line.quantity === 1)
  return isClear ? `${name}${all && '都'}换${size}` : undefined
}

/** "两件都要L的", where two stand there, and "两件都要": no others */
const ALL_PIECES = new RegExp(`^${COUNT}(?:[全都]+(?:要了?吧?(?=$|${PAUSE})|(?=[要换]))|(?=换))`)
/** "两条都打九折", of two goods: whatever was spoken of before, all are meant. */
const ALL_REDUCED = new RegExp(`^[这那]?${COUNT}[全都]+(?=打[^，,。]{1,3}折$)`)
const reduceAll: Rephrase = (text, page) => {
  const [, count] = ALL_REDUCED.exec(text) ?? []
  // The count is of pieces and not of goods, so two goods with three pieces between them don't fit
  // "两条".
  const isAll = linesOf(page).length > 1 && readNumber(count) === countPieces(linesOf(page))
  return isAll ? text.replace(ALL_REDUCED, '全部') : undefined
}

const nameAll: Rephrase = (text, page) => {
  const [said, count, unit] = ALL_PIECES.exec(text) ?? []
  if (!said || readNumber(count) !== countPieces(linesOf(page))) return undefined
  const all = linesOf(page).length > 1 ? `${count}${unit}全部` : '都'
  // If 要 was captured the sentence or clause ends there, and it is a total: "两件都要" gives "一共两件".
  // In "两件都要L的" it stays outside the match, and the count gives way to 都, or to "两件全部" if several
  // goods stand there.
  return text.replace(said, said.includes('要') ? `一共${count}${unit}` : all)
}

/** "都换成L", before anything else was said of what stands there, and "两样都改M" */
const ALL_SWAPPED =
  /^(?:([两三四五])[样款种个])?(?:都|全部?|统统)+(?=[换改]成?(?:[\dX]*[SML]|\d\d)码?的?吧?$)/i
const swapAll: Rephrase = (text, page, before) => {
  const { length } = linesOf(page)
  // A number of kinds has to be that of the goods on the page. Without one, 都 means the whole page
  // just where nothing was said before. Two goods with five pieces turn "都换成L" into "5件全部换成L".
  const kinds = readNumber(ALL_SWAPPED.exec(text)?.[1]) ?? (before === '' ? length : 0)
  return length > 1 && kinds === length
    ? text.replace(ALL_SWAPPED, `${countPieces(linesOf(page))}件全部`)
    : undefined
}

/** "两款毛衣都添一件L", where no other goods stand */
const KINDS =
  /^([两三四五])[款种样]([^，,。\d]{1,6}?)(?=[都各](?![换改要]成?(?:[\dX]*[SML]|\d\d)码?))/i
const nameKinds: Rephrase = (text, page) => {
  const [, all, name = ''] = KINDS.exec(text) ?? []
  const { length } = all ? findProduct({ kind: 'product', name }, page) : []
  // The name must cover the whole page, and as many goods as were said. Then it can go:
  // "两款毛衣都添一件L" becomes "两样都添一件L".
  return all && length === linesOf(page).length && length === readNumber(all)
    ? text.replace(KINDS, '$1样')
    : undefined
}

/** "他只收四件，一个色两件", of two colours: the first is what all come to. */
const SUM_OF_EACH = new RegExp(
  `^[^，,。\\d]{0,6}?${COUNT}${PAUSE}(?=[每一]个?(?:颜?色|尺?码)[^，,。\\d]?${COUNT}$)`,
)
const dropSum: Rephrase = (text, page) => {
  const [said, all, , each] = SUM_OF_EACH.exec(text) ?? []
  // Four is two for each of two cells, so it is a sum and is cut off, leaving "一个色两件". Kept, it
  // could be read as a count of its own.
  const isSum = readNumber(all) === (readNumber(each) ?? 0) * countCells(linesOf(page)).length
  return said && isSum ? text.replace(said, '') : undefined
}

/** "两个包各要两个" */
const EACH_OF = new RegExp(
  `^${COUNT}([^，,。\\d]{1,6}?)(?:各|每[件条个款双])要?(${NUMBER}${UNIT})$`,
)
const countEach: Rephrase = (text, page) => {
  const [, all, , name = '', each] = EACH_OF.exec(text) ?? []
  const lines = each ? findProduct({ kind: 'product', name }, page) : []
  // 全部 takes in the whole page, so the two bags have to be the only goods there.
  const isAll = lines.length === linesOf(page).length && lines.length === readNumber(all)
  return isAll ? `全部各改成${each}` : undefined
}

/** "再拿一件，一共三件", beside two: the end only says what all come to. */
const MORE = new RegExp(
  `([再又加添][^，,。\\d]{0,6}?${COUNT}[^，,。]*)(?:${PAUSE}?(?:一共|总共|共|就|凑[够成足到]?)|${PAUSE})是?${COUNT}了?$`,
)
/**
 * The sum is cut where it is right: two on the page and one more make three, and "再拿一件" remains. A
 * sum that doesn't fit stays in the text.
 */
const addUp: Rephrase = (text, page) => {
  const [, , more, , all] = MORE.exec(text) ?? []
  const sum = countPieces(linesOf(page)) + (readNumber(more) ?? 0)
  return readNumber(all) === sum ? text.replace(MORE, '$1') : undefined
}

/** "26011到了四十件，黑色M和L各一半"; of goods that stand there, half of each may be meant. */
const shareOut: Rephrase = (text, page) =>
  linesOf(page).length === 0 ? text.replace('各一半', '对半') : undefined

/** "一包十条，来了三包": thirty. */
const PACKED = new RegExp(
  `(?:一|每)大?([包箱捆袋])${COUNT}${PAUSE}(?:(?:一共|总共)?[到来收进]了?|一共|总共)(${NUMBER})大?\\1$`,
)
/**
 * The kind of pack must be the same both times, which `\\1` in PACKED sees to: ten to a 包 and
 * three 包 give "到了30条".
 */
const countPacked: Rephrase = (text) => {
  const [said, , each, unit, packs] = PACKED.exec(text) ?? []
  const pieces = (readNumber(each) ?? 0) * (readNumber(packs) ?? 0)
  return said && text.replace(said, `到了${pieces}${unit}`)
}

/** "衬衫收九件，有一件破的让他带走了", of ten */
const UNFIT = new RegExp(
  `[收进留入]${COUNT}${PAUSE}(?:另外?|还)?有?${COUNT}(?:是|有)?(?:破|坏|次品|脏|瑕疵|开线)[了的]?[^，,。\\d]*$`,
)
/**
 * The good and the unfit must add up to the page, nine and one of ten. Then the unfit one drops
 * out and "衬衫一共九件" is left.
 */
const keepFit: Rephrase = (text, page) => {
  const [said, kept, unit, unfit] = UNFIT.exec(text) ?? []
  const pieces = (readNumber(kept) ?? 0) + (readNumber(unfit) ?? 0)
  return said && countPieces(linesOf(page)) === pieces
    ? text.replace(said, `一共${kept}${unit}`)
    : undefined
}

/** "三个坏的没收，入二十二个", of 25 */
const UNFIT_FIRST = new RegExp(
  `^${COUNT}(?:是|有)?(?:破|坏|次品|瑕疵|问题|开线)[了的]*(?:[没不][收要进]|退了?)?了?${PAUSE}实?(?:[收进入]|入库)[到了]?${COUNT}$`,
)
/**
 * The same sum with the unfit said first. As the pattern spans the whole sentence, the answer is
 * built anew and not replaced within the text.
 */
const countFit: Rephrase = (text, page) => {
  const [, unfit, , kept, unit] = UNFIT_FIRST.exec(text) ?? []
  const pieces = (readNumber(kept) ?? 0) + (readNumber(unfit) ?? 0)
  return kept && countPieces(linesOf(page)) === pieces ? `一共${kept}${unit}` : undefined
}

/**
 * The order counts, since each works on what the ones before made of the text. `keepCountedSize`
 * must come before `changeSize`, which reads clause by clause: it could rewrite "雾蓝只要M" by itself
 * before the "一条" behind it was heard.
 */
const REPHRASES = [
  ...WHAT_IS_LEFT,
  countPacked,
  keepFit,
  countFit,
  dropSum,
  shareOut,
  simplify,
  ...POINTED_AT,
  ...TELL_DELIVERY,
  priceAlike,
  keepBack,
  ...CALLED_PIECES,
  addUp,
  takeOthers,
  swapOthers,
  sendOthers,
  addBeside,
  countInstead,
  countAnew,
  keepCountedSize,
  changeSize,
  nameAll,
  reduceAll,
  swapAll,
  countEach,
  nameKinds,
  tellOfOthers,
  ...PIECES_OF_OTHERS,
]

/**
 * The way in. A step that answers undefined leaves the text as it stands, so a sentence that fits
 * nothing comes out as it went in. The page doesn't change in between: the steps compare their
 * counts with the same goods, however far the text has been rewritten.
 */
export function rephrase(text: string, page: Page, before = ''): string {
  const counted = countRight(text)
  // Comes before `keepThatOne`, which would turn a counted piece into a wish to keep only that
  // one.
  if (isStocktake(page)) return countPlainly(counted, page, before)
  const right = keepThatOne(counted, page)
  // On an exchange just the wording is made plainer; the steps that reckon with the pieces on the
  // page are left out.
  if (isExchange(page)) return simplify(right)
  return REPHRASES.reduce((said, change) => change(said, page, before) ?? said, right)
}
