/** How many of each there are on the shelves, in fewer or plainer words. */

import type { Page } from '../page'
import { pilesOf } from '../plans/piles'
import { NUMBER, UNIT } from '../words/spokenNumbers'
import { PLACE } from '../words/stocktakeWords'
import { COUNTED_PILES, SIZE, SPEC } from './countedPiles'
import { COUNT, PAUSE, type Plainer, type Rephrase, replaceEach } from './plainer'

/**
 * At least two figures, parted by "、" or a space but not by a comma. The last rule below needs
 * such a row: "从M到2XL，一、三、二、零" becomes "M到2XL分别是一、三、二、零".
 */
const NUMBERS = `${NUMBER}(?:[、 ]${NUMBER})+`
/**
 * This and the next three are pasted into larger patterns whose replacements count their groups,
 * as in "$2$1的". Keep their brackets non-capturing, or $1 and $2 shift to the wrong words.
 */
const FLAWED = '(?:[破坏脏旧]|次品|残次|瑕疵|样品|开线|起球|掉色|染色|有洞)'
const SOMEBODY = '(?:客人|顾客|人家|别人)'
/**
 * 卖 is enough by itself, but 拿, 借, 出, 调, 送 and 退 need 掉, 走, 出 or 去 right behind them: "拿走两件" is
 * gone, "拿两件" isn't.
 */
const GONE = '(?:卖|[拿借出调送退](?=[掉走出去]))[掉走出去]*'
/**
 * What makes it a mistake is the middle part. 错 or 混 doesn't count after 没 or 不, so "没错" stays a
 * confirmation. 多 and 少 count only right after a verb such as 数 or 扫. 漏 and 重 need a total or a
 * correction behind the comma: "看漏了，是三件" is a slip to be dropped, while the 漏 of "漏了两件" says that
 * two are to be added and has to survive.
 */
const MISTAKEN =
  '(?:[看数点扫录写记报算标挂放摆贴拿搞弄也都给]|标签|吊牌)*(?:(?<![没不])[错混岔乱花]|(?<=[扫录数点盘记写算])[多少]|(?:漏|重复?)(?=[^，,]*[，,](?:一共|总共|加起来|是|实际|其实)))(?:[看数点扫]|在?一起|进去|色|码|地方|位置|牌子?)*'

/**
 * The order matters where one rule writes what a later one reads: "破了一件，不算在内" first becomes
 * "一件破的，不算在内", and the next rule makes "减一件" of that. Many patterns are tied to the start or end
 * of the sentence, so a remark cut off early lets later ones fit. Two fixed answers come out: "没错"
 * where the count stands, and "没有了" where none is left, with the name ahead of it kept. The first
 * rule leaves 条纹, 条码 and 件数 whole, where 条 and 件 don't count pieces.
 */
const PLAINER: readonly Plainer[] = [
  // "有条破的", "M里混了件L" and "混进去三件墨绿": one of them
  [/(?<=[有着了进去])(?=[件条个双套](?![纹码数]))/g, '一'],
  // "混进去仨墨绿"
  [/(?<=[有着了进去])仨(?![个件条双套])/g, '三件'],
  // "灰色重新报，S两件", and "让我再数数，一、二、三，三条"
  [/(?<=^[^，,\d]{0,4})重新?[报数盘点说记](?:一[遍下])?[，,]+(?=.*[一二两三四五六七八九十\d])/, ''],
  [new RegExp(`(?:让?我)?再?[数点]+[，,…]+(?:[一二三四五六七八九十][、，,]+)*(?=${COUNT}$)`), ''],
  // "灯光底下看错了，粉的那条是雾蓝"
  [
    new RegExp(`^[^，,\\d]{0,6}${MISTAKEN}了?${PAUSE}(?=[^，,]*[这那][^，,]*是${SPEC}的?$)`, 'i'),
    '',
  ],
  // "里面两件客人订了，照样算", and "都是同一个颜色"
  [new RegExp(`^.*${SOMEBODY}.*(?:不用改|照样算|还是?算|也算)[^，,]*$`), '没错'],
  [/^都是同[一样]个?(?:颜色|尺?码)+(?:同[一样]个?(?:颜色|尺?码)+)?$/, '没错'],
  // "M里混了一件L", and "墨绿那三件，两件其实是S"
  [
    new RegExp(
      `(?<=[里中][头面]?)(?:还|又)?(?:混|夹|藏|掺)[了着进去]*(${COUNT})(?=${SPEC}的?$)`,
      'i',
    ),
    '有$1是',
  ],
  [
    new RegExp(
      `^([^，,。]{1,6}?)那(?:${COUNT}|[堆摞排叠些])(?:里[头面]?)?[，,]?有?(?=${COUNT}(?:其实|应该)*是)`,
    ),
    '$1里有',
  ],
  // "M五条，另外两条L"
  [
    new RegExp(`(?<=${COUNT}${PAUSE})(?:另外?|剩下?的?|还有)(${COUNT})是?(${SPEC})的?$`, 'i'),
    '$2$1',
  ],
  // "黑色数多了一件"
  [new RegExp(`([扫录数点盘记算])([多少])了(?=${COUNT})`), '$2$1了'],
  // "九件里五件M四件L", and "L码应该五件，我少扫了"
  [new RegExp(`^${COUNT}里[头面]?(?=${COUNT}(?![^，,]*是))`), ''],
  [
    new RegExp(
      `(?<=${COUNT})[，,](?:我|刚才|前面)*(?:[少多漏][扫录数点盘记算]|[扫录数点盘记算][少多漏错])了$`,
    ),
    '',
  ],
  // "M里头有一件拿错了，是鹅黄M"
  [new RegExp(`(?<=里[头面]?有?${COUNT})[拿放挂混]错了[，,](?=是)`), ''],
  // "一只带子断掉了，不好算的，八只"
  [new RegExp(`^有?${COUNT}[^，,。\\d]{1,8}[，,]不[能好]?算[的数]?[，,](?=${COUNT}$)`), ''],
  // "破了一件，不算在内", "M有一件是脏的，不算", "里头两个坏的不算" and "减一条，有一条是坏的"
  [new RegExp(`^(${FLAWED})[掉了]*(${COUNT})(?=[，,])`), '$2$1的'],
  [
    new RegExp(
      `^(?!${PLACE})(${SPEC})?的?(?:里[头面]?|其中)?有?(${COUNT})(?:(?:是|有|有点)?${FLAWED}[掉了]*的?[，,]?|[^，,。\\d算]{1,8}[，,])(?:(?:不[能好要]?|别)算[数进在内]*|[减扣去]掉?)了?$`,
      'i',
    ),
    '$1减$2',
  ],
  [new RegExp(`^[减扣去][掉去]?了?(${COUNT})(?:${SOMEBODY}|${FLAWED})[^，,。\\d]{0,5}$`), '减$1'],
  [new RegExp(`(?<=减${COUNT})[，,]有?${COUNT}(?:是|有|有点)?${FLAWED}[掉了]*的?$`), ''],
  // "减两件，刚刚卖掉了", "刚才出去一件2XL，减掉" and "刚卖掉一件，改四"
  [new RegExp(`(?<=减${COUNT})[，,][刚才已经]*卖[掉出]了?(?:${COUNT})?$`), ''],
  [
    new RegExp(`^[刚才已经又]*${GONE}了?(${COUNT})(${SPEC})?的?[，,][减扣去][掉去]?了?$`, 'i'),
    '$2减$1',
  ],
  [new RegExp(`[刚才已经又]*${GONE}了?(?:${COUNT})?(?:刚才?)?${PAUSE}(?=[改写记剩只还])`), ''],
  [
    new RegExp(`(?<=[减扣少][掉去]?${COUNT})[，,][^，,\\d]{0,4}(?:[买卖拿订坏破][^，,\\d]{0,3})$`),
    '',
  ],
  // "模特穿的那件没算，加进去"
  [
    new RegExp(
      `^${PLACE}穿?的?那([件条个双套])(?:[还都]?没[算数点记]|漏)了?(?:${PAUSE}[算加][上进]?去?)?$`,
    ),
    '再加一$1',
  ],
  // "橱窗里那条也算上", and "漏了柜子里两件，加上"
  [new RegExp(`^${PLACE}的?那([件条个双套])[也都要]*[算加][上进][去来]?$`), '再加一$1'],
  [new RegExp(`^(?:还要|再|也)*[算加][上进]${PLACE}的?那([件条个双套])$`), '再加一$1'],
  // "仓库里有两条破的，不算"
  [new RegExp(`^${PLACE}[^，,]*${COUNT}[^，,]*[，,][都也]?不[能要]?算了?$`), '没错'],
  // "L两个颜色都是一件"
  [new RegExp(`^(${SIZE})([两三四五]个?颜色)(?=[都各])`, 'i'), '$2的$1'],
  // "有一条鹅黄的混进来了"
  [new RegExp(`^有(${COUNT})(${SPEC})的?混(?:进[来去]|在里[头面])了?$`, 'i'), '里面有$1是$2'],
  // "有一条标错码了，是M"
  [
    new RegExp(`^(?:里[头面])?有(${COUNT})${MISTAKEN}了?[，,](?:应该|其实)*是(?=${SPEC}的?$)`, 'i'),
    '里面有$1是',
  ],
  // "两款阔腿裤挂混了，白的五条"
  [new RegExp(`^[两三]款[^，,]{0,5}(?=${MISTAKEN}了?[，,])`), ''],
  [new RegExp(`(?<=[漏少][扫录数点盘记算]?了?)${PLACE}的?那?(?=${COUNT})`), ''],
  // "黑色的数量也一样", and "跟雾蓝正好一样"
  [/的?(?:数量?|[件条个]数)(?=[也都]*一样$)/, '的'],
  [/(?:正好|刚好|恰好|一模)(?=一样)/, ''],
  // "还有一包，五件", "又找到一包，加三件" and "多出来一件"
  [new RegExp(`${NUMBER}大?[包箱捆袋堆排摞][，,](?:一共|总共|再?加|[是有])*(?=${COUNT}$)`), ''],
  [new RegExp(`多(?:出来?|找到|翻到)了?(?=${COUNT})`), '又找到'],
  // "28那个不对，有一条挂在橱窗"
  [new RegExp(`有(${COUNT})还?[挂摆放躺穿]在${PLACE}$`), '还有$1'],
  [new RegExp(`(?<=^${SPEC})的?那[件条个码]?(?:不对|错了)${PAUSE}`, 'i'), ''],
  // "豆绿没错，杏色是两条"
  [
    new RegExp(
      `^[^，,。\\dSMLX]{1,3}(?:没错|没问题)[，,](?=[^，,。\\dSMLX]{1,3}?是?${COUNT}$)`,
      'i',
    ),
    '',
  ],
  // "雾蓝漏看一排，加起来五件", "藏青L看漏了，是三件" and "挂混了，白的五条"
  [
    new RegExp(
      `${MISTAKEN}(?:${NUMBER}[排包层箱堆摞袋])?了?${PAUSE}(?=[^，,]*(?:${COUNT}|没有?了?$))`,
    ),
    '',
  ],
  [new RegExp(`(?<=${COUNT}|是${SPEC}的?)${PAUSE}${MISTAKEN}了?$`, 'i'), ''],
  // "有一件掉地上了，还是五件"
  [
    new RegExp(`^哦?[，,]?有?${COUNT}[^，,。\\d]{2,8}了?${PAUSE}(?:还是|一共|是)(?=${COUNT}$)`),
    '是',
  ],
  // "八件？十八件"
  [new RegExp(`^${COUNT}[？?，,]+(?:我?再?[看数点]+[，,])(?=${COUNT}$)`), '是'],
  // "八个才对", "就一条" and "应该两条"
  [new RegExp(`(?<=${COUNT})才(?:对|是|准)`), ''],
  [new RegExp(`(?:才|应该|拢共|压根|总共就|实际?)有?(?=${COUNT}$)`), '是'],
  // "缺货", "清零", and "空了，一件不剩"
  [/(?:[清归]|(?:[改写记算填]成?|[是为])个?)[零0]$/, '没有了'],
  [
    new RegExp(
      `(?:缺货|断货|断码|没货|[卖搬]空的?|(?<![清卖搬])空的?|[没不][找看见][到着]|找不到|没[有得]?|[卖拿]完|[卖拿]光)了?(?:[，,](?:一${UNIT}|全)?[都也]?(?:不剩|没有?|没剩下?|空|光))?了?$`,
    ),
    '没有了',
  ],
  // "墨绿照白色记", and "跟白色一个样"
  [new RegExp(`[照按]着?(${SPEC})的?(?:记|来|写|算|填)$`, 'i'), '跟$1一样'],
  [/一个样$/, '一样'],
  // "L三件，XL也三件，M不变"
  [new RegExp(`(?<=${COUNT})${PAUSE}${SPEC}的?(?:[不没]变|不动|没错|对的)$`, 'i'), ''],
  // "架子上三条没错，库房里还有两条"
  [new RegExp(`^${PLACE}${COUNT}(?:没错|对的)${PAUSE}(?=.*还有)`), ''],
  // "焦糖也数一下，M一条"
  [new RegExp(`(?<=^[^，,\\d]{1,5})[也先再来]*[数盘点]一?[下遍]${PAUSE}(?=${SIZE})`, 'i'), ''],
  // "28、29、30，分别两条、一条、零"
  [new RegExp(`${PAUSE}(?=(?:分别|依次))`), ''],
  [new RegExp(`(?<=(?:分别|依次)[^，,]*${NUMBER})${UNIT}(?=、|$)`, 'g'), ''],
  // "粉色还有两件在试衣间"
  [new RegExp(`(?<=还有${COUNT})在${PLACE}$`), ''],
  // "M架子上还有一件", and "还有五条没扫到"
  [
    new RegExp(`(?<=^${SPEC}的?)${PLACE}的?(?:还|又)[有挂摆放压剩藏][着了]?(?=${COUNT}$)`, 'i'),
    '还有',
  ],
  [new RegExp(`(?<=还有${COUNT})没[扫数点盘录记][到进]?了?$`), ''],
  // "M、L也是三件"
  [new RegExp(`(?<=^[^，,]*${SIZE}[、和跟]${SIZE})也是?(?=${COUNT}$)`, 'i'), '都是'],
  // "加多了，减回一条"
  [new RegExp(`(?:[加减][多少]了${PAUSE})?([加减])回(?=${COUNT}$)`), '$1'],
  // "里面混了一件雾蓝M，藏青只有三件"
  [
    new RegExp(`^里[头面]?(?:混|夹|藏|掺)[了着进去]*(${COUNT})(${SPEC})(?=[，,].*${COUNT}$)`, 'i'),
    '$2$1',
  ],
  // "刚漏掉一件"
  [new RegExp(`漏掉(?=${COUNT})`), '漏了'],
  // "除了31，只有一条"
  [new RegExp(`^除了?(${SPEC})(?:[以之]?外)?[，,](?=[只就剩有]*${COUNT}$)`, 'i'), '$1'],
  // "黑色M对的，L有一件"
  [
    new RegExp(
      `^([^，,。\\d]{1,4}?)的?${SIZE}(?:是?对的?|没错|没问题)[，,](?=${SIZE}有?${COUNT}$)`,
      'i',
    ),
    '$1',
  ],
  // "从M到2XL，一、三、二、零"
  [new RegExp(`从(?=${SIZE}[到至]${SIZE})`, 'i'), ''],
  [new RegExp(`(?<=${SIZE}[到至]${SIZE})[，,]?(?=${NUMBERS}$)`, 'i'), '分别是'],
]

/** "S M L分别是2、3、1", then "藏青4、0、2": in the same sizes */
const LIST = '\\d{1,2}(?:[、 ]\\d{1,2})+'
/**
 * Matched against the sentence before. It isn't tied to the start, so a colour may stand ahead of
 * the sizes, but the figures have to end the sentence.
 */
const SIZED = new RegExp(
  `(${SIZE}(?:[、，, ]*${SIZE})+)(?:分别|依次)*[是有]?(${LIST})[件条]?$`,
  'i',
)
/**
 * The name may hold no digit, no size letter and no 每, so a sentence that brings its own sizes
 * isn't given those of the last one.
 */
const UNSIZED = new RegExp(`^([^，,。\\dSMLX每]{1,4}?)的?[是有]?(${LIST})[件条]?$`, 'i')
const nameSizes: Rephrase = (text, _page, before) => {
  const [, sizes, counted = ''] = SIZED.exec(before) ?? []
  const [, name, counts = ''] = UNSIZED.exec(text) ?? []
  // Three sizes need three figures, and a zero has to be said: after "S M L", "藏青4、2" stays as it
  // is, since nobody knows which size was left out. Where neither pattern matches, both lengths
  // are 1, so this check says nothing without `sizes` and `name`.
  const isSame = counts.split(/[、 ]/).length === counted.split(/[、 ]/).length
  // "藏青4、0、2" becomes "藏青S M L分别是4、0、2", with the sizes written just as they were said before.
  return sizes && name && isSame ? `${name}${sizes}分别是${counts}` : undefined
}

/** "这个先别记", of the only one that was counted */
const nameThis: Rephrase = (text, page) => {
  // With two piles, "这个" could be either of them, and the sentence keeps its wording.
  const [pile, another] = pilesOf(page)
  return pile && !another
    ? text.replace(/^这[个件条款](?=先?[不别][录记数盘算写填])/, pile.called)
    : undefined
}

/** "仓库还有四个", then "橱窗里一个" */
const IN_PLACE = new RegExp(`^(${PLACE})的?(?=${COUNT}$)`)
/**
 * After "仓库还有四个", "橱窗里一个" becomes "橱窗里还有一个", one more and not a new count. The sentence before has
 * to name a place and end in a count; otherwise nothing is added.
 */
const addPlace: Rephrase = (text, _page, before) =>
  new RegExp(`${PLACE}.*${COUNT}$`).test(before) ? text.replace(IN_PLACE, '$1还有') : undefined

const simplify: Rephrase = (text) => replaceEach(text, PLAINER)
/**
 * Unlike a list where the first fit wins, each of these works on what the one ahead of it left,
 * and undefined means no change. `before` stays the same for all of them. COUNTED_PILES comes last
 * and so gets the plain wording.
 */
const REPHRASES = [nameSizes, addPlace, simplify, nameThis, ...COUNTED_PILES]

/** What is counted, as it would be said to somebody who sees the list */
export const countPlainly = (text: string, page: Page, before: string): string =>
  REPHRASES.reduce((said, change) => change(said, page, before) ?? said, text)
