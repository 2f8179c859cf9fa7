/** What goes, told by what is left: "她留两件，S的放回去" is "S的不要了". */

import { isPurchase, isReturn, isTransfer, type Page } from '../page'
import { countPieces } from '../plans/held'
import { linesOf } from '../plans/lines'
import { findPiles, pilesOf, sumOf } from '../plans/piles'
import { NUMBER, readNumber, UNIT } from '../words/spokenNumbers'

/**
 * The brackets capture the number and leave its unit outside. Each use adds one group, and the
 * destructurings and the $1 to $4 in dropSold count on that.
 */
const COUNT = `(${NUMBER})${UNIT}`
const PAUSE = '[，,。]'

/** "她留两件，S的放回去", of three */
const LEFT = new RegExp(
  `^(?:[她他]|客人)?[留要拿]${COUNT}${PAUSE}([^，,。\\d]{1,6}|\\d\\d码?的?)(?:放回去|不要|[去拿删]掉)了?$`,
)
function refuseOne(text: string, page: Page): string | undefined {
  const [, left, name = ''] = LEFT.exec(text) ?? []
  const piles = pilesOf(page)
  // With three there and one of them S, 3 - 1 is the two that she keeps, so "S的不要了" comes out. A
  // name that finds no pile must fail here, or a count equal to all that stands there would send
  // away nothing.
  const gone = sumOf(findPiles(name, piles, page))
  return gone > 0 && sumOf(piles) - gone === readNumber(left) ? `${name}不要了` : undefined
}

/** "29好卖，退30的", where only 29 stands there */
const SOLD_WELL =
  /^([^，,。\d]{1,4}|\d\d码?)的?(?:[还都也]?(?:好卖|好销|卖得[动好掉]|能卖)|没(?:问题|毛病)|不退|留着)了?[，,][是要改]?退([^，,。\d]{1,4}(?=的$)|\d\d码?(?=的?$)|[^，,。\d]{0,3}(?:\dX|X*)[SML](?=码?$))(?:的|码)?$/i
function sendOther(text: string, page: Page): string | undefined {
  const [, name = '', other = ''] = SOLD_WELL.exec(text) ?? []
  const piles = pilesOf(page)
  // The name must find the single pile of the page. Where several stand, the other size may be
  // there already, and a swap would be the wrong reading. "29好卖，退30的" becomes "29换成30".
  const isOnly = name !== '' && findPiles(name, piles, page).length === piles.length
  return isOnly && piles.length === 1 ? `${name}换成${other}` : undefined
}

/** "凑够五个，另外两个拿格纹的", where three stand there */
const FILLED_UP = new RegExp(
  `^[^，,。\\d]{0,4}?(?:[凑补配]|一共|总共)[够足成到齐是要退]*${COUNT}${PAUSE}(?:另外?|剩下?|[差缺])的?${COUNT}[拿要用配换来加退是](.+)$`,
)
/** "用白色M凑够三件", too, beside two others */
const FILLED_WITH = new RegExp(`^[用拿]([^，,。\\d]{1,6})[来去]?[凑补][够足成到齐]+${COUNT}$`)
function fillUp(text: string, page: Page): string | undefined {
  const [, all, more, other] = FILLED_UP.exec(text) ?? []
  const held = countPieces(linesOf(page))
  const [, filler, sum] = FILLED_WITH.exec(text) ?? []
  // "用白色M凑够三件" gives a sum, not an addition: beside two others 3 - 2 = 1 is lacking, so "再加1件白色M".
  // With three or more there already nothing is added.
  const lacking = (readNumber(sum) ?? 0) - held
  if (filler && lacking > 0) return `再加${lacking}件${filler}`
  // Both counts must agree with the page: three held and "另外两个" make the five, so "再加两件格纹的" is
  // sure. Otherwise the sentence is left alone.
  return other && held + (readNumber(more) ?? 0) === readNumber(all)
    ? `再加${more}件${other}`
    : undefined
}

/** "毛衣不退，退裙子", where both stand there */
const RATHER =
  /^([^，,。\d]{1,6}?)的?(?:不[退调发要]|留着|留下)了?[，,][只就]?[退调发要]([^，,。\d]{1,6}?)的?$/
function keepOther(text: string, page: Page): string | undefined {
  const [, gone = '', kept = ''] = RATHER.exec(text) ?? []
  const piles = pilesOf(page)
  const named = [gone, kept].map((name) => findPiles(name, piles, page))
  // Each name must find something, and together they must make up as many piles as there are. With
  // a third pile nobody said what becomes of it. The first name is what is not returned, so it
  // leaves the document.
  const isClear = named.every(({ length }) => length > 0) && named.flat().length === piles.length
  return isClear ? `${gone}不要了` : undefined
}

/** "有一条昨天卖掉了", "有一件脏了，别发" and "客人又拿走一件", of goods that were to leave; at a till they are sold. */
const SOLD = new RegExp(
  `^([^，,。\\d有其]{0,5}?)(?:其中)?有?${COUNT}(?:已经|刚才?|昨天|今天|前天|都|被?客?人)*(?:卖[掉光出]?|买走|修好|找不[着到]|丢)了$|^([^，,。\\d有其]{0,5}?)(?:其中)?有${COUNT}[^，,。\\d]{1,6}了${PAUSE}[就先]*[不别][发送调给带退]了?$`,
)
const TAKEN_AWAY = new RegExp(
  `^(?:客人|顾客|有人|[她他])(?:又|刚才?|已经|昨天)*(?:[拿买挑要]走|买)了?${COUNT}(?:走)?了?$`,
)
/** "多发了一条，减掉" */
const TOO_MANY = new RegExp(`^多[发送装带]了?${COUNT}${PAUSE}[减去拿删]掉$`)
function dropSold(text: string, page: Page): string | undefined {
  const isLeaving = isTransfer(page) || (isReturn(page) && !isPurchase(page))
  // SOLD has two alternatives with two groups each. The groups of the one that didn't match come
  // out empty, so "$1$3少$2$4件" serves both: "有一条昨天卖掉了" becomes "少一件". A text that fits none of the
  // three patterns comes back as it was.
  return isLeaving
    ? text.replace(SOLD, '$1$3少$2$4件').replace(TAKEN_AWAY, '少$1件').replace(TOO_MANY, '少$1件')
    : undefined
}

/** "衬衫都给东街", and "格子的都送，东街": they stand there already. */
const ALL_SENT =
  /^([^，,。\d]{1,6}?)的?(?:[都全]部?)+[给送发调带拿][到给往去]?[，,]?(?=[^，,。\d]{2,5}$)/
function sendHeld(text: string, page: Page): string | undefined {
  const name = ALL_SENT.exec(text)?.[1]
  const isHeld = name !== undefined && findPiles(name, pilesOf(page), page).length > 0
  // The lookahead in ALL_SENT keeps the destination out of the match, so only the goods and the
  // verb are replaced: "衬衫都给东街" becomes "给东街". Naming the goods again could be read as adding
  // them.
  return isHeld && isTransfer(page) ? text.replace(ALL_SENT, '给') : undefined
}

/** "M只发一半", and "两个颜色都减半" */
const HALF = /(?:[只先就]*[发送调给]|减掉?|砍掉?)一?半$/
function halve(text: string, page: Page): string | undefined {
  if (!isTransfer(page) || !HALF.test(text)) return undefined
  const name = text.replace(HALF, '')
  const [pile, another] = findPiles(name, pilesOf(page), page)
  const half = (pile?.quantity ?? 0) / 2
  // A number is worked out only for one named pile with an even count: "M只发一半", of six, becomes
  // "M改成3件". Of five, half would be 2.5, so the text keeps "一半", as it does without a name or with
  // several piles.
  const isOne = name !== '' && pile && !another && Number.isInteger(half)
  return text.replace(HALF, isOne ? `改成${half}件` : '一半')
}

/** "各减一个", of several goods */
function countOfEach(text: string, page: Page): string | undefined {
  const lines = linesOf(page)
  // With two or more cells in a line, "各" could mean each colour and size. Only when no line has
  // them does it surely mean each of the goods, so "各减一个" becomes "每款减一个".
  const isOfLines = lines.length > 1 && lines.every(({ cells = [] }) => cells.length < 2)
  return isOfLines ? text.replace(/^各(?=再?[加减多少])/, '每款') : undefined
}

/**
 * It has no g flag, so test keeps no position between calls, and keepCounted and isOfOthersOnly
 * can share it.
 */
const OTHERS_GO =
  /^(?:剩下?|其[他它余]|余下|另外|别)的?(?:[就都先全也]*(?:[不别][要用拿买退调进发送给带]|[去拿删撤]掉|放回去?)|[就都先全也]*留?[在着]?(?:店里|自己卖))了?吧?$/
/** "发三件" or "各发两件", then "剩下的不发了": no more of them. Of several, other ones may be meant. */
function keepCounted(text: string, page: Page, before: string): string | undefined {
  // One pile leaves no doubt about what was counted, so whatever was said before will do.
  // Otherwise the sentence before has to begin with a word for each or all.
  const isOfAll = pilesOf(page).length === 1 ? before !== '' : /^[各每都]/.test(before)
  return OTHERS_GO.test(text) && isOfAll ? '就这些' : undefined
}

/** Said alone, "剩下的不发了" doesn't tell what is left. */
export function isOfOthersOnly(text: string): boolean {
  return OTHERS_GO.test(text)
}

/** "豆绿没来，划掉", then "另外两个颜色各补两件" or "其余两个颜色翻倍": those that still stand there */
const REFUSED = /(?:不[要收退调发送给带去]|没[来到发有]|[划去删拿]掉|留(?:下|着卖?|店里)?)了?$/
/**
 * The lookahead leaves "两个颜色各补两件" standing when "另外" is cut off. A later "不" or "没" stops the
 * match, since that sentence refuses something itself.
 */
const LEFT_OVER = /^(?:另外?|剩下?|其[他它余]|余下)的?(?=[两三四五]个?(?:颜?色|尺?码)[^不没]*$)/
function nameLeft(text: string, _page: Page, before: string): string | undefined {
  return REFUSED.test(before) ? text.replace(LEFT_OVER, '') : undefined
}

/** "调四个", of six, then "另外两个留店里", and "店里留两件", then "其余的送过去": so it is already. */
const OTHERS = '(?:另外?|剩下?|其[他它余]|余下|[空多腾省匀]出来?)的?'
const OTHERS_STAY = new RegExp(
  `^${OTHERS}${COUNT}[就都先]*(?:留[着下]?|留?在?店里|留?[着给]?自己)卖?了?$`,
)
const OTHERS_LEAVE = new RegExp(`^${OTHERS}[就都全]*[送发调带拿给](?:过去|走|去)?$`)
/**
 * "再", "又", "加", "多" or "还" on either side of the count would make it an addition, and then it
 * doesn't settle how many go in all.
 */
const FEWER_SAID = new RegExp(`^[^再又加多还]*${COUNT}[^再又加多还]*$`)
const STAYED = new RegExp(
  `^(?:自己|[给在]?店里|[我咱]们?)*留${COUNT}(?:[在给]?店里|下来?|自己卖)?$`,
)
function keepOthers(text: string, _page: Page, before: string): string | undefined {
  // The second sentence has to say the opposite of the first. After pieces that stay, the others
  // must leave; after pieces that go, the others must stay. Either way the page is right already,
  // and "就这些" says so.
  const settled = STAYED.test(before) ? OTHERS_LEAVE : OTHERS_STAY
  return FEWER_SAID.test(before) ? text.replace(settled, '就这些') : undefined
}

/** "调五件" of goods that have no colour yet, then "雾蓝S两件，其余都是粉色M" */
const REST = new RegExp(`${PAUSE}(?:其[他它余]|剩下?)的?[都全]*是?([^，,。]+)$`)
function countRest(text: string, page: Page, before: string): string | undefined {
  const [rest, other] = REST.exec(text) ?? []
  const [all, another] = countsOf(before)
  const told = countsOf(text)
  // "调五件", then "雾蓝S两件，其余都是粉色M": 5 - 2 = 3, and the end of the sentence becomes "，粉色M3件".
  const left = (all ?? 0) - told.reduce((sum, count) => sum + count, 0)
  // The subtraction holds only if the sentence before had a single count, this one counts
  // something too, and no piece stands on the page yet.
  const isOpen = another === undefined && told.length > 0 && countPieces(linesOf(page)) === 0
  // "各" or "每" would make a count stand for several goods, and the sum of those told would be too
  // low.
  return rest && isOpen && left > 0 && !/[各每]/.test(text)
    ? text.replace(rest, `，${other}${left}件`)
    : undefined
}

/**
 * A new pattern is built because matchAll needs the g flag. A count that can't be read adds 0.
 */
function countsOf(text: string): readonly number[] {
  return [...text.matchAll(new RegExp(COUNT, 'g'))].map(([, count]) => readNumber(count) ?? 0)
}

/**
 * All of them can be called with the text, the page and the sentence before. Undefined means that
 * a rule doesn't apply, but dropSold, countOfEach, nameLeft and keepOthers may also return the
 * text unchanged.
 */
export const WHAT_IS_LEFT = [
  countRest,
  dropSold,
  refuseOne,
  sendOther,
  fillUp,
  keepOther,
  sendHeld,
  countOfEach,
  keepCounted,
  nameLeft,
  keepOthers,
  halve,
]
