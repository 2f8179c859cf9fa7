/** Wishes about pieces that stand there, in the words of a plain change: "鹅黄留一件，另一件拿豆绿" is "一件换成豆绿". */

import { tellOfOthers } from './onlyThese'
import { isExchange, isStocktake, type Page } from './page'
import { countPieces } from './plans/held'
import { findProduct, linesOf } from './plans/lines'
import { NUMBER, PIECES, readNumber, UNIT } from './spokenNumbers'

/**
 * Gives the text in plainer words, or undefined where the wish is not of this sort; the same text
 * back also means no change. "before" is what was said earlier.
 */
type Rephrase = (text: string, page: Page, before: string) => string | undefined

/**
 * Brings two groups, the number and the unit, so each pattern that contains it shifts the groups
 * behind it by two. The gaps in the destructurings below step over them.
 */
const COUNT = `(${NUMBER})(${UNIT})`
const PAUSE = '[，,。]'
const BECOMING = '都?(?:[换改变](?:成|为)?|要|拿|来)'
const OTHERS = '(?:另外?|剩下?的?|其[他它余]的?)'

/** "灰色两条就够", then "另外两条换鹅黄M": those two have gone already, and so have those of "另外一件不要了". */
const OTHER_PIECES = new RegExp(`^${OTHERS}${COUNT}${BECOMING}([^，,。]+?)的?吧?(?=$|${PAUSE})`)
const OTHERS_GONE = new RegExp(
  `^${OTHERS}${COUNT}[就都先]*(?:不[要拿买退调]|[去拿删退]掉|放回去?)了?$`,
)
/**
 * Tested on what was said before: "只要两件" or "两条就够" shows that some pieces have gone from the
 * screen.
 */
const FEWER = new RegExp(
  `[只就][^，,。\\d]{0,3}${NUMBER}${UNIT}|${NUMBER}${UNIT}就?(?:[够行好]|可以)了?`,
)
/**
 * "另外那件" becomes "另外一件", because the two patterns above need a number. It has to be replaced
 * before them.
 */
const OTHER_ONE = new RegExp(`^(${OTHERS})那(?=${UNIT})`)
/**
 * The others no longer stand there, so they are added and not swapped: "另外两条换鹅黄M" becomes
 * "再加鹅黄M两条".
 */
const takeOthers: Rephrase = (text, page, before) =>
  FEWER.test(before) && !isOfLeftOrGone(text, page, before)
    ? text
        .replace(OTHER_ONE, '$1一')
        .replace(OTHERS_GONE, '就这些')
        .replace(OTHER_PIECES, '再加$3$1$2')
    : undefined

/** "只要两件", then "剩下两件换L": those that stand there, or the two that have gone. */
export function isOfLeftOrGone(text: string, page: Page, before = ''): boolean {
  const [, count] = new RegExp(`^剩下?的?${COUNT}${BECOMING}`).exec(text) ?? []
  // With two pieces left, "剩下两件" fits them as well as two that have gone, so takeOthers leaves the
  // text alone. With three left it can't mean those.
  const isSame = count !== undefined && readNumber(count) === countPieces(linesOf(page))
  return isSame && FEWER.test(before) && !isExchange(page)
}

/** "鹅黄留一件，另一件拿豆绿S", and "一条就好，另一条拿豆绿", of two */
const KEPT = new RegExp(
  `^(?:[哦哎啊她他说了]*${PAUSE})?[^，,。\\d]{0,6}?(?:留${COUNT}|${COUNT}就?[好行够]了?)${PAUSE}${OTHERS}${COUNT}${BECOMING}([^，,。]+)$`,
)
const swapOthers: Rephrase = (text, page) => {
  // The count kept is in the first group after "留", and in the third when it stands ahead of "就好".
  const [, kept, , left, , moved, unit, other] = KEPT.exec(text) ?? []
  const pieces = (readNumber(kept ?? left) ?? 0) + (readNumber(moved) ?? 0)
  // One kept and one moved must make up the two that stand there; then "鹅黄留一件，另一件拿豆绿S" becomes
  // "一件换成豆绿S".
  return other && countPieces(linesOf(page)) === pieces ? `${moved}${unit}换成${other}` : undefined
}

/** "留两件，另外三件送东街", of five */
const SENT = new RegExp(
  `^[^，,。\\d]{0,6}?留${COUNT}(?:[在给]?店里|下来?|自己卖)?${PAUSE}${OTHERS}${COUNT}都?([调送发拨退][^，,。]*)$`,
)
const sendOthers: Rephrase = (text, page) => {
  const [, kept, , moved, unit, deed = ''] = SENT.exec(text) ?? []
  const pieces = (readNumber(kept) ?? 0) + (readNumber(moved) ?? 0)
  if (!moved || countPieces(linesOf(page)) !== pieces) return undefined
  // "送走" names no place and adds nothing, but "送东街" is kept: "留两件，另外三件送东街" becomes "一共三件，送东街".
  const target = /^[调送发拨退]([走掉出去了]*)$/.test(deed) ? '' : `，${deed}`
  return `一共${moved}${unit}${target}`
}

/** "28的留着，加一条白色29" */
const STAYING = new RegExp(`^[^，,。]{1,6}(?:留着|不动|不变)${PAUSE}(?=[再又还]?[加添])`)
/**
 * What stays needs no change, so its clause is dropped, but only where something is added right
 * behind it.
 */
const addBeside: Rephrase = (text) => text.replace(STAYING, '')

/** "米色少发一条，按七条记", and "29的多来了一条，六条" of five: the second says how many there are. */
const RECKONED = new RegExp(
  `[多少缺漏][发来送到给装扫录数]?了?(${NUMBER})${UNIT}${PAUSE}((?:[就先按算记共是]|一共)*)${COUNT}[记算入收]?$`,
)
const countInstead: Rephrase = (text, page) => {
  // For "米色少发一条，按七条记" the step is 一, "said" is 按 and the count is 七, which gives "米色一共七条".
  const [all = '', step, said, count, unit] = RECKONED.exec(text) ?? []
  const lines = linesOf(page)
  // The count may be of everything on the screen or of one cell, so both are compared.
  const held = [countPieces(lines), ...countCells(lines)]
  // Without a word like 按, the second count is taken for the new one only if it lies exactly one
  // step from a count held: five and "多来了一条，六条" differ by one.
  const isSum = held.some((pieces) => {
    return Math.abs(pieces - (readNumber(count) ?? 0)) === readNumber(step)
  })
  return all && (said || isSum) ? text.replace(all, `一共${count}${unit}`) : undefined
}

/**
 * A line without cells adds nothing here; its pieces are still in the sum of all lines.
 */
function countCells(lines: ReturnType<typeof linesOf>): readonly number[] {
  return lines.flatMap(({ cells = [] }) => cells.map(({ quantity }) => quantity))
}

/** "裙子要M的", of one that stands there in L, and "衬衣全都要L的" */
const SIZED =
  /^([^，,。\d]{2,6}?)(全都|全部?|都|也)?[要拿]((?:\dX|X*)[SML]|\d\d)(?:[码号]的?|的)?$/i
/**
 * The split keeps each mark as a piece of its own, so joining with nothing restores the sentence,
 * and a clause that is not understood stays as it was.
 */
const changeSize: Rephrase = (text, page, before) =>
  text
    .split(/(?<=[，,。])|(?=[，,。])/)
    .map((clause) => sizeNamed(clause, page, before) ?? clause)
    .join('')
const sizeNamed: Rephrase = (text, page, before) => {
  const [, name, said = '', size] = SIZED.exec(text) ?? []
  // "裙子要M的", then "短袖也要M的"; else it may be one more.
  if (said === '也' && !/[要换改].*(?:[SML]|\d\d)[码号]?的?$/i.test(before)) return undefined
  // "也" only links to the sentence before and does not mean all pieces, so it is not turned into
  // "都".
  const all = said.replace('也', '')
  const [line, another] = name ? findProduct({ kind: 'product', name }, page) : []
  // Just one line may bear the name. Without "都" it must also hold a single piece, or it would be
  // open which piece changes: "裙子要M的" becomes "裙子换M", and "衬衣全都要L的" becomes "衬衣都换L".
  const isClear = line && !another && (all !== '' || line.quantity === 1)
  return isClear ? `${name}${all && '都'}换${size}` : undefined
}

/** "两件都要L的", where two stand there, and "两件都要": no others */
const ALL_PIECES = new RegExp(`^${COUNT}[全都]+(?:要了?吧?(?=$|${PAUSE})|(?=[要换]))`)
const nameAll: Rephrase = (text, page) => {
  const [said, count, unit] = ALL_PIECES.exec(text) ?? []
  // The number must be that of all pieces on the screen, else some of them are meant.
  if (!said || readNumber(count) !== countPieces(linesOf(page))) return undefined
  const all = linesOf(page).length > 1 ? `${count}${unit}全部` : '都'
  // "要" is part of the match only when nothing follows it in the clause. So "两件都要" becomes "一共两件",
  // while "两件都要L的" keeps its "要L的" behind "都", or behind "两件全部" where several lines stand.
  return text.replace(said, said.includes('要') ? `一共${count}${unit}` : all)
}

/** "都换成L", before anything else was said of what stands there */
const ALL_SWAPPED = /^(?:都|全部?|统统)+(?=[换改]成?(?:[\dX]*[SML]|\d\d)码?的?吧?$)/i
/**
 * Five pieces on two lines turn "都换成L" into "5件全部换成L". With one line, or after earlier words, "都"
 * may refer to less than the whole screen, and the text stays.
 */
const swapAll: Rephrase = (text, page, before) =>
  before === '' && linesOf(page).length > 1
    ? text.replace(ALL_SWAPPED, `${countPieces(linesOf(page))}件全部`)
    : undefined

/** "两个包各要两个" */
const EACH_OF = new RegExp(
  `^${COUNT}([^，,。\\d]{1,6}?)(?:各|每[件条个款双])要?(${NUMBER}${UNIT})$`,
)
const countEach: Rephrase = (text, page) => {
  const [, all, , name = '', each] = EACH_OF.exec(text) ?? []
  const lines = each ? findProduct({ kind: 'product', name }, page) : []
  // The first number counts lines, not pieces, and the name must fit every line there is: only
  // then may "全部" stand for "两个包".
  const isAll = lines.length === linesOf(page).length && lines.length === readNumber(all)
  return isAll ? `全部各改成${each}` : undefined
}

/** "再拿一件，一共三件", beside two: the end only says what all come to. */
const MORE = new RegExp(
  `([再又][^，,。\\d]{0,6}?${COUNT}[^，,。]*)${PAUSE}(?:一共|总共|共|就)是?${COUNT}了?$`,
)
const addUp: Rephrase = (text, page) => {
  const [, , more, , all] = MORE.exec(text) ?? []
  const sum = countPieces(linesOf(page)) + (readNumber(more) ?? 0)
  // Two on the screen and "再拿一件" make three, so "一共三件" is dropped. With any other sum both clauses
  // stay, since they don't say the same thing.
  return readNumber(all) === sum ? text.replace(MORE, '$1') : undefined
}

/** A colour or a size, and no reason: of "有两件是次品" nothing changes. */
const OTHER_SPEC = '((?:[^，,。\\d]{0,4}[色红黑白蓝绿黄灰紫粉棕杏青米咖橙糖其SMLX码]|\\d\\d码?)的?)'

/** "这六条百褶裙是雾蓝的", where there are six */
const ALL_ARE = new RegExp(
  `^[这那]${COUNT}([^，,。的是\\d]{2,6}?)(?:其实|应该|都|全)*是(?=${OTHER_SPEC}$)`,
  'i',
)
const changeNamed: Rephrase = (text, page) => {
  const [said, count, , name = ''] = ALL_ARE.exec(text) ?? []
  const lines = findProduct({ kind: 'product', name }, page)
  // All lines of that name together must hold the number said: six pieces turn "这六条百褶裙是雾蓝的" into
  // "百褶裙都换成雾蓝的".
  return said && countPieces(lines) === readNumber(count)
    ? text.replace(said, `${name}都换成`)
    : undefined
}

/** "粉色五件里有两件是L", "这十件有一半是M码的" and "焦糖里有两件是M" */
const PARTLY = new RegExp(
  `^([^，,。\\d]{0,6}?)(?:[这那]?(${NUMBER})${UNIT})?(?:(?:里[头面]?|当中|中间?)(?:混了|其中|有|的)*|(?:其中|有)+)(?:(${NUMBER})${UNIT}|一半)(?:其实|应该|都)*是${OTHER_SPEC}$`,
  'i',
)
const swapSome: Rephrase = (text, page) => {
  const [, name = '', said, some, other] = PARTLY.exec(text) ?? []
  // With a name, each colour cell or the one product is a candidate; without one, only the whole
  // screen is.
  const held = name ? countCalled(name, page) : [countPieces(linesOf(page))]
  const all = readNumber(said) ?? held[0] ?? 0
  // No number means that "一半" was said: of ten that is 5, and "这十件有一半是M码的" becomes "5件换成M码的". Half
  // of five is 2.5 and is turned away below.
  const moved = readNumber(some) ?? all / 2
  // The pieces spoken of must be a count that is held, and fewer than all of them may move. Where
  // neither a name nor a number was said, nothing shows what the part is of.
  const isOfHeld = held.includes(all) && (name !== '' || said !== undefined) && moved < all
  return other && isOfHeld && Number.isInteger(moved) ? `${name}${moved}件换成${other}` : undefined
}

/** "衬衣", and "焦糖" */
function countCalled(name: string, page: Page): readonly number[] {
  const cells = linesOf(page).flatMap(({ cells = [] }) => cells)
  // The ending is cut off, so that "粉色的" and "粉" find the same cells.
  const colored = cells.filter(({ axis1Value }) =>
    axis1Value.startsWith(name.replace(/色?的?$/, '')),
  )
  const called = findProduct({ kind: 'product', name }, page)
  // A colour goes before a product of that name. Several products give an empty list, which makes
  // swapSome leave the text alone.
  return colored.length > 0
    ? colored.map(({ quantity }) => quantity)
    : called.length === 1
      ? [countPieces(called)]
      : []
}

/** "少扫了一件，再加一件L" is one, "换回M" a change like any other, and in "是鹅黄，扫错了" the end only says why. */
const SAME_AGAIN = new RegExp(
  `[少漏][扫录打记算写数点]了?(${NUMBER}${UNIT})${PAUSE}(?=再?[加补来添拿]\\1)`,
)
/**
 * Has no group of its own, so that $1 below is the whole wish; "墨绿要L粉的要M" gets its comma that way.
 */
const WANTED_SIZE = '[^，,。\\d]{1,3}[要换改]成?(?:[\\dX]*[SML]|\\d\\d)码?的?'
/**
 * Applied from top to bottom, each to what the one before has left, so a new entry must fit its
 * place. Only the entry with the g flag changes several clauses: "毛衣拿大一号，裙子小一号" gets a "换" in
 * both. Many end in a lookahead, which checks what follows without removing it.
 */
const SIMPLER: readonly (readonly [said: RegExp, plain: string])[] = [
  [SAME_AGAIN, ''],
  [/(?:还是)?(?:要)?[换改]回(?:成|到)?(?![来去原])/, '换成'],
  [/(?<=是[^，,。]{1,6})[，,](?:我|刚才)*[扫拿录打点记看写搞弄说][错反]了$/, ''],
  [/(不是[^，,。是\d]{1,4})(?=是[^，,。]{1,4}$)/, '$1，'],
  // "毛衣拿大一号，裙子小一号": no second one
  [
    new RegExp(
      `(?<=^|${PAUSE})([^，,。\\d再又加多也还来换改比]{1,6}?)[拿要]?(?=[大小][一两]个?[号码]的?(?:$|${PAUSE}))`,
      'g',
    ),
    '$1换',
  ],
  [/^(?=[大小][一两]个?[号码]的?吧?$)/, '换'],
  // "墨绿要L粉的要M"
  [new RegExp(`(${WANTED_SIZE})(?=${WANTED_SIZE})`, 'i'), '$1，'],
  // "28的去掉一条，换成29"
  [new RegExp(`(?:[去拿减]掉|减)(${NUMBER}${UNIT})${PAUSE}(?=[换改]成?${OTHER_SPEC}$)`, 'i'), '$1'],
  // "再来一件，换个颜色，灰的": it is the new one that is grey.
  [
    new RegExp(
      `([再又多加添][^，,。\\d]{0,3}?${NUMBER}${UNIT}${PAUSE})[换改]成?(?:个(?:颜色|尺?码)${PAUSE})?(?=${OTHER_SPEC}$)`,
      'i',
    ),
    '$1',
  ],
  // "衬衫颜色扫错，鹅黄的"
  [/(颜色|尺?码)([扫拿录打])错[，,]是?(?=[^，,。]{1,4}$)/, '$1$2错了，是'],
  [new RegExp(`(?<=[到来]了)(?!\\d{4})(${NUMBER})$`), '$1件'],
  // "M到了八件，还差两件"
  [new RegExp(`(?<=[到来收]了?${NUMBER}${UNIT})${PAUSE}还[差少缺]${NUMBER}${UNIT}没?[到来]?$`), ''],
  // "三件里去掉一件白的", and "三件里一件卡其，一件豆绿，一件焦糖"
  [
    new RegExp(`^${COUNT}里[头面]?(?=[去拿删减]掉?${COUNT}|${COUNT}[^，,。]{1,4}${PAUSE}${COUNT})`),
    '',
  ],
  // "六条到了四条", and "订的六条，实收五条"
  [new RegExp(`(?:订[的了]?)?${COUNT}${PAUSE}?[只就]?(?=(?:到了?|来了|实收|实到)${COUNT})`), ''],
  [new RegExp(`实[收到](?=${COUNT})`), '到了'],
  [new RegExp(`差(${NUMBER}${UNIT})没[到来发送]`), '少$1'],
  // "一包26068，粉色M二十件，L十件"
  [new RegExp(`^${NUMBER}大?[包箱捆袋](?=\\d{4,}[^，,。]*${PAUSE}.*${NUMBER}[${PIECES}])`), ''],
  // "M来了两包，一共十条", and "26011到了一箱，四十件"
  [
    new RegExp(
      `${NUMBER}大?[包箱捆袋]${PAUSE}(?:(?:[总一]?共|合计|加起来)[是有]?(?=${COUNT})|(?=(?:\\d\\d+|[^，,。\\d]?[十百][^，,。\\d]{0,3})${UNIT}(?:$|${PAUSE})))`,
    ),
    '',
  ],
  // "灰的不要了换成米色"
  [/(?<=不要了?)(?=[换改]成)/, '，'],
  [new RegExp(`^还是(?=[要拿]${COUNT}吧?$)`), ''],
  // "换成26012，白色M的"
  [/((?:换|改)成?\d{4,})[，,](?=[^，,。\d]{0,4}(?:[SMLX\d]+)码?的?$)/i, '$1'],
  // "S码的没有，来的全是M"
  [
    new RegExp(`^(.{1,4}?)的?没有?[来到]?${PAUSE}[发送]?[来到]的[全都]*是(?=${OTHER_SPEC}$)`, 'i'),
    '$1换成',
  ],
  // "米色的L缺货，拿XL代替"
  [
    /^([^，,。]{1,6}?)(?:缺货|没货|断货|断码)了?[，,][就先]?[拿用发给换]成?([^，,。]{1,4}?)(?:代替|顶上?|顶替|吧)$/,
    '$1换成$2',
  ],
  [new RegExp(`^[哎唉]?算了[，,](?=${NUMBER}${UNIT}[^不]*$)`), '不对，'],
  [/^(?:又[变改]了|算了|哎)[，,]?还是(?=(?:X*|\dX)[SML]码?的?吧?$)/i, '不对，是'],
]
/** Why another count holds, on every screen: "酒红的没这么多，三条", "不止一件，三件" and "27码的扫重了，只有一条" */
const MISCOUNTED = new RegExp(
  `(?:没有?[这那]么多|不止(?:${COUNT})?|(?:同一[件条个款])?[扫录打数点记]重了?|后面[漏少][了打写输]*个零|[多漏][扫录打]了?|[扫写打录算记]成${NUMBER}${UNIT}了?)${PAUSE}(?=(是|只)?[有是]?(${COUNT}[了吧]?$)?)`,
)
const countRight: Rephrase = (text) =>
  text.replace(MISCOUNTED, (_all, _n, _u, told, count) => (count && !told ? '是' : ''))

const simplify: Rephrase = (text) =>
  SIMPLER.reduce((said, [pattern, plain]) => said.replace(pattern, plain), text)

/** "26011到了四十件，黑色M和L各一半"; of goods that stand there, half of each may be meant. */
const shareOut: Rephrase = (text, page) =>
  linesOf(page).length === 0 ? text.replace('各一半', '对半') : undefined

/**
 * The order matters, as each gets the text of the one before. For example, simplify turns "都换回M"
 * into "都换成M", which is the only form of the two that swapAll knows.
 */
const REPHRASES = [
  shareOut,
  simplify,
  addUp,
  takeOthers,
  swapOthers,
  sendOthers,
  addBeside,
  countInstead,
  changeSize,
  nameAll,
  swapAll,
  countEach,
  tellOfOthers,
  swapSome,
  changeNamed,
]

export function rephrase(text: string, page: Page, before = ''): string {
  const right = countRight(text, page, before) ?? text
  // On these screens the other changes are skipped; only the reason for another count is taken
  // out.
  if (isExchange(page) || isStocktake(page)) return right
  // Undefined keeps the text so far, so one change that does not apply does not stop the rest.
  return REPHRASES.reduce((said, change) => change(said, page, before) ?? said, right)
}
